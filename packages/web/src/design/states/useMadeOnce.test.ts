import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, shallowRef } from 'vue'
import { inList, post } from '@/api/post'
import { useToast } from '@/stores/toasts'
import { useMadeOnce } from './useMadeOnce'

interface Thing {
  id: string
  name: string
}

let stored: Thing[]
const answer = vi.fn(async (made: object) => Response.json(made))
const loseAnswer = () => answer.mockRejectedValueOnce(new TypeError('fetch failed'))

beforeEach(() => {
  stored = []
  vi.stubGlobal('fetch', async (_url: string, { body }: RequestInit) => {
    const made = { id: crypto.randomUUID(), ...JSON.parse(String(body)) }
    stored.push(made)
    return answer(made)
  })
})
afterEach(() => vi.unstubAllGlobals())

const create = (body: { name: string }, known?: Thing[]) =>
  post<Thing>(
    '/api/things',
    body,
    inList(async () => stored, body, known),
  )
const names = () => stored.map(({ name }) => name)

it('changes what stands there after a lost answer, and makes another one for the next opening', async () => {
  const opening = shallowRef(1)
  const save = effectScope().run(() =>
    useMadeOnce(
      () => opening.value,
      (body: { name: string }) => create(body),
      async (made: Thing, { name }) => Object.assign(made, { name }),
    ),
  )!

  loseAnswer()
  await expect(save({ name: 'Monday' })).rejects.toMatchObject({ status: 0 })
  await save({ name: 'Tuesday' })
  // The body equals the one that was sent first, so nothing is looked up; the thing found for
  // Tuesday is still remembered and gets changed back.
  await save({ name: 'Monday' }) // thought better of it, after another lost answer
  expect(names()).toEqual(['Monday'])

  opening.value = 2
  // The watcher on the opening runs only with the next flush; before that, Wednesday would still
  // overwrite the first thing.
  await nextTick()
  await save({ name: 'Wednesday' })
  expect(stored).toHaveLength(2)
})

it('leaves only the latest where each change makes another one, though answer after answer gets lost', async () => {
  const save = effectScope().run(() =>
    useMadeOnce(
      () => null,
      (body: { name: string }) => create(body),
      ({ id }: Thing, body) => {
        // Tuesday removes Monday and is stored, but its answer is lost as well. Wednesday must
        // therefore look for Tuesday, not for Monday again.
        stored = stored.filter((one) => one.id !== id)
        return create(body)
      },
    ),
  )!
  for (const name of ['Monday', 'Tuesday']) {
    loseAnswer()
    await expect(save({ name })).rejects.toMatchObject({ status: 0 })
  }
  await save({ name: 'Wednesday' })
  expect(names()).toEqual(['Wednesday'])
})

it('tells once that there are two of what can’t be changed, and of no older namesake', async () => {
  const older = { id: 'older', name: 'Friday' }
  stored = [older]
  const save = effectScope().run(() =>
    useMadeOnce(
      () => null,
      (body: { name: string }) => create(body, [older]),
    ),
  )!
  const said = () => useToast().toasts.length

  // Here the call fails before the server stores anything, so only the older Friday could be
  // found, and `known` rules it out.
  vi.stubGlobal('fetch', vi.fn(fetch).mockRejectedValueOnce(new TypeError('fetch failed')))
  await expect(save({ name: 'Friday' })).rejects.toMatchObject({ status: 0 })
  await save({ name: 'Saturday' })
  expect(said()).toBe(0)

  loseAnswer()
  await expect(save({ name: 'Sunday' })).rejects.toMatchObject({ status: 0 })
  await save({ name: 'Holiday' })
  await save({ name: 'Workday' })
  expect(names()).toEqual(['Friday', 'Saturday', 'Sunday', 'Holiday', 'Workday'])
  expect(said()).toBe(1)
})
