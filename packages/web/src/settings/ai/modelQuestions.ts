import { explainFailure, isAbortError } from '@/api/errors'
import { confirm } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'

interface ModelQuestion {
  /** The model as the sentences call it. */
  name: string
  text: string
  action: () => Promise<unknown>
}

/** The download runs after the question has closed, so that the row shows its progress. */
export async function askToDownload({ name, text, action, success }: ModelQuestion & { success: string }) {
  if (!(await confirm({ title: `${name} herunterladen?`, text, confirmLabel: 'Ja, herunterladen' }))) return
  try {
    await action()
    useToast().success(success)
  } catch (failure) {
    if (!isAbortError(failure))
      useToast().error(`Das Modell ließ sich nicht laden: ${explainFailure(failure)}`)
  }
}

export async function askToDelete({ name, text, action }: ModelQuestion) {
  const title = `${name} vom Gerät löschen?`
  const isDeleted = await confirm({ title, text, confirmLabel: 'Ja, löschen', danger: true, action })
  if (isDeleted) useToast().success(`${name} ist vom Gerät gelöscht.`)
}
