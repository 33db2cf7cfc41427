/*
 * Carries out one choice by its key: picked files are uploaded, a flag opens the handwriting view
 * for the caller, and the other keys lead to a route from the table.
 */
import { ref } from 'vue'
import { useRouter } from 'vue-router'
import type { NewChoice } from '@/pendro/ask/newChoices'
import { pickFiles } from '@/platform/files'
import { useShellStore } from '@/stores/shell/shell'

const TARGETS = {
  chat: '/',
  camera: '/?kamera=1',
  form: '/formulare',
  document: '/dokumente',
  workflow: '/ablaeufe',
}

/** Carries out what was chosen in the "Neu" sheet. */
export function useNewChoice() {
  const router = useRouter()
  const shell = useShellStore()
  const isHandwritingOpen = ref(false)

  async function uploadChosenFiles() {
    // The picker opens at once, beside the import, because browsers want it close to the user's
    // click.
    const [files, { useUpload }] = await Promise.all([pickFiles(), import('@/stores/uploads/useUpload')])
    if (files.length === 0) return
    await useUpload().upload(files, { source: 'upload' })
    // Runs only once the upload has ended without an error.
    await shell.refresh()
  }

  async function choose(key: NewChoice) {
    shell.newOpen = false
    if (key === 'upload') await uploadChosenFiles()
    else if (key === 'handwriting') isHandwritingOpen.value = true
    else await router.push(TARGETS[key])
  }

  return { choose, isHandwritingOpen }
}
