import { setTimeout as wait } from 'node:timers/promises'
import { inBackground } from '../core/background'
import { wholeFirm, type Firm } from '../core/session'
import { documents } from '../documents/documents'
import { isStorageFull } from '../storage/storageFull'
import { applyReading, markUnreadable } from './applyReading'
import { UnreadablePdf } from './pdfReader'
import { readContent } from './readContent'

const FULL_RETRY_MS = 60_000

/** Has a document read in the background whose status is `processing`. */
export function queueReading(scope: Firm, id: string) {
  const firm = wholeFirm(scope)
  void inBackground(firm.server, `Dokument ${id}`, () =>
    readDocument(firm, id, firm.server.options.readingDelayMs),
  )
}

async function readDocument(firm: Firm, id: string, delayMs: number): Promise<void> {
  const { files, stopped } = firm.server
  await wait(delayMs, null, { signal: stopped })
  const before = documents(firm).get(id)
  if (before?.status !== 'processing') return
  try {
    const content = await readContent(firm.server, files.original(id), before.mime)
    stopped.throwIfAborted()
    // A file that was replaced meanwhile has a reading of its own under way.
    if (documents(firm).get(id)?.sha256 === before.sha256) applyReading(firm, id, content)
  } catch (error) {
    if (stopped.aborted) return // the next start takes it up again
    if (isStorageFull(error)) return readDocument(firm, id, FULL_RETRY_MS) // there is nothing wrong with the file
    if (!(error instanceof UnreadablePdf)) console.error(`Dokument ${id}:`, error)
    markUnreadable(firm, id)
  }
}
