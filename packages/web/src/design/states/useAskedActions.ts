import { ref } from 'vue'
import { useAction } from './useAction'

/** The actions of a page with `EAskButton`s: one runs at a time, and none leaves a question open. */
export function useAskedActions() {
  const asked = ref<string | null>(null)
  const { busy, run } = useAction(async (work: () => Promise<unknown>) => {
    try {
      await work()
    } finally {
      asked.value = null
    }
  })
  return { asked, busy, run }
}
