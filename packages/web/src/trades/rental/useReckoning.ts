import { shallowRef, watch } from 'vue'
import { useAction } from '@/design/states/useAction'
import { useToast } from '@/stores/toasts'

/**
 * What the server reckons from the fields of a form. The answer doesn't repeat them: it goes as soon as they change, and
 * one that comes later is dropped. `ask` gives a sentence for the user where something is missing.
 */
export function useReckoning<Answer>(fields: () => unknown, ask: () => Promise<Answer> | string) {
  const answer = shallowRef<Answer | null>(null)
  let asked: Promise<Answer> | null = null
  watch(
    () => JSON.stringify(fields()),
    () => (answer.value = asked = null),
    { flush: 'sync' },
  )

  const { busy, run: calculate } = useAction(async () => {
    const question = ask()
    if (typeof question === 'string') return useToast().error(question)
    asked = question
    const found = await question
    if (asked === question) answer.value = found
  })
  return { answer, busy, calculate }
}
