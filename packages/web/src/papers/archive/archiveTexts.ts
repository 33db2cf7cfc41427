import { formatNumber } from '@vandrel/shared'
import type { FolderNode } from '@vandrel/shared/wire/folders'
import { FOLDER_KIND_LABELS } from '@/stores/folders/folderTree'

export const needsYouText = (count: number) => (count === 1 ? '1 braucht Dich' : `${count} brauchen Dich`)

/** What a question to Pendro is about, when it is asked in a folder. */
export const folderSubject = ({ name }: FolderNode) => `Ordner ${name}`

/** The line under a folder's name. */
export function folderMetaLine({ isInbox, kind, needsYou }: FolderNode, fieldCount: number) {
  const parts = [isInbox ? 'Hier landet Neues – Vandrel sortiert es ein' : FOLDER_KIND_LABELS[kind]]
  if (fieldCount > 0) parts.push(fieldCount === 1 ? '1 Feld' : `${fieldCount} Felder`)
  if (needsYou > 0) parts.push(needsYouText(needsYou))
  return parts.join(' · ')
}

/** The count beside the search field. */
export function countText({
  total,
  capped,
  approx,
  tookMs,
}: {
  total: number
  capped: boolean
  approx?: boolean
  tookMs?: number | null
}) {
  const count = `${formatNumber(total)}${capped || approx ? '+' : ''} Dok.`
  return tookMs == null ? count : `${count} · ${tookMs} ms`
}
