import type { MailFolder, MailMessage } from '@vandrel/shared/wire/mail'
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { onOvertaken } from '@/api/changes'
import { explainFailure, isAbortError, isApiError } from '@/api/errors'
import { mailApi } from '@/api/tables/mailApi'
import { debounce } from '@/platform/debounce'
import { latest, type Run } from '@/platform/latest'
import { sortMailFolders } from './mailLabels'

const PAGE_SIZE = 25
const SEARCH_REST_MS = 350

/** The mailbox can't be read until the user connects it, or does so again. */
export const MAILBOX_CONNECT_CODES = ['not_connected', 'microsoft_reauth', 'not_configured']

/** The mails of one folder, page by page. An answer for a former folder, search or filter is dropped. */
export function useMailList() {
  const folders = shallowRef<MailFolder[]>([])
  const folder = ref('inbox')
  const q = ref('')
  const unreadOnly = ref(false)
  const items = shallowRef<MailMessage[]>([])
  const cursor = ref<string | null>(null)
  const loading = ref(false)
  const loadingMore = ref(false)
  const error = ref<string | null>(null)
  const errorCode = ref<string | null>(null)

  const sortedFolders = computed(() => sortMailFolders(folders.value))
  const needsConnect = computed(() => MAILBOX_CONNECT_CODES.includes(errorCode.value ?? ''))

  const loads = latest()
  let listRun: Run | undefined
  /** What the shown mails were asked for. */
  let shown = ''

  function fail(failure: unknown) {
    if (isAbortError(failure)) return
    error.value = explainFailure(failure)
    errorCode.value = isApiError(failure) ? failure.code : null
  }

  const query = () => ({
    folder: folder.value,
    q: q.value.trim() || undefined,
    unread: unreadOnly.value || undefined,
    limit: PAGE_SIZE,
  })

  async function load() {
    const run = (listRun = loads.start())
    const asked = JSON.stringify(query())
    const isSameList = asked === shown
    if (!isSameList) cursor.value = null // it leads on in the former folder
    loading.value = true
    error.value = errorCode.value = null
    try {
      const page = await mailApi.list(query(), run.signal)
      if (!run.isCurrent()) return
      items.value = page.items
      cursor.value = page.nextCursor
      shown = asked
    } catch (failure) {
      if (!run.isCurrent()) return
      fail(failure)
      if (!isSameList) items.value = [] // else the former folder's mails would pass for this one's
    } finally {
      if (run.isCurrent()) loading.value = false
    }
  }

  async function more() {
    const run = listRun
    if (!cursor.value || loadingMore.value || !run) return
    loadingMore.value = true
    try {
      const page = await mailApi.list({ ...query(), cursor: cursor.value }, run.signal)
      if (!run.isCurrent()) return
      const known = new Set(items.value.map(({ id }) => id))
      items.value = [...items.value, ...page.items.filter(({ id }) => !known.has(id))]
      cursor.value = page.nextCursor
    } catch (failure) {
      if (run.isCurrent()) fail(failure)
    } finally {
      loadingMore.value = false
    }
  }

  /** Without them the choice offers only the inbox. */
  async function loadFolders() {
    try {
      folders.value = await mailApi.folders()
    } catch (failure) {
      const needsConnection = isApiError(failure) && MAILBOX_CONNECT_CODES.includes(failure.code)
      if (needsConnection) fail(failure)
      else explainFailure(failure)
    }
  }

  function patchLocal(id: string, patch: Partial<MailMessage>) {
    const former = items.value.find((mail) => mail.id === id)
    if (!former) return
    items.value = items.value.map((mail) => (mail.id === id ? { ...mail, ...patch } : mail))
    if (patch.isRead === undefined || patch.isRead === former.isRead) return
    const change = patch.isRead ? -1 : 1
    folders.value = folders.value.map((one) =>
      one.wellKnown === folder.value || one.id === folder.value
        ? { ...one, unread: Math.max(0, one.unread + change) }
        : one,
    )
  }

  function removeLocal(id: string) {
    items.value = items.value.filter((mail) => mail.id !== id)
    void loadFolders() // an unread one counts elsewhere now
  }

  function refresh() {
    void loadFolders()
    void load()
  }

  /** What stands in the search field. It counts after a short rest. */
  const typed = ref('')
  const search = debounce((text: string) => {
    q.value = text
    void load()
  }, SEARCH_REST_MS)
  watch(typed, search)
  onScopeDispose(search.cancel)
  watch([folder, unreadOnly], load)
  // Older mails that were asked for would be gone from under the reader.
  onOvertaken(() => (items.value.length <= PAGE_SIZE ? refresh() : loadFolders()))

  return {
    folders,
    sortedFolders,
    folder,
    q,
    typed,
    unreadOnly,
    items,
    cursor,
    loading,
    loadingMore,
    error,
    errorCode,
    needsConnect,
    load,
    refresh,
    more,
    patchLocal,
    removeLocal,
  }
}
