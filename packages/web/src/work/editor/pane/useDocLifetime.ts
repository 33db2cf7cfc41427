import { onMounted, onUnmounted } from 'vue'
import { onOvertaken } from '@/api/changes'
import { isApiError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { editorDocsApi } from '@/api/tables/editorDocsApi'
import { ignoring } from '@/platform/failures'
import { onNetworkChange } from '@/platform/network'
import { addBeforeLogout } from '@/stores/account/beforeLogout'
import { useToast } from '@/stores/toasts'
import { isSaveFailure, KEPT_ON_DEVICE, NOT_SAVED_YET } from './saveStatus'
import type { EditorDocModel } from './useEditorDoc'

/** The last saves of panes that have closed. Whoever opens the same document waits, else it would load the text before. */
const closings = new Map<string, Promise<void>>()

/**
 * Opens the document with its pane, and leaves no unsaved change behind however the visit ends: with the pane, the
 * tab, the app or the session.
 */
export function useDocLifetime(
  doc: EditorDocModel,
  docId: string,
  { open, onClosed }: { open: () => Promise<void>; onClosed: () => void },
) {
  const listening = new AbortController()
  const { signal } = listening

  function backUpUnsaved() {
    if (doc.dirty) void doc.backupLocally()
  }

  function onVisibilityChange() {
    if (document.visibilityState !== 'hidden') return
    backUpUnsaved()
    void doc.saver.flush()
  }

  function onBeforeUnload(event: BeforeUnloadEvent) {
    if (!doc.dirty) return
    backUpUnsaved()
    event.preventDefault()
    event.returnValue = ''
  }

  async function close() {
    const wasFailing = isSaveFailure(doc.saveState)
    backUpUnsaved() // the save may take longer than the tab stays, or the session
    const release = onSessionEnd(doc.dispose)
    if (!(await doc.settle())) useToast().error(NOT_SAVED_YET)
    else if (doc.dirty && !wasFailing && !hasSessionEnded) useToast().show(KEPT_ON_DEVICE)
    release()
    doc.dispose()
    onClosed()
  }

  let hasSessionEnded = false
  onSessionEnd(() => {
    hasSessionEnded = true
    backUpUnsaved()
    doc.dispose() // nothing may be sent as the next user
  })

  /** What was closed to its reader may be open again. Until it is, the screen stays as it is. */
  const isThere = () => editorDocsApi.get(docId).then(Boolean, ignoring(isApiError))
  onOvertaken(async () => {
    const canOpen = doc.loadError && (await isThere())
    if (canOpen && doc.loadError && !signal.aborted) await open() // unless it was opened meanwhile, and written in
  })

  onMounted(async () => {
    document.addEventListener('visibilitychange', onVisibilityChange, { signal })
    window.addEventListener('beforeunload', onBeforeUnload, { signal })
    signal.addEventListener('abort', addBeforeLogout(doc.settle, { alsoBeforeSwitch: true }))
    signal.addEventListener(
      'abort',
      onNetworkChange((isOnline) => isOnline && void (doc.missing ? doc.saver.flush() : open())),
    )
    await closings.get(docId)
    if (!signal.aborted) await open()
  })

  // After the panels have gone, which may still have had a last change to make.
  onUnmounted(() => {
    listening.abort()
    const closing = Promise.all([closings.get(docId), close()]).then(() => {
      if (closings.get(docId) === closing) closings.delete(docId)
    })
    closings.set(docId, closing)
  })
}
