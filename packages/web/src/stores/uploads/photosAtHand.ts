import { onSessionEnd, watchSession } from '@/api/session'
import { keptDrafts } from '@/offline/keptDrafts'
import { ignoring, isLoadFailure } from '@/platform/failures'

export const CERTIFICATE_FILED = 'Bescheinigung abgelegt – nur Inhaber und Admins sehen sie.'

/** Where a photo goes that its page has left behind. */
export interface PhotoPlace {
  /** The record's project. */
  caseId?: string
  /** The sickness that it certifies. Health data goes there, or nowhere. */
  absenceId?: string
  /** The order to a craftsman that it belongs to. */
  orderId?: string
  /** The defect on a building site that it shows. */
  defectId?: string
  /** The thing of the inventory that it shows. */
  item?: { id: string; name: string }
}

/** A photo that was taken for a record. */
export interface RecordPhoto extends PhotoPlace {
  file: File
}

const keptPhotos = keptDrafts<RecordPhoto>('vandrel-photos')
let atHand: readonly RecordPhoto[] = []
onSessionEnd(() => (atHand = []))

function change(photos: readonly RecordPhoto[]) {
  atHand = photos
  keptPhotos.keep(atHand)
}

/** Not sent yet, or on their way, also from another window or one that was closed. */
export const waitingPhotos = async () => [...atHand, ...(await keptPhotos.keptElsewhere())]

export const photosForOtherFirms = keptPhotos.keptForOtherFirms

export const letGoOfPhotos = (files: readonly File[]) =>
  change(atHand.filter(({ file }) => !files.includes(file)))

/** Until its record has it, a photo may exist nowhere else. */
export const holdPhotos = (files: readonly File[], place?: PhotoPlace) =>
  change([
    ...atHand.filter(({ file }) => !files.includes(file)),
    ...files.map((file) => ({ file, ...place })),
  ])

/** Files what a closed page had at hand. Most starts find nothing, and load no more than this. */
export const fileLeftPhotos = () =>
  keptPhotos.takeLeft(async (photos) => {
    const isSameSession = watchSession()
    const left = await import('./leftPhotos').catch(ignoring(isLoadFailure))
    return left && isSameSession() ? left.filePhotos(photos) : photos
  })
