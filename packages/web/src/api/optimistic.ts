import { toRaw } from 'vue'
import { watchSession } from './session'

/** Changes fields of a record, or the `value` of a ref. */
export type SetFields = <Target extends object>(target: Target, fields: Partial<Target>) => void

type Fields = Record<string, unknown>

interface Write {
  field: string
  value: unknown
  /** What a refusal puts back. */
  before: unknown
}

/** The writes to each record that the server has not answered yet, oldest first. */
const unanswered = new WeakMap<object, Set<Write>>()

/** Sets a field and gives the function that takes the server's verdict on it. */
function writeField(target: Fields, field: string, value: unknown) {
  const writes = unanswered.get(toRaw(target)) ?? new Set()
  const write: Write = { field, value, before: target[field] }
  unanswered.set(toRaw(target), writes.add(write))
  target[field] = value

  return (isTaken: boolean) => {
    const ofField = [...writes].filter((other) => other.field === field)
    const at = ofField.indexOf(write)
    if (!writes.delete(write)) return // a newer write was taken
    const newer = ofField[at + 1]
    if (isTaken) ofField.slice(0, at).forEach((older) => writes.delete(older))
    else if (newer) newer.before = write.before
    else if (Object.is(toRaw(target[field]), toRaw(value))) target[field] = write.before
  }
}

/**
 * Shows a change at once and sends it. A refusal takes back the fields that `apply` has `set`, except those that were
 * changed again since, and is thrown on. For a change that is no field (a row taken out), `apply` gives its own undo.
 * Nothing is taken back once the session has ended: that would hand the former user's values to the next.
 */
export async function optimistic<Answer>(
  apply: (set: SetFields) => void | (() => void),
  send: () => Promise<Answer>,
): Promise<Answer> {
  const isSameSession = watchSession()
  const verdicts: ((isTaken: boolean) => void)[] = []
  const undo = apply((target, fields) => {
    for (const [field, value] of Object.entries(fields))
      verdicts.push(writeField(target as Fields, field, value))
  })
  try {
    const answer = await send()
    for (const settle of verdicts) settle(true)
    return answer
  } catch (error) {
    const takesBack = isSameSession()
    for (const settle of verdicts) settle(!takesBack)
    if (takesBack) undo?.()
    throw error
  }
}
