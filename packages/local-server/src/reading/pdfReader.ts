import { fork, type ChildProcess } from 'node:child_process'
import type { Fact } from '@vandrel/shared/wire/documents'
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

type Answer = ({ content: PdfContent } | { error: string }) & { isSpent: boolean }

const AT_ONCE = 2
const TIME_LIMIT_MS = 20_000

/** Reads a PDF, given by path or bytes. Each has a process to itself, so that one made to be costly ends only that. */
export const pdfReaderOf = perServer(({ stopped }) => {
  const idle = new Set<ChildProcess>()
  const waiting: (() => void)[] = []
  let free = AT_ONCE

  async function start(): Promise<ChildProcess> {
    const child = fork(new URL('./pdfProcess.mjs', import.meta.url), {
      execArgv: [],
      serialization: 'advanced',
      stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
      signal: stopped,
      killSignal: 'SIGKILL',
    })
    child.on('error', () => idle.delete(child)).on('exit', () => idle.delete(child))
    await nextMessage(child)
    return child
  }

  async function readNow(source: string | Uint8Array): Promise<PdfContent> {
    const [rested] = idle
    if (rested) idle.delete(rested)
    const child = rested ?? (await start())
    const timer = setTimeout(() => child.kill('SIGKILL'), TIME_LIMIT_MS)
    child.send(source)
    const answer = await nextMessage<Answer>(child).finally(() => clearTimeout(timer))
    if (answer.isSpent || child.killed) child.kill('SIGKILL')
    else idle.add(child)
    if ('error' in answer) throw new UnreadablePdf(answer.error)
    return answer.content
  }

  return async function readPdf(source: string | Uint8Array) {
    if (free > 0) free -= 1
    else await new Promise<void>((turn) => waiting.push(turn))
    try {
      return await readNow(source)
    } finally {
      const next = waiting.shift()
      if (next) next()
      else free += 1
    }
  }
})

function nextMessage<Message>(child: ChildProcess): Promise<Message> {
  return new Promise((resolve, reject) => {
    const fail = () => reject(new UnreadablePdf('The reader was ended.'))
    child.once('exit', fail).once('message', (message) => {
      child.off('exit', fail)
      resolve(message as Message)
    })
  })
}
