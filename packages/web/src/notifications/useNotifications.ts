import type { NotificationEvent, NotificationItem, UnreadCount } from '@vandrel/shared/wire/notifications'
import { computed, getCurrentInstance, inject, onScopeDispose, ref, watch } from 'vue'
import { routerKey } from 'vue-router'
import { noteNews } from '@/api/changes'
import { isApiError } from '@/api/errors'
import { optimistic } from '@/api/optimistic'
import { currentTenantId, onSessionEnd, sessionOwner } from '@/api/session'
import { notificationsApi } from '@/api/tables/notificationsApi'
import { isDesktopApp } from '@/platform/environment'
import { ignoring } from '@/platform/failures'
import { isInternalHref } from '@/platform/links'
import { readLocalJson, writeLocalJson } from '@/platform/localText'
import { onNextUse } from '@/platform/network'
import { useAuthStore } from '@/stores/auth'
import { useToast } from '@/stores/toasts'
import { liveStream } from './liveStream'
import { loadNotifyPrefs, notifyPermission, notifyPrefs } from './notifyPrefs'
import { showSystemNotification } from './systemNotification'

const MOST_RECENT = 20
const MOST_MISSED = 3
const READ_MS = 6000
/** Ids, which tell nobody anything: all windows and users of the device share them. */
const TOLD = 'vandrel.told'
const MOST_TOLD = 200
/** Of many that rang while nobody was there, these can wait: they would push the reminder out. */
const canWait = ({ kind }: NotificationItem) => kind === 'document' || kind === 'review'

// One state and one stream for the page, however many bells there are.
const unread = ref(0)
const recent = ref<NotificationItem[]>([])
const stream = liveStream({
  onEvent: handleNotificationEvent,
  onConnect: () => void tellMissed(),
  onRefusal: () => void tellMissed(),
  onSilence: () => void (lastHeard = -1), // whatever was shown meanwhile is old: the next word is news
})
let lastHeard = Infinity // the stream's last count
let liveUsers = 0
let showsToasts = false
let navigate: (path: string) => void = () => {}

onSessionEnd(() => {
  stream.stop()
  unread.value = 0
  lastHeard = Infinity
  recent.value = []
})

const takeCount = (answer: UnreadCount) => void (unread.value = Math.max(0, answer.unread || 0))
const readNow = () => ({ read: true, readAt: new Date().toISOString() })

export function handleNotificationEvent(event: NotificationEvent) {
  const isNews = event.type === 'notification' || event.unread > lastHeard // it rang while the line was gone
  lastHeard = event.unread
  takeCount(event)
  if (isNews) noteNews() // what it tells of may be on the screen, as it was before
  if (event.type !== 'notification') return

  const item = event.notification
  recent.value = [item, ...recent.value.filter(({ id }) => id !== item.id)].slice(0, MOST_RECENT)
  takeUntold([item])
  tell(item)
}

/** A reminder that rang without network, or while the app was closed, still has to reach whoever it is for. */
async function tellMissed() {
  const items = await refresh().catch(ignoring(isApiError))
  if (!items) return
  const missed = takeUntold(items).filter((item) => !item.read && !canWait(item))
  for (const item of missed.slice(0, MOST_MISSED).reverse()) tell(item)
}

/** Gives what this device has not told yet, and counts it as told. A new device begins with what comes next. */
function takeUntold(items: NotificationItem[]) {
  const stored = readLocalJson(TOLD)
  const told: unknown[] = Array.isArray(stored) ? stored : items.map(({ id }) => id)
  const untold = items.filter(({ id }) => !told.includes(id))
  writeLocalJson(TOLD, [...untold.map(({ id }) => id), ...told].slice(0, MOST_TOLD))
  return untold
}

function tell(item: NotificationItem) {
  if (notifyPrefs.muted.includes(item.kind)) return
  if (notifyPrefs.inApp && showsToasts) showToast(item)
  if (notifyPrefs.system) showSystemNotification(item, navigate)
}

/** It may ring to an empty chair, and so stays until somebody is there to read it. */
function showToast(item: NotificationItem) {
  const { title, body, tone, href } = item
  const toast = useToast().show({
    text: body ? `${title} – ${body}` : title,
    tone: tone === 'error' || tone === 'success' ? tone : 'info',
    duration: canWait(item) ? null : 0,
    action: isInternalHref(href) ? { label: 'Ansehen', onClick: () => open(item) } : undefined,
  })
  if (!canWait(item)) dismissOnceRead(toast)
}

/** Whoever leaves within that time may not have seen it. */
function dismissOnceRead(toast: number) {
  const look = () => (document.visibilityState === 'hidden' ? dismissOnceRead : useToast().dismiss)(toast)
  onNextUse(() => setTimeout(look, READ_MS))
}

async function refresh() {
  const before = recent.value
  const answer = await notificationsApi.list({ status: 'all', limit: MOST_RECENT })
  if (recent.value !== before) return answer.items // the stream's word is newer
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
  const follow = () => (isOfUse() && stream.live.value) || connect()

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
