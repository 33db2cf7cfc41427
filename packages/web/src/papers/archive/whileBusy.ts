import type { Ref } from 'vue'
import { attempt } from '@/design/states/useAction'

export async function whileBusy(busy: Ref<boolean>, work: () => Promise<unknown>) {
  busy.value = true
  try {
    await work()
  } finally {
    busy.value = false
  }
}

/** A change of the selection: its buttons wait meanwhile, and a toast tells why it failed. */
export const attemptWhile = (busy: Ref<boolean>, work: () => Promise<unknown>) =>
  whileBusy(busy, () => attempt(work))

/** The options of a toast that offers to take its change back. Taking back is a change that may fail, too. */
export const undoBy = (undo: () => Promise<unknown>) => ({
  action: { label: 'Rückgängig', onClick: () => attempt(undo) },
})
