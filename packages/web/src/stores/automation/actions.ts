/*
 * Keeps the action library, the suggestions and the opened details of the signed-in user. One
 * action may lie in all three, so changes to its fields go through patch, which updates each copy
 * that exists. Marks show before the server has answered and are settled again afterwards, whereas
 * saving, deleting and counting a use wait for the server. The end of a session empties the lists,
 * and changes of marks that outlast it check watchSession before they write again.
 */
import type {
  ActionBranch,
  ActionDetail,
  ActionRunInputs,
  CustomActionPayload,
  LibraryAction,
} from '@vandrel/shared/wire/actions'
import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { isUnreached } from '@/api/errors'
import { optimistic } from '@/api/optimistic'
import { onSessionEnd, watchSession } from '@/api/session'
import { actionsApi } from '@/api/tables/actionsApi'
import { stockedActions } from '@/offline/stockedActions'
import { loadFailure } from '../pagedLists'

const SUGGESTED = 8
/**
 * Sent as the limit of a single request; nothing here asks for a second page.
 */
const WHOLE_LIBRARY = 1000

type Marks = Pick<LibraryAction, 'favorite' | 'hidden'>

/**
 * The firm's actions, and what the user has made of them. The lists are replaced, never changed in place, so that
 * hundreds of actions need no watching one by one.
 */
export const useActionsStore = defineStore('actions', () => {
  const forYou = shallowRef<LibraryAction[]>([])
  const library = shallowRef<LibraryAction[]>([])
  const branches = shallowRef<ActionBranch[]>([])
  const details = shallowRef<Record<string, ActionDetail>>({})
  const forYouLoaded = ref(false)
  const libraryLoaded = ref(false)
  const error = ref<string | null>(null)
  const running = ref<string | null>(null)

  // Loads may overlap, and the end of one must not look like the end of all.
  const forYouLoads = ref(0)
  const libraryLoads = ref(0)

  /** Overlapping changes of an action's marks settle here in their order. */
  const marks = new Map<string, Marks>()

  async function loadForYou({ force = false, limit = SUGGESTED } = {}) {
    // Once the suggestions are loaded, another limit takes effect only together with force.
    if (forYouLoaded.value && !force) return
    forYouLoads.value++
    try {
      forYou.value = (await actionsApi.ranked({ limit })).items
      forYouLoaded.value = true
    } catch (failure) {
      const message = loadFailure(failure)
      // Suggestions that already show stay without a message when a reload fails.
      if (message && forYou.value.length === 0) error.value = message
    } finally {
      forYouLoads.value--
    }
  }

  async function loadLibrary({ force = false } = {}) {
    if (libraryLoaded.value && !force) return
    libraryLoads.value++
    error.value = null
    try {
      const answer = await actionsApi.library({ limit: WHOLE_LIBRARY })
      library.value = answer.items
      branches.value = answer.branches ?? []
      libraryLoaded.value = true
    } catch (failure) {
      // Only an unreached server leads to the laid-in actions; after a refusal the list stays as
      // it is. libraryLoaded remains false either way, so the next call tries again.
      const laidIn = isUnreached(failure) ? await stockedActions() : []
      if (library.value.length === 0) library.value = laidIn // the network may be back
      error.value = loadFailure(failure)
    } finally {
      libraryLoads.value--
    }
  }

  const ofId = (id: string) => (action: LibraryAction) => action.id === id

  // Builds new lists in which only the changed action is a new object. A list without the id comes
  // back as the same array, which spares its watchers an update.
  function patch(id: string, fields: Partial<LibraryAction>) {
    const patched = (list: LibraryAction[]) =>
      list.some(ofId(id))
        ? list.map((action) => (action.id === id ? { ...action, ...fields } : action))
        : list
    library.value = patched(library.value)
    forYou.value = patched(forYou.value)
    const detail = details.value[id]
    if (detail) keepDetail({ ...detail, ...fields })
  }

  function keepDetail(detail: ActionDetail) {
    details.value = { ...details.value, [detail.id]: detail }
    return detail
  }

  // Suggestions may be loaded without the library, and a detail may be open without either, so the
  // copies are asked in turn.
  const isFavorite = (id: string): boolean =>
    (library.value.find(ofId(id)) ?? forYou.value.find(ofId(id)) ?? details.value[id])?.favorite ?? false

  const isHidden = (id: string): boolean =>
    (library.value.find(ofId(id)) ?? details.value[id])?.hidden ?? false

  /** Shows the marks at once and sends them; a refusal puts back what no newer change has replaced. */
  async function mark(id: string, changes: Partial<Marks>, send: () => Promise<Partial<Marks>>) {
    const isSameSession = watchSession()
    const marked = marks.get(id) ?? { favorite: false, hidden: false }
    // Overlapping changes of one action share this object, refreshed from what shows now. Two
    // quick toggles from no star set it to true, then false; when the first one ends, it finds
    // false here and leaves the newer choice standing.
    marks.set(id, Object.assign(marked, { favorite: isFavorite(id), hidden: isHidden(id) }))
    try {
      return await optimistic((set) => {
        set(marked, changes)
        patch(id, changes)
      }, send)
    } finally {
      // Runs after success and refusal alike: by now the object holds the settled marks, and the
      // lists have to follow it. After the end of the session they may belong to somebody else.
      if (isSameSession()) patch(id, marked)
    }
  }

  async function toggleFavorite(id: string): Promise<boolean> {
    const wanted = !isFavorite(id)
    // An answer that does not name the star counts as agreement; one that differs from the wish
    // wins and is patched in.
    const { favorite = wanted } = await mark(id, { favorite: wanted }, () => actionsApi.favorite(id, wanted))
    if (favorite !== wanted) patch(id, { favorite })
    return favorite
  }

  /** Takes an action out of the suggestions and gives the way to put it back at its place. */
  function takeFromForYou(id: string) {
    // For b in "a b c", at is 1, and putting it back inserts it there again. An action that is not
    // suggested gives -1, hence no action and nothing to undo.
    const at = forYou.value.findIndex(ofId(id))
    const action = forYou.value[at]
    if (!action) return () => {}
    forYou.value = forYou.value.toSpliced(at, 1)
    return () => {
      // A reload may have brought the action back meanwhile; it must not appear twice.
      if (!forYou.value.some(ofId(id))) forYou.value = forYou.value.toSpliced(at, 0, action)
    }
  }

  async function setHidden(id: string, wanted: boolean): Promise<boolean> {
    const isSameSession = watchSession()
    const putBack = wanted ? takeFromForYou(id) : () => {}
    try {
      // Hiding takes the star away as well; showing the action again leaves the star as it is.
      const changes = wanted ? { hidden: true, favorite: false } : { hidden: false }
      const { hidden = wanted } = await mark(id, changes, () => actionsApi.hidden(id, wanted))
      if (hidden !== wanted) patch(id, { hidden })
      // Its rank is the server's to tell, so the suggestions are fetched anew. Nobody waits for
      // this, and loadForYou handles its own failures.
      if (!hidden && forYouLoaded.value) void loadForYou({ force: true })
      return hidden
    } catch (failure) {
      if (isSameSession()) putBack()
      throw failure
    }
  }

  /** What the app itself knows of a built-in action. */
  async function detailOnDevice(id: string): Promise<ActionDetail | null> {
    const listed = library.value.find(ofId(id))
    // The built-in actions are imported only when needed, and only for a listed id, as the listed
    // entry supplies the fields other than prompt and basedOn.
    const builtIn = listed && (await import('@vandrel/shared/actions')).builtInActionById(id)
    return builtIn ? { ...listed, prompt: builtIn.prompt, basedOn: null } : null
  }

  async function getDetail(id: string, { force = false } = {}): Promise<ActionDetail> {
    const cached = details.value[id]
    if (cached && !force) return cached
    const detail = await actionsApi.get(id).catch(async (failure: unknown) => {
      const known = isUnreached(failure) && (await detailOnDevice(id))
      // Any failure other than an unreached server, and an action the device does not know, passes
      // the original failure on to the caller.
      if (!known) throw failure
      return known
    })
    return keepDetail(detail)
  }

  async function run(id: string, inputs: ActionRunInputs = {}) {
    running.value = id
    try {
      const result = await actionsApi.run(id, inputs)
      // Counted here after a successful run, so that the lists need no reload; a failed run
      // changes nothing.
      const uses = (library.value.find(ofId(id))?.uses ?? 0) + 1
      patch(id, { uses, lastUsedAt: new Date().toISOString() })
      return result
    } finally {
      running.value = null
    }
  }

  function takeSaved(detail: ActionDetail): ActionDetail {
    // The lists go without these fields, which only the detail keeps. A new action goes to the
    // front; one already listed keeps its place and is patched.
    const { prompt: _prompt, basedOn: _basedOn, createdBy: _createdBy, ...listed } = detail
    if (!library.value.some(ofId(detail.id))) library.value = [listed, ...library.value]
    patch(detail.id, listed)
    return keepDetail(detail)
  }

  const customs = computed(() => library.value.filter(({ custom }) => custom))
  const createCustom = async (payload: CustomActionPayload) =>
    takeSaved(await actionsApi.create(payload, customs.value))
  const updateCustom = async (id: string, payload: CustomActionPayload | { shared: boolean }) =>
    takeSaved(await actionsApi.update(id, payload))

  async function deleteCustom(id: string) {
    // The server goes first: if it refuses, the action stays in the lists.
    await actionsApi.remove(id)
    const isOther = (action: LibraryAction) => action.id !== id
    library.value = library.value.filter(isOther)
    forYou.value = forYou.value.filter(isOther)
    const { [id]: _deleted, ...others } = details.value
    details.value = others
  }

  function reset() {
    // Both may share one empty array because lists are replaced, not changed in place. The load
    // counters are left out on purpose: a load still under way takes its own count back, and from
    // zero that would end at -1.
    forYou.value = library.value = []
    branches.value = []
    details.value = {}
    marks.clear()
    forYouLoaded.value = libraryLoaded.value = false
    error.value = null
  }
  onSessionEnd(reset)

  return {
    forYou,
    forYouLoaded,
    forYouLoading: computed(() => forYouLoads.value > 0),
    library,
    branches,
    libraryLoaded,
    libraryLoading: computed(() => libraryLoads.value > 0),
    error,
    details,
    running,
    favorites: computed(() => library.value.filter(({ favorite }) => favorite)),
    customs,
    loadForYou,
    loadLibrary,
    toggleFavorite,
    isFavorite,
    setHidden,
    isHidden,
    getDetail,
    run,
    createCustom,
    updateCustom,
    deleteCustom,
    reset,
  }
})
