/*
 * Checks how the forms store shares requests that run at the same time, and how it falls back on
 * the copy kept on the device. The api calls are replaced by spies, while the cache is really
 * written and read, under the id of the signed-in user.
 */
import { SITE_DIARY_FORM } from '@vandrel/shared'
import type { FormRecord } from '@vandrel/shared/wire/forms'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { saveCache } from '@/offline/listCache'
import { sessionOf } from '@/testing/sessions'
import { useAuthStore } from '../auth'
import { useFormsStore } from './forms'

const form = (id: string): FormRecord => ({
  id,
  name: id,
  description: '',
  schema: SITE_DIARY_FORM,
  status: 'active',
  submissions: 0,
  createdAt: '2026-01-05',
})
const noAnswer = new ApiError(0, 'network', 'Keine Verbindung.')

beforeEach(() => void setActivePinia(createPinia()))
afterEach(() => {
  vi.restoreAllMocks()
  localStorage.clear()
})

// The first load is still running when the second asks, so even a forced one gets the same promise
// and the list is fetched once.
it('lets who asks meanwhile wait for the list that is under way', async () => {
  const list = vi.spyOn(api.forms, 'list').mockResolvedValue([form('a')])
  const forms = useFormsStore()
  void forms.load()
  await forms.load(true)
  expect([forms.loaded, list.mock.calls.length]).toEqual([true, 1])
})

// Form 'a' is in the cache and is returned; 'b' is not, so the original failure reaches the
// caller.
it('opens a form without network as the device last saw it', async () => {
  await useAuthStore().setSession(sessionOf('anna'))
  await saveCache('forms', 'anna', [form('a')])
  vi.spyOn(api.forms, 'get').mockRejectedValue(noAnswer)
  expect((await useFormsStore().get('a')).name).toBe('a')
  await expect(useFormsStore().get('b')).rejects.toBe(noAnswer)
})

// Reading the cache for 'b' adds only ids that are not held yet, so the cached 'a' named 'alt'
// must not replace the one from the server.
it('puts no older copy in place of a form that the server has told', async () => {
  await useAuthStore().setSession(sessionOf('anna'))
  await saveCache('forms', 'anna', [{ ...form('a'), name: 'alt' }, form('b')])
  vi.spyOn(api.forms, 'get').mockResolvedValue(form('a'))
  const forms = useFormsStore()
  await forms.get('a')
  expect((await forms.copyOf('b'))?.name).toBe('b')
  expect((await forms.get('a')).name).toBe('a')
})

// Both calls have the key 'a:x' and share one promise, so the count goes from 0 to 1 and not to 2.
it('sends a filling once, whoever asks for it at the same time', async () => {
  vi.spyOn(api.forms, 'get').mockResolvedValue(form('a'))
  const submit = vi.spyOn(api.forms, 'submit').mockResolvedValue({ document: {} as never })
  const forms = useFormsStore()
  await forms.get('a')
  await Promise.all([1, 2].map(() => forms.submit('a', {}, { clientId: 'x' })))
  expect([submit.mock.calls.length, forms.items[0]?.submissions]).toEqual([1, 1])
})
