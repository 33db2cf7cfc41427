import { isRecord } from '@vandrel/shared'

const inOrder = (_name: string, value: unknown) =>
  isRecord(value) ? Object.fromEntries(Object.entries(value).sort()) : value
const plain = (value: unknown) =>
  JSON.stringify(typeof value === 'string' ? value.trim() : (value ?? ''), inOrder)

/** Nothing is the same as an empty text. */
export const isSameValue = (one: unknown, other: unknown) => plain(one) === plain(other)

/**
 * What was changed in a form since it was opened. Only this is to be saved: a colleague may have changed the rest
 * meanwhile. Where the server takes a record as a whole, lay it over the record as it is now.
 */
export function changedFields<Entered extends object>(opened: object, entered: Entered): Partial<Entered> {
  const before = new Map<string, unknown>(Object.entries(opened))
  const changes = Object.entries(entered).filter(([name, value]) => !isSameValue(value, before.get(name)))
  return Object.fromEntries(changes) as Partial<Entered>
}

/** Without a change there is nothing to send: the record already stands as the user wants it. */
export const sendChanges = async <Saved, Changes extends object>(
  known: Saved,
  changes: Changes,
  send: (changes: Changes) => Promise<Saved>,
) => (Object.keys(changes).length > 0 ? send(changes) : known)
