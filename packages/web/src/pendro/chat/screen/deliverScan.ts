import { makeCard } from '@vandrel/shared'
import { watchSession } from '@/api/session'
import { pageCountLabel, targetLabel, type ScanResult } from '@/papers/scanner/captureTarget'
import { clearCardDataCache } from '@/pendro/cards/cardData'
import { useChatStore } from '@/stores/chat'
import { uploadFieldsFor } from '@/stores/chat/sendingFiles'
import { useToast } from '@/stores/toasts'
import { captureEach, sendFiles } from './handOverFiles'

const WORDS = {
  folder: {
    filed: (name: string, count: number) =>
      `In „${name}“ abgelegt – ich lese ${count === 1 ? 'die Seite' : 'die Seiten'} und fülle die Felder.`,
    queued: (name: string, count: number) =>
      `${count} offline gespeichert – sobald Netz da ist, lege ich sie in „${name}“.`,
  },
  dropzone: {
    filed: (name: string) => `In die Ablagezone „${name}“ gelegt – ich sortiere nach ihren Regeln.`,
    queued: (name: string, count: number) =>
      `${count} offline gespeichert – sobald Netz da ist, kommen sie in die Zone „${name}“.`,
  },
}

async function file(files: File[], kind: keyof typeof WORDS, { id, name }: { id: string; name: string }) {
  const isSameSession = watchSession()
  const folder = kind === 'folder' && { folderId: id }
  const { documentIds, queued } = await captureEach(files, async () => ({
    ...(await uploadFieldsFor('', { source: 'camera' })),
    ...(folder || { zoneId: id }),
  }))
  if (!isSameSession()) return

  if (documentIds.length > 0) {
    if (folder) clearCardDataCache('doc:')
    const card = makeCard('documents', { title: name, documentIds, ...folder })
    useChatStore().pushLocal(WORDS[kind].filed(name, documentIds.length), [card])
  }
  if (queued > 0) useToast().info(WORDS[kind].queued(name, queued))
}

/** Brings scanned pages where the user wants them: to Pendro, or straight into a folder or a filing zone. */
export function deliverScan({ files, target, note }: ScanResult) {
  if (target.kind === 'chat') return sendFiles(files, note, { source: 'camera' })
  if (target.kind !== 'project') return file(files, target.kind, target)
  const label = `${pageCountLabel(files.length)} · ${targetLabel(target)}`
  return sendFiles(files, note, { source: 'camera', caseId: target.id, label })
}
