import { copyText } from '@/platform/clipboard'
import { useToast, type ToastTone } from '@/stores/toasts'

/** Copies a text to the clipboard and says whether it went well. */
export function useCopy() {
  const toast = useToast()

  return async function copy(
    text: string,
    message = 'Kopiert.',
    refusedHint?: string,
    refusedTone: ToastTone = 'info',
  ): Promise<boolean> {
    const isCopied = await copyText(text)
    if (isCopied) toast.success(message)
    else if (refusedHint) toast[refusedTone](refusedHint)
    else toast.error('Kopieren hat nicht geklappt. Markier den Text und kopier ihn selbst.')
    return isCopied
  }
}
