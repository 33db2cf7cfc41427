import { isRecord } from '@vandrel/shared'

/** A phone's keyboard leaves a blank after each word, also in the parts of a form. The server stores none. */
const asStored = (_name: string, value: unknown) => {
  if (typeof value === 'string') return value.trim()
  return isRecord(value) ? Object.fromEntries(Object.entries(value).sort()) : value
}
const plain = (value: unknown) => JSON.stringify(value ?? '', asStored)

/** Nothing is the same as an empty text. */
export const isSameValue = (one: unknown, other: unknown) => one === other || plain(one) === plain(other)

/** "Einkauf" and "einkauf " are one to people, as "Lea@Bau.example" and "lea@bau.example" are to servers. */
export const isSameName = (one: unknown, other: unknown) =>
  plain(one).toLowerCase() === plain(other).toLowerCase()

/**
 * What was changed in a form since it was opened. Only this is to be saved: a colleague may have changed the rest
 * meanwhile. Where the server takes a record as a whole, lay it over the record as it is now. Fields that make sense
 * only `together`, such as the two ends of a time, all count as changed when one of them was.
 */
export function changedFields<Entered extends object>(
  opened: object,
  entered: Entered,
  ...together: readonly (readonly (keyof Entered & string)[])[]
): Partial<Entered> {
  const before = new Map<string, unknown>(Object.entries(opened))
  const isChanged = ([name, value]: [string, unknown]) => !isSameValue(value, before.get(name))
  const changed = new Set(
    Object.entries(entered)
      .filter(isChanged)
      .map(([name]) => name),
  )
  for (const group of together) {
    if (group.some((name) => changed.has(name))) group.forEach((name) => changed.add(name))
  }
  return Object.fromEntries(Object.entries(entered).filter(([name]) => changed.has(name))) as Partial<Entered>
}

/**
 * The same for a choice of several, or a list of rules: what was added or taken out, laid over the list as it is now. An
 * entry that was changed counts as both.
 */
export function changedChoice<Value>(
  opened: readonly Value[],
  entered: readonly Value[],
  now: readonly Value[],
): Value[] {
  if (isSameValue(now, opened)) return [...entered] // in the order that was entered
  const isIn = (list: readonly Value[], one: Value) => list.some((other) => isSameValue(other, one))
  const kept = now.filter((one) => isIn(entered, one) || !isIn(opened, one))
  return [...kept, ...entered.filter((one) => !isIn(opened, one) && !isIn(kept, one))]
}

/** Without a change there is nothing to send: the record already stands as the user wants it. */
export const sendChanges = async <Saved, Changes extends object>(
  known: Saved,
  changes: Changes,
  send: (changes: Changes) => Promise<Saved>,
) => (Object.keys(changes).length > 0 ? send(changes) : known)
