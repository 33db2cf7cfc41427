/*
 * Plays a server that stores an item but loses its answer, and checks that saving again changes
 * that item instead of adding a second.
 */
import { expect, it, vi } from 'vitest'
import { effectScope, nextTick, shallowRef } from 'vue'
import { inList, post } from '@/api/post'
import { useMadeOnce } from './useMadeOnce'

it('changes what stands there after a lost answer, and makes another one for the next opening', async () => {
  const stored: { id: string; name: string }[] = []
  // Kept apart from the storing, so that a test can make the answer fail after the item is already
  // in the list.
  const answer = vi.fn(async (made: object) => Response.json(made))
  vi.stubGlobal('fetch', async (_url: string, { body }: RequestInit) => {
    const made = { id: `t${stored.length}`, ...JSON.parse(String(body)) }
    stored.push(made)
    return answer(made)
  })
  const opening = shallowRef(1)
  const save = effectScope().run(() =>
    useMadeOnce(
      () => opening.value,
      (body: { name: string }) =>
        post(
          '/api/things',
          body,
          inList(async () => stored, body),
        ),
      async (made: { name: string }, { name }) => Object.assign(made, { name }),
    ),
  )!

  // The caller sees status 0, as if nothing had arrived, though 't0' is stored by then.
  answer.mockRejectedValueOnce(new TypeError('fetch failed'))
  await expect(save({ name: 'Monday' })).rejects.toMatchObject({ status: 0 })
  await save({ name: 'Tuesday' })
  await save({ name: 'Monday' }) // thought better of it, after another lost answer
  expect(stored).toEqual([{ id: 't0', name: 'Monday' }])

  opening.value = 2
  // Lets Vue's watchers see the new opening before the next save; from there on a save makes an
  // item of its own.
  await nextTick()
  await save({ name: 'Wednesday' })
  expect(stored).toHaveLength(2)
})
