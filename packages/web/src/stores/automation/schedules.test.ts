/*
 * Runs the schedules store against a stubbed fetch whose list already holds a job with the same
 * content as the one to be created.
 */
import { createPinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { useSchedulesStore } from './schedules'

it('plans a job beside an older one that looks the same, also after a dead line', async () => {
  const body = {
    name: 'Morgenbericht',
    prompt: 'Was ist fällig?',
    cadence: { kind: 'daily', time: '07:00' },
  } as const
  const stored = [{ ...body, id: 'older' }]
  const answerPost = vi.fn(async () => {
    stored.push({ ...body, id: 'newer' })
    return Response.json(stored.at(-1))
  })
  vi.stubGlobal('fetch', (_url: string, { method }: RequestInit) =>
    method === 'POST' ? answerPost() : Promise.resolve(Response.json(stored)),
  )
  const store = useSchedulesStore(createPinia())
  await store.load()

  // This post fails before anything is stored, so the list still holds only 'older'. The failed
  // create must reject instead of taking that job for its own, and the next one must return
  // 'newer'.
  answerPost.mockRejectedValueOnce(new TypeError('fetch failed'))
  await expect(store.create(body as never)).rejects.toMatchObject({ status: 0 })
  expect(await store.create(body as never)).toMatchObject({ id: 'newer' })
})
