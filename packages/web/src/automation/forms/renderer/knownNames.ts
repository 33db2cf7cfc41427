import { isProjectField, type FormField } from '@vandrel/shared'
import { bauApi } from '@/api/tables/bauApi'
import { recordsApi } from '@/api/tables/recordsApi'
import { suggestParties } from '@/automation/actions/run/suggestParties'
import type { Suggestions } from '@/design/selects/useSuggestions'
import { activeProjects } from '@/stores/activeProjects'

/** What the firm has already of that for which a field asks. */
export async function knownNames(field: FormField): Promise<Suggestions> {
  switch (isProjectField(field) ? 'project' : field.key) {
    case 'entleiher':
      return suggestParties
    case 'geraet': {
      const { items } = await bauApi.devices() // one for each kind of check
      return [...new Set(items.map(({ name }) => name))]
    }
    case 'gruppe':
      return recordsApi.groups('kind') // whoever looks after a group hears of its sick children
    case 'klient': {
      const { items } = await recordsApi.list({ kind: 'klient' })
      return items.map(({ id, name, pseudonym }) =>
        field.label.includes('Name')
          ? { value: id, label: name, description: pseudonym }
          : { value: id, label: pseudonym, description: name },
      )
    }
    default: {
      const projects = await activeProjects()
      // A broker has a project for each client; a garage has one for each car, which is known by its plate.
      const fitting = field.key === 'kunde' ? projects.filter(({ kind }) => kind === 'person') : projects
      return fitting.map(({ name }) => name)
    }
  }
}
