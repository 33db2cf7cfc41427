/*
 * Lets a test handle folders and papers by name while the server works with ids. Signing in
 * happens once, and the helpers then share that caller. Names are looked up anew on every use, so
 * a folder or paper must exist by then. Uploading ends in the same wait that a test can start
 * itself with an id.
 */
import { expect, vi } from 'vitest'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { Folder, FolderTablePage } from '@vandrel/shared/wire/folders'
import type { DemoCaller, TestServer } from './startTestServer'

/** The demo firm's archive as one person uses it: folders and papers go by their names. */
export async function archiveOf(server: TestServer, person: DemoCaller) {
  const call = await server.callerFor(person)
  const get = async (path: string) => (await call('GET', path)).body

  const folder = async (name: string): Promise<Folder> =>
    (await get('/folders')).find((one: Folder) => one.name === name)

  // Takes the first match among at most 200 listed papers, then fetches it again by id for its
  // details. Without a match it throws.
  async function paper(titleStart: string): Promise<DocumentDetail> {
    const { items } = await get('/documents?limit=200')
    return get(`/documents/${items.find(({ title }: DocumentDetail) => title.startsWith(titleStart)).id}`)
  }

  async function table(name: string, query: Record<string, string> = {}): Promise<FolderTablePage> {
    return get(`/folders/${(await folder(name)).id}/table?${new URLSearchParams(query)}`)
  }

  /** Uploads a text or a file and waits until it is read. */
  async function upload(content: string | File, path = '/documents'): Promise<DocumentDetail> {
    const form = new FormData()
    form.append(
      'file',
      content instanceof File ? content : new File([content], 'scan.txt', { type: 'text/plain' }),
    )
    return whenRead((await call('POST', path, form)).body.document.id)
  }

  function whenRead(id: string): Promise<DocumentDetail> {
    // A failing `expect` is what makes `waitFor` try again, for up to ten seconds. Any status but
    // `processing` ends the wait, `error` too.
    return vi.waitFor(async () => {
      const document = await get(`/documents/${id}`)
      expect(document.status).not.toBe('processing')
      return document
    }, 10_000)
  }

  const move = async (documentIds: string[], name: string) =>
    call('POST', `/folders/${(await folder(name)).id}/documents`, { documentIds })

  return { call, get, folder, paper, table, upload, whenRead, move }
}

export type Archive = Awaited<ReturnType<typeof archiveOf>>
