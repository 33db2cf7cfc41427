import { watch } from 'vue'
import { useToast } from '@/stores/toasts'

/** Points to the fields that are marked with `errors`; the words go with the last mark. */
export function toastMarkedFields(errors: () => object) {
  const toast = useToast()
  const id = toast.error('Bitte prüfe die markierten Felder.')
  watch(
    () => !Object.values(errors()).some(Boolean),
    () => toast.dismiss(id),
    { once: true },
  )
}
