/*
 * Takes a file through the size limit, the conversion to a payload and the server's check, and
 * ends with either a verdict in `check` or a message in `error`.
 */
import type { EInvoiceCheck } from '@vandrel/shared/wire/einvoice'
import { ref, shallowRef } from 'vue'
import { explainFailure, unusableAnswer } from '@/api/errors'
import { einvoiceApi } from '@/api/tables/einvoiceApi'
import { einvoicePayload } from './einvoicePayload'

const LARGEST_FILE_BYTES = 6 * 1024 * 1024

/** Has one file after the other checked, and keeps the verdict on the last. */
export function useEInvoiceCheck() {
  const isBusy = ref(false)
  const error = ref('')
  const fileName = ref('')
  const check = shallowRef<EInvoiceCheck | null>(null)

  async function checkFile(file: File | undefined) {
    // A call during a running check is dropped, so two answers can't overwrite each other.
    if (!file || isBusy.value) return
    error.value = ''
    check.value = null
    fileName.value = file.name
    // Exactly 6,291,456 bytes still pass.
    if (file.size > LARGEST_FILE_BYTES) {
      error.value = 'Die Datei ist zu groß (höchstens 6 MB).'
      return
    }

    isBusy.value = true
    try {
      const payload = await einvoicePayload(file)
      if (payload) check.value = (await einvoiceApi.publicCheck(payload)).check
      else error.value = 'Bitte nimm eine XML-Datei (XRechnung) oder ein ZUGFeRD-PDF.'
      // An answer without a verdict goes to the catch below like any other failure; a null payload
      // already has its message.
      if (payload && !check.value) throw unusableAnswer()
    } catch (failure) {
      error.value = explainFailure(failure)
    } finally {
      isBusy.value = false
    }
  }

  return { isBusy, error, fileName, check, checkFile }
}
