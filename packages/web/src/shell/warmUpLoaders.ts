import { useAuthStore } from '@/stores/auth'

/** The data that a phone fetches ahead, most wanted first. Store code loads only when this runs. */
export async function warmUpLoaders(): Promise<(() => unknown)[]> {
  const [
    { useTodayStore },
    casesStoreModule,
    { useActionsStore },
    formsStoreModule,
    { useCalendarStore },
    { useChatStore },
    { refreshStock },
  ] = await Promise.all([
    import('@/stores/tasks/today'),
    import('@/stores/cases'),
    import('@/stores/automation/actions'),
    import('@/stores/automation/forms'),
    import('@/stores/calendar'),
    import('@/stores/chat'),
    import('@/offline/stock'),
  ])
  return [
    () => useTodayStore().load(),
    () => casesStoreModule.useCasesStore().fetchList(),
    () => useActionsStore().loadForYou(),
    () => formsStoreModule.useFormsStore().load(),
    () => useCalendarStore().warm(),
    () => useActionsStore().loadLibrary(),
    () => useChatStore().conversations.length === 0 && useChatStore().loadConversations(),
    () => refreshStock(useAuthStore().user?.id),
  ]
}
