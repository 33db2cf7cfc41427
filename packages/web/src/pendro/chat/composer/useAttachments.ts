/*
 * Keeps the files for the next question in one module-wide list, so that each caller of the
 * composable sees the same ones. Adding, removing and taking all pass through `change`, which
 * shows the new list and hands its files to the kept drafts. When the composable starts with an
 * empty list, files left from before are offered back.
 */
import { computed, shallowRef } from 'vue'
import { onSessionEnd } from '@/api/session'
import { undoBy } from '@/design/feedback/undoBy'
import { keptDrafts } from '@/offline/keptDrafts'
import { useAuthStore } from '@/stores/auth'
import { MAX_ATTACHMENTS } from '@/stores/chat/messages'
import { useToast } from '@/stores/toasts'
import { attachmentKey, filesToAttach, type AttachmentChipItem } from './attachments'

type Attached = AttachmentChipItem & { file: File }

const attach = (file: File): Attached => ({
  file,
  key: attachmentKey(file),
  fileName: file.name,
  status: 'ready',
  previewUrl: file.type.startsWith('image/') ? URL.createObjectURL(file) : null,
})

// As the text does, they outlast the screen and the page.
const attached = shallowRef<readonly Attached[]>([])
const files = computed(() => attached.value.map(({ file }) => file))
const kept = keptDrafts<File>('vandrel-question')

/**
 * Revokes the previews of items that are not carried over. The comparison is by identity, so a
 * kept item must be the same object, or its picture breaks.
 */
function show(next: readonly Attached[]) {
  for (const item of attached.value)
    if (item.previewUrl && !next.includes(item)) URL.revokeObjectURL(item.previewUrl)
  attached.value = next
}

function change(next: readonly Attached[]) {
  show(next)
  kept.keep(files.value)
}

// Calls `show` rather than `change`, so the end of a session empties the list without passing an
// empty one to the kept drafts.
onSessionEnd(() => show([]))

export const hasAttachments = () => attached.value.length > 0

/** The files that go with the next question. */
export function useAttachments() {
  const auth = useAuthStore()
  const toast = useToast()

  function addFiles(offered: readonly File[]) {
    if (offered.length > 0 && !auth.canWrite) return toast.error('Als Gast kannst Du nichts hochladen.')
    const { added, droppedCount } = filesToAttach(files.value, offered)
    change([...attached.value, ...added.map(attach)])
    if (droppedCount > 0)
      toast.info(`Höchstens ${MAX_ATTACHMENTS} Dateien je Nachricht – ${droppedCount} blieben draußen.`)
  }

  function removeFile(key: string) {
    // Read before the change, since the undo needs the files themselves. It adds them at the end,
    // under the same limit.
    const removed = files.value.filter((file) => attachmentKey(file) === key)
    change(attached.value.filter((item) => item.key !== key))
    toast.info(
      'Anhang entfernt.',
      undoBy(async () => addFiles(removed)),
    )
  }

  /** Gives the files and leaves none attached. */
  function takeFiles(): File[] {
    const taken = files.value
    change([])
    return taken
  }

  if (attached.value.length === 0 && auth.canWrite) {
    void kept.takeLeft((left) => {
      addFiles(left)
      const keys = files.value.map(attachmentKey)
      // Gives back those files that did not make it into the list.
      return left.filter((file) => !keys.includes(attachmentKey(file)))
    })
  }

  return { attached, addFiles, removeFile, takeFiles }
}
