import { isUnreached } from '@/api/errors'
import { toastError } from '@/stores/toasts'

/**
 * The options of a toast that offers to take its change back. Taking back is a change that may fail, too: without a
 * connection, it stays on offer.
 */
export const undoBy = (undo: () => Promise<unknown>) => ({
  action: {
    label: 'Rückgängig',
    onClick: () =>
      undo().then(
        () => true,
        (failure: unknown) => {
          toastError(failure)
          return !isUnreached(failure)
        },
      ),
  },
})
