import { shallowRef } from 'vue'

/** A list that its page loads once and then changes by itself, newest first. */
export function useRecords<Item extends { id: string }>() {
  const items = shallowRef<readonly Item[]>([])
  let isTaken = false
  const has = (id: string) => items.value.some((item) => item.id === id)

  /** Does nothing when the list holds no former state of it. */
  function replace(record: Item) {
    items.value = items.value.map((item) => (item.id === record.id ? record : item))
  }

  return {
    items,
    /** What was added here before the list first came stays: the answer may not know of it yet. */
    take(loaded: readonly Item[]) {
      items.value = isTaken ? loaded : [...items.value, ...loaded.filter(({ id }) => !has(id))]
      isTaken = true
    },
    replace,
    /** Takes the place of its former state, or the first place. */
    put(record: Item) {
      if (has(record.id)) replace(record)
      else items.value = [record, ...items.value]
    },
    drop(id: string) {
      items.value = items.value.filter((item) => item.id !== id)
    },
  }
}
