/*
 * Holds what the notes screen shows: notebooks, one list of pages and one open page. Loads may
 * show the device's copy first and the server's answer after it, and a load that a newer one has
 * overtaken changes nothing more. Edits and moves appear at once and are sent afterwards, while
 * trashing, restoring and deleting wait for the server. The open page is changed in place as long
 * as the editor may go on with it, and replaced when it has to start anew. The list entry and the
 * notebook's page count are kept in step separately.
 */
import type {
  FullNote,
  Note,
  Notebook,
  NotebookSharing,
  NoteOrder,
  NotePatch,
} from '@vandrel/shared/wire/notes'
import { computed, reactive, ref, shallowReactive, shallowRef, type Ref } from 'vue'
import { explainFailure, isAbortError, isRecordGone, isUnreached } from '@/api/errors'
import { notesApi } from '@/api/tables/notesApi'
import { attempt } from '@/design/states/useAction'
import { withCopyMeanwhile } from '@/offline/copyMeanwhile'
import { forgetOffline, rememberOffline } from '@/offline/searchIndex'
import { ignoring } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { toastError, useToast } from '@/stores/toasts'
import type { NoteChange } from '../editor/useNoteSaver'
import { comparePages, comparePinned, notePath, pageTitle } from '../notePages'
import {
  forgetOtherNotebooks,
  forgetPage,
  loadNotebookList,
  loadPage,
  loadPageList,
  loadThroughCache,
  pageListOnDevice,
  pageOnDevice,
  rememberNewPage,
  rememberPage,
} from '../sync/loadThroughCache'
import { isSameText } from '../sync/noteOps'
import {
  enqueueNoteOp,
  flushNoteQueue,
  keepNoteOp,
  newUuid,
  noteCacheGet,
  noteCacheSet,
  onNoteSaved,
} from '../sync/noteSync'
import { excerptOf, localPage } from '../sync/waitingChanges'
import { applySortOrder, idsOf, moveInOrder } from './reorder'

const NOT_ON_DEVICE = 'Diese Seite ist offline noch nicht auf dem Gerät.'
/** After that the queue takes over; the same id twice makes no second page. */
const CREATE_TIMEOUT_MS = 3000

/** What the notes screen shows and does. It reads through the device's cache, and changes pages through the queue. */
export function useNotesState(userId: Readonly<Ref<string>>, userName: () => string | null) {
  const toast = useToast()
  const notebooks = shallowRef<Notebook[]>([])
  const nbId = ref<string | null>(null)
  const sectionId = ref<string | null>(null)
  const trash = ref(false)
  const pages = shallowRef<Note[]>([])
  /** Without network and without a copy on this device, where no pages doesn't mean that there are none. */
  const arePagesUnknown = ref(false)
  /** Changed in place: for the editor, another object is another state of the page to start from. */
  const note = shallowRef<FullNote | null>(null)
  /** Why the page that was asked for is not shown. */
  const noteProblem = ref<string | null>(null)
  const loading = ref(true)
  const offline = ref(false)

  const notebook = computed(() => notebooks.value.find(({ id }) => id === nbId.value) ?? null)
  const noteSection = computed(
    () => notebook.value?.sections.find(({ id }) => id === note.value?.sectionId) ?? null,
  )
  /** While another list is under way the former one still stands, and is not to be taken for it. */
  const pagesOf = ref<string | null>(null)
  // The word `trash` takes the place of a notebook's id here; null means that there is nothing to
  // list.
  const wantedPages = computed(() => (trash.value ? 'trash' : nbId.value))
  const visiblePages = computed(() =>
    pages.value.filter((page) => !sectionId.value || page.sectionId === sectionId.value),
  )

  // One for each kind of load, so that opening a page doesn't outdate the list that is still
  // loading.
  const [notebookLoads, pageListLoads, noteLoads] = [latest(), latest(), latest()]

  async function loadNotebooks() {
    const run = notebookLoads.start()
    const loaded = await withCopyMeanwhile(
      loadNotebookList(userId.value, run.signal),
      () => noteCacheGet<Notebook[]>(userId.value, 'notebooks'),
      (copy) => {
        // Once `loading` is off, a list is on screen already, and the device's copy might be older
        // than that.
        if (!run.isCurrent() || !loading.value) return
        showNotebooks(copy)
        loading.value = false
      },
    )
    if (!run.isCurrent()) return
    offline.value = loaded.offline
    showNotebooks(loaded.value ?? [])
  }

  function showNotebooks(list: Notebook[]) {
    notebooks.value = list
    // Looked up in the new list: a choice that is still there stays, otherwise the first notebook
    // is opened, or none if the list is empty.
    if (!notebook.value) nbId.value = notebooks.value[0]?.id ?? null
  }

  async function loadPages() {
    const run = pageListLoads.start()
    // Held fast for the whole load, as the user may open another notebook while it waits.
    const wanted = wantedPages.value
    if (!wanted) return showPages(null, [], offline.value)
    try {
      const loaded = trash.value
        ? await loadThroughCache(
            userId.value,
            'trash',
            async () => (await notesApi.list({ trash: true }, run.signal)).items,
          )
        : await withCopyMeanwhile(
            loadPageList(userId.value, wanted, run.signal),
            () => pageListOnDevice(userId.value, wanted),
            (copy) => run.isCurrent() && pagesOf.value !== wanted && showPages(wanted, copy),
          )
      if (!run.isCurrent()) return
      offline.value = loaded.offline
      showPages(wanted, loaded.value ?? [], loaded.isUnknown)
      // Only a fresh list goes to the offline search, and never the trash.
      if (!trash.value && !loaded.offline) rememberOffline(pages.value.map(searchEntry))
    } catch (failure) {
      if (!run.isCurrent()) return
      // The former notebook's pages must not stand under the new one. A list that was already the
      // wanted one stays, and the caller learns of the failure either way.
      if (pagesOf.value !== wanted) showPages(wanted, [])
      throw failure
    }
  }

  function showPages(owner: string | null, list: Note[], areUnknown = false) {
    arePagesUnknown.value = areUnknown
    pagesOf.value = owner
    // Sorts a copy, so the list that was handed in keeps its order. The sort is stable: among
    // pinned pages, and among the others, the given order remains. The trash is shown as it comes.
    pages.value = owner === 'trash' ? list : [...list].sort(comparePinned)
  }

  const searchEntry = (page: Note) => ({
    id: page.id,
    kind: 'note',
    title: pageTitle(page),
    text: [notebook.value?.name, page.excerpt].filter(Boolean).join(' · '),
    date: page.updatedAt,
    to: notePath(page.id),
  })

  async function loadNote(id: string | null) {
    // Started for a null id too, so that closing a page outdates the load still under way.
    const run = noteLoads.start()
    note.value = noteProblem.value = null
    if (!id) return
    try {
      const loaded = await withCopyMeanwhile(
        loadPage(userId.value, id, run.signal),
        () => pageOnDevice(userId.value, id),
        (copy) => run.isCurrent() && showLoaded(copy),
      )
      if (!run.isCurrent()) return
      offline.value = loaded.offline
      if (!loaded.value) {
        noteProblem.value = NOT_ON_DEVICE
        return void toast.info(NOT_ON_DEVICE)
      }
      showLoaded(loaded.value)
    } catch (failure) {
      if (!run.isCurrent() || isAbortError(failure)) return
      // Also takes away the device's copy that may have been shown meanwhile.
      note.value = null
      noteProblem.value = explainFailure(failure)
      toast.error(noteProblem.value)
    }
  }

  function showLoaded(page: FullNote) {
    // Where the device's copy was right, the caret stays where it has been put.
    const stateOf = ({ version, todos }: FullNote) => JSON.stringify([version, todos])
    // With the same version and to-dos the object stays and only its fields are renewed. A copy of
    // version 1 followed by an answer of version 2 is replaced, and the editor starts from the new
    // one.
    if (note.value && stateOf(note.value) === stateOf(page)) Object.assign(note.value, page)
    else showNote(page)
    // The open notebook follows the page, however it was reached. In the trash the choice is left
    // alone.
    if (!trash.value) nbId.value = page.notebookId
  }

  /** Once the device's copy has been changed, the answer that is still under way must not take its place. */
  const keepShownNote = noteLoads.cancel

  function showNote(page: FullNote) {
    // A copy, so that later changes of its fields don't reach the object that was passed in. Only
    // the fields themselves are reactive, not what lies inside them.
    note.value = shallowReactive({ ...page })
  }

  /** Shows a page as the server has it now. */
  function takePage(page: FullNote) {
    void rememberPage(userId.value, page)
    if (page.id === note.value?.id) {
      // Must come before the page is shown: an older load could otherwise still overwrite it.
      keepShownNote()
      showNote(page)
    }
    changeEntry(page.id, { title: page.title, excerpt: page.excerpt, openTodos: page.openTodos })
  }

  // `pages` notices only a new array, so the entry is replaced and not changed in place. An id
  // that isn't listed changes nothing.
  function changeEntry(id: string, fields: Partial<Note>) {
    pages.value = pages.value.map((page) => (page.id === id ? { ...page, ...fields } : page))
  }

  // For changes made here: unlike `showNotebooks` it also stores the list on the device, and it
  // doesn't touch `nbId`.
  function setNotebooks(list: Notebook[]) {
    notebooks.value = list
    void noteCacheSet(userId.value, 'notebooks', list)
  }

  const changeNotebook = (id: string, change: (old: Notebook) => Partial<Notebook>) =>
    setNotebooks(notebooks.value.map((one) => (one.id === id ? { ...one, ...change(one) } : one)))

  // Stops at 0: a count of 0 with one page less stays 0.
  const countPages = (notebookId: string, more: number) =>
    changeNotebook(notebookId, ({ pageCount }) => ({ pageCount: Math.max(0, pageCount + more) }))

  /** The id of the new page; null when there is none. */
  async function createPage(template: string): Promise<string | null> {
    if (!nbId.value) return null
    const body = { id: newUuid(), notebookId: nbId.value, sectionId: sectionId.value, template }
    const local = localPage(body, userName())
    let page: Note = local
    try {
      page = await notesApi.create(body, CREATE_TIMEOUT_MS)
    } catch (failure) {
      // A refusal by the server ends it here. Only when the server wasn't reached does the local
      // page go on.
      if (!isUnreached(failure)) {
        toastError(failure)
        return null
      }
      // The same `body`, and so the same id, as in the request, which may have arrived although
      // its answer did not.
      await keepNoteOp(userId.value, { kind: 'create', noteId: body.id, body })
      void flushNoteQueue()
    }
    // `page` is still the `local` object only if the server wasn't reached. The local fields fill
    // in what the answer, typed as a plain list entry, may lack.
    await (page === local ? rememberPage : rememberNewPage)(userId.value, { ...local, ...page })
    // Compares with the list on screen, as another notebook may have been opened during the wait.
    // The filter prevents a double entry if a load has already brought the page.
    if (pagesOf.value === body.notebookId)
      pages.value = [page, ...pages.value.filter(({ id }) => id !== page.id)]
    countPages(body.notebookId, 1)
    return page.id
  }

  const createNotebook = (name: string) =>
    attempt(async () => {
      const created = await notesApi.createNotebook({ name })
      setNotebooks([...notebooks.value.filter(({ id }) => id !== created.id), created])
      nbId.value = created.id
      trash.value = false
    })

  async function createSection(name: string) {
    const id = notebook.value?.id
    if (!id) return false
    return attempt(async () => {
      const created = await notesApi.createSection(id, { name })
      changeNotebook(id, ({ sections }) => ({
        sections: [...sections.filter((one) => one.id !== created.id), created],
      }))
      // The new section is chosen only if its notebook is still the open one.
      if (id === nbId.value) sectionId.value = created.id
    })
  }

  async function patchPage(fields: NotePatch) {
    if (!note.value) return
    // The order counts: first stop the load, then change page and list, and only then queue. The
    // change thus shows without waiting for the network.
    keepShownNote()
    const { id } = Object.assign(note.value, fields)
    changeEntry(id, fields)
    // A changed pin moves the entry, so the list is put in order again.
    pages.value = [...pages.value].sort(comparePages)
    await enqueueNoteOp(userId.value, { kind: 'patch', noteId: id, body: fields })
  }

  function removeEntry({ id }: Note) {
    pages.value = pages.value.filter((page) => page.id !== id)
  }

  const trashPage = (page: Note) =>
    attempt(async () => {
      // The server comes first; if it fails, the steps below are skipped and the page stays listed
      // and counted.
      await notesApi.trash(page.id)
      removeEntry(page)
      countPages(page.notebookId, -1)
      forgetOffline('note', page.id)
    })

  const restore = (page: Note) =>
    attempt(async () => {
      await notesApi.restore(page.id)
      // Outside the trash the page belongs in the list that is shown, so it isn't taken out there.
      if (trash.value) removeEntry(page)
      toast.success('Wiederhergestellt.')
      await loadNotebooks() // its notebook may have come back with it
    })

  const purge = (page: Note) =>
    attempt(async () => {
      // Only a page that is gone already counts as an answer here. Any other failure, such as a
      // lost network, ends the deletion before `purge`, because the page may have been restored.
      const now = await notesApi.get(page.id).catch(ignoring(isRecordGone))
      if (now && !now.deletedAt) {
        removeEntry(page)
        return void toast.info(`„${pageTitle(now)}“ wurde inzwischen wiederhergestellt und bleibt erhalten.`)
      }
      await notesApi.purge(page.id)
      removeEntry(page)
      await forgetPage(userId.value, page.id)
    })

  async function saveShare(change: (now: NotebookSharing) => NotebookSharing) {
    const shown = notebook.value
    if (!shown) return false
    const { id } = shown
    return attempt(async () => {
      // `change` is applied to the notebook as the server has it now, so shares that somebody else
      // has added meanwhile are not lost. The shown one serves only if the list lacks it.
      const now = (await notesApi.notebooks()).find((one) => one.id === id) ?? shown
      const changed = await notesApi.patchNotebook(id, change(now))
      changeNotebook(id, () => changed)
      toast.success('Freigabe gespeichert.')
    })
  }

  const deleteNotebook = ({ id }: Notebook) =>
    attempt(async () => {
      await notesApi.deleteNotebook(id)
      const remaining = notebooks.value.filter((one) => one.id !== id)
      await forgetOtherNotebooks(userId.value, remaining)
      setNotebooks(remaining)
      // `setNotebooks` leaves `nbId` as it was, so the next notebook is chosen here; null if none
      // is left.
      nbId.value = notebooks.value[0]?.id ?? null
    })

  /** The last change of a page comes when it has been left: the list must know of it, with or without network. */
  function onChanged(change: NoteChange) {
    changeEntry(change.id, change)
    if (note.value?.id !== change.id) return
    keepShownNote()
    Object.assign(note.value, change)
  }

  // Also for the last save of a page that has been left, and for one that is answered while the editor still loads.
  onNoteSaved((id, { note: { version, updatedAt, openTodos, todos } }, text) => {
    // The list entry is brought up to date whether or not the page is still open.
    changeEntry(id, { title: text.title, excerpt: excerptOf(text.content), updatedAt, openTodos })
    // The new version may only be taken on if the page still holds the text that was saved.
    // Assigned in place, so that the editor isn't restarted by its own save.
    if (note.value?.id === id && isSameText(text, note.value)) Object.assign(note.value, { version, todos })
  })

  // The end of the chain of moves; it starts out fulfilled, so the first move goes out at once.
  let lastMove = Promise.resolve(true)

  /** The order changes at once, and stays when the server doesn't take it. */
  function move(
    kind: NoteOrder['kind'],
    shown: readonly { id: string }[],
    moved: string,
    target: string,
    apply: (ids: string[]) => void,
  ) {
    if (moved === target || shown.length === 0) return undefined
    // From a, b, c, moving c to the place of a gives c, a, b.
    const ids = moveInOrder(idsOf(shown), moved, target)
    apply(ids)
    // One after the other: of two quick steps, the first must not arrive last.
    return (lastMove = lastMove.then(() => attempt(() => notesApi.reorder({ kind, ids }))))
  }

  const moveNotebook = (moved: string, target: string) =>
    move('notebooks', notebooks.value, moved, target, (ids) =>
      setNotebooks(applySortOrder(notebooks.value, ids)),
    )

  // Without an open notebook the list is empty and `move` returns before `nbId` is read.
  const moveSection = (moved: string, target: string) =>
    move('sections', notebook.value?.sections ?? [], moved, target, (ids) =>
      changeNotebook(nbId.value!, ({ sections }) => ({ sections: applySortOrder(sections, ids) })),
    )

  const movePage = (moved: string, target: string) =>
    move('notes', visiblePages.value, moved, target, (ids) => {
      // Only the visible pages get new numbers: with c, a, b they become 0, 1 and 2, while a page
      // of another section may keep its own 2. Pinned pages still come first.
      pages.value = applySortOrder(pages.value, ids).sort(comparePages)
    })

  // Wrapped so that the refs read and write as plain fields: setting `notes.nbId` sets the ref.
  // Taken apart into single variables, they would lose that link.
  return reactive({
    notebooks,
    nbId,
    sectionId,
    trash,
    pages,
    note,
    noteProblem,
    loading,
    arePagesUnknown,
    arePagesLoading: computed(() => loading.value || pagesOf.value !== wantedPages.value),
    offline,
    notebook,
    noteSection,
    visiblePages,
    loadNotebooks,
    loadPages,
    loadNote,
    keepShownNote,
    takePage,
    createPage,
    createNotebook,
    createSection,
    patchPage,
    trashPage,
    restore,
    purge,
    saveShare,
    deleteNotebook,
    onChanged,
    movePage,
    moveNotebook,
    moveSection,
  })
}

export type NotesState = ReturnType<typeof useNotesState>
