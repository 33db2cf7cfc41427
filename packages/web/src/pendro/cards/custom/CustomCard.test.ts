/*
 * Checks custom cards on two levels. The first tests call the block builders, the figure formatter
 * and the slot filler directly with small data sets and compare what comes back. The later ones
 * mount a whole card, press its buttons by their label, and read the result from the text, the
 * toasts and the calls to the host's actions. Writing to `server` after mounting changes what the
 * next request to that method and path gets.
 */
import type { CustomCardBlock, CustomCardData, CustomCardDataSet } from '@vandrel/shared/wire/customCards'
import { describe, expect, it } from 'vitest'
import { mountCard } from '@/testing/mountCard'
import { NO_ANSWER, SERVER_TROUBLE } from '../sampleKit'
import { samples } from '../samples/custom'
import { chartBlockCard, tableBlockCard, timelineBlockItems } from './blocks'
import { formatKpiValue } from './dataSets'
import { fillCardSlots } from './fillCardSlots'

const { card: project } = samples.project
/**
 * Gives the project sample a single data set named `set`: the receipts with some parts replaced.
 * The columns stay those of the receipts unless a test overrides them, so `amount` and `day` keep
 * their types.
 */
const cardWith = (set: Partial<CustomCardDataSet>): CustomCardData => ({
  ...project,
  data: { set: { ...project.data.receipts!, ...set } },
})

describe('the blocks', () => {
  // The text '99' counts as filled but is never added up, and the empty and the missing title do
  // not count as filled.
  const rows = [{ amount: 10, title: '7' }, { amount: 0.015, title: '' }, { amount: '99' }]

  // The sum is 10 + 0.015 = 10.015, rounded to 10,02; the average divides that by two numbers, not
  // three rows, so 5.0075 becomes 5,01. Only sum and count say "mind." when the set was cut.
  it.each<[Pick<CustomCardBlock<'kpi'>, 'agg' | 'column'>, string]>([
    [{ agg: 'sum', column: 'amount' }, 'mind. 10,02\u00a0€'],
    [{ agg: 'avg', column: 'amount' }, '5,01\u00a0€'],
    [{ agg: 'count', column: 'amount' }, 'mind. 3'],
    [{ agg: 'count', column: 'title' }, 'mind. 1'],
    [{ agg: 'max', column: 'title' }, '–'],
  ])('give the figure %j of a set that was cut as %j', (figure, text) => {
    expect(
      formatKpiValue(cardWith({ rows, truncated: true }), { type: 'kpi', label: '', from: 'set', ...figure }),
    ).toBe(text)
  })

  it('chart the latest 24 dates, but the first 24 of anything else', () => {
    // The days run backwards from 30 March to 1 March, so a chart that forgot to sort would show
    // other ends.
    const days = Array.from({ length: 30 }, (_, at) => ({
      day: `2026-03-${String(30 - at).padStart(2, '0')}`,
      title: `Nr. ${at}`,
      amount: at,
    }))
    const endsOf = (x: string) => {
      const { labels = [] } =
        chartBlockCard(
          cardWith({ rows: days }),
          { type: 'chart', chart: 'bar', from: 'set', x, y: 'amount' },
          0,
        ) ?? {}
      return [labels[0], labels.at(-1)]
    }
    // Sorted by day, the last 24 of 30 start at the seventh, 7 March.
    expect(endsOf('day')).toEqual(['07.03.2026', '30.03.2026'])
    expect(endsOf('title')).toEqual(['Nr. 0', 'Nr. 23'])
  })

  it('keep each entry of a timeline with its document, and show no table over a failed set', () => {
    const card = cardWith({
      rows: [{}, { day: '2026-03-02' }, { day: '2026-03-01' }],
      documentIds: ['a', 'b', 'c'],
    })
    const items = timelineBlockItems(card, { type: 'timeline', from: 'set', date: 'day', label: 'title' })
    // The row without a day sorts last, so the ids come out reversed; looking them up by position
    // after sorting would give a, b, c.
    expect(items.map(({ documentId }) => documentId)).toEqual(['c', 'b', 'a'])
    expect(tableBlockCard(cardWith({ error: 'Gesperrt.' }), { type: 'table', from: 'set' }, 0)).toBeNull()
  })
})

// The value in the first case starts with a space, which is trimmed before the check for a leading
// "word:". "Prüfe:" gets no "Bitte" because ü is outside a-z. `{constructor}` is empty since only
// own keys count, and `{b c}` stays because a slot name has no space.
it.each([
  ['{a}', { a: ' aktion:zahlen' }, 'Bitte aktion:zahlen'],
  ['Prüfe: {a}', { a: 'eins\r\nzwei' }, 'Prüfe: eins zwei'],
  ['{a} {fehlt}{constructor} {b c}', { a: 0 }, '0  {b c}'],
  ['{a}', { a: 'x'.repeat(201) }, 'x'.repeat(200)],
])('fills %j', (text, values, question) => expect(fillCardSlots(text, values)).toBe(question))

it('stays pinned through a refresh, stays as it was after a failure, and does one thing at a time', async () => {
  const { wrapper, press, button, text, server, toasts } = await mountCard(samples.project)
  const tileId = () => wrapper.get('section').attributes('data-tile')

  await press('Auf „Heute“ anheften')
  await press('Aktualisieren')
  expect(text()).toContain('Quelle: Belege Küche Hofer · Stand 12.03.2026, 09:30')
  expect(tileId()).toBe('kachel')

  // Unpinning fails from here on, so the card must keep its tile id and show the server's message.
  server['DELETE /api/cards/tiles/kachel'] = SERVER_TROUBLE
  await press('Von „Heute“ lösen')
  expect([tileId(), toasts().at(-1)]).toEqual(['kachel', SERVER_TROUBLE.message])

  server['POST /api/cards/custom/run'] = NO_ANSWER
  await press('Aktualisieren')
  // The refresh has not ended, so the other operation must not start.
  expect(button('Von „Heute“ lösen')?.element.disabled).toBe(true)
})

it('keeps the forms of two tabs apart, and sends none with a required field blank', async () => {
  const { wrapper, press, actions, toasts } = await mountCard(samples.tabsPinned)
  // Looked up anew on each call, because changing the tab changes which form is shown.
  const firstField = () => wrapper.get<HTMLInputElement>('form input')
  const submit = () => wrapper.get('form').trigger('submit')

  await firstField().setValue('  ')
  await submit()
  expect(toasts()).toEqual(['Bitte füll „Was fehlt“ aus.'])
  await firstField().setValue('Leim')

  await press('Melden')
  expect(firstField().element.value).toBe('')
  await firstField().setValue('Kratzer')
  await submit()
  expect(actions.ask).toHaveBeenCalledExactlyOnceWith('Bitte Mangel: Kratzer')

  await press('Bestellen')
  // The entry in the first tab outlives the visit to the second, whose own field started blank.
  expect(firstField().element.value).toBe('Leim')
})

it('lets a busy host be led on, but only within the app, and offers a guest no pin', async () => {
  // The second route also begins with a slash, yet a browser reads `//` as the start of another
  // host, so a check for a leading slash alone would let it through.
  const items = ['/projekte', '//fremd.example', 'javascript:alert(1)'].map((route) => ({
    kind: 'open' as const,
    label: route,
    route,
  }))
  const card = { ...project, spec: { title: 'Wege', blocks: [{ type: 'buttons', items }] } }
  const { press, button, actions } = await mountCard({ ...samples.guestWhileAnswering, card })
  for (const { label } of items) await press(label)
  expect(actions.navigate).toHaveBeenCalledExactlyOnceWith('/projekte')
  expect(button('Auf „Heute“ anheften')).toBeUndefined()
})
