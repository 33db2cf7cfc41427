import { looseText } from '@vandrel/shared'
import type { EditorDocMeta } from '@vandrel/shared/wire/editor'

/* Letterhead, details and billing all write into the one meta record of the open document, and keep no copy. */

/** A text as it was typed, a number as text, and nothing for anything else. */
export const fieldText = (value: unknown) => (typeof value === 'string' ? value : looseText(value))

/** `undefined` takes the field out. */
export function writeMeta(meta: EditorDocMeta, key: string, value: unknown) {
  if (value === undefined) Reflect.deleteProperty(meta, key)
  else meta[key] = value
}
