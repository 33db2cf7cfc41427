import { onBeforeUnmount, onMounted, type Ref } from 'vue'
import { useToast } from '@/stores/toasts'

/**
 * Reads the typed text before the field's form is sent, and holds the form while it can't be read: it would go off
 * with the value from before.
 */
export function useSubmitCheck(
  input: Readonly<Ref<HTMLInputElement | HTMLFieldSetElement | null>>,
  { commit, problem }: { commit: () => boolean; problem: Readonly<Ref<string>> },
) {
  function onSubmit(event: Event) {
    const field = input.value
    if (!field || field.form !== event.target || field.matches(':disabled') || commit()) return
    const isFirst = !event.defaultPrevented
    event.preventDefault()
    event.stopPropagation()
    if (!isFirst) return
    field.focus({ preventScroll: true })
    field.scrollIntoView({ block: 'center' }) // focus alone leaves it behind a bar: the button would seem to have worked
    // In a section that has been closed since, the field can't say it itself.
    if (document.activeElement !== field) useToast().error(problem.value)
  }

  // On the document, and therefore before the form's own listeners.
  onMounted(() => document.addEventListener('submit', onSubmit, { capture: true }))
  onBeforeUnmount(() => document.removeEventListener('submit', onSubmit, { capture: true }))
}
