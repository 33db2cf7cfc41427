/*
 * Checks where a document's file comes from: the few held in memory, a request shared by all who
 * ask, or the copy on the device when the server can't be reached. The held files live in the
 * module, so each test starts with a new session, which empties them.
 */
import 'fake-indexeddb/auto'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { beforeEach, expect, it, vi } from 'vitest'
import { api } from '@/api/tables/api'
import { ApiError } from '@/api/errors'
import { beginNextSession } from '@/api/session'
import { sha256Hex } from '@/platform/sha256'
import { loadDocumentFile } from './documentFiles'
import { keepOffline } from './documents'

const fetched = vi.spyOn(api.documents, 'fileBlob')

beforeEach(() => {
  beginNextSession()
  fetched.mockReset().mockImplementation(async (id) => new Blob([`file ${id}`]))
})

it('fetches a file once for all who ask, and keeps the last four', async () => {
  const load = (...ids: string[]) => Promise.all(ids.map((id) => loadDocumentFile(id, 'hash')))
  const [one, same] = await load('1', '1')
  expect(one).toBe(same)
  // Now 1, 2, 3 and 4 are held. Asking for 1 again makes the order 2, 3, 4, 1, so 5 pushes out 2.
  await load('2', '3', '4')
  await load('1') // now the newest
  await load('5')
  fetched.mockClear()
  await load('1', '3', '4', '5')
  expect(fetched).not.toHaveBeenCalled()
  await load('2')
  expect(fetched).toHaveBeenCalledTimes(1)
})

it('gives nobody the files of the session before', async () => {
  await loadDocumentFile('1')
  beginNextSession()
  await loadDocumentFile('1')
  expect(fetched).toHaveBeenCalledTimes(2)
})

it('takes a web page for the file only when it has the hash of the file', async () => {
  // Only HTML is checked against the hash, since a document may itself be a web page.
  const page = new Blob(['Bitte anmelden'], { type: 'text/html' })
  fetched.mockResolvedValue(page)
  await expect(loadDocumentFile('7', 'v1')).rejects.toMatchObject({ code: 'unusable_answer' })
  expect(await loadDocumentFile('7', await sha256Hex(await page.arrayBuffer()))).toBe(page)
})

it('takes the copy kept on the device only when no answer comes, and asks again next time', async () => {
  await keepOffline({ id: '1', sha256: 'v1', title: 'Plan' } as DocumentDetail, new Blob(['kept']))

  fetched.mockRejectedValue(new ApiError(0, 'network', 'Kein Netz'))
  expect(await (await loadDocumentFile('1', 'v1')).text()).toBe('kept')
  // The kept copy has the hash `v1`, so it can't stand in for `v2`.
  await expect(loadDocumentFile('1', 'v2')).rejects.toThrow('Kein Netz')
  // A refusal is an answer, so the copy is not used. It wasn't held in memory either, or `v1`
  // would come back without a request.
  fetched.mockRejectedValue(new ApiError(403, 'forbidden', 'Kein Zugriff'))
  await expect(loadDocumentFile('1', 'v1')).rejects.toThrow('Kein Zugriff')
})
