/*
 * Runs a tool in another process and makes it look to the caller like a local call. Each server
 * has its own `limitedProcesses`, tied to its stop signal. An answer comes as a result, a refusal
 * or a bug; the first is returned and the others are thrown.
 */
import { createRequire } from 'node:module'
import { pathToFileURL } from 'node:url'
import { limitedProcesses, ProcessEnded } from '../core/limitedProcesses'
import { perServer, type Server } from '../core/server'
import { Refusal } from '../http/refusal'
import type { FileTools, ToolAnswer, ToolCall } from './toolProcess'

const TIME_LIMIT_MS = 30_000

const processesOf = perServer(({ stopped }) =>
  limitedProcesses<ToolCall, ToolAnswer>(new URL('./toolProcess.ts', import.meta.url), {
    execArgv: ['--import', pathToFileURL(createRequire(import.meta.url).resolve('tsx')).href],
    timeLimitMs: TIME_LIMIT_MS,
    stopped,
  }),
)

/** Works on a PDF, photo or office file, away from the server: two kilobytes from outside can unpack to a gigabyte. */
export async function runFileTool<Tool extends keyof FileTools>(
  server: Server,
  tool: Tool,
  ...args: Parameters<FileTools[Tool]>
) {
  const answer = await processesOf(server)({ tool, args }).catch((error: unknown) => {
    // A process that ended is put down to the file and becomes a 422; other errors pass through.
    if (!(error instanceof ProcessEnded)) throw error
    throw new Refusal(422, 'file_too_costly', 'Diese Datei ist zu aufwendig, ich kann sie nicht bearbeiten.')
  })
  if ('bug' in answer) throw answer.bug
  if ('result' in answer) return answer.result as Awaited<ReturnType<FileTools[Tool]>>
  // Builds a real `Refusal` from the plain fields, so that `instanceof` works for callers.
  const { status, code, message, details } = answer.refusal
  throw new Refusal(status, code, message, details)
}
