import type { Editor } from '@tiptap/core'
import { useToast } from '@/stores/toasts'
import { blockLockKey } from '../schema/blockLock'

/** Whether a colleague is writing at one of these places, and says so: the editor would refuse without a word. */
export function warnIfHeld({ state }: Editor, places: readonly { from: number; to: number }[]): boolean {
  const locks = blockLockKey.getState(state)?.ranges ?? []
  const lock = locks.find((held) => places.some(({ from, to }) => from < held.to && to > held.from))
  if (lock) useToast().info(`${lock.name} schreibt gerade in einem Absatz – er bleibt unverändert.`)
  return lock !== undefined
}
