import { holdsText } from '@/platform/clipboard'
import { photoStamp } from '@/platform/photos'
import { MAX_ATTACHMENTS } from '@/stores/chat/messages'

export interface AttachmentChipItem {
  /** Unique in its list. */
  key: string
  fileName: string
  status?: 'ready' | 'saving' | 'uploading' | 'queued' | 'sent' | 'error'
  /** 0 to 1, while uploading. */
  progress?: number | null
  previewUrl?: string | null
  error?: string | null
}

export const attachmentKey = ({ name, size, lastModified }: File) => `${name}|${size}|${lastModified}`

/** Which of the offered files join the attached ones, and for how many there is no room. Repeats count for neither. */
export function filesToAttach(attached: readonly File[], offered: readonly File[]) {
  const known = new Set(attached.map(attachmentKey))
  const fresh = offered.filter((file) => !known.has(attachmentKey(file)) && known.add(attachmentKey(file)))
  const added = fresh.slice(0, Math.max(0, MAX_ATTACHMENTS - attached.length))
  return { added, droppedCount: fresh.length - added.length }
}

/** What browsers call a pasted screenshot. */
const NAMELESS = ['', 'image.png', 'blob']

/** The files of a paste. Pictures without a name of their own are named after the moment. */
export function filesFromClipboard(transfer: DataTransfer | null, now = new Date()): File[] {
  if (!transfer || holdsText(transfer)) return []
  const files =
    transfer.files.length > 0
      ? Array.from(transfer.files)
      : Array.from(transfer.items).flatMap((item) => (item.kind === 'file' && item.getAsFile()) || [])

  return files.map((file, index) => {
    if (!NAMELESS.includes(file.name)) return file
    const { type, lastModified } = file
    const position = files.length > 1 ? `-${index + 1}` : ''
    const ending = (type.split('/')[1] || 'png').replace(/^jpeg$/, 'jpg')
    return new File([file], `Bild-${photoStamp(now)}${position}.${ending}`, { type, lastModified })
  })
}
