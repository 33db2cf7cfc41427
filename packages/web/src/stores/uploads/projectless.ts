import type { UploadAnswer } from '@vandrel/shared/wire/documents'
import { useToast } from '../toasts'

let said = 0

/** A project may be closed to the user while the paper waits. The server files it without one, where others may see it. */
export function tellIfProjectless(caseId: string | null | undefined, { document, duplicate }: UploadAnswer) {
  if (!caseId || duplicate || document.case !== null) return
  const toast = useToast()
  toast.dismiss(said) // of many papers, it is said once
  said = toast.error(
    'Ohne Projekt abgelegt: Das gewählte ist nicht mehr für Dich offen. Sieh bitte in der Ablage nach.',
    { duration: 0 },
  )
}
