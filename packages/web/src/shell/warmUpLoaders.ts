import { useAuthStore } from '@/stores/auth'

/** The data that a phone fetches ahead, most wanted first. Store code loads only when this runs. */
export async function warmUpLoaders(): Promise<(() => unknown)[]> {
  const [{ useTodayStore }, casesStoreModule, { refreshStock }] = await Promise.all([
    import('@/stores/today'),
    import('@/stores/cases'),
    import('@/offline/stock'),
  ])
  return [
    () => useTodayStore().load(),
    () => casesStoreModule.useCasesStore().fetchList(),
    () => refreshStock(useAuthStore().user?.id),
  ]
}
