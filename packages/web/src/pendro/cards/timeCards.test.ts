/*
 * Mounts the deadlines, events and absences cards with sample data and canned server answers, then
 * checks the text, toasts, requests and host actions that follow. Buttons are pressed by their
 * German label. The `server` record maps a method and path to an answer and is read at the time of
 * each call, so a test can swap an answer between two presses to play a refusal or a change made
 * elsewhere.
 */
import { addDays } from '@vandrel/shared'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { nextTick } from 'vue'
import { entryOf } from '@/testing/calendar'
import { putAllInSight } from '@/testing/inSight'
import { mountCard } from '@/testing/mountCard'
import { SERVER_TROUBLE } from './sampleKit'
import { samples as absences } from './samples/absences'
import { samples as deadlines } from './samples/deadlines'
import { samples as events } from './samples/events'

putAllInSight()

describe('the deadlines card', () => {
  const DONE = 'Als erledigt markieren'

  // Only the total differs between the rows: after the same two accepted ticks, 9 leaves deadlines
  // that the card doesn't list, so nothing is celebrated, while 4 brings exactly one celebration.
  it.each([
    [9, /Fristen ?9.*Sägen-Lang.*TÜV.*Autohaus.*Alle 9 im Kalender/, 0],
    [4, /Fristen ?4.*Sägen-Lang.*TÜV.*Autohaus/, 1],
  ])(
    'of %i, lists in the order of its ids, and celebrates only when the very last one is done',
    async (total, all, cheers) => {
      const { text, press, actions, toasts, server } = await mountCard({
        ...deadlines.open,
        card: { ...deadlines.open.card, total },
      })
      expect(text()).toMatch(all)

      await press(DONE)
      expect(toasts()).toEqual(['Frist erledigt.'])

      // The good answer is kept so that the same deadline can be refused first and accepted
      // afterwards; a refused tick must neither celebrate nor take the button away.
      const accepted = server['PATCH /api/deadlines/tuev']
      server['PATCH /api/deadlines/tuev'] = SERVER_TROUBLE
      await press(DONE)
      expect(toasts()).toContain(SERVER_TROUBLE.message)
      expect(actions.celebrate).not.toHaveBeenCalled()

      server['PATCH /api/deadlines/tuev'] = accepted
      await press(DONE)
      expect(actions.celebrate).toHaveBeenCalledTimes(cheers)
    },
  )

  it('ends only the day that it shows: a check entered meanwhile has moved its deadline to next year', async () => {
    const { press, text, toasts, server, requests } = await mountCard(deadlines.open)
    const all = server['GET /api/deadlines'] as Deadline[]
    // Swapped after mounting, so the card still shows the old day. Only the year is replaced:
    // 2026-03-20 would become 2099-03-20.
    server['GET /api/deadlines'] = all.map((one) => ({ ...one, dueDate: `2099${one.dueDate.slice(4)}` }))
    await press(DONE)
    expect(toasts()).toEqual([expect.stringMatching(/^Die Frist liegt inzwischen auf dem .*2099\.$/)])
    // Reading the list again is allowed, but no PATCH may go out, or next year's deadline would be
    // ticked off unseen.
    expect(requests.filter(({ call }) => call.startsWith('PATCH'))).toEqual([])
    await vi.waitFor(() => expect(text()).toContain('2099'))
  })

  it('goes on with the days in a tab left open', async () => {
    const { text } = await mountCard(deadlines.open)
    expect(text()).toContain('Morgen')
    // Only Date is faked, so promises and timers keep running. 24 hours later, what was tomorrow
    // is today.
    vi.useFakeTimers({ now: Date.now() + 24 * 3_600_000, toFake: ['Date'] })
    onTestFinished(() => void vi.useRealTimers())
    // Moving the clock renders nothing by itself; this event is what makes the card look at the
    // time again.
    document.dispatchEvent(new Event('visibilitychange'))
    await nextTick()
    expect(text()).toContain('Heute')
  })

  it('makes the next card ask the server again after a change', async () => {
    await (await mountCard(deadlines.open)).press(DONE)
    // Exactly one request shows that the second card doesn't live on an answer fetched before the
    // tick.
    expect((await mountCard(deadlines.none)).requests).toHaveLength(1)
  })

  it('offers a guest nothing to tick off, and no way on when it shows all', async () => {
    const { button } = await mountCard(deadlines.asGuest)
    expect([button(DONE), button('im Kalender')]).toEqual([undefined, undefined])
  })
})

describe('the events card', () => {
  it('names what began yesterday and goes on under today, and leaves out what is over', async () => {
    const { card } = events.free
    // Both days are counted from the card's first day, which is the one shown as today.
    const [yesterday, tomorrow] = [addDays(card.from, -1), addDays(card.from, 1)]
    // Messe covers the whole of today, hence "ganztägig" despite its clock times. Inventur ends on
    // today's date, and an end given as a bare day is exclusive, so it is already over.
    const entries = [
      entryOf('Messe', `${yesterday}T09:00`, `${tomorrow}T17:00`),
      entryOf('Inventur', yesterday, card.from),
    ]
    const answers = { [`GET /api/calendar?from=${card.from}&to=${card.to}`]: { items: entries } }
    const { text } = await mountCard({ card, answers })
    expect(text()).toMatch(/Heute\s*Messe\s*ganztägig/)
    expect(text()).not.toMatch(/Gestern|Inventur/)
  })

  it('opens a paper beside the chat, follows a path, and names only foreign sources', async () => {
    const { text, press, actions } = await mountCard(events.week)
    expect(text()).toContain('Leasing · outlook')
    expect(text()).not.toContain('zandro')

    await press('Skonto Brandner')
    await press('Wochenbericht')
    expect(actions.openCanvas).toHaveBeenCalledWith({ kind: 'document', documentId: 'brandner' })
    // Exactly once: opening the paper must go to the canvas and not navigate as well.
    expect(actions.navigate).toHaveBeenCalledExactlyOnceWith('/zeitplan')
  })
})

describe('the absences card', () => {
  it.each([
    ['team', 'Leyla'],
    ['nobodyAway', 'Niemand ist weg: 30.03.2026 – 12.04.2026'],
    ['balance', 'Rest 15,5 · 30 Anspruch · 2 Übertrag · 4 genommen · 12,5 geplant 2 Tage wegen Krankheit'],
    ['notLoaded', 'Wer wann weg ist: 04.05.2026 Im Kalender öffnen'],
  ] as const)('says of %s: %s', async (name, words) => {
    const { text } = await mountCard(absences[name])
    // Blanks are dropped on both sides, so the words and their order are checked but not the
    // spacing between elements.
    expect(text().replaceAll(' ', '')).toContain(words.replaceAll(' ', ''))
  })
})
