import type { Editor } from '@tiptap/core'
import { useToast } from '@/stores/toasts'
import { blockLockKey, heldBlockIn } from '../schema/blockLock'

const TOLD_AGAIN_MS = 5000
let toldAt = -Infinity

/** Whether a colleague is writing at one of these places, and says so: the editor would refuse without a word. */
export function warnIfHeld({ state }: Editor, places: readonly { from: number; to: number }[]): boolean {
  const locks = blockLockKey.getState(state)?.ranges ?? []
  const lock = locks.find((held) => places.some(({ from, to }) => from < held.to && to > held.from))
  if (lock) useToast().info(`${lock.name} schreibt gerade in einem Absatz – er bleibt unverändert.`)
  return lock !== undefined
}

/**
 * The browser takes no key where a colleague's caret is: who looks at a paper beside the screen would type on. True for
 * such a key, since each blank would scroll on by a page.
 */
export function warnOfLostKey(
  { state }: Pick<Editor, 'state'>,
  { key, ctrlKey, metaKey }: KeyboardEvent,
): boolean {
  const lock = key.length === 1 && !ctrlKey && !metaKey && heldBlockIn(state, state.selection)
  if (!lock) return false
  if (Date.now() - toldAt >= TOLD_AGAIN_MS) {
    toldAt = Date.now()
    useToast().error(`${lock.name} schreibt gerade hier – was Du tippst, kommt nicht an.`)
  }
  return true
}
