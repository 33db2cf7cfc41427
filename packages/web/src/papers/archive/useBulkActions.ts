import { isPaid } from '@vandrel/shared'
import type { SkippedDocument } from '@vandrel/shared/wire/documentRecord'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { computed, ref, shallowRef, type Ref } from 'vue'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { undoBy } from '@/design/feedback/undoBy'
import { useAuthStore } from '@/stores/auth'
import { useConfirm } from '@/stores/confirm'
import { BULK_MAX, useFoldersStore, type FormerPlaces } from '@/stores/folders'
import { useToast } from '@/stores/toasts'
import { movedText } from '../widgets/filing/filingWords'
import { newAudienceText } from '../widgets/folders/mayBeSeenThere'
import { isTrashed } from '../widgets/rows/docLines'
import { attemptWhile, whileBusy } from './whileBusy'
import { leftOutText, paidText, stayedText, taggedText, trashOutcome, trashQuestion } from './bulkTexts'
import { paidActionFor } from './paidAction'
import { tagsToTakeBack, type TagChange } from './tagsToTakeBack'

interface BulkSources {
  selected: Ref<string[]>
  selectedDocs: Readonly<Ref<DocumentSummary[]>>
  /** How many of them a search hides by now. */
  unseen: Readonly<Ref<number>>
  /** The document in the detail panel. */
  selectedId: Ref<string | null>
  clearSelection: () => void
  busy: Ref<boolean>
  loadContent: (force?: boolean) => Promise<void>
}

/** Moving, paying, trashing and tagging the selected documents. A failure leaves them selected. */
export function useBulkActions({
  selected,
  selectedDocs,
  unseen,
  selectedId,
  clearSelection,
  busy,
  loadContent,
}: BulkSources) {
  const auth = useAuthStore()
  const folders = useFoldersStore()
  const toast = useToast()
  const { confirm } = useConfirm()

  /** Tells what was done of `count` documents and, by name, what wasn't. */
  function report(
    text: string,
    count: number,
    skipped: readonly SkippedDocument[],
    options?: ReturnType<typeof undoBy>,
  ) {
    const rest = [stayedText(skipped, titles()), leftOutText(count, BULK_MAX)].filter(Boolean)
    toast.show({ tone: rest.length > 0 ? 'error' : 'success', text: [text, ...rest].join(' '), ...options })
  }
  const titles = () => new Map(selectedDocs.value.map(({ id, title }) => [id, title]))

  function finish(left: readonly string[] = []) {
    clearSelection()
    selected.value = [...left]
    return loadContent(true)
  }

  const moveOpen = ref(false)
  const moveIds = shallowRef<string[]>([])

  function startMove(ids = selected.value) {
    moveIds.value = [...ids]
    moveOpen.value = true
  }

  async function moveTo(folderId: string | null, ids = moveIds.value) {
    if (!folderId || ids.length === 0) return
    const names = titles() // by the time of an undo nothing is selected any more
    await attemptWhile(busy, async () => {
      const { response, previous, overtaken } = await folders.moveDocuments(folderId, ids)
      const isUndoable = Object.keys(previous).length > 0
      report(
        movedText(response.moved, response.folder.name, overtaken) +
          (await newAudienceText(previous, folderId)),
        ids.length,
        response.skipped ?? [],
        isUndoable ? undoBy(() => moveBack(previous, folderId, names)) : undefined,
      )
      await finish(ids.slice(BULK_MAX)) // chosen anew with all, they would be left out again
    })
  }

  async function moveBack(previous: FormerPlaces, movedTo: string, names: ReadonlyMap<string, string>) {
    try {
      const stayed = await folders.undoMove(previous, movedTo)
      if (stayed.length > 0) toast.error(stayedText(stayed, names))
      else toast.info('Zurückgelegt.')
    } finally {
      void loadContent(true) // also after a failure: some may be back by then
    }
  }

  const paidAction = computed(() => paidActionFor(selectedDocs.value))

  async function bulkPaid() {
    const action = paidAction.value
    if (!action) return
    const paid = action === 'pay'
    await attemptWhile(busy, async () => {
      const changes = selectedDocs.value.map((doc) => ({ id: doc.id, paid, was: isPaid(doc) }))
      const { changed, skipped, previous } = await folders.setPaidMany(changes)
      if (skipped.length > 0 && changed === 0) return void toast.error(stayedText(skipped, titles()))
      report(
        paidText(action, changed, changed - Object.keys(previous).length),
        changes.filter(({ was }) => was !== paid).length,
        skipped,
        Object.keys(previous).length > 0 ? undoBy(() => setPaidBack(previous, paid)) : undefined,
      )
      await finish()
    })
  }

  async function setPaidBack(previous: Record<string, boolean>, written: boolean) {
    const changes = Object.entries(previous).map(([id, paid]) => ({ id, paid, was: written }))
    const { skipped, unreached } = await folders.setPaidMany(changes) // it counts its failures, it doesn't throw them
    void loadContent(true)
    if (unreached) throw unreached
    if (skipped[0]) toast.error(skipped[0].reason)
    else toast.info('Zurückgenommen.')
  }

  async function askTrash() {
    if (selected.value.length === 0) return
    const ids = selected.value.slice(0, BULK_MAX)
    await confirm({
      ...trashQuestion(selected.value.length, BULK_MAX),
      details: unseen.value > 0 ? [`${unseen.value} davon zeigt die Liste gerade nicht.`] : [],
      confirmLabel: 'In den Papierkorb',
      danger: true,
      action: () => whileBusy(busy, () => trash(ids)),
    })
  }

  async function trash(ids: string[]) {
    const result = await docRecordApi.trashMany(ids)
    // No list leads to them any more, and only the management may fetch them back.
    const isUndoable = auth.isAdmin && result.trashed.length > 0
    toast.show({
      ...trashOutcome(result, auth.isAdmin, titles()),
      ...(isUndoable && undoBy(() => fetchBack(result.trashed))),
    })

    void folders.reloadAll() // the other lists and the tree's counts still hold them
    if (selectedId.value && result.trashed.includes(selectedId.value)) selectedId.value = null
    await finish()
  }

  async function fetchBack(ids: string[]) {
    // One that is gone for good keeps no other in the trash.
    const answers = await Promise.allSettled(ids.map((id) => docRecordApi.restoreDocument(id)))
    const stayed = ids.filter((_, at) => answers[at]!.status === 'rejected')
    selected.value = selected.value.filter((id) => !ids.includes(id) || stayed.includes(id))
    void folders.reloadAll()
    void loadContent(true)
    for (const answer of answers) if (answer.status === 'rejected') throw answer.reason
    toast.info('Zurückgeholt.')
  }

  /** All that are selected lie in the trash: there they can only be fetched back. */
  const areTrashed = computed(() => selectedDocs.value.length > 0 && selectedDocs.value.every(isTrashed))

  const bulkFetchBack = () => attemptWhile(busy, () => fetchBack(selected.value.slice(0, BULK_MAX)))

  const tagsOpen = ref(false)

  const applyTags = (add: string[], remove: string[]) =>
    attemptWhile(busy, async () => {
      const listed = selectedDocs.value.slice(0, BULK_MAX).map(({ id, tags }) => ({ id, tags }))
      // Taking back must not open a bill again that a colleague has paid.
      const before = isPaid({ tags: [...add, ...remove] }) ? await folders.tagsNow(listed) : listed
      const { changed, skipped } = await folders.changeTags(selected.value, add, remove)
      tagsOpen.value = false
      const stayed = new Set(skipped.map(({ id }) => id))
      const wayBack = tagsToTakeBack(
        before.filter(({ id }) => !stayed.has(id)),
        add,
        remove,
      )
      const undo = wayBack.length > 0 ? undoBy(() => takeTagsBack(wayBack)) : undefined
      report(taggedText(changed), selected.value.length, skipped, undo)
      // Those left out come next: with all still selected, the first ones would be changed again.
      if (selected.value.length > BULK_MAX) selected.value = selected.value.slice(BULK_MAX)
    })

  async function takeTagsBack(wayBack: readonly TagChange[]) {
    const stayed: SkippedDocument[] = []
    for (const { ids, add, remove } of wayBack)
      stayed.push(...(await folders.changeTags(ids, add, remove)).skipped)
    if (stayed[0]) toast.error(stayed[0].reason)
    else toast.info('Zurückgenommen.')
  }

  return {
    moveOpen,
    moveIds,
    startMove,
    moveTo,
    paidAction,
    bulkPaid,
    askTrash,
    areTrashed,
    bulkFetchBack,
    tagsOpen,
    applyTags,
  }
}
