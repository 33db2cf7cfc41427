import { errorMessage, isUnreached } from '@/api/errors'
import { watchSession } from '@/api/session'
import { rethrowUnless } from '@/platform/failures'
import { useToast } from '@/stores/toasts'
import { useAction } from './useAction'

/** What waits for another try, of all records: with a toast for each photo, the fourth would push out the first. */
let waiting: { toastId: number; sends: readonly (() => unknown)[] } | undefined

function offerAgain(send: () => unknown, message: string) {
  const { toasts, dismiss, error } = useToast()
  const earlier = toasts.some(({ id }) => id === waiting?.toastId) ? waiting : undefined
  if (earlier) dismiss(earlier.toastId)
  const sends = [...(earlier?.sends ?? []), send]
  const isSameSession = watchSession()
  async function onClick() {
    for (const sendAgain of sends) if (isSameSession()) await sendAgain()
  }
  const text = sends.length > 1 ? `${sends.length} Fotos sind noch nicht gesendet.` : message
  const toastId = error(text, {
    duration: 0,
    isOnlyCopy: true,
    action: { label: 'Nochmal versuchen', onClick },
  })
  waiting = { toastId, sends }
}

/**
 * Sends what was just photographed. It may exist nowhere else, so a toast keeps it at hand when no answer comes, and sends
 * that very picture again: the server knows it if it has arrived.
 */
export function usePhotoSending<Photo>(send: (photo: Photo) => Promise<unknown>, unsent?: string) {
  const { busy, run } = useAction(async (photo: Photo) => {
    try {
      await send(photo)
    } catch (failure) {
      rethrowUnless(failure, isUnreached)
      keep(photo, unsent ?? errorMessage(failure))
    }
  })

  function keep(photo: Photo, message: string) {
    const sendAgain = () => (busy.value ? keep(photo, message) : run(photo))
    offerAgain(sendAgain, message)
  }

  return { busy, run }
}
