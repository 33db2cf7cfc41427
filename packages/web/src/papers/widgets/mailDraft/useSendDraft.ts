import { onScopeDispose, ref, type Ref } from 'vue'
import { mailApi } from '@/api/tables/mailApi'
import { useToast } from '@/stores/toasts'

/** Sends the draft of a sheet, which shows `isUnsure` when no answer came. Who has left the sheet is told all the same. */
export function useSendDraft(open: Ref<boolean>) {
  const isUnsure = ref(false)
  let isLeft = false
  onScopeDispose(() => (isLeft = true))

  /** Whether it has gone out for certain. */
  async function sendDraft(id: string): Promise<boolean> {
    isUnsure.value = !(await mailApi.sendDraft(id))
    if (isUnsure.value && (isLeft || !open.value))
      useToast().error(
        'Der Server hat nicht geantwortet. Sieh unter „Gesendet“ nach, ob Deine Mail unterwegs ist.',
        { duration: 0 },
      )
    return !isUnsure.value
  }

  return { isUnsure, sendDraft }
}
