import { useToast } from '../toasts'

/**
 * Told until it is read: nothing else says that one of a pile didn't arrive. Files that were refused for one reason share
 * a toast, or the fourth would push out the first.
 */
export function tellRefused(fileName: string, reason: string) {
  const { toasts, dismiss, error } = useToast()
  const end = `: ${reason}`
  const earlier = toasts.find(({ text, duration }) => duration === 0 && text.endsWith(end))
  if (earlier) dismiss(earlier.id)
  const names = earlier ? `${earlier.text.slice(0, -end.length)}, ${fileName}` : fileName
  error(names + end, { duration: 0 })
}
