import { isProjectField, type FormField, type FormLevel } from '@vandrel/shared'
import { shallowRef, watch } from 'vue'
import { isApiError } from '@/api/errors'
import { bauApi } from '@/api/tables/bauApi'
import { recordsApi } from '@/api/tables/recordsApi'
import { suggestParties } from '@/automation/actions/run/suggestParties'
import type { Suggestions } from '@/design/selects/useSuggestions'
import { ignoring } from '@/platform/failures'
import { activeProjects } from '@/stores/activeProjects'

const projects = async () => (await activeProjects()).map(({ name }) => name)

/** What the firm has already, by the key under which forms ask for it: in other words, it would pass for something new. */
const SOURCES = new Map<string, (field: FormField) => Promise<Suggestions>>([
  ['auftrag', projects],
  ['gruppe', projects],
  [
    'kunde',
    // A broker has a project for each client; a garage has one for each car, which is known by its plate.
    async () => (await activeProjects()).filter(({ kind }) => kind === 'person').map(({ name }) => name),
  ],
  ['entleiher', async () => suggestParties],
  [
    'geraet',
    async () => {
      const { items } = await bauApi.devices() // one for each kind of check
      return [...new Set(items.map(({ name }) => name))]
    },
  ],
  [
    'klient',
    async ({ label }) => {
      const { items } = await recordsApi.list({ kind: 'klient' })
      return items.map(({ id, name, pseudonym }) =>
        label.includes('Name')
          ? { value: id, label: name, description: pseudonym }
          : { value: id, label: pseudonym, description: name },
      )
    },
  ],
])

const sourceOf = (field: FormField) => {
  if (isProjectField(field)) return projects
  return field.type === 'text' ? SOURCES.get(field.key) : undefined
}

export type KnownNames = Readonly<Record<string, Suggestions>>

/** What the fields of a form offer, by key. */
export function useKnownNames(schema: () => FormLevel | null) {
  const known = shallowRef<KnownNames>({})
  const asking = () => schema()?.fields.filter(sourceOf) ?? []
  watch(
    () =>
      asking()
        .map(({ key }) => key)
        .join(),
    () => {
      known.value = Object.fromEntries(asking().map(({ key }) => [key, []]))
      for (const field of asking())
        void sourceOf(field)!(field)
          .catch(ignoring(isApiError))
          .then((names) => names && (known.value = { ...known.value, [field.key]: names }))
    },
    { immediate: true },
  )
  return known
}
