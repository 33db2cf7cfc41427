import { onScopeDispose, ref } from 'vue'
import type { ScanResult } from '@/papers/scanner/captureTarget'
import { toastError } from '@/stores/toasts'
import { deliverScan } from './deliverScan'

/** The scanner as the chat uses it: to send pages, or to pick photos for the inputs of an action. */
export function useChatCamera() {
  const cameraOpen = ref(false)
  const cameraMode = ref<'send' | 'pick'>('send')
  let resolvePick: ((files: File[]) => void) | undefined

  function endPick(files: File[] = []) {
    resolvePick?.(files)
    resolvePick = undefined
  }
  onScopeDispose(endPick)

  function open(mode: 'send' | 'pick') {
    endPick()
    cameraMode.value = mode
    cameraOpen.value = true
  }

  function pickPhotos() {
    open('pick')
    return new Promise<File[]>((resolve) => (resolvePick = resolve))
  }

  function closeCamera() {
    cameraOpen.value = false
    endPick()
  }

  async function onCameraDone(result: ScanResult) {
    cameraOpen.value = false
    if (cameraMode.value === 'pick') endPick(result.files)
    else await deliverScan(result).catch(toastError)
  }

  return { cameraOpen, cameraMode, openCamera: () => open('send'), pickPhotos, closeCamera, onCameraDone }
}
