/*
 * Loads the names of the active projects once a form has a field for them. The list is empty while
 * they load and after an API error.
 */
import { isProjectField, type FormLevel } from '@vandrel/shared'
import { shallowRef, watch } from 'vue'
import { isApiError } from '@/api/errors'
import { ignoring } from '@/platform/failures'
import { activeProjects } from '@/stores/activeProjects'

/** What a form's field for the project offers; undefined when it has none. */
export function useProjectNames(schema: () => FormLevel | null) {
  const names = shallowRef<readonly string[]>()
  // The source is a boolean, so schema changes that keep such a field don't load the names again.
  watch(
    () => schema()?.fields.some(isProjectField),
    async (isAsked) => {
      names.value = isAsked ? [] : undefined
      if (!isAsked) return
      const projects = await activeProjects().catch(ignoring(isApiError))
      names.value = (projects ?? []).map(({ name }) => name)
    },
    { immediate: true },
  )
  return names
}
