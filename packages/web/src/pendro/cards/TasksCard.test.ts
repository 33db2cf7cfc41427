/*
 * Mounts the tasks card with prepared server answers, presses its buttons by their German labels
 * and reads back the text, the toasts and the recorded requests. The `server` object stays open to
 * change after mounting, so a test can let the same button fail first and succeed later. The cases
 * cover a retried action, a confirmed refusal, a task decided elsewhere, and when the card may say
 * that all is done.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { acceptConfirm } from '@/stores/confirm'
import { putAllInSight } from '@/testing/inSight'
import { mountCard } from '@/testing/mountCard'
import { taskOf } from '@/testing/tasks'
import { loadCardTasks } from './cardData'
import { Refusal, SERVER_TROUBLE } from './sampleKit'
import { samples } from './samples/tasks'

// `useCardData` holds back a repeated look until its card is near the view, so this is settled
// before a card is mounted.
putAllInSight()

const ALL_DONE = 'Alles erledigt – hier wartet nichts mehr.'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }) // on a busy machine, the list would load anew meanwhile
})
afterEach(() => vi.useRealTimers())

it.each([
  [3, ALL_DONE, 1],
  [14, 'Von diesen wartet keine mehr.', 0],
])('of %i tasks, keeps one whose action failed, and ends with "%s"', async (total, done, cheers) => {
  // Only `total` differs between the two cases. With 3 the card ends on the full praise and
  // celebrates once; with 14 it speaks only of its own tasks and doesn't celebrate.
  const { press, text, server, toasts, actions, requests } = await mountCard({
    ...samples.open,
    card: { ...samples.open.card, total },
  })
  await press('Später')
  expect(text()).not.toContain('Montagetermin')

  server['POST /api/tasks/werkzeug/action'] = SERVER_TROUBLE
  await press('Freigeben')
  expect(text()).toContain('Werkzeugbestellung')
  expect(actions.celebrate).not.toHaveBeenCalled()

  // Puts the sample's working answers back over the failing one, so the second press of the same
  // button goes through.
  Object.assign(server, samples.open.answers)
  await press('Freigeben')
  expect(text()).toContain(done)
  expect(actions.celebrate).toHaveBeenCalledTimes(cheers)
  expect(toasts()).toEqual(['Okay, ich erinnere Dich später.', SERVER_TROUBLE.message, 'Freigegeben.'])

  // Even without ids this goes through the shared task list, because `loadCardTasks` awaits the
  // list before it picks from it.
  await loadCardTasks([])
  const asked = requests.map(({ call }) => call)
  // One of them looks whether the failed action has arrived after all.
  expect(asked.filter((call) => call.startsWith('GET /api/tasks'))).toHaveLength(3)
  expect(asked.filter((call) => call === 'GET /api/today')).toHaveLength(2) // for the count in the frame
})

it('refuses no request of a colleague by a slip of the thumb', async () => {
  const { press, settle, requests, toasts } = await mountCard(samples.open)
  const refused = () => requests.some(({ call }) => call === 'POST /api/tasks/werkzeug/action')
  await press('Ablehnen')
  expect(refused()).toBe(false)
  // The first press only asks back. The request leaves after the confirmation, and `settle` lets
  // it finish before the toasts are read.
  await acceptConfirm()
  await settle()
  expect([refused(), toasts()]).toEqual([true, ['Abgelehnt.']])
})

it('takes out a task that was decided on another device', async () => {
  const { press, text, server, toasts } = await mountCard(samples.open)
  server['POST /api/tasks/werkzeug/action'] = new Refusal(409, 'Diese Aufgabe ist schon entschieden.')
  // The list that is loaded after the refusal no longer holds the task, which is what takes it off
  // the card.
  server['GET /api/tasks'] = []
  await press('Freigeben')
  // With faked timers, `vi.waitFor` moves the clock on at each check, so timers set along the way
  // can still fire.
  await vi.waitFor(() => expect(text()).not.toContain('Werkzeugbestellung'))
  expect(toasts()).toEqual(['Diese Aufgabe ist schon entschieden.'])
})

// 499 tasks stay under the list limit of 500, so an unknown id is really gone. At 500 the task may
// lie beyond the end of the list, and the card must not claim that all is done. Without ids it
// doesn't claim so either.
it.each([
  [['unknown'], 499, true],
  [['unknown'], 500, false],
  [[], 1, false],
])('with ids %j among %i tasks, all is done: %s', async (taskIds, length, isDone) => {
  const others = Array.from({ length }, (_, at) => taskOf(`other-${at}`))
  const { text } = await mountCard({
    card: { ...samples.allDone.card, taskIds },
    answers: { 'GET /api/tasks': others },
  })
  expect(text().includes(ALL_DONE)).toBe(isDone)
})
