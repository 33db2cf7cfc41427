import { hasChangedSince, noteNews } from '@/api/changes'
import { isUnreached } from '@/api/errors'
import { toastError } from '@/stores/toasts'

/**
 * The options of a toast that offers to take its change back. Taking back is a change that may fail, too: without a
 * connection, it stays on offer. Once the server has it, the screen looks again, which may be another one by then.
 */
export const undoBy = (undo: () => Promise<unknown>) => ({
  action: {
    label: 'Rückgängig',
    async onClick() {
      const since = Date.now()
      try {
        await undo()
      } catch (failure) {
        toastError(failure)
        return !isUnreached(failure)
      }
      if (hasChangedSince(since)) noteNews()
      return true
    },
  },
})
