import { shallowReactive, shallowReadonly } from 'vue'
import { errorMessage } from '@/api/errors'
import { isModelCached, removeCachedModel } from './modelCache'
import { abortedWork } from './workerClient'

export interface ModelState {
  status: 'missing' | 'loading' | 'ready' | 'error'
  /** Whole percent. */
  progress: number
  error: string | null
}

interface ShelfOptions {
  /** Stores that the user has allowed the download. */
  keepConsent: (id: string) => Promise<void>
  load: (id: string, onProgress: (percent: number) => void) => Promise<unknown>
  stopWorker: () => void
}

const MISSING: ModelState = { status: 'missing', progress: 0, error: null }

/** Which models of one worker lie on the device, and their downloads. */
export function createModelShelf({ keepConsent, load, stopWorker }: ShelfOptions) {
  const states = shallowReactive<Record<string, ModelState>>({})
  const downloads = new Map<string, { done: Promise<void>; deletion: AbortController }>()

  const stateOf = (id: string) => states[id] ?? MISSING
  const setState = (id: string, state: Partial<ModelState>) => void (states[id] = { ...MISSING, ...state })

  async function refresh(models: readonly { id: string }[]) {
    for (const { id } of models) {
      const isCached = await isModelCached(id)
      if (stateOf(id).status !== 'loading') setState(id, { status: isCached ? 'ready' : 'missing' })
    }
  }

  async function fetchModel(id: string, deleted: AbortSignal) {
    setState(id, { status: 'loading' })
    try {
      await keepConsent(id) // first, so that the next try after a failure needn't ask again
      if (deleted.aborted) throw abortedWork()
      await load(id, (progress) => setState(id, { status: 'loading', progress }))
      setState(id, { status: 'ready', progress: 100 })
    } catch (failure) {
      if (!deleted.aborted) setState(id, { status: 'error', error: errorMessage(failure) })
      throw failure
    } finally {
      if (!deleted.aborted) downloads.delete(id)
    }
  }

  function download(id: string): Promise<void> {
    if (!downloads.has(id)) {
      const deletion = new AbortController()
      downloads.set(id, { deletion, done: fetchModel(id, deletion.signal) })
    }
    return downloads.get(id)!.done
  }

  async function remove(id: string) {
    downloads.get(id)?.deletion.abort()
    downloads.delete(id)
    stopWorker() // before the files go: it may be writing more of them
    await removeCachedModel(id)
    setState(id, MISSING)
  }

  return { states: shallowReadonly(states), stateOf, refresh, download, remove }
}

/** The change of preferences that notes a consent. */
export const withConsent =
  (id: string) =>
  ({ consented }: { consented: string[] }) => ({ consented: [...new Set([...consented, id])] })
