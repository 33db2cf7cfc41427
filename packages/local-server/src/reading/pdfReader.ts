import type { Fact } from '@vandrel/shared/wire/documents'
import { limitedProcesses, ProcessEnded } from '../core/limitedProcesses'
import { perServer } from '../core/server'

export interface TextLine {
  text: string
  /** From 1. */
  page: number
  /** Where the line stands, measured from the page's top left. */
  box: Fact['bbox']
  /** The runs of text that the line is made of, such as the cells of a table. */
  pieces?: Pick<TextLine, 'text' | 'box'>[]
}

export interface PdfContent {
  pages: { width: number; height: number }[]
  lines: TextLine[]
  /** The XML files that it embeds. */
  xmlFiles: Uint8Array[]
}

/** The file is damaged, locked, or costs more time or memory than any paper does. */
export class UnreadablePdf extends Error {}

type Answer = { content: PdfContent } | { error: string }

const TIME_LIMIT_MS = 20_000

/** Reads a PDF, given by path or bytes, in a process of its own. */
export const pdfReaderOf = perServer(({ stopped }) => {
  const ask = limitedProcesses<string | Uint8Array, Answer>(new URL('./pdfProcess.mjs', import.meta.url), {
    timeLimitMs: TIME_LIMIT_MS,
    stopped,
  })

  return async function readPdf(source: string | Uint8Array): Promise<PdfContent> {
    const answer = await ask(source).catch((error: unknown) => {
      throw error instanceof ProcessEnded ? new UnreadablePdf(error.message) : error
    })
    if ('error' in answer) throw new UnreadablePdf(answer.error)
    return answer.content
  }
})
