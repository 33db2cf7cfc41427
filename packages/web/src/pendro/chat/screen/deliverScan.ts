/*
 * Delivers scanned pages according to the kind of their target: those for the chat or a project go
 * with a question, those for a folder or a dropzone are filed directly and reported in the thread.
 * The pages are saved on the device before either way begins. The session is watched across the
 * waiting, so that one user's pages are neither sent nor reported in the session of the next.
 */
import { makeCard } from '@vandrel/shared'
import { watchSession } from '@/api/session'
import { pageCountLabel, targetLabel } from '@/papers/scanner/captureTarget'
import type { CaptureTarget, ScanResult } from '@/papers/scanner/captureTarget'
import { useChatStore } from '@/stores/chat'
import { uploadFieldsFor } from '@/stores/chat/sendingFiles'
import { useOfflineStore } from '@/stores/offline'
import { useToast } from '@/stores/toasts'
import { captureEach, saveEach, sendFiles } from './handOverFiles'

const WORDS = {
  folder: {
    filed: (name: string, count: number) =>
      `In „${name}“ abgelegt – ich lese ${count === 1 ? 'die Seite' : 'die Seiten'} und fülle die Felder.`,
    queued: (name: string, count: number) =>
      `${count} offline gespeichert – sobald Netz da ist, lege ich sie in „${name}“.`,
  },
  dropzone: {
    // reportFiled passes the count here too; this wording has no use for it.
    filed: (name: string) => `In die Ablagezone „${name}“ gelegt – ich sortiere nach ihren Regeln.`,
    queued: (name: string, count: number) =>
      `${count} offline gespeichert – sobald Netz da ist, kommen sie in die Zone „${name}“.`,
  },
}

/**
 * The upload field that takes the target's id: a folder `f` becomes { folderId: 'f' }. A chat
 * target has no entry, as its pages get no place of their own.
 */
const ID_FIELD = { project: 'caseId', folder: 'folderId', dropzone: 'zoneId' } as const

type Place = { kind: keyof typeof WORDS; id: string; name: string }

/** Tells in the thread what has arrived in a folder or a zone, and in a toast what is still on the device. */
function reportFiled(
  { kind, id, name }: Place,
  { documentIds, knownIds, queued }: Awaited<ReturnType<typeof captureEach>>,
) {
  if (documentIds.length > 0) {
    // False for a dropzone, and spreading false adds nothing, so only a folder's card carries a
    // `folderId`.
    const folder = kind === 'folder' && { folderId: id }
    const card = makeCard('documents', { title: name, documentIds, ...folder })
    useChatStore().pushLocal(WORDS[kind].filed(name, documentIds.length), [card])
  }
  if (knownIds.length > 0) {
    const card = makeCard('documents', { documentIds: knownIds })
    useChatStore().pushLocal('Das hattest Du schon – es bleibt, wo es liegt.', [card])
  }
  if (queued > 0) useToast().info(WORDS[kind].queued(name, queued))
}

const fieldsFor = (target: CaptureTarget, source: 'camera' | 'upload' = 'camera', note = '') => ({
  ...uploadFieldsFor(note, { source }),
  ...(target.kind !== 'chat' && { [ID_FIELD[target.kind]]: target.id }),
})

/** Files that are refused stop no other. */
export async function fileEach(files: File[], place: Place, source?: 'camera' | 'upload') {
  // Must be taken before the uploads, or a change of session during them would go unnoticed.
  const isSameSession = watchSession()
  const outcome = await captureEach(files, fieldsFor(place, source))
  if (isSameSession()) reportFiled(place, outcome)
}

/** Brings scanned pages where the user wants them: to Pendro, or straight into a folder or a filing zone. */
export async function deliverScan({ files, pageCount, target, note, waitUntil }: ScanResult) {
  const isSameSession = watchSession()
  // Not awaited at once, because `waitUntil` needs the promise itself to follow the saving. It
  // resolves even when a page can't be kept, since saveEach swallows that failure.
  const saving = saveEach(files, fieldsFor(target, 'camera', note))
  waitUntil(saving)
  const saved = await saving
  if (!isSameSession()) return saved.forEach(useOfflineStore().release) // they wait for their owner

  if (target.kind === 'chat') return sendFiles(files, note, { source: 'camera' })
  if (target.kind !== 'project') return fileEach(files, { ...target, kind: target.kind })
  // Counts pages, not files: one PDF with two pages gives "2 Seiten · Projekt Halle 3".
  const label = `${pageCountLabel(pageCount)} · ${targetLabel(target)}`
  return sendFiles(files, note, { source: 'camera', caseId: target.id, label })
}
