/*
 * Covers the workflow draft, workflow run and automation cards, along with the wording that tells
 * how long a run has waited. The draft goes through a fixed order: it is created switched off,
 * needs a successful dry run, and only then can be switched on; a change made elsewhere sends it
 * back to the dry run. The tests steer this by swapping server answers between presses and read
 * the result from the requests and the text.
 */
import { expect, it, vi } from 'vitest'
import { CHANGED_MEANWHILE } from '@/stores/automation/workflows'
import { mountCard } from '@/testing/mountCard'
import { SERVER_TROUBLE } from '../sampleKit'
import { samples as automations } from '../samples/automations'
import { samples as drafts } from '../samples/workflowDraft'
import { samples as runs } from '../samples/workflowRuns'
import { sinceText } from './sinceText'

it('creates a drafted workflow once, and switches it on only after a dry run', async () => {
  const { wrapper, server, requests, press, button, text, settle } = await mountCard(drafts.drafted)
  const testAnswer = server['POST /api/workflows/w1/test']
  server['POST /api/workflows/w1/test'] = SERVER_TROUBLE
  await press('Probelauf')
  expect(text()).toContain(SERVER_TROUBLE.message)
  // A failed dry run doesn't count as one, so switching on stays locked.
  expect(button('Einschalten')!.element.disabled).toBe(true)

  server['POST /api/workflows/w1/test'] = testAnswer
  await press('Probelauf')
  expect(text()).toContain('Probelauf: 3 von 20 Dokumenten hätten den Ablauf ausgelöst')

  // A colleague finds it in the list, and changes it there.
  const { card } = drafts.drafted
  const steps = [{ kind: 'tag', tag: 'Eilig' }]
  // Same workflow, other steps: switching on has to notice that this is no longer the definition
  // that was tried.
  server['GET /api/workflows/w1'] = { id: 'w1', definition: { ...card.definition, steps } }
  await press('Einschalten')
  expect(text()).toContain(CHANGED_MEANWHILE)
  expect(text()).toContain('Eilig')
  // The earlier dry run was for the former steps, so it is void and a new one is needed.
  expect(button('Einschalten')!.element.disabled).toBe(true)
  await press('Probelauf')
  await press('Einschalten')
  // Dry runs were pressed three times, yet the workflow is created once. The single PATCH shows
  // that the first attempt to switch on stopped before it wrote anything.
  expect(requests.map(({ call }) => call).filter((call) => !call.startsWith('GET'))).toEqual([
    'POST /api/workflows',
    'POST /api/workflows/w1/test',
    'POST /api/workflows/w1/test',
    'POST /api/workflows/w1/test',
    'PATCH /api/workflows/w1',
  ])
  expect(requests.find(({ body }) => body)!.body).toMatchObject({ enabled: false, source: 'chat' })
  expect(text()).toContain('Eingeschaltet')
  expect([button('Probelauf'), button('Einschalten')]).toEqual([undefined, undefined])

  // Tried once more from the same conversation, all would be done twice.
  server['GET /api/workflows'] = [{ ...drafts.drafted.answers['POST /api/workflows'], enabled: true }]
  // Under a new card id nothing remembered for the old one helps; the card has to recognise its
  // workflow in the server's list.
  await wrapper.setProps({ card: { ...card, id: 'opened again' } })
  await settle()
  expect(text()).toContain('Eingeschaltet')
})

it('draws no diagram of a definition that is none', async () => {
  const { card } = drafts.drafted
  // The cast lets a string through where a list of steps belongs, as a stored card might hold it.
  const { wrapper, button } = await mountCard({ card: { ...card, definition: { steps: 'keine' } as never } })
  expect(wrapper.find('ol').exists()).toBe(false)
  expect(button('Probelauf')!.element.disabled).toBe(true)
})

it('tells the assistant what to do with an open run', async () => {
  const { actions, press, wrapper, text } = await mountCard(runs.open)
  await press('Freigeben')
  expect(actions.ask).toHaveBeenLastCalledWith('ablauf:approve:t1', {
    label: 'Freigeben: Rechnungsfreigabe · Brandner 2026-1187',
  })
  await press('Pausieren')
  expect(actions.ask).toHaveBeenLastCalledWith('ablauf:pause:r1', expect.anything())
  await press('Öffnen')
  expect(actions.openCanvas).toHaveBeenCalledWith({ kind: 'document', documentId: 'brandner' })

  const buttons = (row: number) =>
    wrapper
      .findAll('[role="group"]')
      [row]!.findAll('button')
      .map((one) => one.text())
  // The second run offers to resume and the third to pause, never both in one row.
  expect(buttons(1)).toEqual(['Ablehnen', 'Öffnen', 'Fortsetzen', 'Abbrechen'])
  expect(buttons(2)).toEqual(['Öffnen', 'Pausieren', 'Abbrechen'])
  // "Invalid" is what JavaScript prints for a date that it can't read.
  expect(text()).not.toContain('Invalid')
})

// Measured from 12 March, 09:00. The evening before is only 13 hours ago but another calendar day,
// so it is "gestern"; 73 hours round down to 3 days; a time half an hour ahead, as from a clock
// that runs fast, counts as today.
it.each([
  ['2026-03-12T06:15:00', 'seit heute, 06:15'],
  ['2026-03-11T20:00:00', 'seit gestern'],
  ['2026-03-10T23:00:00', 'seit gestern'],
  ['2026-03-09T08:00:00', 'seit 3 Tagen'],
  ['2026-03-12T09:30:00', 'seit heute, 09:30'],
  ['neulich', ''],
])('says since when a run waits: %s', (since, text) => {
  expect(sinceText(since, new Date('2026-03-12T09:00:00'))).toBe(text)
})

it('refreshes the automations only while the card is seen', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Set when the card constructs its observer, so it can be called only after mounting.
  let see!: (isIntersecting: boolean) => void
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(callback: (entries: object[]) => void) {
        see = (isIntersecting) => callback([{ isIntersecting }])
      }
      observe() {}
      disconnect() {}
    },
  )
  const { server, requests, settle, text } = await mountCard(automations.running)
  const [first] = automations.running.card.items
  // More than the card counts: of these 25, its heading says 20.
  const items = Array.from({ length: 25 }, (_, at) => ({ ...first, id: `${at}` }))
  server['GET /api/automations'] = { items, paused: true, pausedReason: null }
  const wait = async () => {
    await vi.advanceTimersByTimeAsync(30_000)
    await settle()
  }

  // Out of sight, a full 30 seconds must pass without a request; back in sight, the same wait
  // brings exactly one.
  see(false)
  await wait()
  expect(requests).toEqual([])
  see(true)
  await wait()
  expect(requests).toHaveLength(1)
  expect(text()).toMatch(/^Automationen\s?20 Alle Automationen sind gerade angehalten/)
  vi.useRealTimers()
  vi.unstubAllGlobals()
})
