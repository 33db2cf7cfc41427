import { onSessionEnd } from '@/api/session'
import { keptDrafts } from '@/offline/keptDrafts'
import { useUpload } from './useUpload'

/** A photo that was taken for a record. */
interface RecordPhoto {
  file: File
  /** The record's project. */
  caseId?: string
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
export const holdPhotos = (files: readonly File[], caseId?: string) =>
  change([...atHand.filter(({ file }) => !files.includes(file)), ...files.map((file) => ({ file, caseId }))])

/**
 * What a closed page had at hand is filed like any paper, its record may have gone meanwhile. It belongs to the day it was
 * taken: the next one may have come.
 */
export const fileLeftPhotos = () =>
  kept.takeLeft(async (photos) => {
    const { upload } = useUpload()
    for (const { file, caseId } of photos) {
      const capturedAt = new Date(file.lastModified).toISOString()
      await upload([file], { source: 'camera', caseId, capturedAt })
    }
  })
