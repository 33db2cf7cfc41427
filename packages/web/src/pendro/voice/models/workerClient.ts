/*
 * Turns the messages to and from a worker into promises. Each request gets a number and waits in a
 * map until a done or error with that number settles it; progress and tokens go to its listeners
 * on the way. A crash or a stop ends the worker and rejects all who wait, and the next request
 * starts a new one.
 */
import { API_MESSAGES, isGermanText } from '@/api/errors'
import type { Numbered, WorkerAnswer } from './messages'

interface Listeners {
  onProgress?: (percent: number) => void
  onToken?: (text: string) => void
}

interface PendingRequest extends Listeners {
  resolve: (result: string | true) => void
  reject: (failure: Error) => void
}

const DOWNLOAD_WORDS = /fetch|network|load failed|importing a module|could not locate|access to file|gateway/i
const MEMORY_WORDS = /memory|allocat|quota/i

/** The runtime complains in English. The user gets a German sentence; its own words stay as the cause. */
function failureOf(message: string): Error {
  if (isGermanText(message)) return new Error(message)
  let text = 'Das Modell läuft auf diesem Gerät gerade nicht.'
  // Memory is tested first, as a message can match both lists: one with "network" and "quota" is
  // told as a lack of space.
  if (MEMORY_WORDS.test(message)) text = 'Auf diesem Gerät ist dafür nicht genug Speicher frei.'
  else if (DOWNLOAD_WORDS.test(message)) text = 'Der Download ist nicht durchgekommen. Prüfe Dein Netz.'
  return new Error(text, { cause: message })
}

export const abortedWork = () => new DOMException(API_MESSAGES.aborted, 'AbortError')

/** Talks to one model worker, which starts with the first request and again after it has ended. */
export function createWorkerClient<Request extends object>(createWorker: () => Worker, crashText: string) {
  const pending = new Map<number, PendingRequest>()
  let worker: Worker | undefined
  let lastId = 0

  function receive(answer: Numbered<WorkerAnswer>) {
    const request = pending.get(answer.id)
    if (!request) return
    if (answer.type === 'progress') return request.onProgress?.(answer.percent)
    if (answer.type === 'token') return request.onToken?.(answer.text)
    pending.delete(answer.id)
    if (answer.type === 'done') request.resolve(answer.result)
    else request.reject(failureOf(answer.message))
  }

  function end(failure: Error) {
    worker?.terminate()
    worker = undefined
    for (const { reject } of pending.values()) reject(failure)
    // Handlers of a rejected promise run only after this function, so a request that they make
    // isn't cleared with the old ones.
    pending.clear()
  }

  function start() {
    const started = createWorker()
    started.onmessage = ({ data }) => receive(data)
    started.onerror = (event) => {
      event.preventDefault() // those who wait are told
      // A late error from a worker that has been replaced must not end its successor.
      if (started === worker) end(new Error(crashText, { cause: event.message }))
    }
    return started
  }

  return {
    ask: (request: Request, listeners: Listeners = {}, transfer: Transferable[] = []) =>
      new Promise<string | true>((resolve, reject) => {
        // Counts on across restarts, so a late answer from an old worker finds no request to
        // settle.
        const id = ++lastId
        worker ??= start()
        // Posted before it is noted: if the message can't be sent, the promise rejects and nothing
        // stays behind in the map. No answer can slip in between, as messages are handled only
        // after this code.
        worker.postMessage({ ...request, id }, transfer)
        pending.set(id, { ...listeners, resolve, reject })
      }),
    interrupt: () => worker?.postMessage({ type: 'interrupt' }),
    /** Frees the loaded models; whoever waits is told "Abgebrochen.". */
    stop: () => end(abortedWork()),
  }
}
