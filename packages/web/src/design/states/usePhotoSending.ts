import { errorMessage, isUnreached } from '@/api/errors'
import { rethrowUnless } from '@/platform/failures'
import { useToast } from '@/stores/toasts'
import { useAction } from './useAction'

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
      offerAgain(photo, unsent ?? errorMessage(failure))
    }
  })

  function offerAgain(photo: Photo, message: string) {
    const onClick = () => void (busy.value ? offerAgain(photo, message) : run(photo))
    useToast().error(message, { duration: 0, action: { label: 'Nochmal versuchen', onClick } })
  }

  return { busy, run }
}
