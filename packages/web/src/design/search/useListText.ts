import { ref, watch } from 'vue'

/** The text that a list is searched by. Back from one of its records, the list is as it was left. */
export function useListText(first = '') {
  const text = ref(String(window.history.state?.listText ?? first))
  watch(text, (listText) => window.history.replaceState({ ...window.history.state, listText }, ''))
  return text
}
