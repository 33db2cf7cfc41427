import { TEAM_LIMITS } from '@vandrel/shared'
import { onScopeDispose, shallowRef } from 'vue'
import { useToast } from '@/stores/toasts'
import type { TeamStagedFile } from '../store/outboxRecords'

/** A file beside the text that is being written. Pictures have a preview. */
export interface StagedItem extends TeamStagedFile {
  url?: string
}

const newKey = () => `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 7).padEnd(5, '0')}`

function stagedItem(file: File): StagedItem {
  const isImage = file.type.startsWith('image/')
  return {
    key: newKey(),
    blob: file,
    name: file.name || (isImage ? 'foto.jpg' : 'datei'),
    mime: file.type || 'application/octet-stream',
    kind: isImage ? 'image' : 'file',
    ...(isImage && { url: URL.createObjectURL(file) }),
  }
}

/** What goes with the next message. */
export function useStagedFiles() {
  const toast = useToast()
  const items = shallowRef<readonly StagedItem[]>([])

  function stage(files: readonly File[]) {
    for (const file of files) {
      if (items.value.length >= TEAM_LIMITS.attachmentsPerMessage) {
        toast.info('Höchstens 10 Anhänge je Nachricht.')
        return
      }
      if (file.size > TEAM_LIMITS.fileMaxBytes) {
        toast.error(`„${file.name}“ ist zu groß (höchstens 25 MB).`)
        continue
      }
      items.value = [...items.value, stagedItem(file)]
    }
  }

  function remove(keys: readonly string[]) {
    for (const { key, url } of items.value) if (url && keys.includes(key)) URL.revokeObjectURL(url)
    items.value = items.value.filter(({ key }) => !keys.includes(key))
  }

  const clear = () => remove(items.value.map(({ key }) => key))
  onScopeDispose(clear)

  return {
    items,
    stage,
    /** A recording is never turned away: it exists nowhere else. */
    stageClip: (clip: TeamStagedFile) => (items.value = [...items.value, clip]),
    remove,
    clear,
  }
}
