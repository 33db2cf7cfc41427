import { computed, ref, shallowRef } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { onSessionEnd } from '@/api/session'
import { keptDrafts } from '@/offline/keptDrafts'
import { counted } from '@/platform/format'
import { clearSharedFiles, readSharedFiles, type SharedPayload } from '@/platform/sharedFiles'
import { useAuthStore } from '@/stores/auth'
import { toastError, useToast } from '@/stores/toasts'

type Undecided = Pick<SharedPayload, 'files' | 'clear'>

/** Who sees that this is the wrong space for them changes over first. */
const kept = keptDrafts<File>('vandrel-shared', { inAllSpaces: true })
const shared = shallowRef<Undecided | null>(null)
const sharing = ref(false)
onSessionEnd(() => {
  void shared.value?.clear() // `kept` has them for their owner, and the next user must not be asked
  shared.value = null
})

/** Phones close the page while the question stands there, and the next share loads it anew. */
function ask(undecided: Undecided | null) {
  shared.value = undecided
  kept.keep(undecided?.files ?? [])
}

/** Puts files back on the card that were accepted but could not be saved later on, or that a closed page has left. */
const askAgain = (files: readonly File[]) =>
  ask({
    clear: clearSharedFiles,
    ...shared.value,
    files: [...files, ...(shared.value?.files ?? [])],
  })

/**
 * Files that another app has shared. Any app or web page can send some, so nothing is uploaded before the user says so.
 * `add` gives the files that it could not save.
 */
export function useShareIntake(add: (files: File[]) => Promise<File[]>) {
  const route = useRoute()
  const router = useRouter()
  const toast = useToast()

  const sharedTitle = computed(
    () => `${counted(shared.value?.files.length ?? 0, 'Datei', 'Dateien')} geteilt – hochladen?`,
  )

  async function takeShared() {
    const { shared: arrived, ...query } = route.query
    if (arrived !== '1' && arrived !== '0') return
    await router.replace({ name: 'erfassen', query }) // a reload must not take them again
    if (arrived === '0') return void toast.info('Teilen hat nicht geklappt – bitte noch einmal teilen.')

    const { files, clear } = await readSharedFiles()
    if (files.length > 0 && useAuthStore().canWrite) {
      ask({ files: [...(shared.value?.files ?? []), ...files], clear })
    } else {
      await clear()
      toast.info(
        files.length > 0
          ? 'Als Gast kannst Du nichts hochladen.'
          : 'Es sind keine Dateien angekommen. Versuche es noch einmal.',
      )
    }
  }

  async function forget() {
    const clear = shared.value?.clear
    ask(null)
    await clear?.()
  }

  async function acceptShared() {
    if (!shared.value || sharing.value) return
    const accepted = shared.value.files
    sharing.value = true
    try {
      const unsaved = await add(accepted)
      const files = (shared.value?.files ?? []).filter(
        (file) => unsaved.includes(file) || !accepted.includes(file),
      )
      if (shared.value && files.length > 0) ask({ ...shared.value, files })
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

  if (useAuthStore().canWrite) void kept.takeLeft(askAgain)

  return { shared, sharing, sharedTitle, takeShared, acceptShared, rejectShared, askAgain }
}
