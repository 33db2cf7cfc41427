/*
 * Checks what stays on the screen when changes shown at once are refused. The cases cover
 * overlapping writes to one field, a value changed by someone else meanwhile, and a session that
 * ends before the answer.
 */
import { expect, it } from 'vitest'
import { reactive } from 'vue'
import { sessionEnded } from './exchange'
import { optimistic } from './optimistic'
import { beginNextSession } from './session'

it.each([
  ['first refused, second taken', 'second'],
  ['second taken, first refused', 'second'],
  ['first taken, second refused', 'first'],
  ['second refused, first taken', 'first'],
  ['first refused, second refused', 'original'],
  ['second refused, first refused', 'original'],
])('of two writes to one field, "%s" leaves the %s', async (verdicts, expected) => {
  // Both writes are made before any verdict. If the first is refused, the second inherits
  // "original" as its value to go back to, so refusing both never brings "first" back.
  const task = reactive({ title: 'original' })
  const answers = new Map<string, (verdict: string) => Promise<unknown>>()
  for (const title of ['first', 'second']) {
    let settle!: (verdict: string) => void
    const sent = new Promise(
      (take, refuse) => (settle = (verdict) => (verdict === 'taken' ? take : refuse)(0)),
    )
    const written = Promise.allSettled([
      optimistic(
        (set) => set(task, { title }),
        () => sent,
      ),
    ])
    // Waits until the write has dealt with its verdict, so that the verdicts take effect in the
    // listed order.
    answers.set(title, (verdict) => (settle(verdict), written))
  }
  expect(task.title).toBe('second')

  for (const [title, verdict] of verdicts.split(', ').map((words) => words.split(' '))) {
    await answers.get(title!)!(verdict!)
  }
  expect(task.title).toBe(expected)
})

it('keeps what the server has told meanwhile, and throws the refusal on', async () => {
  const task = reactive({ title: 'original', done: false })
  const written = optimistic(
    (set) => set(task, { title: 'mine', done: true }),
    () => Promise.reject(new Error('refused')),
  )
  // Runs before the refusal is handled. The title is no longer "mine" and stays; `done` still
  // holds the written value and returns to false.
  task.title = 'of a colleague'
  await expect(written).rejects.toThrow('refused')
  expect(task).toEqual({ title: 'of a colleague', done: false })
})

it('puts nothing of the former user back into a store that the next one has taken over', async () => {
  const store = reactive({ rows: ['Befund'], opened: 'Befund' as string | null })
  const removed = optimistic(
    (set) => {
      set(store, { opened: null })
      const row = store.rows.pop()!
      // This undo must not run here, or "Befund" would reappear among the next user's rows.
      return () => void store.rows.push(row)
    },
    () => Promise.reject(sessionEnded()),
  )
  beginNextSession()
  await expect(removed).rejects.toMatchObject({ code: 'aborted' })
  expect(store).toEqual({ rows: [], opened: null })
})
