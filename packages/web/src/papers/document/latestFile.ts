import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { noteOvertaken } from '@/api/changes'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { loadDocumentFile } from '@/offline/documentFiles'
import { downloadBlob } from '@/platform/share'
import { getStoredJson, setStoredJson } from '@/platform/storage'
import { useAuthStore } from '@/stores/auth'
import { confirm } from '@/stores/confirm'
import { useDocumentsStore } from '@/stores/documents'
import { useToast } from '@/stores/toasts'

type DocumentFile = Pick<DocumentDetail, 'id' | 'sha256' | 'fileName'>

/**
 * The file as the server has it now, which the screen then shows too: a colleague may have saved a newer one. Fails
 * without an answer, so that nothing is done to a file that nobody has seen.
 */
export const latestFile = ({ id }: DocumentFile): Promise<DocumentFile> => useDocumentsStore().fetchDetail(id)

/** The file that was last taken out of the app, and since when colleagues' versions may be missing in it. */
interface HandedOut {
  sha256: string
  since: number
}

const handedOutKey = (id: string) => `zandro.handedOut.${id}`

/** Notes that a file has left the app, and which one: edited and uploaded again, it lacks what came after it. */
export async function noteHandedOut({ id, sha256 }: DocumentFile, purpose: 'downloaded' | 'shared') {
  void docRecordApi.recordAccess(id, purpose)
  if (sha256) await setStoredJson(handedOutKey(id), { sha256, since: Date.now() } satisfies HandedOut)
}

export async function handOutFile(doc: DocumentFile) {
  downloadBlob(await loadDocumentFile(doc.id, doc.sha256), doc.fileName)
  await noteHandedOut(doc, 'downloaded')
}

/**
 * To be asked before page numbers are sent: in a newer file they would delete, cut or sign pages that the user has
 * never seen. Tells the user when it is so.
 */
export async function wasFileReplaced(doc: DocumentFile) {
  const seen = doc.sha256
  if ((await latestFile(doc)).sha256 === seen) return false
  noteOvertaken(`/api/documents/${doc.id}`) // whoever made it may have locked it since
  useToast().error(
    'Inzwischen gibt es eine neue Version. Ich habe nichts geändert – sieh sie Dir bitte erst an.',
  )
  return true
}

/**
 * To be asked before another file takes the place of the one that was seen: a colleague's newer one would be covered.
 * Of those made `since` then, also one that the user's own newest, sent from another device, was made from.
 */
export async function mayReplaceFile(doc: DocumentFile, since = Infinity): Promise<boolean> {
  const seen = doc.sha256
  if ((await latestFile(doc)).sha256 === seen) return true
  const { items } = await docRecordApi.loadVersions(doc.id)
  const own = useAuthStore().user?.name // the newest is one's own when the answer to it got lost
  const theirs = items.find(
    ({ current, createdAt, createdBy }) => createdBy !== own && (current || Date.parse(createdAt) > since),
  )
  if (!theirs) return true
  return confirm({
    title: 'Neuere Version ablösen?',
    text: `Inzwischen ist Version ${theirs.versionNo} da${theirs.createdBy ? ` (von ${theirs.createdBy})` : ''}. Was darin geändert wurde, fehlt in Deiner.`,
    confirmLabel: 'Trotzdem ablösen',
    danger: true,
  })
}

/** The same for a file that was edited outside the app: by the time it comes back, the page may show a newer one. */
export async function mayUploadOver(doc: DocumentFile) {
  const key = handedOutKey(doc.id)
  const handedOut = await getStoredJson<HandedOut>(key)
  if (!handedOut) return mayReplaceFile(doc)
  const { sha256, since } = handedOut
  const mayReplace = await mayReplaceFile({ ...doc, sha256 }, since)
  if (mayReplace) await setStoredJson(key, { sha256, since: Date.now() }) // each version is asked about once
  return mayReplace
}
