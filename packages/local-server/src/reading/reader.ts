import { perServer } from '../core/server'
import { wholeFirm, type Firm } from '../core/session'
import { documents } from '../documents/documents'
import { applyReading, markUnreadable } from './applyReading'
import { createPdfReader } from './pdfReader'
import { readTextLines } from './textLines'

const AT_ONCE = 2

/** Reads documents in the background, a few at a time, in the order in which they came. */
const readerOf = perServer(({ files, options, stopped }) => {
  const waiting: [firm: Firm, documentId: string][] = []
  const timers = new Set<NodeJS.Timeout>()
  const pdf = createPdfReader()
  let running = 0

  stopped.addEventListener('abort', () => {
    for (const timer of timers) clearTimeout(timer)
    pdf.close()
  })

  function next() {
    while (!stopped.aborted && running < AT_ONCE && waiting.length > 0) {
      running += 1
      void readDocument(...waiting.shift()!).finally(() => {
        running -= 1
        next()
      })
    }
  }

  async function readDocument(firm: Firm, id: string) {
    const before = documents(firm).get(id)
    if (before?.status !== 'processing') return
    const read = await readTextLines(files.original(id), before.mime, pdf).catch(() => null)
    if (stopped.aborted) return
    try {
      if (read) return applyReading(firm, id, read)
    } catch (error) {
      console.error(`Dokument ${id}:`, error)
    }
    markUnreadable(firm, id)
  }

  return function queue(firm: Firm, id: string) {
    if (stopped.aborted) return
    const timer = setTimeout(() => {
      timers.delete(timer)
      waiting.push([firm, id])
      next()
    }, options.readingDelayMs)
    timers.add(timer)
  }
})

/** Has a document read whose status is `processing`. */
export const queueReading = (firm: Firm, documentId: string) =>
  readerOf(firm.server)(wholeFirm(firm), documentId)
