import { inject, nextTick, onScopeDispose, provide, type InjectionKey } from 'vue'
import { isSameValue } from './changedFields'

/** The inputs that the user has touched, each with the value that it had before. */
type Edits = Map<() => unknown, unknown>

export const editsAround: InjectionKey<Edits | null> = Symbol('edits')

/** Each input on the screen, with the edits around it. */
const inputs = new Map<() => unknown, Edits>()

/**
 * Collects what the user changes in the inputs below. A value that the program fills in is no edit, nor is one that was
 * changed back; an input that has gone was sent, or given up.
 */
export function collectEdits() {
  const edits: Edits = new Map()
  provide(editsAround, edits)
  return {
    hasEdits: () => [...edits].some(([value, before]) => !isSameValue(value(), before)),
    forgetEdits: () => edits.clear(),
  }
}

/**
 * For every input: tells the sheet or form around it what it holds. The function given back is called before each change
 * by the user.
 */
export function useEdit(value: () => unknown) {
  const edits = inject(editsAround, null)
  if (edits) inputs.set(value, edits)
  onScopeDispose(() => {
    inputs.delete(value)
    edits?.delete(value)
  })
  return () => {
    if (edits && !edits.has(value)) edits.set(value, value())
  }
}

/** What a user has typed before the page was closed is as much theirs once it is filled in again. */
export async function bringBackEdits(fillIn: () => unknown) {
  const before = [...inputs.keys()].map((value) => [value, value()] as const)
  fillIn()
  await nextTick()
  for (const [value, was] of before) {
    const edits = inputs.get(value)
    if (edits && !edits.has(value) && !isSameValue(value(), was)) edits.set(value, was)
  }
}
