import { useAuthStore } from '@/stores/auth'
import { useDocumentsStore } from '@/stores/documents'
import { useToast } from '@/stores/toasts'

const READING_MS = 12_000

/** Confirms the values and files the document. What colleagues did to it since it was shown was confirmed unseen. */
export async function fileDocument(id: string) {
  const documents = useDocumentsStore()
  const toast = useToast()
  const me = useAuthStore().user?.name
  const shown = documents.details[id]?.history
  const { history } = await documents.confirm(id)
  toast.success('Abgelegt.')

  const unseen = history
    .filter((entry) => shown?.every((known) => known.id !== entry.id))
    .filter(({ action }) => action !== 'document.filed') // they agree
    .filter(({ actor, actorKind }) => actorKind === 'user' && actor !== me)
    .map(({ label, actor }) => `${label} (${actor})`)
  if (unseen.length > 0)
    toast.info(`Inzwischen: ${[...new Set(unseen)].join(', ')}. Sieh bitte noch einmal hin.`, {
      duration: READING_MS,
    })
}
