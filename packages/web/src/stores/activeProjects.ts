import { chatApi } from '@/api/tables/chatApi'
import { useCasesStore } from './cases'

/** The projects that something can go to; in a cellar without network, those that the device knows. */
export async function activeProjects(signal?: AbortSignal) {
  try {
    return await chatApi.cases(signal)
  } catch (failure) {
    const cases = useCasesStore()
    await cases.fetchList()
    if (cases.active.length === 0) throw failure
    return cases.active
  }
}
