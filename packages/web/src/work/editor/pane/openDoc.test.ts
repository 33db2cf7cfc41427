/*
 * Tests an open document from typing through autosave, backups and conflicts to printing, filing
 * and copying. The server is the variable onServer: the mocked save refuses an outdated version
 * with 409, and otherwise stores the body and raises the version by one. Tests play a colleague by
 * changing onServer directly, and play a broken connection by exchanging the function that each
 * save awaits first. openPane mounts the composables in a bare component, pause moves the fake
 * clock past the autosave delay, and the results are read from the server, the screen, the toasts
 * and the backups.
 */
import { docPlainText, makeText, paragraph } from '@vandrel/shared'
import type { CompanyRecord } from '@vandrel/shared/wire/company'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { EditorDoc, EditorDocSave } from '@vandrel/shared/wire/editor'
import type { DocumentFiling, FolderRights } from '@vandrel/shared/wire/folders'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { defineComponent, ref } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { noteNews, noteOvertaken } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { api } from '@/api/tables/api'
import { editorDocsApi } from '@/api/tables/editorDocsApi'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { acceptConfirm, cancelConfirm, confirmState } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'
import { lateAnswer } from '@/testing/lateAnswer'
import { rangesByComment } from '../comments/commentMarks'
import { loadLocalDrafts } from '../model/localDraft'
import { useDocActions, type DocActions } from './useDocActions'
import { useDocLifetime } from './useDocLifetime'
import { useOpenDoc, type OpenDoc } from './useOpenDoc'

vi.mock('@/stores/folders', () => ({ useFoldersStore: () => ({}) }))
// The id has to be the one that backups() asks for, or the drafts written by a pane would not be
// found.
vi.mock('@/stores/auth', () => ({ useAuthStore: () => ({ user: { id: 'me' }, canWrite: true }) }))

const docOf = (...lines: string[]) => ({
  type: 'doc',
  content: lines.map((line) => paragraph(makeText(line))),
})
/**
 * Drops empty lines, so that neither blank paragraphs nor the gaps between blocks count in a
 * comparison.
 */
const linesOf = (content: unknown) => docPlainText(content).split('\n').filter(Boolean)
/**
 * Fetched once for the whole module, so toasts outlive the pane that raised them and have to be
 * dismissed after each test.
 */
const toast = useToast()
const toastTexts = () => toast.toasts.map(({ text }) => text)

/**
 * Filled by openPane and emptied after each test, so that a test which fails halfway leaves no
 * pane running into the next one.
 */
const closers: (() => Promise<void>)[] = []
let onServer: EditorDoc
/**
 * The bodies that reached the server, including those it then refused for their version. A save
 * that fails on its way is not among them.
 */
let saves: EditorDocSave[]
/** Awaited by each save before it reaches the server. */
let line: () => unknown

/**
 * Shared by all tests, which is why those that count its calls clear it first.
 */
const printPage = vi.fn()

/**
 * The rejected promise is made when a save awaits it and not here, so none lies around unhandled.
 * Status 0 stands for a request that got no answer.
 */
const goOffline = () => (line = () => Promise.reject(new ApiError(0, 'network', 'Keine Verbindung.')))
const goOnline = () => (line = () => {})
/**
 * The server stores the save but the pane sees a network error. Having sent version 1, the pane
 * still believes in 1 while the server is at 2. The double call at the end takes the connection
 * down and fails at once, and it stays down until goOnline.
 */
function loseNextAnswer() {
  const arrive = vi.mocked(editorDocsApi.save).getMockImplementation()!
  vi.mocked(editorDocsApi.save).mockImplementationOnce(async (id, body) => {
    await arrive(id, body)
    return goOffline()()
  })
}
/**
 * Goes past the mocked save, so nothing is added to the list of saves. The next save of a pane
 * that holds the former version gets a 409.
 */
const colleagueSaves = (...lines: string[]) =>
  (onServer = { ...onServer, content: docOf(...lines), version: onServer.version + 1 })

beforeEach(() => {
  // Promises stay real, so mocked answers settle without the clock being moved, while delays such
  // as that of the autosave pass only when a test advances them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  localStorage.clear()
  goOnline()
  saves = []
  const content = docOf('Anrede', 'Mitte', 'Gruß')
  onServer = {
    id: 'a',
    title: 'Brief',
    kind: 'letter',
    content,
    meta: {},
    version: 1,
    caseId: null,
    updatedAt: '',
  }
  vi.spyOn(api.settings.company, 'get').mockResolvedValue({ smallBusiness: false } as CompanyRecord)
  // The pane gets a copy. With the object itself, edits to its meta could show up on the server
  // without having been saved.
  vi.spyOn(editorDocsApi, 'get').mockImplementation(async () => structuredClone(onServer))
  vi.spyOn(editorDocsApi, 'save').mockImplementation(async (_id, body) => {
    await line()
    // Noted before the version is checked, so a refused save counts as one that arrived.
    saves.push(body)
    if (body.version !== onServer.version) throw new ApiError(409, 'conflict', 'Geändert.')
    // Fields that the body leaves out keep the server's value, as saves send just what changed.
    return (onServer = { ...onServer, ...body, version: body.version + 1 })
  })
})
afterEach(async () => {
  // Closing may save once more, so it has to happen while the mocks and the fake clock are still
  // in place. Taking the closers out of the list also leaves it empty for the next test.
  for (const close of closers.splice(0)) await close()
  // Walks over a copy, since dismissing changes the list itself.
  for (const { id } of [...toast.toasts]) toast.dismiss(id)
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/**
 * The composables have to run within a component's setup, because they hang on its lifetime.
 * Mounting runs the setup at once, so both variables are set by the time they are read. The final
 * flush lets the first load finish.
 */
async function openPane() {
  let open!: OpenDoc
  let actions!: DocActions
  const nothing = () => {}
  const Pane = defineComponent(() => {
    open = useOpenDoc()
    actions = useDocActions({
      ...open,
      finalizeAsk: ref(0),
      showDetails: nothing,
      unreadDate: () => null,
      loadLetterhead: async () => {},
      print: printPage,
      onDeleted: nothing,
    })
    useDocLifetime(open.doc, 'a', { open: () => open.doc.load('a'), onClosed: () => open.editor.destroy() })
    return () => null
  })
  // Both routes lead to a component that renders nothing, and no router view is mounted, so going
  // to another document opens no second pane.
  const routes = [
    { path: '/', component: Pane },
    { path: '/dokumente/:id', name: 'editor', component: Pane },
  ]
  const router = createRouter({ history: createMemoryHistory(), routes })
  const pane = mount(Pane, { global: { plugins: [createPinia(), router] } })
  let isOpen = true
  // May be called twice, by the test and again after it; the second call unmounts nothing. The 10
  // ms let work that the closing has begun come to its end.
  async function close() {
    if (isOpen) pane.unmount()
    isOpen = false
    await vi.advanceTimersByTimeAsync(10)
  }
  closers.push(close)
  await flushPromises()
  return {
    ...open,
    actions,
    close,
    shown: () => linesOf(open.editor.getJSON()),
    // One before the end of the document is the place inside the last paragraph, behind its words.
    // With the three starting lines the size is 8 + 7 + 6 = 21, so '!' goes in at 20 and gives
    // 'Gruß!'.
    type: (text: string) =>
      open.editor.commands.insertContentAt(open.editor.state.doc.content.size - 1, text),
  }
}

/**
 * Longer than the delay of the autosave, so that whatever was changed before has been sent when it
 * returns.
 */
const pause = () => vi.advanceTimersByTimeAsync(1300)
/**
 * Gives the last line of each backup, as that is where type() writes. The newest backup comes
 * first.
 */
const backups = async () => (await loadLocalDrafts('a', 'me')).map(({ content }) => linesOf(content).at(-1))

describe('saving', () => {
  it('sends only the fields that changed, and leaves a blank title as it was typed', async () => {
    const { doc, type } = await openPane()
    await pause()
    // Opening alone must not count as an edit, although it puts content into the editor.
    expect(saves).toEqual([])

    type('!')
    await pause()
    expect(Object.keys(saves[0]!)).toEqual(['content', 'meta', 'version'])
    expect(doc.status.text).toBe('Version 2 · gespeichert')

    doc.rename('  ')
    await pause()
    // The server gets a name for the blank title, while the field keeps the two spaces, so that
    // the user can go on typing in it.
    expect([onServer.title, doc.title]).toEqual(['Ohne Titel', '  '])
  })

  it('saves a title that is changed back while its save runs', async () => {
    const { doc } = await openPane()
    const slow = lateAnswer<void>()
    // Holds the first save back before it reaches the server. By then the title equals the last
    // confirmed one again, so a plain comparison with that would skip the second save and leave
    // 'Kündigung' on the server.
    line = () => slow.promise
    doc.rename('Kündigung')
    await pause()
    doc.rename('Brief')
    slow.give()
    await pause()
    expect(saves.map(({ title }) => title)).toEqual(['Kündigung', 'Brief'])
  })

  it('saves by itself after a failure that no event of the network ends', async () => {
    const { doc, type } = await openPane()
    // The connection itself stays up, so no online event will come to start another try. The
    // rejection replaces the mocked server once and is therefore not counted: the single save is
    // the later one.
    vi.mocked(editorDocsApi.save).mockRejectedValueOnce(new ApiError(502, 'http_502', 'Neustart'))
    type('!')
    await pause()
    expect(doc.status.text).toBe('Offline – auf diesem Gerät gesichert')
    await vi.advanceTimersByTimeAsync(15_000)
    expect([doc.saveState, saves.length]).toEqual(['saved', 1])
  })

  // The photo goes out with the first save and starts the wait. Three pauses make 3.9 seconds, in
  // which both later words stay unsaved but are backed up. Another 13 seconds bring the clock to
  // 16.9, past the 15 after the first save, so the second one has gone out and the backup is gone.
  it('sends photos at most every 15 seconds, and keeps on the device what waits', async () => {
    const { doc, editor, type } = await openPane()
    const photo = `data:image/png;base64,${'A'.repeat(1_000_000)}`
    editor.commands.insertContentAt(0, { type: 'image', attrs: { src: photo } })
    await pause()
    type(' eins')
    await pause()
    type(' zwei')
    await pause()
    expect([saves.length, doc.dirty, await backups()]).toEqual([1, true, ['Gruß eins zwei']])
    await vi.advanceTimersByTimeAsync(13_000)
    expect([saves.length, doc.dirty, await backups()]).toEqual([2, false, []])
  })

  it('backs up a save that is still under way when the tab goes', async () => {
    const { type } = await openPane()
    const slow = lateAnswer<void>()
    line = () => slow.promise
    type(' und Kuss')
    await pause()
    // False means that a listener has prevented the event, which makes the browser ask before it
    // closes the tab.
    expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(false)
    expect(await backups()).toEqual(['Gruß und Kuss'])

    slow.give()
    await flushPromises()
    expect(await backups()).toEqual([])
  })

  // The second pane opens while the save of the first is still held back. Loading without waiting
  // would show 'Gruß' and offer the user their own words as a draft.
  it('lets the next pane of a document wait for the last save of the former', async () => {
    const first = await openPane()
    const slow = lateAnswer<void>()
    line = () => slow.promise
    first.type('!')
    await first.close()
    const second = await openPane()
    slow.give()
    await flushPromises()
    expect(second.shown().at(-1)).toBe('Gruß!')
    expect(second.doc.draft).toBeNull()
  })

  it('saves and keeps nothing of a deleted document, not even the last words of its panels', async () => {
    const { doc, close } = await openPane()
    void doc.forget('a')
    // Plays a panel that reports a last change after the document was forgotten. That must neither
    // start a save nor leave a backup when the pane closes.
    doc.touch()
    await close()
    expect([saves, await backups(), toastTexts()]).toEqual([[], [], []])
  })

  it('never saves the empty page over a document that it could not read', async () => {
    const { doc, editor, editable } = await openPane()
    // Throws once what ProseMirror throws for an unknown node type. showContent answers that with
    // false, and from then on the page shown is not the document: even a new title must not cause
    // a save.
    vi.spyOn(editor.schema, 'nodeFromJSON').mockImplementationOnce(() => {
      throw new RangeError('Unknown node type')
    })
    await doc.load('a')
    doc.rename('Neu')
    await pause()
    expect(saves).toEqual([])
    expect([editable.value, editor.isEditable]).toEqual([false, false])
    expect(toastTexts()).toEqual(['Ein Teil dieses Dokuments ließ sich nicht lesen.'])
  })

  it('makes nothing of a text that the server does not have', async () => {
    const { actions, type } = await openPane()
    const file = vi.spyOn(editorDocsApi, 'file')
    goOffline()
    type('!')
    // The server makes the file from its own text, so a download with unsaved words would lack
    // them. It is therefore not even asked for.
    await actions.download('pdf')
    expect(file).not.toHaveBeenCalled()
    await expect(actions.ensureSaved()).rejects.toThrow('Gerade keine Verbindung')
  })

  it('says what the reader of a downloaded or filed PDF would wonder at', async () => {
    vi.spyOn(editorDocsApi, 'export').mockResolvedValue({ document: { id: 'paper' } })
    // Looking up where the paper was filed fails here, so the toast names no project. Filing
    // itself has worked and is still reported as done.
    vi.spyOn(api.documents, 'get').mockRejectedValue(new ApiError(0, 'network', 'Keine Verbindung.'))
    vi.spyOn(editorDocsApi, 'file').mockResolvedValue(new Blob(['%PDF']))
    onServer = { ...onServer, content: docOf('{{anrede}}') }
    const { actions } = await openPane()
    await actions.download('pdf')
    const odd = expect.stringContaining('Im Text steht noch {{anrede}}.')
    expect(toastTexts()).toEqual([odd])
    await actions.fileInto('pdf')
    expect(toastTexts()).toEqual(expect.arrayContaining(['Als PDF abgelegt.', odd]))
  })

  // The newer version is put on the screen instead of being printed, so that the user sees the
  // correction first. When the server can't be asked, the shown text is the best there is and gets
  // printed.
  it('prints no version that a colleague has corrected, and the shown one without a connection', async () => {
    printPage.mockClear()
    const { actions, shown } = await openPane()
    colleagueSaves('Anrede', 'Teurer', 'Gruß')
    await actions.print()
    expect([shown()[1], printPage.mock.calls.length]).toEqual(['Teurer', 0])

    vi.mocked(editorDocsApi.get).mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
    await actions.print()
    expect(printPage).toHaveBeenCalledOnce()
  })

  it('prints the paper of a letter that was filed, which may be signed, until its words are changed', async () => {
    printPage.mockClear()
    const file = vi.spyOn(editorDocsApi, 'file').mockResolvedValue(new Blob(['%PDF']))
    // The filed version equals the current one, which makes the filed paper stand for this text.
    // Printing then fetches that file and leaves the page alone.
    onServer = { ...onServer, exportedDocumentId: 'pdf', filedVersion: onServer.version }
    const { actions, type } = await openPane()
    await actions.print()
    expect([file.mock.calls, printPage.mock.calls.length]).toEqual([[['a', 'pdf']], 0])

    file.mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
    // Not awaited yet, because printing waits for the answer to the question that is checked next.
    const printing = actions.print()
    await vi.waitFor(() => expect(confirmState.current?.request.title).toBe('Ohne Unterschrift drucken?'))
    expect(printPage).not.toHaveBeenCalled()
    await acceptConfirm()
    await printing
    type('!')
    await actions.print()
    // The two requests for the file are the successful one and the failed one. After the '!' the
    // paper no longer matches the words, so the page is printed without asking for the file a
    // third time.
    expect([file.mock.calls.length, printPage.mock.calls.length]).toEqual([2, 2])
  })

  it('asks before a copied letter is printed with its title as subject', async () => {
    printPage.mockClear()
    // The meta holds no subject, so the title would be printed in its place, and this one still
    // says that it is a copy.
    onServer = { ...onServer, title: 'Kopie von Absage Hofer' }
    const { actions } = await openPane()
    const printing = actions.print()
    await vi.waitFor(() => expect(confirmState.current?.request.text).toContain('„Kopie von Absage Hofer“'))
    cancelConfirm()
    await printing
    expect(printPage).not.toHaveBeenCalled()
  })

  // The first refusal also puts the newer text on the screen. The second call passes because the
  // user has now had it before them, with nothing else changed.
  it('lets nobody issue or send a version that they have not seen', async () => {
    const { actions, shown } = await openPane()
    colleagueSaves('Anrede', 'Teurer', 'Gruß')
    await expect(actions.ensureSaved()).rejects.toThrow('Bitte prüf es noch einmal.')
    expect(shown()).toEqual(['Anrede', 'Teurer', 'Gruß'])
    await actions.ensureSaved()

    const billing = { status: 'final', billingType: 'rechnung', number: 'RE-1' } as const
    onServer = { ...onServer, version: 3, billing } // the answer to their own press got lost
    await expect(actions.ensureSaved()).rejects.toThrow('schon abgeschlossen')
  })

  it('deletes no text of a colleague that the user has not seen', async () => {
    const remove = vi.spyOn(editorDocsApi, 'remove').mockResolvedValue(undefined)
    const { actions, type, shown } = await openPane()
    // The question and its answer have to run side by side, since the deletion waits for the
    // dialog.
    const askAndAccept = () => Promise.all([actions.askDelete(), acceptConfirm()])
    colleagueSaves('Anrede', 'Ein langer Brief', 'Gruß')
    await askAndAccept()
    expect([shown()[1], remove.mock.calls.length]).toEqual(['Ein langer Brief', 0])
    expect(toastTexts().at(-1)).toContain('Bitte prüf es noch einmal.')

    // The version on the server is again ahead of the one the pane knows, but this time through
    // the user's own save. That must not be taken for a colleague's text, so the deletion goes
    // through.
    loseNextAnswer()
    type('!')
    await pause()
    goOnline()
    await askAndAccept()
    expect(remove).toHaveBeenCalledOnce()
  })

  // With no text typed there is nothing to save, and with '!' a save comes first. The news has to
  // reach the user on both ways, and it stops them once: the second call passes.
  it.each(['', '!'])(
    'says once that the invoice of a reminder was paid meanwhile, after typing "%s"',
    async (typed) => {
      const { doc, actions, type } = await openPane()
      const outdated = 'Rechnung RE-1 ist inzwischen bezahlt.'
      onServer = { ...onServer, outdated } // which leaves the version as it is
      type(typed)
      await expect(actions.ensureSaved()).rejects.toThrow(outdated)
      expect(doc.doc?.outdated).toBe(outdated)
      await actions.ensureSaved()
    },
  )
})

it('looks again when something has changed elsewhere, but not beneath a sheet, nor over what is being typed', async () => {
  const { doc, actions, type, shown } = await openPane()
  // Tells the pane that something it may depend on has changed, and gives it 200 ms to react.
  const look = () => Promise.all([noteOvertaken('/api/invoices/a/cancel'), vi.advanceTimersByTimeAsync(200)])
  const sheet = document.body.appendChild(document.createElement('div'))
  sheet.setAttribute('aria-modal', 'true')
  colleagueSaves('Anrede', 'Teuer', 'Gruß')
  await look()
  // The refusal shows that the look was put off while the sheet lay on top: the colleague's
  // version had not been taken over yet.
  await expect(actions.ensureSaved()).rejects.toThrow('Bitte prüf es noch einmal.')

  sheet.remove()
  colleagueSaves('Anrede', 'Teurer', 'Gruß')
  await look()
  expect(shown()[1]).toBe('Teurer')

  type('!')
  colleagueSaves('Anrede', 'Billiger', 'Gruß')
  await look()
  // The unsaved '!' keeps the colleague's newer line off the page, as loading it would wipe out
  // what is being typed.
  expect(shown().slice(1)).toEqual(['Teurer', 'Gruß!'])

  // Takes the server's text and with it ends the unsaved state, so that the looks that follow are
  // free to update the page.
  await doc.reloadFromServer()
  const billing = { status: 'cancelled', billingType: 'rechnung', number: 'RE-1' } as const
  onServer = { ...onServer, billing } // which leaves the version as it was
  await look()
  expect(doc.doc?.billing).toEqual(billing)
  // Neither the billing nor the filed paper raises the version, so comparing versions alone would
  // miss both changes.
  onServer = { ...onServer, exportedDocumentId: 'pdf' }
  await look()
  expect(doc.doc?.exportedDocumentId).toBe('pdf')
})

it('keeps on the screen what was saved after it began to look for a newer version', async () => {
  const { actions, type, shown } = await openPane()
  const slow = lateAnswer<EditorDoc>()
  // The answer is held back and later given with the state from before the '!' was saved. It is
  // older than what the pane has by then, so it must not be put on the page.
  vi.mocked(editorDocsApi.get).mockReturnValueOnce(slow.promise)
  const before = onServer
  const looking = actions.ensureSaved()
  await flushPromises()
  type('!')
  await pause()
  slow.give(before)
  await looking
  expect(shown().at(-1)).toBe('Gruß!')
})

// The old invoice gave 14 days, from 1 to 15 December, and the copy keeps that term: 4 January
// becomes 18 January. The service date is set to the new day instead of keeping its distance of
// one day.
it('dates the copy of an invoice anew, with the term that it names', async () => {
  vi.setSystemTime('2027-01-04T09:00')
  const create = vi.spyOn(editorDocsApi, 'create').mockResolvedValue({ ...onServer, id: 'b' })
  const meta = { date: '2026-12-01', dueDate: '2026-12-15', serviceDate: '2026-11-30' }
  onServer = { ...onServer, kind: 'invoice', meta, billing: { status: 'draft', billingType: 'rechnung' } }
  const { actions, snapshot } = await openPane()
  await actions.copyDoc()
  expect(create.mock.calls[0]![0].meta).toMatchObject({
    date: '2027-01-04',
    dueDate: '2027-01-18',
    serviceDate: '2027-01-04',
  })
  // The original that is still open must keep its dates, so the copy has to get a meta of its own.
  expect(snapshot()!.meta).toMatchObject(meta)
})

it('names what a copy keeps of the customer unseen: the next one’s invoice had the former one’s VAT id', async () => {
  vi.spyOn(editorDocsApi, 'create').mockResolvedValue({ ...onServer, id: 'b' })
  onServer = { ...onServer, caseId: 'k', meta: { buyerVatId: 'DE123456789', leitwegId: '05711-1-67' } }
  const { actions } = await openPane()
  await actions.copyDoc()
  // These fields are easily overlooked when the copy is meant for another customer, so the toast
  // lists each one that was taken along.
  expect(toastTexts()).toEqual(['Kopie angelegt. Übernommen: Projekt, USt-IdNr. des Kunden und Leitweg-ID.'])
})

it('names the project that a copied letter is filed in: the next client’s lay in the former one’s file', async () => {
  vi.spyOn(editorDocsApi, 'export').mockResolvedValue({ document: { id: 'paper' } })
  const paper = vi.spyOn(api.documents, 'get')
  paper.mockResolvedValueOnce({ case: { name: 'Ursula Wallner' } } as DocumentDetail)
  // The second lookup fails after the filing has worked. The toast then just leaves out the
  // project, and no error is shown.
  paper.mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
  const { actions } = await openPane()
  await actions.fileInto('pdf')
  await actions.fileInto('pdf')
  expect(toastTexts()).toEqual(['Als PDF abgelegt. Projekt: „Ursula Wallner“.', 'Als PDF abgelegt.'])
})

// The rights come from the folder in which the paper of the original lies. A copy has no such
// paper, so a letter meant for admins gets a warning, while one open to the company needs none.
it.each([
  ['admins', 'Kopie angelegt. Anders als das Original ist sie für alle offen, die hier schreiben dürfen.'],
  ['company', 'Kopie angelegt.'],
])('says who reads the copy of a letter whose paper is for: %s', async (effective, told) => {
  vi.spyOn(editorDocsApi, 'create').mockResolvedValue({ ...onServer, id: 'b' })
  vi.spyOn(ablageApi.documents, 'ablage').mockResolvedValue({ folder: { id: 'f' } } as DocumentFiling)
  vi.spyOn(folderRightsApi, 'folder').mockResolvedValue({ effective } as FolderRights)
  onServer = { ...onServer, kind: 'letter', exportedDocumentId: 'paper' }
  const { actions } = await openPane()
  await actions.copyDoc()
  expect(toastTexts()).toEqual([told])
})

it('dates the copy of a letter today', async () => {
  vi.setSystemTime('2027-01-04T09:00')
  const create = vi.spyOn(editorDocsApi, 'create').mockResolvedValue({ ...onServer, id: 'b' })
  onServer = { ...onServer, meta: { date: '2026-01-05' } }
  const { actions } = await openPane()
  await actions.copyDoc()
  // Compared as a whole, so the copy may not gain a due date or a service date that the original
  // did not have.
  expect(create.mock.calls[0]![0].meta).toEqual({ date: '2027-01-04' })
})

// The last three values tell whether the original was written as a small business, whether the
// firm is one now, and what the copy must say. Offers and invoices follow the firm of today, while
// a credit note keeps the value of the original.
it.each([
  ['offer', 'became a small business', 'angebot', false, true, true],
  ['invoice', 'became a small business', 'rechnung', false, true, true],
  ['invoice', 'stopped being one', 'rechnung', true, false, false],
  ['invoice', 'stopped being one, after a credit note', 'gutschrift', true, false, true],
] as const)(
  'taxes the copy of an %s like the firm that %s',
  async (kind, _, billingType, was, isNow, copied) => {
    vi.mocked(api.settings.company.get).mockResolvedValue({ smallBusiness: isNow } as CompanyRecord)
    const create = vi.spyOn(editorDocsApi, 'create').mockResolvedValue({ ...onServer, id: 'b' })
    onServer = { ...onServer, kind, meta: { billingType, smallBusiness: was } }
    const { actions } = await openPane()
    await actions.copyDoc()
    expect(create.mock.calls[0]![0].meta!.smallBusiness).toBe(copied)
  },
)

describe('a save whose answer was lost', () => {
  // Leaves the server at version 2 with 'Kündigung' and 'Gruß eins', while the pane still counts
  // from version 1 and holds ' zwei' unsaved. The connection is back at the end, but no event
  // tells the pane so.
  async function afterLostAnswer() {
    const pane = await openPane()
    loseNextAnswer()
    pane.doc.rename('Kündigung')
    pane.type(' eins')
    await pause()
    pane.type(' zwei')
    await pause()
    goOnline()
    return pane
  }

  it('is no conflict, even when it takes two tries to learn that', async () => {
    const { doc } = await afterLostAnswer()
    // The save is refused for its version, and the request that would show whose text is there
    // fails too. Until that is known the state has to be offline, since a conflict would ask the
    // user about their own words.
    vi.mocked(editorDocsApi.get).mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
    await doc.saver.flush()
    expect(doc.saveState).toBe('offline')

    doc.rename('Brief')
    await pause()
    expect([onServer.title, ...linesOf(onServer.content)]).toEqual([
      'Brief',
      'Anrede',
      'Mitte',
      'Gruß eins zwei',
    ])
    expect([doc.saveState, toastTexts(), await backups()]).toEqual(['saved', [], []])
  })

  it('does not hide what a colleague has saved since', async () => {
    const { doc } = await afterLostAnswer()
    // The text on the server is still the one sent from here, so the subject is the one trace of
    // the colleague. Comparing the text alone would take this for the lost save and overwrite the
    // subject.
    onServer = { ...onServer, meta: { subject: 'Dach' }, version: onServer.version + 1 }
    await doc.saver.flush()
    expect([doc.saveState, onServer.meta]).toEqual(['conflict', { subject: 'Dach' }])
  })

  it('stands once when a colleague has gone on from it', async () => {
    const { doc, shown } = await afterLostAnswer()
    expect(linesOf(onServer.content)).toEqual(['Anrede', 'Mitte', 'Gruß eins'])
    colleagueSaves('Liebe Frau Hofer', 'Mitte', 'Gruß eins')
    await doc.saver.flush()
    // The merge has to start from 'Gruß eins', which the server had received. Starting from the
    // last confirmed 'Gruß' would count ' eins' as added on both sides.
    await doc.mergeWithServer()
    expect(shown()).toEqual(['Liebe Frau Hofer', 'Mitte', 'Gruß eins zwei'])
  })
})

describe('backups', () => {
  // The pane closes while the connection is still down, so its words are left in a backup and
  // nowhere else. The connection returns afterwards for whatever the test does next.
  async function writeOffline(text: string) {
    const pane = await openPane()
    goOffline()
    pane.type(text)
    await pause()
    expect(pane.doc.status.text).toBe('Offline – auf diesem Gerät gesichert')
    await pane.close()
    goOnline()
  }

  it('keeps an undecided backup through later failures and saves, and offers one after the other', async () => {
    await writeOffline(' eins')
    await writeOffline(' zwei')
    const { doc, type, shown } = await openPane()
    expect(doc.draftHint).toBe('Sie sind noch nicht beim Server angekommen.')
    type(' drei')
    await pause()
    // Saving ' drei' has moved the server on from the text that the backups were based on.
    // Restoring is now a merge, and the hint has to say so.
    expect(doc.draftHint).toContain('führt beide zusammen')
    expect(await backups()).toEqual(['Gruß zwei', 'Gruß eins'])

    // The newest backup, ' zwei', is offered first and dropped here, which brings up ' eins'. It
    // changed the same line as the saved ' drei', so both versions end up one below the other.
    await doc.dropDraft()
    await doc.restoreDraft()
    expect(shown().slice(-2)).toEqual(['Gruß drei', 'Gruß eins'])
    expect(linesOf(onServer.content)).toEqual(shown())
    expect([doc.draft, await backups()]).toEqual([null, []])
  })

  it('keeps what was written in each of two windows, and removes only what arrived', async () => {
    const [one, other] = [await openPane(), await openPane()]
    // Both windows write the same words, so their backups differ in the visit and not in the text.
    // Each further round replaces the window's own backup, which is why two remain and not six.
    goOffline()
    for (const text of [' eins', ' und', ' mehr']) {
      for (const pane of [one, other]) {
        pane.type(text)
        await pause()
        await pane.doc.backupLocally()
      }
    }
    other.type(' zwei')
    await pause()
    await other.doc.backupLocally()
    expect(await backups()).toEqual(['Gruß eins und mehr zwei', 'Gruß eins und mehr'])

    goOnline()
    // One window's save arrives, and its own backup goes with it. The other window's holds words
    // that the server does not have and must survive.
    await one.doc.saver.flush()
    expect(await backups()).toEqual(['Gruß eins und mehr zwei'])
  })

  it('is at hand while the document can’t be loaded, and goes on in a new one when it was deleted', async () => {
    await writeOffline(' unterwegs')
    vi.mocked(editorDocsApi.get).mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
    const { doc, actions, shown } = await openPane()
    // Loading has failed, so there is no document, but the backup is on the device and is offered
    // all the same.
    expect([doc.doc, linesOf(doc.draft?.content).at(-1)]).toEqual([null, 'Gruß unterwegs'])
    window.dispatchEvent(new Event('offline'))
    // Coming back online loads the document again. The backup stays an offer beside the server's
    // text and does not slip into it.
    window.dispatchEvent(new Event('online'))
    await flushPromises()
    expect([shown().at(-1), linesOf(doc.draft?.content).at(-1)]).toEqual(['Gruß', 'Gruß unterwegs'])

    // This time the document is gone for good, so the backup can't be restored into it. It goes on
    // as a new document and is removed from the device once that exists.
    vi.mocked(editorDocsApi.get).mockRejectedValueOnce(new ApiError(404, 'not_found', 'Gelöscht.'))
    await doc.load('a')
    const create = vi.spyOn(editorDocsApi, 'create').mockResolvedValue({ ...onServer, id: 'b' })
    await actions.saveDraftAsNew()
    expect(linesOf(create.mock.calls[0]![0].content).at(-1)).toBe('Gruß unterwegs')
    expect(await backups()).toEqual([])
  })

  // Restoring puts the words on the page, but the save that follows fails. Removing the backup at
  // that point would leave no copy of them outside the pane, and the success message would be
  // untrue.
  it('keeps a restored backup on the device until it is saved', async () => {
    await writeOffline(' eins')
    const { doc } = await openPane()
    goOffline()
    await doc.restoreDraft()
    expect(await backups()).toEqual(['Gruß eins'])
    expect(toastTexts()).not.toContain('Wiederhergestellt und gespeichert.')
  })

  it('hold the project that was chosen, though no word was changed', async () => {
    const { doc, close } = await openPane()
    goOffline()
    // Nothing in the text changes, so a backup that compared or kept just the words would lose the
    // choice of project.
    doc.caseId = 'hofer'
    doc.touch()
    await pause()
    await close()
    goOnline()

    await (await openPane()).doc.restoreDraft()
    expect([onServer.caseId, await backups()]).toEqual(['hofer', []])
  })

  it('are merged with what a colleague has written since', async () => {
    await writeOffline(' eins')
    colleagueSaves('Liebe Frau Hofer', 'Mitte', 'Gruß')
    // The kind is changed on the server as well. The backup still carries 'letter', but the user
    // never chose that over something else, so the colleague's kind has to win.
    onServer.kind = 'offer'
    const { doc, shown } = await openPane()
    expect(doc.draftHint).toContain('führt beide zusammen')
    await doc.restoreDraft()
    expect(shown()).toEqual(['Liebe Frau Hofer', 'Mitte', 'Gruß eins'])
    expect([linesOf(onServer.content), onServer.kind]).toEqual([shown(), 'offer'])
    expect(toastTexts().at(-1)).toContain('die Änderungen der anderen sind drin, Deine auch')
    expect([doc.draft, await backups()]).toEqual([null, []])
  })

  // Two things hold the letter back, one after the other: first the undecided backup, then the
  // line that both have changed. After the restore it stands there in both versions, and it must
  // not go out like that.
  it('are decided on, and so is a place with two versions, before the text is issued or goes out', async () => {
    await writeOffline(' eins')
    colleagueSaves('Anrede', 'Mitte', 'Gruß zwei')
    const { doc, actions, shown } = await openPane()
    await expect(actions.ensureSaved()).rejects.toThrow('stell sie erst wieder her oder verwirf sie')
    await doc.restoreDraft()
    expect(shown().slice(-2)).toEqual(['Gruß zwei', 'Gruß eins'])
    await expect(actions.ensureSaved()).rejects.toThrow('noch zwei Fassungen')
  })

  it('double no line of a save that had arrived without an answer', async () => {
    const row = (description: string, unitPrice: number) => ({
      description,
      quantity: 1,
      unit: 'Stk',
      unitPrice,
    })
    onServer.meta = { positions: [row('Tür', 148)] }
    const { doc, positions, close } = await openPane()
    loseNextAnswer()
    // The price 155 reaches the server without an answer, and 160 stays in the backup. Measured
    // against the 148 of the beginning, both sides would have changed the row and it could come
    // out twice. Measured against the save that was sent, just the user's 160 is new.
    for (const price of ['155', '160']) {
      positions.rows[0]!.unitPrice = price
      doc.touch()
      await pause()
    }
    await close()
    goOnline()
    expect(onServer.meta.positions).toEqual([row('Tür', 155)])
    onServer = { ...onServer, version: 3, meta: { positions: [row('Tür', 155), row('Kran', 320)] } }

    await (await openPane()).doc.restoreDraft()
    expect(onServer.meta.positions).toEqual([row('Tür', 160), row('Kran', 320)])
  })

  // The server's last line already holds the words of the backup, whether or not the first line
  // was changed by someone else. There is nothing left to decide, so the backup is removed without
  // a question.
  it.each(['Anrede', 'Liebe Frau Hofer'])(
    'are not offered when all is on the server, below „%s“',
    async (first) => {
      await writeOffline(' eins')
      colleagueSaves(first, 'Mitte', 'Gruß eins')
      expect([(await openPane()).doc.draft, await backups()]).toEqual([null, []])
    },
  )
})

describe('a conflict', () => {
  // The colleague's save raises the version to 2 while the pane still sends 1. The server's text
  // is not one that was sent from here, so the refusal is a real conflict.
  async function inConflict() {
    const pane = await openPane()
    colleagueSaves('Liebe Frau Hofer', 'Mitte', 'Gruß')
    pane.type('!')
    await pause()
    expect(pane.doc.saveState).toBe('conflict')
    return pane
  }

  // Each way is the name of a method, followed by the text it must leave. Afterwards the screen
  // and the server hold the same lines, whichever way was taken.
  it.each([
    ['mergeWithServer', ['Liebe Frau Hofer', 'Mitte', 'Gruß!']],
    ['keepMine', ['Anrede', 'Mitte', 'Gruß!']],
    ['reloadFromServer', ['Liebe Frau Hofer', 'Mitte', 'Gruß']],
  ] as const)('ends with %s, and its toast with it', async (way, lines) => {
    const { doc, shown } = await inConflict()
    await doc[way]()
    expect([shown(), linesOf(onServer.content), doc.saveState]).toEqual([lines, lines, 'saved'])
    // The button of this toast loads the document anew, so once the conflict is over a late press
    // could take away unsaved words.
    expect(toastTexts()).not.toContain('Jemand hat dieses Dokument inzwischen geändert.')
  })

  it('offers what was not saved after loading anew, also when the next words are saved', async () => {
    const { doc, shown } = await inConflict()
    await doc.reloadFromServer()
    // The save of the new title must not clear the backup, as it does not contain the words that
    // were set aside when loading anew.
    doc.rename('Angebot')
    await pause()
    expect([onServer.title, linesOf(doc.draft?.content).at(-1), await backups()]).toEqual([
      'Angebot',
      'Gruß!',
      ['Gruß!'],
    ])
    await doc.restoreDraft()
    expect(shown()).toEqual(['Liebe Frau Hofer', 'Mitte', 'Gruß!'])
    // The title was not changed in the backup, so restoring it leaves the newer 'Angebot' in
    // place.
    expect([onServer.title, linesOf(onServer.content), await backups()]).toEqual(['Angebot', shown(), []])
  })

  describe('with a colleague who keeps their own text over what was saved here', () => {
    const addition = ', und ein Parkplatz im Hof bleibt frei'

    it.each([
      ['is merged with all of it', '!'],
      ['brings it back from an offer, when nothing was typed since', ''],
    ])('%s', async (_, typedSince) => {
      const { doc, type, shown } = await openPane()
      type(addition)
      await pause()
      // The colleague's text is newer but lacks the addition that was already saved, as if they
      // had kept their own version over it.
      colleagueSaves('Liebe Frau Hofer', 'Mitte', 'Gruß')
      if (typedSince) type(typedSince)
      // With '!' typed, this runs into a conflict, which the merge then solves. With nothing typed
      // there is no save that could be refused, so the look that follows has to notice the loss
      // and offer the words as a draft.
      await pause()
      await doc.lookAgain()
      await (typedSince ? doc.mergeWithServer() : doc.restoreDraft())
      const lines = ['Liebe Frau Hofer', 'Mitte', `Gruß${addition}${typedSince}`]
      expect([shown(), linesOf(onServer.content)]).toEqual([lines, lines])
    })

    it('offers nothing when they have only put it differently', async () => {
      const { doc, type } = await openPane()
      type(addition)
      await pause()
      // One word of the addition is replaced and the rest still stands. That is a colleague's edit
      // and no loss, so offering the old wording would only be a nuisance.
      colleagueSaves('Anrede', 'Mitte', `Gruß${addition.replace('bleibt', 'ist')}`)
      await doc.lookAgain()
      expect(doc.draft).toBeNull()
    })
  })

  describe('with a colleague beside whoever reads', () => {
    beforeEach(() => {
      // The time of the newest entry follows the version, so the history changes exactly when a
      // colleague has saved.
      const at = () => `${onServer.version}`
      vi.spyOn(editorDocsApi, 'history').mockImplementation(async () => [
        { actor: 'Leyla', actorKind: 'user', label: 'Bearbeitet', at: at() },
      ])
    })

    it('shows what they write, also when the line broke off as they left', async () => {
      const { lookBeside, shown } = await openPane()
      await lookBeside(true)
      colleagueSaves('Neu')
      // The history tells of a change, but fetching the document fails. The page keeps its text,
      // and the change must not be ticked off as seen: the look after the colleague has left still
      // brings it.
      vi.mocked(editorDocsApi.get).mockRejectedValueOnce(new ApiError(0, 'network', 'Weg.'))
      await lookBeside(true)
      expect(shown()).toEqual(['Anrede', 'Mitte', 'Gruß'])
      await lookBeside(false)
      expect(shown()).toEqual(['Neu'])

      // Counts from zero here. The history has not moved on since the last look, so the whole
      // document must not be fetched again.
      vi.mocked(editorDocsApi.get).mockClear()
      await lookBeside(true)
      expect(editorDocsApi.get).not.toHaveBeenCalled()
    })

    it('leaves a field that is entered while the server answers', async () => {
      const { lookBeside, shown } = await openPane()
      const field = document.body.appendChild(document.createElement('input'))
      colleagueSaves('Neu')
      const slow = lateAnswer<EditorDoc>()
      vi.mocked(editorDocsApi.get).mockReturnValueOnce(slow.promise)
      const looking = lookBeside(true)
      await flushPromises()
      // The user enters the field after the request has gone out, so checking the focus before the
      // request is not enough. It has to be checked again when the answer is there.
      field.focus()
      slow.give(onServer)
      await looking
      expect(shown()).toEqual(['Anrede', 'Mitte', 'Gruß'])
      // Removing the field takes the focus with it, and the text that was held back can be shown
      // at the next look.
      field.remove()
      await lookBeside(false)
      expect(shown()).toEqual(['Neu'])
    })
  })

  it('leaves the caret in its line when a colleague has written above it', async () => {
    const { doc, editor, shown } = await openPane()
    // 6 + 2 + 5 + 1 = 14: the first paragraph takes its six letters and two boundaries, then one
    // more opens the second, and the caret stands behind its five letters.
    editor.commands.setTextSelection('Anrede'.length + 2 + 'Mitte'.length + 1)
    colleagueSaves('Liebe Frau Hofer', 'Danke', 'Mitte', 'Gruß')
    await doc.lookAgain()
    editor.commands.insertContent('!')
    expect(shown()).toEqual(['Liebe Frau Hofer', 'Danke', 'Mitte!', 'Gruß'])
  })

  it('goes away with the right to see it, unless own words wait to be saved', async () => {
    const { doc, type } = await openPane()
    vi.mocked(editorDocsApi.get).mockRejectedValue(new ApiError(404, 'not_found', 'Weg.'))
    type('!')
    // The server no longer gives the document out, but the '!' is still unsaved. Clearing the page
    // now would throw it away, so the document stays until the save has gone through.
    await doc.lookAgain()
    expect(doc.doc?.id).toBe('a')
    await pause()
    await doc.lookAgain()
    expect([doc.doc, doc.title, doc.loadError]).toEqual([null, '', 'Weg.'])

    vi.mocked(editorDocsApi.get).mockResolvedValue(onServer)
    // The document can be read again, and word of some change is enough to make the pane fetch it
    // once more without the user's doing.
    noteNews()
    await pause()
    expect([doc.doc?.id, doc.loadError]).toEqual(['a', null])
  })

  // Each row gives what happens on the server before the news arrives and the state that the
  // waiting words must end in. In all three the document no longer counts as gone, even when the
  // save itself fails again.
  it.each([
    ['saves the own words', () => {}, 'saved'],
    ['asks about those of a colleague', () => colleagueSaves('Neu'), 'conflict'],
    [
      'keeps them while the line fails',
      () => vi.mocked(editorDocsApi.save).mockRejectedValueOnce(new ApiError(0, 'network', 'Weg.')),
      'offline',
    ],
  ])('is no longer called gone once its project is open again, and %s', async (_, meanwhile, state) => {
    const { doc, type } = await openPane()
    vi.mocked(editorDocsApi.save).mockRejectedValueOnce(new ApiError(404, 'not_found', 'Weg.'))
    type('!')
    await pause()
    expect(doc.isGone).toBe(true)
    meanwhile()
    noteNews()
    await pause()
    expect([doc.saveState, doc.isGone]).toEqual([state, false])
  })

  it('leaves no nameless copy when that turns out only then', async () => {
    const create = vi.spyOn(editorDocsApi, 'create').mockResolvedValue({ ...onServer, id: 'b' })
    const { actions } = await openPane()
    // The document turns out to be gone when the copy is being made. No copy may be created from
    // what is left in the pane.
    vi.mocked(editorDocsApi.get).mockRejectedValue(new ApiError(404, 'not_found', 'Weg.'))
    await actions.copyDoc()
    expect(create).not.toHaveBeenCalled()
  })

  it('leaves colleagues their comments when the own text is kept, and brings back none that is done with', async () => {
    const by = { author: 'Jonas', authorId: null, at: '' }
    const note = (id: string, text = id, resolved = false) => ({ id, text, ...by, resolved })
    // The bold mark is there besides, so that each text carries more than the comment's mark.
    const marked = (text: string, id: string) =>
      paragraph(makeText(text, [{ type: 'comment', attrs: { id } }, { type: 'bold' }]))
    onServer.content = {
      type: 'doc',
      content: [marked('Anrede', 'deleted there'), marked('Mitte', 'begun'), marked('Gruß', 'done')],
    }
    onServer.meta = {
      comments: [note('deleted here'), note('deleted there'), note('done'), note('begun', '')],
    }
    const { doc, comments, shown, editor } = await openPane()
    // Deletes the first comment on the user's side, while the colleague's list still has it. The
    // deletion has to hold.
    comments.shift()
    doc.touch()
    colleagueSaves('Liebe Frau Hofer', 'Mitte', 'Gruß')
    // The colleague has deleted one comment, resolved another, filled in the one that was begun,
    // and added a new one. Keeping the own text must not undo any of that, so the result is their
    // list without the first entry.
    const theirs = [note('deleted here'), note('done', 'done', true), note('begun', 'Frist?'), note('new')]
    onServer.meta = { comments: theirs }
    await pause()
    await doc.keepMine()
    expect([shown()[0], comments]).toEqual(['Anrede', theirs.slice(1)])
    expect([linesOf(onServer.content)[0], onServer.meta.comments]).toEqual(['Anrede', theirs.slice(1)])
    // The own text is kept with marks on all three lines, but a mark may stay just where its
    // comment is still open. The deleted and the resolved one lose theirs.
    expect([...rangesByComment(editor.state.doc).keys()]).toEqual(['begun'])
  })

  it('merges no mark of a comment back in that a colleague is done with', async () => {
    const done = { id: 'done', text: 'Frist?', author: 'Jonas', authorId: null, at: '', resolved: false }
    const marked = paragraph(makeText('Gruß', [{ type: 'comment', attrs: { id: 'done' } }]))
    Object.assign(onServer, { content: { type: 'doc', content: [marked] }, meta: { comments: [done] } })
    const { doc, editor, type } = await openPane()
    colleagueSaves('Gruß')
    onServer.meta = { comments: [{ ...done, resolved: true }] }
    // The user's line still carries the mark and has changed, so a merge that took it over as it
    // is would bring the mark back.
    type('!')
    await pause()
    await doc.mergeWithServer()
    expect(rangesByComment(editor.state.doc).size).toBe(0)
  })

  it('merges what was typed while the server answered, and leaves nothing of before to undo', async () => {
    const { doc, type, editor } = await inConflict()
    const merging = doc.mergeWithServer()
    // Typed after the merge has begun, so the merge has to read the editor when the answer is
    // there and not when it was asked for: 'Gruß!' becomes 'Gruß!!'.
    type('!')
    await merging
    expect(linesOf(onServer.content).at(-1)).toBe('Gruß!!')
    // The earlier steps belong to the text from before the merge and would take out the wrong
    // words in this one. The '?' shows that the history works on from here.
    expect(editor.can().undo()).toBe(false)
    type('?')
    expect(editor.can().undo()).toBe(true)
  })

  // The user did not touch the project, so the colleague's choice holds. The kind was changed on
  // both sides and can have just one value, and there the user's own wins.
  it('leaves the document in the project that a colleague has put it in', async () => {
    const { doc } = await inConflict()
    Object.assign(onServer, { caseId: 'hofer', kind: 'offer' })
    doc.kind = 'report'
    await doc.mergeWithServer()
    expect([onServer.caseId, doc.caseId, onServer.kind]).toEqual(['hofer', 'hofer', 'report'])
  })

  it('says so when a field had no room for both versions', async () => {
    // Both sides have moved away from 'Brief', and a title can't hold two versions like the text
    // can. The own one wins, and the toast has to name the field, as nothing in the document shows
    // it.
    const { doc } = await inConflict()
    onServer.title = 'Mahnung'
    doc.rename('Kündigung')
    await doc.mergeWithServer()
    expect(toastTexts()).toEqual([
      'Zusammengeführt. Titel habt ihr beide geändert – dort gilt jetzt Deine Fassung.',
    ])
  })

  it('stays when the server is out of reach, and backs up every further edit', async () => {
    const { doc, type } = await inConflict()
    // The merge can't fetch the other text, so the conflict remains. Nothing is saved while it
    // lasts, which makes the backup the one place that has the '?'.
    vi.mocked(editorDocsApi.get).mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
    await doc.mergeWithServer()
    type('?')
    await pause()
    expect([doc.saveState, toastTexts().at(-1)]).toEqual(['conflict', 'Keine Verbindung.'])
    expect(await backups()).toEqual(['Gruß!?'])
  })
})

describe('a document that a colleague has issued meanwhile', () => {
  // Raises the version like a colleague's save and makes the invoice final, but leaves the content
  // as it is.
  const issue = () =>
    (onServer = {
      ...onServer,
      kind: 'invoice',
      meta: { number: 'RE-1' },
      version: onServer.version + 1,
      billing: { status: 'final', billingType: 'rechnung', number: 'RE-1' },
    })

  it.each([
    ['at the next save', async () => {}],
    ['when the conflict is merged', async ({ doc }: OpenDoc) => doc.mergeWithServer()],
    ['when the own version is kept', async ({ doc }: OpenDoc) => doc.keepMine()],
  ])('is shown as it was issued, %s, and the own text can go on as another', async (way, decide) => {
    const pane = await openPane()
    issue()
    // Fails the request that follows the refused save, so the pane can't learn yet that the
    // document was issued and treats it as a plain conflict. Merging or keeping the own version
    // then has to find that out. In the first case the request succeeds and the save finds out by
    // itself.
    if (!way.startsWith('at'))
      vi.mocked(editorDocsApi.get).mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
    pane.type('!')
    await pause()
    await decide(pane)
    // The issued text replaces the own one and is locked, while the '!' lives on in the backup.
    // Without that, nothing could go on as a new document.
    expect([pane.shown().at(-1), pane.meta.number, pane.editable.value]).toEqual(['Gruß', 'RE-1', false])
    expect([pane.doc.saveState, pane.doc.dirty, toastTexts()]).toEqual(['saved', false, []])
    expect(await backups()).toEqual(['Gruß!'])

    const create = vi.spyOn(editorDocsApi, 'create').mockResolvedValue({ ...onServer, id: 'b' })
    await pane.actions.saveDraftAsNew()
    expect(linesOf(create.mock.calls[0]![0].content).at(-1)).toBe('Gruß!')
    expect([pane.doc.draft, await backups()]).toEqual([null, []])
  })

  it('holds what had arrived without an answer, so that nothing is offered again', async () => {
    onServer.kind = 'invoice'
    const pane = await openPane()
    loseNextAnswer()
    pane.type('!')
    await pause()
    // The '!' is on the server, but the pane has had no answer and must keep its backup for the
    // time being.
    expect(await backups()).toEqual(['Gruß!'])
    issue()
    goOnline()
    await pane.doc.saver.flush()
    expect([pane.shown().at(-1), pane.meta.number]).toEqual(['Gruß!', 'RE-1'])
    // The issued document contains the '!', so the backup has nothing to add and must be removed
    // instead of being offered.
    expect([pane.doc.draft, await backups()]).toEqual([null, []])
  })
})

describe('live drafting', () => {
  it('saves no half draft, and leaves the document as it was when drafting fails', async () => {
    const { doc, liveDraft, shown, editor } = await openPane()
    liveDraft.liveStart()
    liveDraft.liveText('# Titel\n\nHalber')
    // A change of another field would normally start a save, and that save would carry the half
    // draft along.
    doc.rename('Neu')
    await pause()
    expect([shown()[0], editor.isEditable]).toEqual(['Halber', false])
    expect(linesOf(onServer.content)[0]).toBe('Anrede')

    liveDraft.liveDone(null)
    // Null tells that the drafting has failed. The old text returns, the editor is opened again,
    // and nothing is left waiting to be saved.
    expect([shown()[0], editor.isEditable, doc.dirty]).toEqual(['Anrede', true, false])
  })

  it('keeps what has come so far when the pane closes', async () => {
    const { liveDraft, close } = await openPane()
    liveDraft.liveStart()
    liveDraft.liveText('Bis hierher')
    await close()
    // What has been drafted so far goes above the old lines, and closing the pane saves it as if
    // it were finished.
    expect(linesOf(onServer.content)).toEqual(['Bis hierher', 'Anrede', 'Mitte', 'Gruß'])
  })
})

it('brings removed positions back in their order, but not into another version of the document', async () => {
  const row = (description: string) => ({ description, quantity: 1, unit: 'Stk', unitPrice: 5 })
  onServer.meta = { positions: [row('Tür'), row('Zarge')] }
  const { doc, positions, editor } = await openPane()
  // Counts the table's blocks in the text. The rows are kept apart from it in the meta, so the
  // test checks both after each step.
  const blocks = () => editor.getJSON().content.filter(({ type }) => type === 'positions').length

  positions.remove()
  await pause()
  expect([blocks(), onServer.meta.positions]).toEqual([0, []])
  // Presses the button of the toast, which must bring back the block along with both rows in their
  // old order.
  toast.toasts[0]!.action!.onClick()
  await pause()
  expect([blocks(), onServer.meta.positions]).toEqual([1, [row('Tür'), row('Zarge')]])
  expect(editor.state.doc.lastChild?.type.name).toBe('positions') // where they had stood, and not at the caret

  positions.remove()
  // Undoing in the editor does the same as the button, rows included. The toast has to go then,
  // since a later press would bring the table back a second time.
  editor.commands.undo()
  await pause()
  expect([blocks(), onServer.meta.positions]).toEqual([1, [row('Tür'), row('Zarge')]])
  expect(toastTexts()).not.toContain('Positionen entfernt.')

  positions.remove()
  // The page now shows the server's version, and putting the removed rows into that would mix two
  // versions. The offer must end with the reload.
  await doc.reloadFromServer()
  expect(toastTexts()).not.toContain('Positionen entfernt.')
})

// With no rows left, the block in the text is all there is to remove, so neither the removal nor
// its undoing may depend on finding rows.
it('removes a table whose positions were all deleted before, and brings it back', async () => {
  onServer.meta = { positions: [] }
  onServer.content = { type: 'doc', content: [paragraph(makeText('Anrede')), { type: 'positions' }] }
  const { positions, editor } = await openPane()
  const lastBlock = () => editor.state.doc.lastChild?.type.name

  positions.remove()
  expect(lastBlock()).toBe('paragraph')
  toast.toasts[0]!.action!.onClick()
  expect(lastBlock()).toBe('positions')
})

it('undoes what was changed last, whether in the text, a position or a field of the letter', async () => {
  const row = (description: string, unitPrice: number) => ({
    description,
    quantity: 1,
    unit: 'Stk',
    unitPrice,
  })
  onServer.meta = { subject: 'Angebot', positions: [row('Tür', 450), row('Zarge', 90)] }
  const pane = await openPane()
  const { editor, positions } = pane
  // Sums up the server's state in one string: the first line, the subject and the price of each
  // position.
  const saved = async () => {
    await pause()
    const { subject, positions } = onServer.meta
    return [linesOf(onServer.content)[0], subject, ...positions!.map((one) => one.unitPrice)].join(' ')
  }

  editor.commands.insertContentAt(1, '!')
  // Both prices are set without time passing between them, as when typing. They count as one step,
  // so a single undo goes from 45000 straight back to 450.
  for (const unitPrice of ['4500', '45000']) {
    positions.rows[0]!.unitPrice = unitPrice
    positions.changed()
  }
  // Time has to pass here, or the changes that follow would join the step of the prices.
  await pause()
  positions.rows.pop()
  positions.changed()
  pane.meta.subject = 'Angebt'
  pane.noteFields()
  expect(await saved()).toBe('!Anrede Angebt 45000')

  editor.commands.undo()
  // Brings back the removed row and the subject together, because they were changed in one go. The
  // price stays, as it belongs to the step before.
  expect(await saved()).toBe('!Anrede Angebot 45000 90')
  editor.commands.undo()
  expect(await saved()).toBe('!Anrede Angebot 450 90')
  editor.commands.undo()
  // The '!' in the text is a step of its own, although no time passed between it and the first
  // price.
  expect(await saved()).toBe('Anrede Angebot 450 90')
  // Three redos for the three undos. The last state must be reached again in full, fields and
  // positions included.
  for (const _ of '123') editor.commands.redo()
  expect(await saved()).toBe('!Anrede Angebt 45000')
})
