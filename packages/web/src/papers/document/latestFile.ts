import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { noteOvertaken } from '@/api/changes'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { loadDocumentFile } from '@/offline/documentFiles'
import { downloadBlob } from '@/platform/share'
import { getStoredText, setStoredText } from '@/platform/storage'
import { useAuthStore } from '@/stores/auth'
import { confirm } from '@/stores/confirm'
import { useDocumentsStore } from '@/stores/documents'
import { useToast } from '@/stores/toasts'

type DocumentFile = Pick<DocumentDetail, 'id' | 'sha256' | 'fileName'>

/** The file as the server has it now, which the screen then shows too: a colleague may have saved a newer one. */
export async function latestFile({ id, sha256, fileName }: DocumentFile): Promise<DocumentFile> {
  const documents = useDocumentsStore()
  await documents.refreshDetail(id)
  return documents.details[id] ?? { id, sha256, fileName }
}

const handedOutKey = (id: string) => `zandro.handedOut.${id}`

/** Notes that a file has left the app, and which one: edited and uploaded again, it lacks what came after it. */
export async function noteHandedOut({ id, sha256 }: DocumentFile, purpose: 'downloaded' | 'shared') {
  void docRecordApi.recordAccess(id, purpose)
  if (sha256) await setStoredText(handedOutKey(id), sha256)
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

/** To be asked before another file takes the place of the one that was seen: a colleague's newer one would be covered. */
export async function mayReplaceFile(doc: DocumentFile): Promise<boolean> {
  const seen = doc.sha256
  if ((await latestFile(doc)).sha256 === seen) return true
  const { items } = await docRecordApi.loadVersions(doc.id)
  const newest = items.find(({ current }) => current)
  if (!newest || newest.createdBy === useAuthStore().user?.name) return true // the answer to the own one got lost
  return confirm({
    title: 'Neuere Version ablösen?',
    text: `Inzwischen ist Version ${newest.versionNo} da${newest.createdBy ? ` (von ${newest.createdBy})` : ''}. Was darin geändert wurde, fehlt in Deiner.`,
    confirmLabel: 'Trotzdem ablösen',
    danger: true,
  })
}

/** The same for a file that was edited outside the app: by the time it comes back, the page may show a newer one. */
export const mayUploadOver = async (doc: DocumentFile) =>
  mayReplaceFile({ ...doc, sha256: (await getStoredText(handedOutKey(doc.id))) ?? doc.sha256 })
