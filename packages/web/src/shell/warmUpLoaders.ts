import { useAuthStore } from '@/stores/auth'

/** The days around today, which every device keeps for the time without network. */
export async function warmUpCalendar(): Promise<(() => unknown)[]> {
  const { useCalendarStore } = await import('@/stores/calendar')
  return [() => useCalendarStore().warm()]
}

/** The data that a phone fetches ahead, most wanted first. Store code loads only when this runs. */
export async function warmUpLists(): Promise<(() => unknown)[]> {
  const [
    { useTodayStore },
    casesStoreModule,
    { useActionsStore },
    formsStoreModule,
    [warmCalendar],
    { useChatStore },
    { refreshStock },
  ] = await Promise.all([
    import('@/stores/tasks/today'),
    import('@/stores/cases'),
    import('@/stores/automation/actions'),
    import('@/stores/automation/forms'),
    warmUpCalendar(),
    import('@/stores/chat'),
    import('@/offline/stock'),
  ])
  return [
    () => useTodayStore().load(),
    () => casesStoreModule.useCasesStore().fetchList(),
    () => useActionsStore().loadForYou(),
    () => formsStoreModule.useFormsStore().load(),
    warmCalendar!,
    () => useActionsStore().loadLibrary(),
    () => useChatStore().conversations.length === 0 && useChatStore().loadConversations(),
    () => refreshStock(useAuthStore().user?.id),
  ]
}
