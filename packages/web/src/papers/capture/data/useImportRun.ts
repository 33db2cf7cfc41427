import type { ImportRun } from '@vandrel/shared/wire/dataTransfer'
import { reactive, ref, shallowRef } from 'vue'
import { isApiError } from '@/api/errors'
import { poll } from '@/api/poll'
import { filingApi } from '@/api/tables/filingApi'
import { useAction } from '@/design/states/useAction'
import { ignoring } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { useFoldersStore } from '@/stores/folders'
import { useToast } from '@/stores/toasts'
import { isAtWork, RUN_POLL_MS } from './runs'

/** One import, from the first chosen file to its end. */
export function useImportRun() {
  const folders = useFoldersStore()
  const run = shallowRef<ImportRun | null>(null)
  /** Old folder's path to the target's id; empty lets the server sort. */
  const mapping = reactive(new Map<string, string>())
  const skipDuplicates = ref(true)
  const counter = ref({ done: 0, total: 0 })
  const handOvers = latest()

  const reloads = poll(
    async (signal) => {
      const answer = run.value && (await filingApi.importRun(run.value.id).catch(ignoring(isApiError)))
      if (answer && !signal.aborted) show(answer)
      return isAtWork(run.value) ? RUN_POLL_MS : null
    },
    { immediate: false },
  )

  function show(answer: ImportRun) {
    run.value = answer
    if (answer.status === 'done') void folders.reloadAll()
  }

  /** Shows a run that has just been started, and follows it. */
  function follow(started: ImportRun) {
    show(started)
    if (isAtWork(started)) reloads.start(RUN_POLL_MS)
  }

  const { run: handOver, busy: isHandingOver } = useAction(async (files: readonly File[]) => {
    if (files.length === 0) return
    const { isCurrent } = handOvers.start() // nobody could say yes to a run whose page is closed
    counter.value = { done: 0, total: files.length }
    const { id } = (run.value ??= await filingApi.createImport())
    try {
      for (const file of files) {
        if (!isCurrent()) return
        await filingApi.addImportFile(id, file, file.webkitRelativePath || file.name)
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

  function forget() {
    run.value = null
    mapping.clear()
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
