/*
 * Checks how `api.deadlines.patch` treats ticks over several calls, with `fetch` replaced by a
 * stub that notes each PATCH and answers other requests with the open deadlines. What counts is
 * both the order of what was sent and whether the caller sees an error.
 */
import { expect, it, vi } from 'vitest'
import { deadlineOf } from '@/testing/tasks'
import { api } from './api'

it('takes one’s own tick at a deadline back, and tells that a colleague had paid before', async () => {
  let open = [deadlineOf('mine', '2027-01-05')]
  const sent: unknown[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if (init?.method === 'PATCH')
      sent.push([String(url).split('/').pop(), JSON.parse(String(init.body)).status])
    return Response.json(init?.method === 'PATCH' ? {} : open)
  })
  await api.deadlines.patch('mine', 'done', '2027-01-05')
  // From here on the list is empty, as if all deadlines were done.
  open = []
  // Ticked off again, as after a lost answer, it is still one's own.
  await api.deadlines.patch('mine', 'done', '2027-01-05')
  await expect(api.deadlines.patch('paid by Leyla', 'done', '2027-01-05')).rejects.toThrow('schon erledigt')
  await api.deadlines.patch('mine', 'open')
  // The refused tick was sent as well: the error doesn't stand for a request held back.
  expect(sent).toEqual([
    ['mine', 'done'],
    ['mine', 'done'],
    ['paid%20by%20Leyla', 'done'],
    ['mine', 'open'],
  ])
})

it('opens a deadline again only after its slow tick: that would end it for good', async () => {
  const sent: unknown[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (_url, init) => {
    if (init?.method === 'PATCH') sent.push(JSON.parse(String(init.body)).status)
    return Response.json(init?.method === 'PATCH' ? {} : [deadlineOf('slip', '2027-01-05')])
  })
  // Both calls start at once; the second must wait by itself.
  await Promise.all([api.deadlines.patch('slip', 'done', '2027-01-05'), api.deadlines.patch('slip', 'open')])
  expect(sent).toEqual(['done', 'open'])
})
