import type { Server } from '../server'
import { applyReading, markUnreadable } from './applyReading'
import { createPdfReader } from './pdfReader'
import { readTextLines } from './textLines'

const AT_ONCE = 2

/** Reads documents in the background, a few at a time, in the order in which they came. */
export function createReader(server: () => Server, delayMs: number) {
  const waiting: string[] = []
  const timers = new Set<NodeJS.Timeout>()
  const pdf = createPdfReader()
  let running = 0
  let closed = false

  function next() {
    while (!closed && running < AT_ONCE && waiting.length > 0) {
      running += 1
      void readDocument(waiting.shift()!).finally(() => {
        running -= 1
        next()
      })
    }
  }

  async function readDocument(id: string) {
    const { records, files } = server()
    const before = records.get('documents', id)
    if (before?.status !== 'processing') return
    const read = await readTextLines(files.original(id), before.mime, pdf).catch(() => null)
    if (closed) return
    try {
      if (read) return applyReading(server(), id, read)
    } catch (error) {
      console.error(`Dokument ${id}:`, error)
    }
    markUnreadable(server(), id)
  }

  return {
    read: (file: string, mime: string) => readTextLines(file, mime, pdf),
    queue(id: string) {
      const timer = setTimeout(() => {
        timers.delete(timer)
        waiting.push(id)
        next()
      }, delayMs)
      timers.add(timer)
    },
    close() {
      closed = true
      for (const timer of timers) clearTimeout(timer)
      pdf.close()
    },
  }
}

export type Reader = ReturnType<typeof createReader>
