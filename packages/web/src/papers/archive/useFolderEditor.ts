/*
 * Holds the state of the one sheet in which a folder is created or changed, and saves its input.
 * startCreate and startEdit both lead to open, which resets everything left from the sheet before;
 * saveFolder then creates or updates depending on whether editFolder is set. Loading and saving
 * remember the value of the opening counter they began with and leave the sheet alone if it has
 * moved on. An update first loads the folder again, so that description and query can be merged
 * with what was changed elsewhere.
 */
import { mergeFields, type SmartQuery } from '@vandrel/shared'
import type { Folder, FolderInput, FolderNode } from '@vandrel/shared/wire/folders'
import { computed, ref, shallowRef } from 'vue'
import { explainFailure, isAbortError } from '@/api/errors'
import { useMadeOnce } from '@/design/states/useMadeOnce'
import { notingReplaced } from '@/design/states/useUnfinishedChanges'
import { changedFields, sendChanges } from '@/platform/changedFields'
import { mergedNote, mergedText } from '@/platform/mergedText'
import { useFoldersStore } from '@/stores/folders'
import { subtreeIds } from '@/stores/folders/folderTree'
import { useToast } from '@/stores/toasts'
import { attempt } from '@/design/states/useAction'
import { mayBeSeenThere } from '../widgets/folders/mayBeSeenThere'
import { whileBusy } from './whileBusy'

export interface FolderNavigation {
  selectFolder: (folderId: string | null) => unknown
  /** Closes what lies over the screen, so that a sheet can open. */
  closeOverlays: () => void
}

/** The sheet that creates or changes a folder. */
export function useFolderEditor({ selectFolder, closeOverlays }: FolderNavigation) {
  const folders = useFoldersStore()
  const toast = useToast()

  const editOpen = ref(false)
  const editFolder = shallowRef<Folder | null>(null)
  const editKind = ref<'folder' | 'smart'>('folder')
  const editParent = ref<string | null>(null)
  const editSmart = shallowRef<SmartQuery | null>(null)
  const editBusy = ref(false)
  const editError = ref<string | null>(null)
  /** A late answer must not touch a sheet that has been opened for another folder since. */
  let opening = 0
  /** Descriptions that were sent since without an answer. */
  let tried: string[] = []
  let noteReplaced = notingReplaced()

  // Empty while a folder is being created, and also when the store does not know the edited one.
  const blockedParents = computed(() => {
    const node = editFolder.value && folders.node(editFolder.value.id)
    return node ? [...subtreeIds(node)] : []
  })

  function open(
    folder: Folder | null,
    kind: 'folder' | 'smart',
    parentId: string | null,
    query: SmartQuery | null,
  ) {
    editFolder.value = folder
    editKind.value = kind
    editParent.value = parentId
    editSmart.value = query
    editError.value = null
    tried = []
    noteReplaced = notingReplaced()
    editOpen.value = true
  }

  function startCreate(
    kind: 'folder' | 'smart',
    parentId: string | null = null,
    query: SmartQuery | null = null,
  ) {
    // Also outdates a startEdit that is still loading, whose answer would otherwise replace this
    // new sheet.
    opening += 1
    closeOverlays()
    open(null, kind, parentId, query)
  }

  function startEdit(node: FolderNode) {
    // With two quick calls the first keeps 1 and the second 2; when the first answer arrives, 1 no
    // longer equals the counter and is dropped, whichever answer comes first.
    const own = ++opening
    return attempt(async () => {
      const folder = await folders.loadFolder(node.id, { force: true })
      // Nothing of a former opening stays: the sheet falls back on it where the folder has no parent or query.
      if (own === opening) open(folder, folder.kind === 'smart' ? 'smart' : 'folder', null, null)
    })
  }

  // The last callback gets a folder that was already made along with newer input. It updates that
  // folder if the kind is the same, and creates another one if the kind has changed.
  const createOnce = useMadeOnce(
    () => editOpen.value,
    folders.createFolder,
    (made: Folder, input) =>
      made.kind === input.kind ? folders.updateFolder(made.id, input) : folders.createFolder(input),
  )

  async function create(input: FolderInput) {
    const { id, kind, name } = await createOnce(input)
    toast.success(
      kind === 'smart' ? `Intelligenter Ordner „${name}“ angelegt.` : `Ordner „${name}“ angelegt.`,
    )
    selectFolder(id)
  }

  async function update(folder: Folder, input: FolderInput, describe: (text: string) => void) {
    // Filled in by the callback below but called only after the success toast; until then it does
    // nothing.
    let tellReplaced = () => {}
    const { name } = await sendChanges(folder, changedFields(folder, input), async (changes) => {
      // Description and query are merged below, whereas the remaining fields go out as they are
      // and replace the stored ones. Only that rest is handed to noteReplaced.
      const { description, smartQuery, ...single } = changes
      const now = await folders.loadFolder(folder.id, { force: true })
      tellReplaced = noteReplaced(folder, single, now)
      if (description !== undefined) {
        changes.description = mergedText(description, now.description, folder.description, tried)
        if (changes.description !== description) {
          describe(changes.description)
          toast.info(mergedNote('die Beschreibung'))
        }
      }
      if (smartQuery) {
        // Spreading turns a missing query into an empty object, so the merge gets three objects:
        // the state the sheet was opened with, the own change and the stored one.
        const [before, own, other] = [folder, changes, now].map((one) => ({ ...one.smartQuery }))
        changes.smartQuery = mergeFields(before!, own!, other!).merged
      }
      return folders.updateFolder(folder.id, changes)
    })
    toast.success(`„${name}“ gespeichert.`)
    tellReplaced()
  }

  /** `describe` puts a description that somebody else has changed as well into the form. */
  async function saveFolder(input: FolderInput, describe: (text: string) => void) {
    if (editBusy.value) return
    const own = opening
    const edited = editFolder.value
    editError.value = null
    try {
      const parentId = edited && changedFields(edited, input).parentId
      // Undefined means the parent was not changed, while null is a move to the top level and has
      // to be asked about as well.
      if (edited && parentId !== undefined && !(await mayBeSeenThere(edited, parentId))) return
      await whileBusy(editBusy, () => (edited ? update(edited, input, describe) : create(input)))
      if (own === opening) editOpen.value = false
    } catch (failure) {
      if (isAbortError(failure)) return
      // Once the sheet is closed or belongs to another opening, it cannot show this failure, so a
      // toast does.
      if (own === opening && editOpen.value) editError.value = explainFailure(failure)
      else toast.error(explainFailure(failure))
    }
  }

  return {
    editOpen,
    editFolder,
    editKind,
    editParent,
    editSmart,
    editBusy,
    editError,
    blockedParents,
    startCreate,
    startEdit,
    saveFolder,
  }
}
