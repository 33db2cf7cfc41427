import { isRecord } from '@vandrel/shared'
import type { ImportRun } from '@vandrel/shared/wire/dataTransfer'
import { reactive, ref, shallowRef, watch } from 'vue'
import { explainFailure, isAboutFile, isApiError, isUnreached } from '@/api/errors'
import { poll } from '@/api/poll'
import { filingApi } from '@/api/tables/filingApi'
import { useAction } from '@/design/states/useAction'
import { ownedStorage } from '@/offline/ownedStorage'
import { ignoring } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { useFoldersStore } from '@/stores/folders'
import { useToast } from '@/stores/toasts'
import { isAtWork, RUN_POLL_MS } from './runs'

const isAnswered = (failure: unknown) => isApiError(failure) && !isUnreached(failure)

interface Begun {
  id: string
  counter: { done: number; total: number }
  mapping: [string, string][]
  skipDuplicates: boolean
  refused?: [string, string][]
}

/** The server goes on without the page, or waits for a yes that only this device can give. */
const begun = ownedStorage('vandrel.import', (stored) =>
  isRecord(stored) ? (stored as unknown as Begun) : null,
)

/** What has arrived, also from a page left since: after a broken line, the whole folder is chosen again. */
const arrived = new Set<string>()

/** One import, from the first chosen file to its end. */
export function useImportRun() {
  const folders = useFoldersStore()
  const left = begun.read()
  const run = shallowRef<ImportRun | null>(null)
  /** Old folder's path to the target's id; empty lets the server sort. */
  const mapping = reactive(new Map(left?.mapping))
  const skipDuplicates = ref(left?.skipDuplicates ?? true)
  const counter = ref(left?.counter ?? { done: 0, total: 0 })
  /** Path and reason of files that the server turned away, as one that is too large. */
  const refused = new Map(left?.refused)
  const handOvers = latest()

  const reloads = poll(async (signal) => {
    const id = run.value?.id ?? left?.id
    const answer = id && (await filingApi.importRun(id).catch(ignoring(isAnswered)))
    if (answer && !signal.aborted) show(answer)
    return isAtWork(run.value) ? RUN_POLL_MS : null
  })

  function show(answer: ImportRun) {
    const skipped = [...refused].map(([path, reason]) => ({ path, reason }))
    run.value = { ...answer, skipped: [...answer.skipped, ...skipped] }
    if (answer.status === 'done') void folders.reloadAll()
  }

  /** Shows a run that has just been started, and follows it. */
  function follow(started: ImportRun) {
    show(started)
    if (isAtWork(started)) reloads.start(RUN_POLL_MS)
  }

  const { run: handOver, busy: isHandingOver } = useAction(async (files: readonly File[]) => {
    if (files.length === 0) return
    reloads.stop()
    const { isCurrent } = handOvers.start() // nobody could say yes to a run whose page is closed
    counter.value = { done: 0, total: files.length }
    const { id } = (run.value ??= await filingApi.createImport())
    try {
      for (const file of files) {
        if (!isCurrent()) return
        const path = file.webkitRelativePath || file.name
        const key = [id, file.size, file.lastModified, path].join(' ')
        if (!arrived.has(key)) {
          refused.delete(path) // chosen anew, it may be a smaller one by now
          try {
            await filingApi.addImportFile(id, file, path)
            arrived.add(key)
          } catch (failure) {
            if (!isAboutFile(failure)) throw failure
            refused.set(path, explainFailure(failure)) // the others still come
          }
        }
        counter.value.done += 1
      }
    } catch (failure) {
      await filingApi.importRun(id).then(show, ignoring(isApiError)) // what was sent so far is part of the run
      throw failure
    }
    show(await filingApi.importRun(id))
  })

  const options = () => ({ mapping: Object.fromEntries(mapping), skipDuplicates: skipDuplicates.value })

  const { run: start, busy: isStarting } = useAction(async (id: string) => {
    const started = filingApi.startImport(id, options()).catch(async (failure) => {
      const now = await filingApi.importRun(id).catch(ignoring(isApiError))
      if (!now || now.status === 'staging') throw failure
      return now // only the answer was lost
    })
    follow(await started)
    useToast().info('Import läuft im Hintergrund. Ich zeig Dir hier, wie weit ich bin.')
  })

  const { run: cancel, busy: isCancelling } = useAction(async (id: string) =>
    show(await filingApi.cancelImport(id)),
  )

  watch(
    () =>
      run.value && {
        id: run.value.id,
        counter: { ...counter.value },
        mapping: [...mapping],
        skipDuplicates: skipDuplicates.value,
        refused: [...refused],
      },
    (now) => now && begun.write(now),
  )

  function forget() {
    begun.remove()
    run.value = null
    mapping.clear()
    refused.clear()
  }

  return {
    run,
    mapping,
    skipDuplicates,
    options,
    counter,
    handOver,
    isHandingOver,
    start,
    isStarting,
    cancel,
    isCancelling,
    follow,
    forget,
  }
}
