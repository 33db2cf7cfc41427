import { errorMessage, isKnownFailure } from '@/api/errors'
import { watchSession } from '@/api/session'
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
  return true
}

/** Files them like any paper, their records may have gone meanwhile. Gives back what has to be sent again. */
export async function filePhotos(photos: readonly RecordPhoto[]) {
  const { upload } = useUpload()
  const isSameSession = watchSession()
  const unsent: RecordPhoto[] = []
  for (const photo of photos) {
    const { file, caseId, absenceId } = photo
    const capturedAt = new Date(file.lastModified).toISOString() // the next day may have come
    if (!isSameSession() || (absenceId && !(await sendLeftCertificate(absenceId, file)))) unsent.push(photo)
    else if (!absenceId) await upload([file], { source: 'camera', caseId, capturedAt })
  }
  return unsent
}
