import type { NotificationEvent, NotificationItem, UnreadCount } from '@vandrel/shared/wire/notifications'
import { computed, getCurrentInstance, inject, onScopeDispose, ref, watch } from 'vue'
import { routerKey } from 'vue-router'
import { noteNews } from '@/api/changes'
import { isApiError } from '@/api/errors'
import { optimistic } from '@/api/optimistic'
import { currentTenantId, onSessionEnd, sessionOwner } from '@/api/session'
import { notificationsApi } from '@/api/tables/notificationsApi'
import { ownedStorage } from '@/offline/ownedStorage'
import { isDesktopApp } from '@/platform/environment'
import { ignoring } from '@/platform/failures'
import { isInternalHref } from '@/platform/links'
import { useAuthStore } from '@/stores/auth'
import { useToast } from '@/stores/toasts'
import { liveStream } from './liveStream'
import { loadNotifyPrefs, notifyPermission, notifyPrefs } from './notifyPrefs'
import { showSystemNotification } from './systemNotification'

const MOST_RECENT = 20
/** Of many that rang meanwhile, these can wait: they would push the reminder out. */
const CAN_WAIT: NotificationItem['kind'][] = ['document', 'review']

// One state and one stream for the page, however many bells there are.
const unread = ref(0)
const recent = ref<NotificationItem[]>([])
const stream = liveStream({
  onEvent: handleNotificationEvent,
  onRefusal: () => void refreshCount(),
  onSilence: () => void (lastHeard = -1), // whatever was shown meanwhile is old: the next word is news
})
let lastHeard = Infinity // the stream's last count
let lastTold = Infinity // the same, of whichever window was in use
/** All windows share it: what rang while none was in use is told on return. */
const toldCount = ownedStorage('vandrel.toldCount', (stored) => (typeof stored === 'number' ? stored : null))
let liveUsers = 0
let showsToasts = false
let navigate: (path: string) => void = () => {}

onSessionEnd(() => {
  toldCount.remove() // it names the space, also to whoever signs in next
  stream.stop()
  unread.value = 0
  lastHeard = lastTold = Infinity
  recent.value = []
})

const takeCount = (answer: UnreadCount) => void (unread.value = Math.max(0, answer.unread || 0))
const readNow = () => ({ read: true, readAt: new Date().toISOString() })

export function handleNotificationEvent(event: NotificationEvent) {
  const isNews = event.type === 'notification' || event.unread > lastHeard // it rang while the line was gone
  const missed = event.type === 'count' ? event.unread - lastTold : 0
  lastHeard = lastTold = event.unread
  toldCount.write(event.unread)
  takeCount(event)
  if (isNews) noteNews() // what it tells of may be on the screen, as it was before
  if (missed > 0) void tellMissed(missed).catch(ignoring(isApiError))
  if (event.type !== 'notification') return

  const item = event.notification
  recent.value = [item, ...recent.value.filter(({ id }) => id !== item.id)].slice(0, MOST_RECENT)
  tell(item)
}

/** A reminder that rang without network, or behind another program, still has to reach whoever it is for. */
async function tellMissed(count: number) {
  const items = (await refresh()).filter(({ read }) => !read).slice(0, count)
  for (const item of items.reverse()) if (!CAN_WAIT.includes(item.kind)) tell(item)
}

function tell(item: NotificationItem) {
  if (notifyPrefs.muted.includes(item.kind)) return
  if (notifyPrefs.inApp && showsToasts) showToast(item)
  if (notifyPrefs.system) showSystemNotification(item, navigate)
}

function showToast(item: NotificationItem) {
  const { title, body, tone, href } = item
  useToast().show({
    text: body ? `${title} – ${body}` : title,
    tone: tone === 'error' || tone === 'success' ? tone : 'info',
    action: isInternalHref(href) ? { label: 'Ansehen', onClick: () => open(item) } : undefined,
  })
}

async function refresh() {
  const answer = await notificationsApi.list({ status: 'all', limit: MOST_RECENT })
  takeCount(answer)
  recent.value = answer.items.slice(0, MOST_RECENT)
  return answer.items
}

/** Gives true once the count is known. */
async function refreshCount() {
  const answer = await notificationsApi.count().catch(ignoring(isApiError))
  if (answer) takeCount(answer)
  return !!answer
}

async function markRead(id: string) {
  const item = recent.value.find((one) => one.id === id && !one.read)
  const answer = await optimistic(
    (set) => {
      if (!item) return
      set(item, readNow())
      set(unread, { value: Math.max(0, unread.value - 1) })
    },
    () =>
      notificationsApi.read(id).catch((failure) => {
        if (isApiError(failure) && failure.status === 404) return notificationsApi.count() // it went with its paper
        throw failure
      }),
  )
  takeCount(answer)
}

async function markAllRead() {
  const known = recent.value // what arrives meanwhile may be news to the server, too
  takeCount(await notificationsApi.readAll())
  for (const item of known) if (!item.read) Object.assign(item, readNow())
}

/** Leads to what the notification is about, and counts it as read. */
function open({ id, read, href }: NotificationItem) {
  if (!read) void markRead(id).catch(ignoring(isApiError))
  if (isInternalHref(href)) navigate(href)
}

/** Of a space's tabs out of sight, one tells the news for all: whoever holds the lock, until it closes. */
const tellsForAll = ref(!navigator.locks)
let waiting: Promise<unknown> | undefined
function waitToTell() {
  waiting ??= navigator.locks.request(`zandro-news ${currentTenantId()}`, () => {
    tellsForAll.value = true
    return new Promise(() => {})
  })
}

/**
 * A tab out of sight has nothing to tell, unless the browser does it. All tabs share the few connections that browsers
 * allow a server: six streams would leave none for anything else.
 */
function isOfUse() {
  if (document.visibilityState === 'visible' || isDesktopApp) return true
  if (!notifyPrefs.system || notifyPermission() !== 'granted') return false
  if (!tellsForAll.value) waitToTell()
  return tellsForAll.value
}

/** The stream runs while somebody is signed in and at least one component wants it. */
function keepLive() {
  const auth = useAuthStore()
  const connect = () => (auth.token && isOfUse() ? stream.restart() : stream.stop())
  const follow = () => {
    lastTold = toldCount.read() ?? Infinity
    return (isOfUse() && stream.live.value) || connect()
  }

  void loadNotifyPrefs()
  if (++liveUsers === 1) connect()
  watch([() => auth.token, sessionOwner], connect)
  watch([tellsForAll, () => notifyPrefs.system], follow)
  document.addEventListener('visibilitychange', follow)
  onScopeDispose(() => {
    document.removeEventListener('visibilitychange', follow)
    if (--liveUsers === 0) stream.stop()
  })
}

/** The user's notifications, for a component's setup. Toasts, once asked for, go on after that component has gone. */
export function useNotifications({ toasts = true, live = true } = {}) {
  if (toasts) showsToasts = true
  if (getCurrentInstance()) {
    const router = inject(routerKey, null)
    if (router) navigate = (path) => void router.push(path)
    if (live) keepLive()
  }

  return {
    unread,
    /** The newest that the stream has brought, newest first. */
    recent: computed<readonly NotificationItem[]>(() => recent.value),
    live: stream.live,
    refresh,
    refreshCount,
    markRead,
    markAllRead,
    open,
  }
}
