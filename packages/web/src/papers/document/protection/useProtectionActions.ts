import { ref } from 'vue'
import { isKnownFailure } from '@/api/errors'
import { reportUnless } from '@/platform/failures'
import { toastError, useToast } from '@/stores/toasts'

export type ProtectionActions = ReturnType<typeof useProtectionActions>

/** Trash, holds and versions depend on each other, so only one of their actions runs at a time. */
export function useProtectionActions(reload: () => Promise<unknown>) {
  /** The key of the running action. */
  const busy = ref<string | null>(null)

  /** The work's result; nothing when it failed, or when another action is running. */
  async function track<Result>(key: string, work: () => Promise<Result>): Promise<Result | undefined> {
    if (busy.value) return
    busy.value = key
    try {
      return await work()
    } catch (failure) {
      toastError(failure)
      reportUnless(failure, isKnownFailure)
    } finally {
      busy.value = null
    }
  }

  /** Makes a change, tells of it and shows its outcome. True when all of that went through. */
  async function run(key: string, work: () => Promise<unknown>, successText?: string): Promise<boolean> {
    const isDone = await track(key, async () => {
      await work()
      if (successText) useToast().success(successText)
      await reload()
      return true
    })
    return isDone ?? false
  }

  return { busy, track, run }
}
