import { Worker } from 'node:worker_threads'

/** A piece of text with its place, measured from the page's bottom left as PDF does. */
export interface PdfPiece {
  text: string
  x: number
  y: number
  w: number
  h: number
}

export interface PdfPage {
  width: number
  height: number
  pieces: PdfPiece[]
}

type Answer = { id: number; pages: PdfPage[] } | { id: number; error: string }

/** No paper takes this long; a file that does was made to. */
const TIMEOUT_MS = 60_000

/** Reads PDFs in a thread of their own, so that a large one doesn't hold up the server. */
export function createPdfReader() {
  const waiting = new Map<number, (answer: Answer) => void>()
  let worker: Worker | null = null
  let lastId = 0

  function start(): Worker {
    const thread = new Worker(new URL('./pdfWorker.mjs', import.meta.url), { execArgv: [] })
    thread.unref()
    thread.on('message', (answer: Answer) => waiting.get(answer.id)?.(answer))
    thread.on('error', (error) => stop(String(error)))
    return thread
  }

  function stop(reason: string) {
    void worker?.terminate()
    worker = null
    for (const [id, settle] of waiting) settle({ id, error: reason })
  }

  return {
    async read(file: string): Promise<PdfPage[]> {
      const id = (lastId += 1)
      let timer: NodeJS.Timeout | undefined
      const answer = await new Promise<Answer>((resolve) => {
        waiting.set(id, resolve)
        timer = setTimeout(() => stop('took too long'), TIMEOUT_MS)
        worker ??= start()
        worker.postMessage({ id, file })
      })
      clearTimeout(timer)
      waiting.delete(id)
      if ('error' in answer) throw new Error(answer.error)
      return answer.pages
    },
    close: () => stop('closed'),
  }
}

export type PdfReader = ReturnType<typeof createPdfReader>
