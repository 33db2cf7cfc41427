import type { EditorDoc, EditorDocKind, EditorDocMeta, EditorDocSave } from '@vandrel/shared/wire/editor'
import { computed, markRaw, reactive, ref, shallowRef } from 'vue'
import { explainFailure, isAbortError, isApiError, isRecordGone } from '@/api/errors'
import { currentTenantId } from '@/api/session'
import { editorDocsApi } from '@/api/tables/editorDocsApi'
import { newClientId } from '@/offline/clientId'
import { debounce } from '@/platform/debounce'
import { rethrowUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { rescueTypedText } from '@/router/typedText'
import { billingStatus } from '../billing/billingTypes'
import { withMarksOf } from '../comments/commentMarks'
import { createAutosaver, type SaveState } from '../model/autosaver'
import { canonicalJson } from '../model/compare'
import { mergeDraft, originOf } from '../model/draftOrigin'
import {
  draftDiffers,
  loadLocalDrafts,
  removeLocalDrafts,
  saveLocalDraft,
  type LocalDraft,
} from '../model/localDraft'
import { isDisplaced, lastShared, mergeEditorDocs, type DocVersion } from '../model/merge'
import { sanitizeEditorDoc } from '../model/sanitize'
import { removeStoredDraft, useOfferedDrafts } from './offeredDrafts'
import type { DocSnapshot, EditorDocEvent } from './paneTypes'
import { classifySaveFailure, isSaveFailure, saveStatus, UNTITLED } from './saveStatus'
import { unansweredSaves } from './unansweredSaves'

export interface EditorDocOptions {
  /** Null while the pane holds nothing that may be saved. */
  snapshot: () => DocSnapshot | null
  /** Shows a document without making that an edit. False when it can't be read. */
  apply: (shown: { content: unknown; meta: EditorDocMeta }) => boolean
  userId: () => string | null
  notify: (event: EditorDocEvent) => void
  delayMs?: number
}

type SharedVersion = DocVersion & Pick<DocSnapshot, 'content'>

export type EditorDocModel = ReturnType<typeof useEditorDoc>

const BACKUP_DELAY_MS = 800
/** For a line that fails while the device counts as online, which no event tells of when it is back. */
const RETRY_MS = 15_000

/** A report's photos travel with each save: after every pause, a phone would send megabytes. */
const LARGE_CHARS = 1_000_000
const LARGE_REST_MS = 15_000

/** One open document: it is loaded, saved, backed up on the device, and brought together with a colleague's version. */
export function useEditorDoc({ snapshot, apply, userId, notify, delayMs }: EditorDocOptions) {
  /** As the server last confirmed it; only its content is that of the last load. */
  const doc = shallowRef<EditorDoc | null>(null)
  const loading = ref(true)
  const loadError = ref<string | null>(null)
  const loadStatus = ref<number | null>(null)
  const title = ref('')
  const kind = ref<EditorDocKind>('other')
  const caseId = ref<string | null>(null)
  const version = computed(() => doc.value?.version ?? 0)
  const saveState = ref<SaveState>('idle')
  const draftSavedAt = ref<number | null>(null)
  const resolving = ref(false)
  /** Somebody has deleted the document while it was open here, or closed it to the user. */
  const isGone = ref(false)

  const fetches = latest()
  const offers = useOfferedDrafts()
  const unanswered = unansweredSaves()
  let isLarge = false
  const saver = createAutosaver({
    save,
    delayMs,
    restMs: () => (isLarge ? LARGE_REST_MS : 0),
    classify: classifySaveFailure,
    onState,
  })
  const retrySoon = debounce(() => {
    if (saveState.value === 'offline') void saver.flush()
  }, RETRY_MS)
  const backupSoon = debounce(() => void backupLocally(), BACKUP_DELAY_MS)
  /** What both sides last shared. */
  let mergeBase: SharedVersion | null = null
  /** What the own saves began with. A colleague may have gone on from there, and kept their text over them. */
  let beforeOwnSaves: SharedVersion | null = null
  /** Marks the own backups. Those of another window are not ours to replace or remove. */
  let visit = newClientId()
  let hasOwnBackup = false
  let isDisposed = false
  const tenantId = currentTenantId()

  /** A save that is under way has not arrived yet. */
  const isUnsaved = () => saver.dirty || saver.state === 'saving'

  /* Loading */

  function adopt(record: EditorDoc) {
    doc.value = record
    unanswered.clear()
    title.value = record.title
    kind.value = record.kind
    caseId.value = record.caseId ?? null
    apply({ content: record.content, meta: record.meta ?? {} })
    // As the editor holds it: what it has merely tidied up is no change of mine.
    mergeBase = beforeOwnSaves = { ...versionOf(record), ...snapshot() }
  }

  async function load(id: string) {
    const run = fetches.start()
    loading.value = true
    loadError.value = loadStatus.value = null
    offers.clear()
    visit = newClientId()
    try {
      const record = await editorDocsApi.get(id, run.signal)
      const stored = await loadLocalDrafts(id, userId())
      if (!run.isCurrent()) return
      adopt(record)
      const shown = { ...record, ...snapshot() }
      await offers.offer(stored, (draft) => saysMore(draft, shown))
    } catch (error) {
      if (!run.isCurrent()) return
      // A comment, or the mail that it was to go with.
      if (isRecordGone(error)) void rescueTypedText('Du kannst das Dokument nicht mehr öffnen.')
      doc.value = null
      loadError.value = explainFailure(error)
      loadStatus.value = (isApiError(error) && error.status) || null
      const stored = await loadLocalDrafts(id, userId())
      if (!run.isCurrent()) return
      await offers.offer(stored, () => true)
      title.value = draft.value?.title ?? ''
    }
    loading.value = false
  }

  function replace(record: EditorDoc) {
    reset()
    adopt(record)
    saveState.value = 'saved'
  }

  /** Shows what a colleague has saved or issued. What that lacks of the own text waits as a backup, to be decided on. */
  async function showNewer(onServer: EditorDoc) {
    const [held, saved, before, hadUnsaved] = [draftOfNow(), mergeBase, beforeOwnSaves, isUnsaved()]
    replace(onServer)
    if (!held || !saved || !before) return
    const isReplaced = isDisplaced(before, saved, versionOf(onServer))
    const mine = isReplaced ? { ...held, origin: originOf(held.content, [before]), isDisplaced: true } : held
    const isMissing = isReplaced || (hadUnsaved && saysMore(mine, { ...onServer, ...snapshot() }))
    if (!isMissing || (await offers.add(mine))) forgetBackup(onServer.id)
  }

  /** Deleted, or closed to the user since. Own words that wait to be saved stay: their save tells of it. */
  async function leaveIfGone(failure: unknown) {
    rethrowUnless(failure, isApiError)
    if (isRecordGone(failure) && doc.value && !isUnsaved()) await load(doc.value.id)
    return null
  }

  /**
   * What a colleague has saved, issued or cancelled meanwhile. It is shown, unless a change of mine is on its way, whose
   * save will ask what to do, or the page `mayShow` nothing new once the server has answered.
   */
  async function lookAgain(signal?: AbortSignal, mayShow = () => true): Promise<EditorDoc | null> {
    const before = doc.value
    const onServer = before && (await editorDocsApi.get(before.id, signal).catch(leaveIfGone))
    const shown = doc.value
    if (!onServer || shown?.id !== onServer.id || onServer.version < shown.version) return null
    if (isGone.value) {
      isGone.value = false // its project is open again
      void saver.flush()
    }
    const isSameStatus = billingStatus(onServer.billing) === billingStatus(shown.billing)
    if (onServer.version === shown.version && isSameStatus) {
      // Its paper may have been filed or marked invalid meanwhile, or its invoice paid, which leaves the version as it is.
      const { exportedDocumentId, filedVersion, outdated } = onServer
      if (shown === before) doc.value = { ...shown, exportedDocumentId, filedVersion, outdated }
      return null
    }
    if (!isUnsaved() && mayShow()) await showNewer(onServer)
    return onServer
  }

  function reset() {
    backupSoon.cancel()
    saver.discard()
    draftSavedAt.value = null
  }

  /* Saving */

  function touch() {
    if (!doc.value || isIssued(doc.value)) return
    saver.touch()
    if (isLarge || isSaveFailure(saver.state)) backupSoon()
  }

  function rename(text: string) {
    if (text === title.value) return
    title.value = text
    touch()
  }

  function changedFields(confirmed: EditorDoc): Partial<EditorDocSave> {
    const savedTitle = title.value.trim() || UNTITLED
    return {
      ...(savedTitle !== confirmed.title && { title: savedTitle }),
      ...(kind.value !== confirmed.kind && { kind: kind.value }),
      ...(caseId.value !== (confirmed.caseId ?? null) && { caseId: caseId.value }),
    }
  }

  async function save(): Promise<void> {
    const [before, sent] = [doc.value, snapshot()]
    if (!before || !sent) return
    const body = { ...sent, version: before.version, ...changedFields(before) }
    // The document may be replaced meanwhile, by a version that is no older.
    const isReplaced = () => doc.value?.id !== before.id || doc.value.version !== before.version
    unanswered.add({ ...before, ...body })
    isLarge = JSON.stringify(sent.content).length > LARGE_CHARS

    let answer: EditorDoc
    try {
      answer = await editorDocsApi.save(before.id, body)
    } catch (error) {
      if (isReplaced()) return
      if (isDisposed || !isVersionRefused(error)) throw error
      const onServer = await versionOnServer(before.id, error)
      if (isReplaced()) return
      if (isDisposed) throw error
      if (isIssued(onServer)) return showNewer(onServer)
      // A save whose answer was lost makes the next one stale. That is no conflict; anybody else's version is.
      if (!unanswered.include(onServer)) throw error
      takeAsSaved(onServer, versionOf(onServer))
      return save()
    }
    if (isReplaced()) return
    takeAsSaved(answer, { ...sent, title: answer.title })
    if (!saver.dirty) forgetBackup(before.id)
  }

  function takeAsSaved(onServer: EditorDoc, shared: SharedVersion) {
    doc.value = { ...onServer, content: doc.value!.content }
    mergeBase = shared
    unanswered.clear()
  }

  function versionOnServer(id: string, refusal: unknown): Promise<EditorDoc> {
    const hadLostAnswers = unanswered.all.length > 1
    return editorDocsApi.get(id).catch((failure: unknown) => {
      throw hadLostAnswers ? failure : refusal
    })
  }

  function onState(state: SaveState, error?: unknown) {
    saveState.value = state
    if (isSaveFailure(state)) void backupLocally()
    if (state === 'offline') retrySoon()
    if (state === 'conflict') notify({ type: 'conflict' })
    if (IS_THERE.includes(state)) isGone.value = false
    if (state === 'error' && isApiError(error) && error.status === 404) isGone.value = true
    else if (state === 'error') tellFailure(error)
  }

  function tellFailure(error: unknown) {
    if (!isAbortError(error)) notify({ type: 'error', message: explainFailure(error) })
  }

  /** True when everything is saved, or at least backed up. */
  async function settle() {
    await saver.flush()
    return !isUnsaved() || backupLocally()
  }

  /* Backups on the device */

  function draftOfNow(): LocalDraft | null {
    const [record, held] = [doc.value, snapshot()]
    if (!record || !held || !mergeBase) return null
    return {
      ...held,
      docId: record.id,
      baseVersion: record.version,
      baseKind: record.kind,
      title: title.value,
      kind: kind.value,
      ...(caseId.value !== (record.caseId ?? null) && { caseId: caseId.value }),
      savedAt: Date.now(),
      userId: userId(),
      visit,
      tenantId,
      origin: originOf(held.content, [mergeBase, ...unanswered.all]),
    }
  }

  async function backupLocally(): Promise<boolean> {
    const backup = draftOfNow()
    if (!backup) return false
    hasOwnBackup = true
    const isKept = await saveLocalDraft(backup)
    if (isKept && hasOwnBackup) draftSavedAt.value = backup.savedAt
    return isKept
  }

  function forgetBackup(docId: string) {
    backupSoon.cancel()
    draftSavedAt.value = null
    if (hasOwnBackup) void removeLocalDrafts(docId, userId(), (kept) => kept.visit === visit)
    hasOwnBackup = false
  }

  const draft = offers.current

  /** Something was written since the draft began, by a colleague or here. */
  const isDraftOvertaken = computed(() => {
    const hasNewerEdits = saveState.value !== 'idle' && saveState.value !== 'saved'
    return draft.value !== null && (draft.value.baseVersion < version.value || hasNewerEdits)
  })

  const draftHint = computed(() => {
    if (!isDraftOvertaken.value) return 'Sie sind noch nicht beim Server angekommen.'
    return draft.value?.origin
      ? 'Inzwischen gibt es eine neuere Fassung – Wiederherstellen führt beide zusammen.'
      : 'Inzwischen gibt es eine neuere Fassung – Wiederherstellen überschreibt sie.'
  })

  async function restoreDraft() {
    const [kept, record, shown] = [offers.current.value, doc.value, snapshot()]
    if (!kept || !record || !shown) return
    const current = { ...shown, title: title.value, kind: kind.value }
    const merged = isDraftOvertaken.value ? mergeDraft(kept, current) : null
    const restored = merged ?? kept
    if (!apply({ content: restored.content, meta: restored.meta ?? record.meta ?? {} })) return
    title.value = restored.title
    kind.value = restored.kind
    if (kept.caseId !== undefined) caseId.value = kept.caseId
    offers.next()
    touch()
    // The offered copy goes only when the text is safe elsewhere.
    const isBackedUp = await backupLocally()
    if (isBackedUp) await removeStoredDraft(kept)
    await saver.flush()
    if (merged) notify({ type: 'merged', ...merged })
    if (isUnsaved()) return
    if (!isBackedUp) await removeStoredDraft(kept)
    if (!merged) notify({ type: 'saved-restored' })
  }

  async function dropDraft() {
    const offered = offers.current.value
    offers.next()
    if (offered) await removeStoredDraft(offered)
  }

  /* The ways out of a conflict */

  /** One decision at a time. `decide` sees the editor as it is when the server has answered. */
  async function withServerVersion(decide: (theirs: EditorDoc) => unknown) {
    if (!doc.value || resolving.value) return
    const run = fetches.start()
    resolving.value = true
    try {
      const theirs = await editorDocsApi.get(doc.value.id, run.signal)
      if (run.isCurrent()) await decide(theirs)
    } catch (error) {
      tellFailure(error)
    } finally {
      resolving.value = false
    }
  }

  const reloadFromServer = () =>
    withServerVersion(async (theirs) => {
      await showNewer(theirs)
      notify({ type: 'reloaded' })
    })

  /** The ways that save something over the server's version, which they can't once it is issued. */
  const withDraftOnServer = (decide: (theirs: EditorDoc) => unknown) =>
    withServerVersion((theirs) => (isIssued(theirs) ? showNewer(theirs) : decide(theirs)))

  /** The text and its fields are the own version. What colleagues wrote in the comments never is. */
  const keepMine = () =>
    withDraftOnServer((theirs) => {
      const mine = snapshot()
      if (!mine || !mergeBase) return
      const other = versionOf(theirs)
      const base = lastShared(mergeBase, unanswered.all, other)
      const { comments } = mergeEditorDocs(base, { ...mine, title: title.value }, other).meta
      const hasNews = canonicalJson(comments) !== canonicalJson(mine.meta.comments)
      if (hasNews) apply({ content: withMarksOf(comments, mine.content), meta: { ...mine.meta, comments } })
      return saveOnTopOf(theirs)
    })

  const mergeWithServer = () =>
    withDraftOnServer(async (theirs) => {
      const [confirmed, mine] = [doc.value, snapshot()]
      if (!confirmed || !mine || !mergeBase) return
      const other = versionOf(theirs)
      const isReplaced = beforeOwnSaves && isDisplaced(beforeOwnSaves, mergeBase, other)
      const base = isReplaced ? beforeOwnSaves! : lastShared(mergeBase, unanswered.all, other)
      const {
        content,
        meta,
        title: mergedTitle,
        ...outcome
      } = mergeEditorDocs(base, { ...mine, title: title.value }, other)
      if (!apply({ content: withMarksOf(meta.comments, content), meta })) return void apply(mine)
      title.value = mergedTitle
      // Or a save of the text would take the document out of the project that a colleague has put it in.
      if (caseId.value === (confirmed.caseId ?? null)) caseId.value = theirs.caseId ?? null
      if (kind.value === confirmed.kind) kind.value = theirs.kind
      await saveOnTopOf(theirs)
      notify({ type: 'merged', ...outcome })
    })

  function saveOnTopOf(theirs: EditorDoc) {
    doc.value = theirs
    unanswered.clear()
    mergeBase = beforeOwnSaves = versionOf(theirs)
    saver.resume()
    touch()
    return saver.flush()
  }

  return reactive({
    doc,
    loading,
    loadError,
    loadStatus,
    missing: computed(() => !loadError.value || loadStatus.value === 404 || loadStatus.value === 403),
    title,
    kind,
    caseId,
    version,
    saveState,
    status: computed(() => saveStatus(saveState.value, version.value, draftSavedAt.value !== null)),
    draft,
    draftHint,
    draftSavedAt,
    /** A colleague's own is written on together, but only they delete it. */
    canDelete: computed(() => doc.value?.canDelete !== false),
    /** One of the ways out of a conflict is being taken. */
    resolving,
    isGone,
    saver: markRaw(saver),
    get dirty() {
      return isUnsaved()
    },
    load,
    touch,
    rename,
    backupLocally,
    restoreDraft,
    dropDraft,
    reloadFromServer,
    keepMine,
    mergeWithServer,
    replace,
    lookAgain,
    settle,
    reset,
    /** The document is deleted: nothing of it is saved any more, or stays on the device. */
    async forget(id: string) {
      reset()
      saver.dispose() // a panel that closes with the document still hands over what was typed there
      forgetBackup(id)
      await removeLocalDrafts(id, userId())
    },
    /** The document was filed in the archive under this id. */
    setExported(exportedDocumentId: string, filedVersion = version.value) {
      if (doc.value) doc.value = { ...doc.value, exportedDocumentId, filedVersion }
    },
    dispose() {
      isDisposed = true
      fetches.cancel()
      backupSoon.cancel()
      retrySoon.cancel()
      saver.dispose()
    },
  })
}

/** The server has answered for the document, or another state of it is shown. */
const IS_THERE: readonly SaveState[] = ['idle', 'saved', 'conflict']

/** Final or cancelled: it no longer changes. */
const isIssued = ({ billing }: EditorDoc) => billingStatus(billing) !== 'draft'

const ADDED_BY_ISSUING = ['billingType', 'number', 'date', 'dueDate']

/** Whether a draft holds anything that the document doesn't. What issuing has added to that one is no difference. */
function saysMore(kept: LocalDraft, shown: EditorDoc): boolean {
  const draft = { ...kept, ...mergeDraft(kept, shown) }
  if (!isIssued(shown)) return draftDiffers(draft, shown)
  const isAdded = (key: string) => ADDED_BY_ISSUING.includes(key) && !(key in (draft.meta ?? {}))
  const meta = Object.fromEntries(Object.entries(shown.meta).filter(([key]) => !isAdded(key)))
  return draftDiffers(draft, { ...shown, meta })
}

/** 423 says that the document is locked. */
const isVersionRefused = (error: unknown) =>
  isApiError(error) && (error.status === 409 || error.status === 423)

function versionOf({ content, meta, title }: EditorDoc): SharedVersion {
  return { content: sanitizeEditorDoc(content, meta), meta: meta ?? {}, title }
}
