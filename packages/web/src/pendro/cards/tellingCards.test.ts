/*
 * Mounts many kinds of cards from their samples and checks what they say and which host action a
 * press calls. The later tests cover cards that lead through the app: they hand the work to a
 * function the host provides, or else act on the guide store and its router themselves. Those two
 * are shared between tests, so a test that touches them must clean up after itself.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { setGuideRouter, tourSkip, useGuide } from '@/stores/guide'
import { mountCard } from '@/testing/mountCard'
import { samples as actionSamples } from './samples/actions'
import { samples as briefing } from './samples/briefing'
import { samples as capabilities } from './samples/capabilities'
import { samples as capture } from './samples/capture'
import { samples as compare } from './samples/compare'
import { samples as guide } from './samples/guide'
import { samples as notice } from './samples/notice'
import { samples as open } from './samples/open'
import { samples as plan } from './samples/plan'
import { samples as suggestions } from './samples/suggestions'

it.each([
  ['fullDay', ['8 brauchen Dich', '2 Dokumente lese ich gerade', '14 abgelegt seit gestern']],
  ['oneThing', ['1 braucht Dich']],
  ['onlyReading', ['1 Dokument lese ich gerade']],
  ['calm', ['Gerade wartet nichts auf Dich.']],
] as const)('the briefing of %s says %j', async (name, entries) => {
  const { wrapper } = await mountCard(briefing[name])
  // The child selector takes only direct spans, so nested ones add no entries, and comparing the
  // whole list also proves that nothing else is said.
  expect(wrapper.findAll('.briefing__state > span').map((entry) => entry.text())).toEqual(entries)
})

it.each([
  [briefing.fullDay, 'brauchen Dich', 'ask', 'Was braucht mich?'],
  [briefing.fullDay, 'abgelegt seit gestern', 'navigate', '/ablage'],
  [suggestions.open, 'offene Rechnungen', 'ask', 'Zeig mir offene Rechnungen'],
  [capabilities.offered, 'Auswerten', 'ask', 'Ausgaben je Monat'],
  [actionSamples.offered, 'Beleg erfassen', 'startAction', actionSamples.offered.card.items[0]],
  [guide.withTour, 'Ablagezonen', 'ask', 'Hilfe zu Ablagezonen'],
  [compare.differing, 'Bestellung 0227', 'openCanvas', { kind: 'document', documentId: 'order' }],
  [compare.differing, 'Groß ansehen', 'openCanvas', { kind: 'card', card: compare.differing.card }],
] as const)('a press on $1 calls $2', async (sample, name, operation, argument) => {
  const idle = await mountCard(sample)
  await idle.press(name)
  expect(idle.actions[operation]).toHaveBeenCalledExactlyOnceWith(argument)

  // The same sample is mounted again with a busy host: asking and starting an action are disabled,
  // while navigating and opening stay possible.
  const busy = await mountCard({ ...sample, host: { isBusy: true } })
  // A button that is not found yields undefined, which equals neither true nor false, so the test
  // cannot pass by missing it.
  expect(busy.button(name)?.element.disabled).toBe(operation === 'ask' || operation === 'startAction')
})

// The bar goes away either when the card is marked done or when its files are all read: the last
// case has done set to false and still reads "3 Dateien gelesen" without a bar.
it.each([
  [capture.reading.card, '1 von 3 gelesen', true],
  [capture.oneFile.card, '1 Datei – ich lese mit', true],
  [{ ...capture.oneFile.card, done: true }, '1 Datei gelesen', false],
  [{ ...capture.reading.card, done: true }, '3 Dateien gelesen', false],
  [{ ...capture.done.card, done: false }, '3 Dateien gelesen', false],
])('the capture card tells how far it is (%#)', async (card, title, hasBar) => {
  const { wrapper } = await mountCard({ card })
  expect(wrapper.get('h3').text()).toBe(title)
  expect(wrapper.find('[role=progressbar]').exists()).toBe(hasBar)
})

it('opens only files that the server has', async () => {
  // Both files are pressed, but only one call may follow: the file still uploading has no document
  // to open, the one being read already has.
  const { press, actions } = await mountCard(capture.reading)
  await press('Wird hochgeladen')
  await press('Ich lese …')
  expect(actions.openCanvas).toHaveBeenCalledExactlyOnceWith({ kind: 'document', documentId: 'scan' })
})

it('compares with the differences first, and the rest when asked', async () => {
  const { wrapper, press, text } = await mountCard(compare.differing)
  // A function rather than a list, because the rows must be read again after the press.
  const labels = () => wrapper.findAll('th[scope=row]').map((head) => head.text())
  expect(text()).toContain('3 Unterschiede')
  expect(labels()).toHaveLength(3)
  await press('2 gleiche Werte zeigen')
  // The three differing rows stay on top and the two equal ones are added below them.
  expect(labels()).toEqual(['Preis Eiche 27 mm', 'Anlieferung', 'Betrag brutto', 'Lieferant', 'Zahlungsziel'])

  const equal = await mountCard(compare.equal)
  expect(equal.text()).toMatch(/Alles gleich.*Dokument A.*Zahlungsziel/)
  // With no differences the equal values are on view from the start, so there is no button to
  // reveal them.
  expect(equal.button('gleiche Werte')).toBeUndefined()
})

it('counts done and skipped steps of a plan, but no failed ones', async () => {
  const { wrapper, text } = await mountCard(plan.underWay)
  // The progress value leaves the failed step out, though the list below still names it as failed.
  expect(wrapper.get('[role=progressbar]').attributes('aria-valuenow')).toBe('40')
  expect(text()).toContain('Kontoauszug abholen – hat nicht geklappt')
})

// Screen readers announce an alert at once, whereas a status waits for a pause; hence only
// warnings and errors get the stronger role.
it.each([
  ['info', 'status'],
  ['success', 'status'],
  ['warning', 'alert'],
  ['error', 'alert'],
] as const)('announces a notice of the tone %s as %s', async (tone, role) => {
  expect((await mountCard(notice[tone])).wrapper.get('[role]').attributes('role')).toBe(role)
})

describe('cards that lead through the app', () => {
  it('hands an intent to the host, or else runs it itself', async () => {
    const ui = vi.fn()
    // With a ui function from the host, the card passes its intent on unchanged.
    await (await mountCard(open.spotlight, { ui })).press('Zeig’s mir')
    expect(ui).toHaveBeenCalledWith(open.spotlight.card.ui)

    const navigate = vi.fn()
    setGuideRouter({ path: () => '/heute', navigate })
    // Registered before the card is mounted, so the shared router is reset even if a later
    // expectation fails.
    onTestFinished(() => setGuideRouter(null))
    await (await mountCard(open.screen)).press('Öffnen')
    expect(navigate).toHaveBeenCalledWith('/ablage')
  })

  it('hands a tour to the host, or else starts it itself', async () => {
    const startGuide = vi.fn()
    await (await mountCard(guide.withTour, { startGuide })).press('Zeig’s mir')
    await (await mountCard(guide.productTour, { startGuide })).press('Rundgang starten')
    // A guide with steps of its own passes them along; the product tour passes undefined in their
    // place and only its title.
    expect(startGuide.mock.calls).toEqual([
      [guide.withTour.card.steps, 'Einen Beleg erfassen'],
      [undefined, 'Vandrel kennenlernen'],
    ])

    // The tour started below lives in the shared store and would otherwise still be running in the
    // next test.
    onTestFinished(() => void tourSkip())
    await (await mountCard(guide.withTour)).press('Zeig’s mir')
    // Without a startGuide function the card starts the tour itself, which shows in the store: its
    // id, and a step title with the position 1 of 3.
    expect(useGuide().tour?.id).toBe('hilfe:erfassen')
    expect(useGuide().step?.title).toBe('Einen Beleg erfassen · 1/3')
  })

  it('offers no tour whose steps point at nothing', async () => {
    expect((await mountCard(guide.onlyText)).wrapper.find('button').exists()).toBe(false)
  })
})
