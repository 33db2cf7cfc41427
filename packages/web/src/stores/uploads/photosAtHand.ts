import { onSessionEnd } from '@/api/session'
import { keptDrafts } from '@/offline/keptDrafts'

export const CERTIFICATE_FILED = 'Bescheinigung abgelegt – nur Inhaber und Admins sehen sie.'

/** Where a photo goes that its page has left behind. */
export interface PhotoPlace {
  /** The record's project. */
  caseId?: string
  /** The sickness that it certifies. Health data goes there, or nowhere. */
  absenceId?: string
}

/** A photo that was taken for a record. */
export interface RecordPhoto extends PhotoPlace {
  file: File
}

export const keptPhotos = keptDrafts<RecordPhoto>('vandrel-photos')
let atHand: readonly RecordPhoto[] = []
onSessionEnd(() => (atHand = []))

function change(photos: readonly RecordPhoto[]) {
  atHand = photos
  keptPhotos.keep(atHand)
}

export const letGoOfPhotos = (files: readonly File[]) =>
  change(atHand.filter(({ file }) => !files.includes(file)))

/** Until its record has it, a photo may exist nowhere else. */
export const holdPhotos = (files: readonly File[], place?: PhotoPlace) =>
  change([
    ...atHand.filter(({ file }) => !files.includes(file)),
    ...files.map((file) => ({ file, ...place })),
  ])
