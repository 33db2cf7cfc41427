/*
 * Mounts the sheets for editing pages and signing and the tools panel, with the server, the file
 * store and the PDF library mocked. Each test sets the answers first, presses buttons as a user
 * would, and then reads the requests sent or the events emitted. Many cases are about timing: a
 * double press, an answer that is late or lost, a document that changes meanwhile.
 */
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { DocumentStamp } from '@vandrel/shared/wire/documentTools'
import type { FolderRights } from '@vandrel/shared/wire/folders'
import type { FirmMember } from '@vandrel/shared/wire/people'
import { enableAutoUnmount, flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { filingApi } from '@/api/tables/filingApi'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { membersApi } from '@/api/tables/membersApi'
import { loadDocumentFile } from '@/offline/documentFiles'
import { openPdf } from '@/platform/pdfLibrary'
import { useAuthStore } from '@/stores/auth'
import { sessionOf } from '@/testing/sessions'
import DocToolsPanel from './DocToolsPanel.vue'
import PageEditSheet from './pages/PageEditSheet.vue'
import { FIRST_PLACEMENT, onPage } from './sign/placement'
import SignSheet from './sign/SignSheet.vue'

vi.mock('@/api/tables/filingApi')
vi.mock('@/offline/documentFiles')
vi.mock('@/platform/pdfLibrary')
// Without this, sheets of earlier tests would stay mounted and go on reacting.
enableAutoUnmount(afterEach)

/**
 * With the teleport stubbed, a sheet's content is rendered in place, where the wrapper can find
 * its buttons.
 */
const global = { stubs: { teleport: true, RouterLink: { template: '<a><slot /></a>' }, InventoryHint: true } }
const doc = (given?: Partial<DocumentDetail>) =>
  ({
    id: 'a',
    sha256: '1',
    mime: 'application/pdf',
    docType: 'brief',
    pageCount: 2,
    pages: [],
    ...given,
  }) as DocumentDetail
/**
 * The `aria-label` goes before the text. Buttons that repeat for each page come in row order, so
 * index 1 is the second row.
 */
const buttons = (shown: VueWrapper, name: string) =>
  shown.findAll('button').filter((button) => (button.attributes('aria-label') ?? button.text()) === name)

beforeEach(() => {
  // The reset has to come before the spy below, since it would also take away the answer given
  // there.
  vi.resetAllMocks()
  setActivePinia(createPinia())
  vi.spyOn(api.documents, 'get').mockResolvedValue(doc())
})

describe('editing pages', () => {
  /** No page of the file can be drawn; without a number it can't even be opened. */
  async function opened(pageCount: number, numPages?: number) {
    // A function, so that a rejected promise arises only when somebody asks for it, not as an
    // unhandled rejection beforehand.
    const failing = () => Promise.reject(new Error('Invalid PDF'))
    vi.mocked(openPdf).mockImplementation(async () => {
      // Has just what `renderPageThumbs` touches: the `promise` of the file, its `numPages` and
      // `getPage`, and `destroy` for the `finally`.
      return {
        promise: numPages ? Promise.resolve({ numPages, getPage: failing }) : failing(),
        destroy() {},
      } as never
    })
    vi.spyOn(api.documents, 'list').mockRejectedValue(new ApiError(0, 'network', 'Kein Netz.'))
    const sheet = mount(PageEditSheet, { props: { doc: doc({ pageCount }), modelValue: true }, global })
    await flushPromises()
    return sheet
  }
  const saveButton = (sheet: VueWrapper) => buttons(sheet, 'Als neue Version speichern')[0]!

  // Either source may fall short: the record says 1 where the file has 100, or the file can't be
  // opened and gives 0. The larger number has to hold, or saving would drop 99 pages.
  it.each([
    ['the file', 1, 100],
    ['the record', 100, undefined],
  ])('keeps all pages when only %s knows how many there are', async (_who, pageCount, numPages) => {
    const sheet = await opened(pageCount, numPages)
    // Page 2 is turned and then moved up, which gives the order 2, 1, 3 to 100 with the turn still
    // on page 2.
    await buttons(sheet, 'Drehen')[1]!.trigger('click')
    await buttons(sheet, 'Nach oben')[1]!.trigger('click')
    // The second press comes before the first has been answered, and only one request may go out.
    await Promise.all([saveButton(sheet).trigger('click'), saveButton(sheet).trigger('click')])
    await flushPromises()
    expect(filingApi.editPages).toHaveBeenCalledExactlyOnceWith('a', {
      order: [2, 1, ...Array.from({ length: 98 }, (_, index) => index + 3)],
      ops: [{ op: 'rotate', page: 2, degrees: 90 }],
    })
  })

  it('saves nothing over a version that a colleague made meanwhile', async () => {
    const sheet = await opened(2, 2)
    // The server now holds another `sha256` than the sheet was opened with; an order made for 2
    // pages must not be applied to 5.
    vi.mocked(api.documents.get).mockResolvedValue(doc({ sha256: '2', pageCount: 5 }))
    await buttons(sheet, 'Drehen')[0]!.trigger('click')
    await saveButton(sheet).trigger('click')
    await flushPromises()
    expect(filingApi.editPages).not.toHaveBeenCalled()
  })

  it('says that a guest goes on reading a deleted page', async () => {
    const [userId, name] = ['tax', 'Sabine Ott']
    const rights = { effective: 'people', people: [{ userId, name }] } as FolderRights
    vi.spyOn(folderRightsApi, 'folder').mockResolvedValue(rights)
    const guest = { userId, name, role: 'guest' } as FirmMember
    vi.spyOn(membersApi, 'members').mockResolvedValue({ items: [guest], canManage: true })
    const sheet = await opened(2, 2)
    await sheet.setProps({ doc: doc({ folder: { id: 'bills' } as DocumentDetail['folder'] }) })
    await flushPromises()
    // The guest is known by now, but the notice waits until a page is deleted.
    expect(sheet.text()).not.toContain(name)
    await buttons(sheet, 'Seite löschen')[1]!.trigger('click')
    await flushPromises()
    expect(sheet.text()).toContain('Gäste lesen mit: Sabine Ott. Auch gelöschte Seiten')
  })

  // A failed fetch gives null for the page count, so the record's count of 1 stands.
  it('offers the one page of a file that could not be fetched, as without network', async () => {
    vi.mocked(loadDocumentFile).mockRejectedValueOnce(new ApiError(0, 'network', 'Kein Netz.'))
    expect(buttons(await opened(1, 1), 'Drehen')).toHaveLength(1)
  })

  // With 0 in the record and a file that can't be opened there is nothing to save. Four turns
  // bring the page back to 0 degrees, which equals the stored file.
  it('saves nothing when nobody knows, when nothing changed, or when no page is left', async () => {
    expect(saveButton(await opened(0)).element.disabled).toBe(true)

    const sheet = await opened(1, 1)
    for (let turn = 0; turn < 4; turn += 1) await buttons(sheet, 'Drehen')[0]!.trigger('click')
    expect(saveButton(sheet).element.disabled).toBe(true)
    await buttons(sheet, 'Seite löschen')[0]!.trigger('click')
    await saveButton(sheet).trigger('click')
    expect(filingApi.editPages).not.toHaveBeenCalled()
  })
})

describe('the panel', () => {
  // Builds a new object on each call, so a stamp changed by the panel can't also change what it is
  // compared with.
  const paid = () =>
    ({ id: 's', label: 'Bezahlt', date: '2026-03-05', x: 0.1, y: 0.1, page: 1 }) as DocumentStamp
  async function shown(given?: Partial<DocumentDetail>, canWrite = true) {
    // Answers only the first load; a test that switches documents sets the answer for the next one
    // itself.
    vi.mocked(filingApi.stamps).mockResolvedValueOnce({ items: [paid()] })
    const panel = mount(DocToolsPanel, { props: { doc: doc(given), canWrite }, global })
    await flushPromises()
    return panel
  }
  // The payload of the latest `stamps` event, which is what the panel last told its parent.
  const reported = (panel: VueWrapper) => panel.emitted('stamps')?.at(-1)?.[0]

  // Stamps are offered to readers too, while the other groups need the right to write, and
  // "Seiten" needs a PDF.
  it.each([
    ['application/pdf', true, ['Stempel', 'Seiten', 'Papierformular']],
    ['application/pdf', false, ['Stempel']],
    ['image/png', true, ['Stempel', 'Papierformular']],
    ['text/plain', true, []],
  ])('offers for %s (may write: %s) %j', async (mime, canWrite, groups) => {
    expect((await shown({ mime }, canWrite)).findAll('h3').map((head) => head.text())).toEqual(groups)
  })

  it('leaves a stamp where it was dropped, and puts it back when the server refuses', async () => {
    const panel = await shown()
    let refuse!: (failure: unknown) => void
    vi.mocked(filingApi.moveStamp).mockReturnValue(new Promise((_resolve, reject) => (refuse = reject)))
    // Not awaited, since the request stays open until `refuse` is called; the new place must
    // already be reported before that.
    void panel.vm.move('s', 0.5, 0.6, 2)
    await flushPromises()
    expect(reported(panel)).toMatchObject([{ x: 0.5, y: 0.6, page: 2 }])
    refuse(new ApiError(0, 'network', 'Kein Netz.'))
    await flushPromises()
    expect(reported(panel)).toEqual([paid()])
  })

  // The stamp is asked for on "a", the panel moves on to "b", and only then does the answer
  // arrive. Loading the stamps of "b" fails, so any stamp reported at the end could only be the
  // late one.
  it('never puts a late stamp on the next document', async () => {
    const panel = await shown()
    let answer!: (stamp: DocumentStamp) => void
    vi.mocked(filingApi.addStamp).mockReturnValue(new Promise((resolve) => (answer = resolve)))
    vi.mocked(filingApi.stamps).mockRejectedValue(new ApiError(0, 'network', 'Kein Netz.'))
    await buttons(panel, 'Bezahlt')[0]!.trigger('click')
    await panel.setProps({ doc: doc({ id: 'b' }) })
    await flushPromises()
    answer(paid())
    await flushPromises()
    expect(reported(panel)).toEqual([])
  })
})

it.each([
  ['takes its own signature that had arrived for done', 'Mia', 1],
  ['asks to look at a colleague’s newer version first', 'Ole', 0],
])('signs no paper twice after a lost answer, and %s', async (_case, createdBy, saved) => {
  await useAuthStore().setSession(sessionOf('Mia'))
  vi.mocked(filingApi.signature).mockResolvedValue({ image: 'Mia' })
  // The request fails as if the network had dropped, which leaves open whether the server has
  // signed. The newest version's `createdBy` settles it: Mia is the signed-in user, Ole is not.
  vi.mocked(filingApi.sign).mockRejectedValueOnce(new ApiError(0, 'network', 'Kein Netz.'))
  const version = { versionNo: 2, fileName: 'a.pdf', sizeBytes: 1, createdAt: '', createdBy, current: true }
  vi.spyOn(docRecordApi, 'loadVersions').mockResolvedValue({ current: 2, locked: null, items: [version] })
  const sheet = mount(SignSheet, { props: { doc: doc(), modelValue: true }, global })
  await flushPromises()
  async function press() {
    await buttons(sheet, 'Unterschreiben')[0]!.trigger('click')
    await flushPromises()
  }
  await press()
  const signed = doc({ sha256: 'signed' })
  vi.mocked(api.documents.get).mockResolvedValue(signed)
  // The paper now has a new `sha256`, both on the server and in the sheet, before the second
  // press.
  await sheet.setProps({ doc: signed })
  await flushPromises()
  await press()
  // Both cases end with a single request; only for Mia does the second press count as saved.
  expect(filingApi.sign).toHaveBeenCalledTimes(1)
  expect(sheet.emitted('saved') ?? []).toHaveLength(saved)
})

it('keeps a signature on the page when it grows or is dragged away', () => {
  // At a width of 0.6 the left edge can be at most 1 - 0.6 = 0.4, so the first place at 0.55 moves
  // left.
  expect(onPage({ ...FIRST_PLACEMENT, width: 0.6 }).x).toBeCloseTo(0.4)
  expect(onPage({ x: -1, y: 2, width: 0.3 })).toEqual({ x: 0, y: 0.97, width: 0.3 })
})
