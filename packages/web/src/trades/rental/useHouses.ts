import { computed } from 'vue'
import { isApiError } from '@/api/errors'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { ignoring } from '@/platform/failures'
import { activeProjects } from '@/stores/activeProjects'

/** The houses that there are: by their flats, and by the projects in which their bills lie. */
export function useHouses(flats: () => readonly { objekt: string }[]) {
  const { data: projects } = useAsyncLoad((signal) => activeProjects(signal).catch(ignoring(isApiError)))
  return computed(() => {
    const built = projects.value?.filter(({ kind }) => kind === 'object') ?? []
    return [...new Set([...flats().map(({ objekt }) => objekt), ...built.map(({ name }) => name)])]
  })
}
