import { computed, ref, shallowRef } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { counted } from '@/platform/format'
import { readSharedFiles, type SharedPayload } from '@/platform/sharedFiles'
import { toastError, useToast } from '@/stores/toasts'

/**
 * Files that another app has shared. Any app or web page can send some, so nothing is uploaded before the user says so.
 * `add` gives the files that it could not save.
 */
export function useShareIntake(add: (files: File[]) => Promise<File[]>) {
  const route = useRoute()
  const router = useRouter()
  const toast = useToast()

  const shared = shallowRef<Pick<SharedPayload, 'files' | 'clear'> | null>(null)
  const sharing = ref(false)
  const sharedTitle = computed(
    () => `${counted(shared.value?.files.length ?? 0, 'Datei', 'Dateien')} geteilt – hochladen?`,
  )

  async function takeShared() {
    const { shared: arrived, ...query } = route.query
    if (arrived !== '1' && arrived !== '0') return
    await router.replace({ name: 'erfassen', query }) // a reload must not take them again
    if (arrived === '0') return void toast.info('Teilen hat nicht geklappt – bitte noch einmal teilen.')

    const { files, clear } = await readSharedFiles()
    if (files.length > 0) {
      shared.value = { files: [...(shared.value?.files ?? []), ...files], clear }
    } else {
      await clear()
      toast.info('Es sind keine Dateien angekommen. Versuche es noch einmal.')
    }
  }

  async function forget() {
    const clear = shared.value?.clear
    shared.value = null
    await clear?.()
  }

  async function acceptShared() {
    if (!shared.value || sharing.value) return
    const accepted = shared.value.files
    sharing.value = true
    try {
      const unsaved = await add(accepted)
      const files = shared.value.files.filter((file) => unsaved.includes(file) || !accepted.includes(file))
      if (files.length > 0) shared.value = { ...shared.value, files }
      else await forget()
    } catch (failure) {
      toastError(failure)
    } finally {
      sharing.value = false
    }
  }

  async function rejectShared() {
    if (!shared.value || sharing.value) return
    await forget()
    toast.info('Verworfen – es wurde nichts hochgeladen.')
  }

  /** Puts files back on the card that were accepted but could not be saved later on. */
  function askAgain(files: File[]) {
    shared.value = {
      clear: async () => {},
      ...shared.value,
      files: [...files, ...(shared.value?.files ?? [])],
    }
  }

  return { shared, sharing, sharedTitle, takeShared, acceptShared, rejectShared, askAgain }
}
