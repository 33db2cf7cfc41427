/*
 * Holds the state of one scanner with two uses: openCamera leads to deliverScan, while pickPhotos
 * returns a promise that onCameraDone resolves with the files. Closing, opening again or leaving
 * the scope resolves a pending pick with an empty list, so its caller doesn't wait for ever.
 */
import { onScopeDispose, ref } from 'vue'
import type { ScanResult } from '@/papers/scanner/captureTarget'
import { useAuthStore } from '@/stores/auth'
import { toastError, useToast } from '@/stores/toasts'
import { deliverScan } from './deliverScan'

/** The scanner as the chat uses it: to send pages, or to pick photos for the inputs of an action. */
export function useChatCamera() {
  const cameraOpen = ref(false)
  const cameraMode = ref<'send' | 'pick'>('send')
  const cameraRoom = ref<number>()
  let resolvePick: ((files: File[]) => void) | undefined

  function endPick(files: File[] = []) {
    resolvePick?.(files)
    resolvePick = undefined
  }
  onScopeDispose(endPick)

  function open(mode: 'send' | 'pick', most?: number) {
    endPick()
    cameraMode.value = mode
    cameraRoom.value = most
    cameraOpen.value = true
  }

  function openCamera() {
    if (useAuthStore().canWrite) open('send')
    else useToast().error('Als Gast kannst Du nichts hochladen.')
  }

  function pickPhotos(most?: number) {
    open('pick', most)
    // Set after `open`, whose endPick would otherwise resolve this new promise at once with no
    // files.
    return new Promise<File[]>((resolve) => (resolvePick = resolve))
  }

  function closeCamera() {
    cameraOpen.value = false
    endPick()
  }

  async function onCameraDone(result: ScanResult) {
    // Not through closeCamera, which would end the pick empty before the files are handed over.
    cameraOpen.value = false
    if (cameraMode.value === 'pick') endPick(result.files)
    else await deliverScan(result).catch(toastError)
  }

  return { cameraOpen, cameraMode, cameraRoom, openCamera, pickPhotos, closeCamera, onCameraDone }
}
