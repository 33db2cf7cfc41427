import { setTimeout as wait } from 'node:timers/promises'
import { wholeFirm, type Firm } from '../core/session'
import { documents } from '../documents/documents'
import { applyReading, markUnreadable } from './applyReading'
import { UnreadablePdf } from './pdfReader'
import { readContent } from './readContent'

/** Has a document read in the background whose status is `processing`. */
export function queueReading(scope: Firm, id: string) {
  const firm = wholeFirm(scope)
  void readDocument(firm, id).catch((error) => {
    if (firm.server.stopped.aborted) return // the next start takes it up again
    if (!(error instanceof UnreadablePdf)) console.error(`Dokument ${id}:`, error)
    markUnreadable(firm, id)
  })
}

async function readDocument(firm: Firm, id: string) {
  const { files, options, stopped } = firm.server
  await wait(options.readingDelayMs, null, { signal: stopped })
  const before = documents(firm).get(id)
  if (before?.status !== 'processing') return
  const content = await readContent(firm.server, files.original(id), before.mime)
  stopped.throwIfAborted()
  // A file that was replaced meanwhile has a reading of its own under way.
  if (documents(firm).get(id)?.sha256 === before.sha256) applyReading(firm, id, content)
}
