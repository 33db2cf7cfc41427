import { formatCount } from '@/platform/usageFormat'
import { useToast } from '@/stores/toasts'

/** At once, and not by a key of its own each. */
const INSERTIONS = ['insertFromPaste', 'insertFromDrop', 'insertText']

/** Browsers cut what is pasted at a field's `maxlength` without a word, and nobody looks for an end that is missing. */
export function tellCutText({ target, inputType, data, isComposing }: InputEvent) {
  const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
  if (!isField || target.maxLength < 0 || isComposing || !INSERTIONS.includes(inputType)) return
  const text = (data ?? '').trimEnd().replaceAll('\r\n', '\n')
  const { value, selectionStart, selectionEnd, maxLength } = target
  const kept = value.length - ((selectionEnd ?? value.length) - (selectionStart ?? 0))
  if (text.length > 1 && kept + text.length > maxLength)
    useToast().error(`Hier passen nur ${formatCount(maxLength)} Zeichen hinein – das Ende des Textes fehlt.`)
}
