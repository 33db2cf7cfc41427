/*
 * Sends photos that a closed page left behind to the records they were taken for, and gives back
 * those that have to be sent again. `filePhotos` takes them one at a time and lets `sendToRecord`
 * pick the target. The answer steers what follows: true means done, false means try again, and
 * null passes the photo on to the general upload as a document. Once the session has changed, the
 * rest is handed back unsent and no toast appears.
 */
import { noteNews } from '@/api/changes'
import { errorMessage, isKnownFailure } from '@/api/errors'
import { watchSession } from '@/api/session'
import { bauApi } from '@/api/tables/bauApi'
import { craftsmanOrdersApi } from '@/api/tables/hvApi'
import { inventoryApi } from '@/api/tables/inventoryApi'
import { classifyUploadError } from '@/offline/uploadRetry'
import { reportUnless } from '@/platform/failures'
import { useAbsencesStore } from '../calendar/absences'
import { useToast } from '../toasts'
import { CERTIFICATE_FILED, type RecordPhoto } from './photosAtHand'
import { useUpload } from './useUpload'

/** False when it has to be sent again. */
async function sendLeftCertificate(absenceId: string, file: File) {
  try {
    await useAbsencesStore().sendCertificate(absenceId, file)
    useToast().success(CERTIFICATE_FILED)
  } catch (failure) {
    reportUnless(failure, isKnownFailure)
    if (classifyUploadError(failure) !== 'fatal') return false
    useToast().error(`Deine Bescheinigung ging nicht durch. ${errorMessage(failure)}`, { duration: 0 })
  }
  // Also true after a fatal refusal: null would make `filePhotos` file the certificate as an
  // ordinary document, and false would have it sent again.
  return true
}

/** False when it has to be sent again, null when the record doesn't take it. */
async function sendLeftPhoto(send: () => Promise<unknown>) {
  try {
    await send()
  } catch (failure) {
    reportUnless(failure, isKnownFailure)
    return classifyUploadError(failure) === 'fatal' ? null : false
  }
  return true
}

async function sendToRecord({ file, absenceId, orderId, defectId, item }: RecordPhoto) {
  if (absenceId) return sendLeftCertificate(absenceId, file)
  if (orderId) return sendLeftPhoto(() => craftsmanOrdersApi.addPhoto(orderId, file))
  if (defectId) return sendLeftPhoto(() => bauApi.defectPhoto(defectId, file))
  return item ? sendLeftPhoto(() => inventoryApi.setPhoto(item, file)) : null
}

/** What no record takes is filed like any paper. Gives back what has to be sent again. */
export async function filePhotos(photos: readonly RecordPhoto[]) {
  const { upload } = useUpload()
  const isSameSession = watchSession()
  const unsent: RecordPhoto[] = []
  const got = { Handwerkerauftrag: 0, Mangel: 0 }
  const itemsGot: string[] = []
  for (const photo of photos) {
    const { file, caseId, orderId, defectId, item } = photo
    const capturedAt = new Date(file.lastModified).toISOString() // the next day may have come
    // False without sending once the session has changed. A null that arrives after such a change
    // counts as unsent too, because the branch below asks for the session again before it uploads.
    const isSent = isSameSession() && (await sendToRecord(photo))
    if (isSent) {
      if (orderId) got.Handwerkerauftrag += 1
      if (defectId) got.Mangel += 1
      if (item) itemsGot.push(item.name)
    } else if (isSent === false || !isSameSession()) unsent.push(photo)
    else await upload([file], { source: 'camera', caseId, capturedAt })
  }
  // The toasts name records and things of the inventory, which the next user must not see.
  if (!isSameSession()) return unsent
  const records = Object.entries(got).filter(([, count]) => count > 0)
  if (records.length > 0 || itemsGot.length > 0) noteNews() // the screen may have loaded before
  for (const [record, count] of records)
    useToast().success(`${count === 1 ? 'Dein Foto liegt' : `${count} Fotos liegen`} jetzt beim ${record}.`)
  if (itemsGot.length > 0) useToast().success(`Foto gespeichert: ${itemsGot.join(', ')}.`)
  return unsent
}
