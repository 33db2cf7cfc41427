import type { Ref } from 'vue'
import { toastError } from '@/stores/toasts'

export async function whileBusy(busy: Ref<boolean>, work: () => Promise<unknown>) {
  busy.value = true
  try {
    await work()
  } finally {
    busy.value = false
  }
}

/** Carries out a change that the user asked for; when it fails, a toast tells why. */
export async function attempt(work: () => Promise<unknown>, busy?: Ref<boolean>) {
  try {
    await (busy ? whileBusy(busy, work) : work())
  } catch (failure) {
    toastError(failure)
  }
}

/** The options of a toast that offers to take its change back. Taking back is a change that may fail, too. */
export const undoBy = (undo: () => Promise<unknown>) => ({
  action: { label: 'Rückgängig', onClick: () => void attempt(undo) },
})
