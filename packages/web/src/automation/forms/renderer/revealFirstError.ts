import { nextTick } from 'vue'
import { preferredScrollBehavior } from '@/stores/device/appearance'

/**
 * Brings the first message at a field into view, and the focus into that field; the field itself may be a list taller
 * than the screen.
 */
export async function revealFirstError(form: HTMLElement | null) {
  await nextTick()
  const field = form?.querySelector('[data-invalid]')
  field?.querySelector<HTMLElement>('input, select, textarea, button, canvas')?.focus({ preventScroll: true })
  const message = field?.querySelector('[role=alert]') ?? field
  message?.scrollIntoView({ block: 'center', behavior: preferredScrollBehavior() })
}
