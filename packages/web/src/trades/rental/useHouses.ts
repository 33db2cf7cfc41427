import { computed } from 'vue'
import { isApiError } from '@/api/errors'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { ignoring } from '@/platform/failures'
import { activeProjects } from '@/stores/activeProjects'
import { isSamePlace } from './rentalValues'

/** The houses that there are: by their flats, and by the projects in which their bills lie. */
export function useHouses(flats: () => readonly { objekt: string }[]) {
  const { data: projects } = useAsyncLoad((signal) => activeProjects(signal).catch(ignoring(isApiError)))
  return computed(() => {
    const known = flats().map(({ objekt }) => objekt)
    const projectOnly = projects.value?.filter(
      ({ kind, name }) => kind === 'object' && !known.some((house) => isSamePlace(house, name)),
    )
    return [...new Set([...known, ...(projectOnly ?? []).map(({ name }) => name)])]
  })
}
