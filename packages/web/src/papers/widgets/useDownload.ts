import { ref } from 'vue'
import { downloadBlob } from '@/platform/share'
import { toastError, useToast } from '@/stores/toasts'

/** Saves a file that the server has to write first, and tells the user how it went. */
export function useDownload() {
  const isBusy = ref(false)

  async function download(fetchFile: () => Promise<Blob>, fileName: string, success: string) {
    if (isBusy.value) return
    isBusy.value = true
    try {
      downloadBlob(await fetchFile(), fileName)
      useToast().success(success)
    } catch (failure) {
      toastError(failure)
    } finally {
      isBusy.value = false
    }
  }

  return { isBusy, download }
}
