import { ref, watch } from 'vue'
import { sessionOwner } from '@/api/session'

/** The text that a list is searched by. Back from one of its records, the list is as it was left. */
export function useListText(first = '') {
  const key = `listText ${sessionOwner()?.userId}` // the next user of a shared PC may begin at the same list
  const text = ref(String(window.history.state?.[key] ?? first))
  watch(text, (now) => window.history.replaceState({ ...window.history.state, [key]: now }, ''))
  return text
}
