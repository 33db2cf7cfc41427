import type { EditorDocMeta } from '../wire/editor'
import { looseText } from './draftValues'
import { recipientLines } from './editorKinds'

interface Titled {
  title: string
  meta?: EditorDocMeta
}

/** Begins the title of a copy. */
export const COPY_OF = 'Kopie von '

/** What its recipient may read. A copy's title names the former one; for the next, most change only the subject. */
export const outwardTitle = ({ title, meta }: Titled) =>
  (title.startsWith(COPY_OF) && looseText(meta?.subject)) || title

/**
 * Most keep the template's title, and one customer's file would look like the next one's: before it stands the number or
 * to whom it is, and behind it about what. A law office writes to one court for many clients, and what is cut off a long
 * subject is missed least.
 */
export function fileTitle(doc: Titled, number?: string | null): string {
  const { meta } = doc
  const title = outwardTitle(doc)
  const added = (mark = '') => (title.includes(mark) ? '' : mark)
  const [before, behind] = number ? [number] : [recipientLines(meta?.recipient)[0], looseText(meta?.subject)]
  return [added(before), title, added(behind)].filter(Boolean).join(' ')
}
