/*
 * Leads a CSV file from choosing through a preview to the import. `choose` reads the file and asks
 * for a preview, `remap` asks for another with a changed mapping, and `takeOver` confirms the one
 * that is shown. Each step starts a run in `runs`, and its answer changes the shown state only
 * while that run is current.
 */
import { MAX_CSV_BYTES } from '@vandrel/shared'
import type { LookupImportPreview, LookupListKey, LookupMapping } from '@vandrel/shared/wire/lookups'
import { ref, shallowRef, watch } from 'vue'
import { lookupsApi } from '@/api/tables/lookupsApi'
import { latest } from '@/platform/latest'
import { toastError, useToast } from '@/stores/toasts'
import { readCsvText } from './readCsvText'

/** A table on its way into a list. What comes in for a former file or list is dropped. */
export function useCsvImport(list: () => LookupListKey, onImported: () => void) {
  const toast = useToast()
  const fileName = ref('')
  const preview = shallowRef<LookupImportPreview | null>(null)
  const busy = ref(false)
  const runs = latest()
  let csvText = ''

  function discard() {
    runs.cancel()
    preview.value = null
    fileName.value = csvText = ''
    busy.value = false
  }
  // Synchronous, so that the run is cancelled the moment the list changes and no answer for the
  // former list can slip in before.
  watch(list, discard, { flush: 'sync' })

  async function choose([file]: File[]) {
    if (!file) return
    // Checked before `discard`, so a file that is too large leaves the present preview standing.
    if (file.size > MAX_CSV_BYTES) {
      toast.error('Die Datei ist zu groß (höchstens 2 MB). Teil sie bitte in kleinere Dateien auf.')
      return
    }
    discard()
    fileName.value = file.name
    await load(async () => (csvText = await readCsvText(file)))
  }

  async function load(read: () => Promise<string> | string, mapping?: LookupMapping) {
    const run = runs.start()
    busy.value = true
    try {
      const text = await read()
      if (!run.isCurrent()) return
      const answer = await lookupsApi.preview(list(), text, mapping)
      if (run.isCurrent()) preview.value = answer
    } catch (failure) {
      if (!run.isCurrent()) return
      // The old preview no longer fits what was asked for, and could otherwise still be confirmed.
      preview.value = null
      toastError(failure)
    } finally {
      if (run.isCurrent()) busy.value = false
    }
  }

  /** Takes the values of a column from another one of the file, or from none. */
  function remap(column: string, index: number | null) {
    if (!preview.value) return
    // With { name: 0, iban: 3 }, mapping `iban` to 5 gives { name: 0, iban: 5 }, and mapping it to
    // null gives { name: 0 }.
    const { [column]: _former, ...others } = preview.value.mapping
    return load(() => csvText, index === null ? others : { ...others, [column]: index })
  }

  async function takeOver() {
    if (!preview.value || busy.value) return
    const run = runs.start()
    busy.value = true
    try {
      const { created, updated, skipped } = await lookupsApi.confirm(preview.value.importId)
      const left = skipped > 0 ? `, ${skipped} übersprungen` : ''
      toast.success(`Übernommen: ${created} neu, ${updated} geändert${left}.`)
      // If another file was chosen meanwhile, it must stay. `onImported` is called either way,
      // because the rows are already in the list on the server.
      if (run.isCurrent()) discard()
      onImported()
    } catch (failure) {
      toastError(failure)
    } finally {
      // After `discard` the run is no longer current, but `discard` has reset `busy` itself.
      if (run.isCurrent()) busy.value = false
    }
  }

  return { fileName, preview, busy, choose, remap, takeOver, discard }
}
