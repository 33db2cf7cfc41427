import { isUnreached } from '@/api/errors'
import { toastError } from '@/stores/toasts'

/** For a list that looks again unasked: on a dead line, what is shown stays, and there is nothing to tell. */
export const toastRefusal = (failure: unknown) => void (isUnreached(failure) || toastError(failure))
