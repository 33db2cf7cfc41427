import { errorMessage, isUnreached } from '@/api/errors'
import { resendUnheard } from '@/api/post'
import { watchSession } from '@/api/session'
import { useToast } from '@/stores/toasts'
import { holdPhotos, letGoOfPhotos, type PhotoPlace } from '@/stores/uploads/photosAtHand'
import { useAction } from './useAction'

/** What waits for another try, of all records: with a toast for each photo, the fourth would push out the first. */
interface Waiting {
  sendAgain: () => unknown
  discard: () => void
}
let waiting: { toastId: number; photos: readonly Waiting[] } | undefined

function offerAgain(photo: Waiting, message: string) {
  const { toasts, dismiss, error } = useToast()
  const earlier = toasts.some(({ id }) => id === waiting?.toastId) ? waiting : undefined
  if (earlier) dismiss(earlier.toastId)
  const photos = [...(earlier?.photos ?? []), photo]
  const isSameSession = watchSession()
  async function onClick() {
    for (const { sendAgain } of photos) if (isSameSession()) await sendAgain()
  }
  const text = photos.length > 1 ? `${photos.length} Fotos sind noch nicht gesendet.` : message
  const toastId = error(text, {
    duration: 0,
    isOnlyCopy: true,
    onDiscard: () => photos.forEach(({ discard }) => discard()),
    action: { label: 'Nochmal versuchen', onClick },
  })
  waiting = { toastId, photos }
}

/**
 * Sends what was just photographed. It may exist nowhere else, so a toast keeps it at hand when no answer comes, and sends
 * that very picture again: the server knows it if it has arrived. A page that closes before that leaves it to the next.
 */
export function usePhotoSending<Photos extends File | File[], More extends unknown[]>(
  send: (photos: Photos, ...more: More) => Promise<unknown>,
  { unsent, placeOf }: { unsent?: string; placeOf?: (...more: More) => PhotoPlace } = {},
) {
  const { busy, run } = useAction(async (photos: Photos, ...more: More) => {
    const files = [photos].flat()
    holdPhotos(files, placeOf?.(...more))
    const discard = () => letGoOfPhotos(files)
    function keep(message: string) {
      const sendAgain = () => (busy.value ? keep(message) : run(photos, ...more))
      offerAgain({ sendAgain, discard }, message)
    }
    try {
      await resendUnheard(() => send(photos, ...more))
    } catch (failure) {
      if (isUnreached(failure)) return keep(unsent ?? errorMessage(failure))
      discard()
      throw failure
    }
    discard()
  })

  return { busy, run }
}
