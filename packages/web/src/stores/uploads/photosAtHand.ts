import { errorMessage, isKnownFailure } from '@/api/errors'
import { onSessionEnd, watchSession } from '@/api/session'
import { keptDrafts } from '@/offline/keptDrafts'
import { classifyUploadError } from '@/offline/uploadRetry'
import { reportUnless } from '@/platform/failures'
import { useAbsencesStore } from '../calendar/absences'
import { useToast } from '../toasts'
import { useUpload } from './useUpload'

export const CERTIFICATE_FILED = 'Bescheinigung abgelegt – nur Inhaber und Admins sehen sie.'

/** Where a photo goes that its page has left behind. */
export interface PhotoPlace {
  /** The record's project. */
  caseId?: string
  /** The sickness that it certifies. Health data goes there, or nowhere. */
  absenceId?: string
}

/** A photo that was taken for a record. */
interface RecordPhoto extends PhotoPlace {
  file: File
}

const kept = keptDrafts<RecordPhoto>('vandrel-photos')
let atHand: readonly RecordPhoto[] = []
onSessionEnd(() => (atHand = []))

function change(photos: readonly RecordPhoto[]) {
  atHand = photos
  kept.keep(atHand)
}

export const letGoOfPhotos = (files: readonly File[]) =>
  change(atHand.filter(({ file }) => !files.includes(file)))

/** Until its record has it, a photo may exist nowhere else. */
export const holdPhotos = (files: readonly File[], place?: PhotoPlace) =>
  change([
    ...atHand.filter(({ file }) => !files.includes(file)),
    ...files.map((file) => ({ file, ...place })),
  ])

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

/**
 * What a closed page had at hand is filed like any paper, its record may have gone meanwhile. It belongs to the day it was
 * taken: the next one may have come.
 */
export const fileLeftPhotos = () =>
  kept.takeLeft(async (photos) => {
    const { upload } = useUpload()
    const isSameSession = watchSession()
    const unsent: RecordPhoto[] = []
    for (const photo of photos) {
      const { file, caseId, absenceId } = photo
      const capturedAt = new Date(file.lastModified).toISOString()
      if (!isSameSession() || (absenceId && !(await sendLeftCertificate(absenceId, file)))) unsent.push(photo)
      else if (!absenceId) await upload([file], { source: 'camera', caseId, capturedAt })
    }
    return unsent
  })
