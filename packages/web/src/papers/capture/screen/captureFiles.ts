import { formatDate } from '@/platform/time'

const COMBINE_MAX = 30

export const isCombinablePhoto = ({ type, name }: File) =>
  /^image\/(jpeg|png)$/.test(type) || /\.(jpe?g|png)$/i.test(name)

/** Whether the files might be the pages of one document. */
export const mayBeOneDocument = (files: readonly File[]) =>
  files.length >= 2 && files.length <= COMBINE_MAX && files.every(isCombinablePhoto)

/** What was dictated, as a text file; null when nothing was said. */
export function voiceNoteFile(text: string, date = new Date()): File | null {
  const said = text.replace(/\s*\n/g, '\n').trim()
  if (!said) return null
  const day = formatDate(date)
  const time = date.toTimeString().slice(0, 5)
  const content = `Sprachnotiz vom ${day}, ${time} Uhr (diktiert)\n\n${said}\n`
  return new File([content], `Sprachnotiz ${day} ${time.replace(':', '-')}.txt`, {
    type: 'text/plain',
    lastModified: date.getTime(),
  })
}
