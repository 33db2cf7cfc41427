import { computed, onScopeDispose, shallowRef } from 'vue'
import { onSessionEnd } from '@/api/session'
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

// As the text does, they outlast the screen: a photo may exist nowhere else.
let left: File[] = []
onSessionEnd(() => (left = []))

/** The files that go with the next question. */
export function useAttachments() {
  const auth = useAuthStore()
  const toast = useToast()
  const attached = shallowRef(left.map(attach))
  const files = computed(() => attached.value.map(({ file }) => file))

  function addFiles(offered: readonly File[]) {
    if (offered.length > 0 && !auth.canWrite) return toast.error('Als Gast kannst Du nichts hochladen.')
    const { added, droppedCount } = filesToAttach(files.value, offered)
    attached.value = [...attached.value, ...added.map(attach)]
    if (droppedCount > 0)
      toast.info(`Höchstens ${MAX_ATTACHMENTS} Dateien je Nachricht – ${droppedCount} blieben draußen.`)
  }

  function removeFile(key: string) {
    const previewUrl = attached.value.find((item) => item.key === key)?.previewUrl
    if (previewUrl) URL.revokeObjectURL(previewUrl)
    attached.value = attached.value.filter((item) => item.key !== key)
  }

  /** Gives the files and leaves none attached. */
  function takeFiles(): File[] {
    const taken = files.value
    for (const { key } of attached.value) removeFile(key)
    return taken
  }
  onScopeDispose(() => (left = takeFiles()))

  return { attached, addFiles, removeFile, takeFiles }
}
