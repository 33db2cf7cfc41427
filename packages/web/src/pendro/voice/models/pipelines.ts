/* What the two workers do alike. */

import type { Numbered, WorkerAnswer } from './messages'

export type Reply = (answer: WorkerAnswer) => void
export type Post = (answer: Numbered<WorkerAnswer>) => void

interface FileEvent {
  status: string
  file?: string
  loaded?: number
  total?: number
}

/** Turns the runtime's reports on single files into one figure. It stays below 100: the end is told by `done`. */
export function sumProgress(onProgress: (percent: number) => void) {
  const files = new Map<string, FileEvent>()
  const sum = (part: 'loaded' | 'total') =>
    [...files.values()].reduce((all, file) => all + (file[part] ?? 0), 0)

  return (event: FileEvent) => {
    if (event.status !== 'progress' || !event.file) return
    files.set(event.file, event)
    if (sum('total') > 0) onProgress(Math.min(99, Math.round((sum('loaded') / sum('total')) * 100)))
  }
}

/** Loads each model once. A load that has failed is forgotten, so that the next request tries again. */
export function pipelineCache<Pipeline>() {
  const pipelines = new Map<string, Promise<Pipeline>>()

  return (model: string, load: () => Promise<Pipeline>): Promise<Pipeline> => {
    if (!pipelines.has(model)) {
      const loading = load()
      pipelines.set(model, loading)
      loading.catch(() => pipelines.delete(model))
    }
    return pipelines.get(model)!
  }
}

/** Does the work of one request, and ends it with `done` or `error`. */
export async function answerRequest(id: number, post: Post, work: (reply: Reply) => Promise<string | true>) {
  const reply: Reply = (answer) => post({ ...answer, id })
  try {
    reply({ type: 'done', result: await work(reply) })
  } catch (failure) {
    reply({ type: 'error', message: failure instanceof Error ? failure.message : String(failure) })
  }
}
