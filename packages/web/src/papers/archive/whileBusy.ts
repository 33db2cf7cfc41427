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
