import { Directory, Filesystem } from '@capacitor/filesystem'
import { Share } from '@capacitor/share'
import { fileToBase64 } from './fileToBase64'
import { isCancelError } from './shellListener'

const FOLDER = { path: 'handed-out', directory: Directory.Cache }
/** The bridge to the phone takes only text: a large file goes over it in pieces. */
const PIECE_BYTES = 3 * 2 ** 18
const LONGEST_NAME = 100

/** By now, other apps have read what an earlier run has left for them; the first one finds no folder. */
const emptied = Filesystem.rmdir({ ...FOLDER, recursive: true }).catch(() => {})

/** Only the end of a long name counts: it says what kind of file it is. */
const nameOnPhone = (name: string) => name.replace(/[\p{Cc}\\/:*?"<>|#%]+/gu, '_').slice(-LONGEST_NAME)

/** Puts the file where other apps may read it; gives its address there. */
async function handOut(file: File): Promise<string> {
  await emptied
  const place = { ...FOLDER, path: `${FOLDER.path}/${nameOnPhone(file.name)}` }
  const piece = (start: number) => fileToBase64(file.slice(start, start + PIECE_BYTES))
  const { uri } = await Filesystem.writeFile({ ...place, data: await piece(0), recursive: true })
  for (let start = PIECE_BYTES; start < file.size; start += PIECE_BYTES) {
    await Filesystem.appendFile({ ...place, data: await piece(start) })
  }
  return uri
}

/** Offers a file in the phone's share sheet, which can also save or print it. */
export async function share(file: File, title?: string): Promise<'shared' | 'cancelled'> {
  const files = [await handOut(file)]
  try {
    const { activityType } = await Share.share({ title, files, dialogTitle: 'Teilen' })
    return activityType ? 'shared' : 'cancelled' // Android names no app when the user only left the sheet
  } catch (error) {
    if (isCancelError(error)) return 'cancelled'
    throw error
  }
}
