import { fork, type ChildProcess } from 'node:child_process'

/** The work took more time or memory than any paper needs, or the server stopped. */
export class ProcessEnded extends Error {}

interface Options {
  /** Node's options for the process. */
  execArgv?: string[]
  timeLimitMs: number
  stopped: AbortSignal
}

const AT_ONCE = 2

/**
 * Asks `script`, which answers by `serveWithinLimits`. Each question has a process to itself, so that a file made to
 * be costly ends only that and the server goes on answering.
 */
export function limitedProcesses<Question extends string | object, Answer>(
  script: URL,
  { execArgv = [], timeLimitMs, stopped }: Options,
) {
  const idle = new Set<ChildProcess>()
  const waiting: (() => void)[] = []
  let free = AT_ONCE

  async function start(): Promise<ChildProcess> {
    const child = fork(script, {
      execArgv,
      serialization: 'advanced',
      stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
      signal: stopped,
      killSignal: 'SIGKILL',
    })
    child.on('error', () => idle.delete(child)).on('exit', () => idle.delete(child))
    await nextMessage(child)
    return child
  }

  async function askNow(question: Question): Promise<Answer> {
    const [rested] = idle
    if (rested) idle.delete(rested)
    const child = rested ?? (await start())
    const timer = setTimeout(() => child.kill('SIGKILL'), timeLimitMs)
    child.send(question)
    const { answer, isSpent } = await nextMessage<{ answer: Answer; isSpent: boolean }>(child).finally(() =>
      clearTimeout(timer),
    )
    if (isSpent || child.killed) child.kill('SIGKILL')
    else idle.add(child)
    return answer
  }

  return async function ask(question: Question) {
    if (free > 0) free -= 1
    else await new Promise<void>((turn) => waiting.push(turn))
    try {
      return await askNow(question)
    } finally {
      const next = waiting.shift()
      if (next) next()
      else free += 1
    }
  }
}

function nextMessage<Message>(child: ChildProcess): Promise<Message> {
  return new Promise((resolve, reject) => {
    const fail = () => reject(new ProcessEnded('The process was ended.'))
    child.once('exit', fail).once('message', (message) => {
      child.off('exit', fail)
      resolve(message as Message)
    })
  })
}
