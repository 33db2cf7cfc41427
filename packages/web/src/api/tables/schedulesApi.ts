/*
 * Reads, changes and runs the assistant's recurring jobs through the shared request helpers.
 * Except for `remove`, each call passes its answer through a `usable…` check that fits its shape
 * before the caller gets it.
 */
import type { ActionLibrary } from '@vandrel/shared/wire/actions'
import type { Schedule, ScheduleBody, ScheduleRunResult } from '@vandrel/shared/wire/schedules'
import { apiRequest } from '../client'
import { path } from '../path'
import { inList, post } from '../post'
import { usableList, usablePage, usableRecord } from '../usableAnswer'

/**
 * Stands outside the object because `create` also needs it, as the lookup that `inList` compares
 * the new job with.
 */
const list = (signal?: AbortSignal) =>
  apiRequest<Schedule[]>('GET', '/api/schedules', { signal }).then(usableList)

/** Recurring jobs for the assistant. */
export const schedulesApi = {
  list,
  get: (id: string, signal?: AbortSignal) =>
    apiRequest<Schedule>('GET', path`/api/schedules/${id}`, { signal }).then(usableRecord),
  /** `known` are the jobs so far: one that looks the same is another. */
  create: (body: ScheduleBody, known: readonly Schedule[]) =>
    post<Schedule>('/api/schedules', body, inList(list, body, known)).then(usableRecord),
  patch: (id: string, body: ScheduleBody | { enabled: boolean }) =>
    apiRequest<Schedule>('PATCH', path`/api/schedules/${id}`, { body }).then(usableRecord),
  remove: (id: string) => apiRequest('DELETE', path`/api/schedules/${id}`),
  // Waits up to two minutes for the run's result.
  run: (id: string) =>
    post<ScheduleRunResult>(path`/api/schedules/${id}/run`, {}, 'same', { timeoutMs: 120_000 }).then(
      usableRecord,
    ),
  // An empty search is sent as no search at all. One request asks for up to 500 actions, and no
  // further page is fetched.
  schedulableActions: (q?: string, signal?: AbortSignal) =>
    apiRequest<Pick<ActionLibrary, 'items'>>('GET', '/api/actions/library', {
      query: { schedulable: true, q: q || undefined, limit: 500 },
      signal,
    }).then(usablePage),
}
