/*
 * Takes a bank statement from the file picker to the server and passes the resulting counts to the
 * caller. Other formats are done after one request. A table first comes back as a preview, which
 * waits in shared state with its column mapping until importTable sends the same content again
 * with the chosen fields.
 */
import type { BankImportCounts, CsvField, CsvMapping, CsvPreview } from '@vandrel/shared/wire/bank'
import { ref, shallowRef } from 'vue'
import { bankApi } from '@/api/tables/bankApi'
import { useFilePicker } from '@/design/search/useFilePicker'
import { useAction } from '@/design/states/useAction'
import { fileToBase64 } from '@/platform/fileToBase64'

const ACCEPTED = '.xml,.sta,.mt940,.940,.txt,.csv,text/xml,text/csv'

interface PendingTable {
  fileName: string
  contentBase64: string
  preview: CsvPreview
}

/** Reads in a statement. A table is read in a second pass, after somebody has said what its columns hold. */
export function useStatementUpload(onImported: (counts: BankImportCounts) => Promise<void>) {
  const picker = useFilePicker({ accept: ACCEPTED })
  const pending = shallowRef<PendingTable | null>(null)
  const mapping = ref<Record<string, CsvField | ''>>({})
  const mappingOpen = ref(false)

  const uploading = useAction(async (file: File) => {
    const contentBase64 = await fileToBase64(file)
    // A .txt file may hold either format, so the answer decides below, not this guess.
    const isTable = /\.(csv|txt)$/i.test(file.name)
    const body = { fileName: file.name, contentBase64 }
    const answer = await bankApi.importFile(isTable ? { ...body, previewOnly: true } : body)
    if (!('csv' in answer)) return onImported(answer)

    pending.value = { ...body, preview: answer.csv }
    // Every column gets an entry; '' stands for one that the server had no suggestion for.
    mapping.value = Object.fromEntries(
      answer.csv.columns.map((column) => [column, answer.csv.mapping[column] ?? '']),
    )
    mappingOpen.value = true
  })

  async function pick() {
    const [file] = await picker.open()
    if (file) await uploading.run(file)
  }

  const importing = useAction(async () => {
    if (!pending.value) return
    const { fileName, contentBase64 } = pending.value
    // Unused columns are dropped: { Tag: 'bookingDate', Notiz: '' } is sent as { Tag:
    // 'bookingDate' }.
    const chosen = Object.fromEntries(
      Object.entries(mapping.value).filter(([, field]) => field),
    ) as CsvMapping
    const answer = await bankApi.importFile({ fileName, contentBase64, mapping: chosen })
    mappingOpen.value = false
    if (!('csv' in answer)) await onImported(answer)
  })

  return {
    pick,
    uploading: uploading.busy,
    pending,
    mapping,
    mappingOpen,
    importTable: importing.run,
    importing: importing.busy,
  }
}
