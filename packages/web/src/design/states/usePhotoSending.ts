import { errorMessage, isApiError, isRecordGone, isUnreached } from '@/api/errors'
import { resendUnheard } from '@/api/post'
import { watchSession } from '@/api/session'
import { classifyUploadError } from '@/offline/uploadRetry'
import { useToast } from '@/stores/toasts'
import { holdPhotos, letGoOfPhotos, type PhotoPlace, type RecordPhoto } from '@/stores/uploads/photosAtHand'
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

/** What the record doesn't take any more is filed like any paper. */
async function fileInstead(photos: readonly RecordPhoto[]) {
  const { filePhotos } = await import('@/stores/uploads/leftPhotos')
  return (await filePhotos(photos)).length === 0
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
    const place = placeOf?.(...more)
    holdPhotos(files, place)
    const discard = () => letGoOfPhotos(files)
    function keep(message: string) {
      const sendAgain = () => (busy.value ? keep(message) : run(photos, ...more))
      offerAgain({ sendAgain, discard }, message)
    }
    try {
      await resendUnheard(() => send(photos, ...more))
    } catch (failure) {
      if (isUnreached(failure)) return keep(unsent ?? errorMessage(failure))
      if (isApiError(failure) && classifyUploadError(failure) === 'retry') return keep(errorMessage(failure))
      const isGone = place && isRecordGone(failure)
      if (!isGone || (await fileInstead(files.map((file) => ({ file, ...place }))))) discard()
      throw failure
    }
    discard()
  })

  return { busy, run }
}
