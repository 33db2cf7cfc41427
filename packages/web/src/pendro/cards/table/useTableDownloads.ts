/*
 * Offers two ways to save a table and the state a button needs meanwhile. Both ways call the
 * getter at the press, so they take the current rows; CSV is built locally, while Excel waits for
 * the server's base64 answer and turns it into bytes.
 */
import { ref } from 'vue'
import { isAbortError, isKnownFailure } from '@/api/errors'
import { exportTableXlsx } from '@/api/tables/tableExportApi'
import { base64UrlToBytes } from '@/platform/base64Url'
import { reportUnless } from '@/platform/failures'
import { downloadBlob } from '@/platform/share'
import { csvFileName, tableAsCsv } from './tableExport'

const EXPORT_FAILED = 'Die Excel-Datei ging gerade nicht. Versuch es gleich noch einmal oder nimm CSV.'

/** Saves a table as it stands at the press: as CSV on the device, as Excel file through the server. */
export function useTableDownloads(table: () => { title?: string; columns: string[]; cells: string[][] }) {
  const isExporting = ref(false)
  const exportError = ref<string | null>(null)

  function saveCsv() {
    const { title, columns, cells } = table()
    downloadBlob(
      new Blob([tableAsCsv(columns, cells)], { type: 'text/csv;charset=utf-8' }),
      csvFileName(title),
    )
  }

  async function saveXlsx() {
    if (isExporting.value) return
    // Set before the first await, so a second press during an export returns at once.
    isExporting.value = true
    exportError.value = null
    try {
      const { title, columns, cells } = table()
      const { base64, mime, fileName } = await exportTableXlsx(title, columns, cells)
      downloadBlob(new Blob([base64UrlToBytes(base64)], { type: mime }), fileName)
    } catch (failure) {
      // An aborted request leaves no message, yet each failure still passes through reportUnless,
      // which gets isKnownFailure as its test.
      if (!isAbortError(failure)) exportError.value = EXPORT_FAILED
      reportUnless(failure, isKnownFailure)
    } finally {
      // Runs after success and failure alike; otherwise one failed export would block all later
      // ones.
      isExporting.value = false
    }
  }

  return { saveCsv, saveXlsx, isExporting, exportError }
}
