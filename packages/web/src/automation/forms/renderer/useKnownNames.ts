import { isProjectField, type FormField, type FormLevel } from '@vandrel/shared'
import { shallowRef, watch } from 'vue'
import { isApiError } from '@/api/errors'
import type { Suggestions } from '@/design/selects/useSuggestions'
import { ignoring, isLoadFailure } from '@/platform/failures'

/** Keys under which forms ask for what the firm may have already: in other words, it would pass for something new. */
const KNOWN_KEYS = ['auftrag', 'entleiher', 'geraet', 'gruppe', 'klient', 'kunde']

const isKnown = (field: FormField) =>
  isProjectField(field) || (field.type === 'text' && KNOWN_KEYS.includes(field.key))

export type KnownNames = Readonly<Record<string, Suggestions>>

/** What the fields of a form offer, by key. */
export function useKnownNames(schema: () => FormLevel | null) {
  const names = shallowRef<KnownNames>({})
  const asked = () => schema()?.fields.filter(isKnown) ?? []

  async function load(field: FormField) {
    const { knownNames } = await import('./knownNames')
    const found = await knownNames(field)
    names.value = { ...names.value, [field.key]: found }
  }
  watch(
    () => String(asked().map(({ key }) => key)),
    () => {
      names.value = Object.fromEntries(asked().map(({ key }) => [key, []]))
      for (const field of asked()) void load(field).catch(ignoring(isApiError, isLoadFailure))
    },
    { immediate: true },
  )
  return names
}
