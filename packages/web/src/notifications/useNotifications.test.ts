/*
 * Tests the notification state that bells and feeds share, and the stream that fills it, against a
 * server played by hand. The mocked stream records a connection for each call; a test speaks
 * through the newest one or settles its promise to end it. The clock is fake, so back-off and
 * toast times can be stepped through exactly. The state under test belongs to a module and not to
 * a component, so sign-in, mounting and unmounting around a test decide whether it starts clean.
 */
import type {
  NotificationEvent,
  NotificationItem,
  NotificationListResult,
} from '@vandrel/shared/wire/notifications'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { defineComponent } from 'vue'
import { routerKey } from 'vue-router'
import { onOvertaken } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { STREAM_IDLE_TEXT } from '@/api/stream'
import { notificationsApi } from '@/api/tables/notificationsApi'
import { useAuthStore } from '@/stores/auth'
import { useToast } from '@/stores/toasts'
import { noNetwork } from '@/testing/failures'
import { lateAnswer } from '@/testing/lateAnswer'
import { sessionOf } from '@/testing/sessions'
import { askToRemind, notifyPrefs, saveNotifyPrefs } from './notifyPrefs'
import { useNotificationFeed } from './useNotificationFeed'
import { useNotifications } from './useNotifications'

const itemOf = (id: string, kind: NotificationItem['kind'] = 'task'): NotificationItem => ({
  id,
  kind,
  title: id,
  read: false,
  createdAt: '2026-03-12T08:00:00Z',
})

/**
 * Calls of the mocked stream, oldest first. The time is in seconds of the fake clock, the signal
 * tells whether the app has hung up, and settling end is the server closing the line.
 */
let connections: {
  at: number
  signal: AbortSignal
  send: (event: NotificationEvent) => void
  end: ReturnType<typeof lateAnswer<void>>
}[]
const openConnections = () => connections.filter(({ signal }) => !signal.aborted)
/**
 * The count is the server's whole number and not a step: takeCount overwrites the old one with it.
 */
const ring = (notification: NotificationItem, unread: number) =>
  connections.at(-1)!.send({ type: 'notification', notification, unread })

/**
 * A real component is needed, because useNotifications goes live only where it finds a current
 * instance.
 */
async function mounted<State>(setup: () => State, provide = {}) {
  let state!: State
  const wrapper = mount(
    defineComponent(() => ((state = setup()), () => null)),
    { global: { provide } },
  )
  // A component left behind would keep liveUsers above zero, and the next test might get no
  // connection, as keepLive connects at once only for the first user.
  onTestFinished(() => void (wrapper.exists() && wrapper.unmount()))
  await vi.advanceTimersByTimeAsync(0)
  return { state, unmount: () => wrapper.unmount() }
}

/**
 * The mock has to come before the event, because the listener in keepLive reads the visibility at
 * once.
 */
async function turn(state: DocumentVisibilityState) {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state)
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.advanceTimersByTimeAsync(10)
}

beforeEach(async () => {
  localStorage.clear()
  setActivePinia(createPinia())
  await useAuthStore().finishLogin(sessionOf('anna'))
  await saveNotifyPrefs({ muted: [], system: false })
  // Time starts at 0, so connection times read as seconds since the test began. Promises and
  // setImmediate are not faked and go on by themselves.
  vi.useFakeTimers({ now: 0, toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  connections = []
  vi.spyOn(notificationsApi, 'stream').mockImplementation((send, signal) => {
    const end = lateAnswer<void>()
    connections.push({ at: Date.now() / 1000, signal: signal!, send, end })
    return end.promise
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

describe('the stream', () => {
  // takeCount shows -2 as 0. The first unmount takes liveUsers from 2 to 1 and leaves the stream
  // alone; the second takes it to 0 and stops it.
  it('is one for all bells, and ends with the last', async () => {
    const [first, second] = [await mounted(useNotifications), await mounted(useNotifications)]
    connections[0]!.send({ type: 'count', unread: -2 })
    first.unmount()
    expect([openConnections().length, second.state.live.value, second.state.unread.value]).toEqual([
      1,
      true,
      0,
    ])
    second.unmount()
    expect([openConnections().length, second.state.live.value]).toEqual([0, false])
  })

  it('comes back ever more slowly, asks for the news when it gets no stream, and gives up when forbidden', async () => {
    const list = vi
      .spyOn(notificationsApi, 'list')
      .mockResolvedValue({ items: [], nextCursor: null, unread: 3 })
    const { state } = await mounted(useNotifications)
    const refusal = (status: number) => new ApiError(status, 'refused', 'Nein.')
    for (const failure of [
      null,
      noNetwork(),
      refusal(503),
      noNetwork(),
      new ApiError(0, 'network', STREAM_IDLE_TEXT),
      noNetwork(),
      refusal(403),
    ]) {
      const { end } = connections.at(-1)!
      if (failure) end.refuse(failure)
      else end.give()
      await flushPromises()
      await vi.advanceTimersToNextTimerAsync()
    }
    // The waits are 2, 5, 15, 30, 60 and 60 seconds, which add up to these starts. After the 403
    // there is no eighth connection.
    expect(connections.map(({ at }) => at)).toEqual([0, 2, 7, 22, 52, 112, 172])
    // No connection has sent a word, so the 3 comes from the list, by way of tellMissed and
    // refresh.
    expect([list.mock.calls.length, state.unread.value]).toEqual([2, 3])
  })

  it('lets the screens look again when something rang while the line was gone', async () => {
    const look = vi.fn()
    await mounted(() => (useNotifications(), onOvertaken(look)))
    // lastHeard begins at Infinity, so the first count is no news, whatever it is. After that 2 >
    // 2 is false, 3 > 2 is true and makes the screens look, and 1 > 3 is false.
    for (const [unread, looked] of [
      [2, 0],
      [2, 0],
      [3, 1],
      [1, 1],
    ] as const) {
      connections.at(-1)!.send({ type: 'count', unread })
      connections.at(-1)!.end.give()
      await vi.advanceTimersByTimeAsync(2000)
      expect(look).toHaveBeenCalledTimes(looked)
    }
  })

  it('lets the screens look again once the server is heard after a dead line, though nothing rang', async () => {
    const look = vi.fn()
    await mounted(() => (useNotifications(), onOvertaken(look)))
    const speak = () => connections.at(-1)!.send({ type: 'count', unread: 2 })
    const breakOff = async (waitMs: number, failure = noNetwork()) => {
      connections.at(-1)!.end.refuse(failure)
      await vi.advanceTimersByTimeAsync(waitMs)
    }
    speak()
    await breakOff(5_000) // some lines end every stream after a while
    speak()
    await vi.advanceTimersByTimeAsync(1_000)
    expect(look).not.toHaveBeenCalled()

    // Two failures without a word between them count as silence. That sets lastHeard to -1, so the
    // unchanged count of 2 is greater and passes for news; after the single failure above it was
    // still 2.
    await breakOff(15_000)
    await breakOff(30_000)
    speak()
    await vi.advanceTimersByTimeAsync(1_000)
    expect(look).toHaveBeenCalledOnce()

    // An idle stream counts as silence by itself, without a second failure.
    await breakOff(60_000, new ApiError(0, 'network', STREAM_IDLE_TEXT)) // the line was back for the next connection
    speak()
    await vi.advanceTimersByTimeAsync(1_000)
    expect(look).toHaveBeenCalledTimes(2)
  })

  it('tells what rang without network or while the app was closed, once on a device', async () => {
    const list = vi.spyOn(notificationsApi, 'list')
    const told = () => useToast().toasts.map(({ text }) => text)
    // The list is prepared before the stream speaks, because hearing from a new connection is what
    // makes tellMissed fetch it.
    async function connectTo(...items: NotificationItem[]) {
      list.mockResolvedValue({ items, nextCursor: null, unread: 1 })
      connections.at(-1)!.send({ type: 'count', unread: 1 })
      await flushPromises()
    }
    const { unmount } = await mounted(useNotifications)
    // With nothing stored yet, takeUntold counts the whole list as told, so a new device doesn't
    // announce old news.
    await connectTo(itemOf('old'))
    expect(told()).toEqual([])

    connections.at(-1)!.end.refuse(noNetwork())
    await vi.advanceTimersByTimeAsync(5000)
    // The document can wait and the old one is already stored as told, which leaves one.
    // takeUntold stores the document's id too, so it won't be announced later either.
    await connectTo(itemOf('scanned', 'document'), itemOf('call back'), { ...itemOf('old'), read: true })
    expect(told()).toEqual(['call back'])

    unmount()
    await mounted(useNotifications)
    await connectTo(itemOf('at two'), itemOf('call back'))
    expect(told()).toEqual(['call back', 'at two'])
  })

  it('leaves a reminder on the screen until somebody is there to read it', async () => {
    await mounted(useNotifications)
    ring(itemOf('at two'), 1)
    ring(itemOf('scanned', 'document'), 2)
    const told = () => useToast().toasts.map(({ text }) => text)
    // After an hour the document's toast has run out, while the reminder, shown with a duration of
    // 0, is still there.
    await vi.advanceTimersByTimeAsync(3_600_000)
    expect(told()).toEqual(['at two'])
    // This starts the 6 seconds of READ_MS. When they are over the page is hidden, so the toast
    // waits for the next use instead of going.
    window.dispatchEvent(new Event('pointermove'))
    await turn('hidden') // on the way to another tab
    await vi.advanceTimersByTimeAsync(10_000)
    await turn('visible')
    // A fresh 6 seconds begin here: after 5 the toast still stands, after 6 it is gone.
    window.dispatchEvent(new Event('pointermove'))
    await vi.advanceTimersByTimeAsync(5_000)
    expect(told()).toEqual(['at two'])
    await vi.advanceTimersByTimeAsync(1_000)
    expect(told()).toEqual([])
  })

  it('starts anew with a new token, but not with the one that it fetched for connecting', async () => {
    await mounted(useNotifications)
    // The watcher in keepLive asks for a restart here too, yet no second connection may appear
    // while the first has not been heard.
    useAuthStore().token = 'renewed while connecting'
    await vi.advanceTimersByTimeAsync(10)
    expect(connections).toHaveLength(1)

    connections[0]!.send({ type: 'count', unread: 0 })
    useAuthStore().token = 'renewed later'
    await vi.advanceTimersByTimeAsync(10)
    expect([connections.length, openConnections().length]).toEqual([2, 1])
  })

  it('leaves its connection to the other tabs while nobody sees this one, unless the browser tells the news', async () => {
    const list = vi
      .spyOn(notificationsApi, 'list')
      .mockResolvedValue({ items: [], nextCursor: null, unread: 0 })
    // Permission is there from the start, so it is the system setting, still off from beforeEach,
    // that makes the hidden tab hang up.
    vi.stubGlobal('Notification', { permission: 'granted' })
    onTestFinished(() => void vi.unstubAllGlobals())
    await mounted(useNotifications)
    const { state: feed } = await mounted(useNotificationFeed)
    connections.at(-1)!.send({ type: 'count', unread: 0 })

    await turn('hidden')
    expect(openConnections()).toHaveLength(0)
    list.mockResolvedValue({ items: [itemOf('meanwhile')], nextCursor: null, unread: 1 })
    await turn('visible')
    expect([openConnections().length, feed.items.value.map(({ id }) => id)]).toEqual([1, ['meanwhile']])

    // The stream has to speak first: follow leaves a connection alone only while it is live, and
    // would otherwise restart it.
    connections.at(-1)!.send({ type: 'count', unread: 1 })
    await saveNotifyPrefs({ system: true })
    const before = connections.length
    await turn('hidden')
    await turn('visible')
    expect([connections.length, openConnections().length]).toEqual([before, 1])
  })

  it('leaves nothing of one user to the next', async () => {
    const { state } = await mounted(useNotifications)
    ring(itemOf('for anna'), 1)
    // The first user's session ends with this login, which empties the shared state for the next
    // one.
    await useAuthStore().finishLogin(sessionOf('ben'))
    await vi.advanceTimersByTimeAsync(10)
    expect([state.unread.value, state.recent.value, connections.length, openConnections().length]).toEqual([
      0,
      [],
      2,
      1,
    ])
  })
})

it('counts a muted kind without announcing it', async () => {
  // The invalid value leaves inApp at true, and the unknown kind is dropped from the list.
  await saveNotifyPrefs({ inApp: 'yes' as never, muted: ['mail', 'unknown' as never] })
  expect(notifyPrefs).toEqual({ inApp: true, system: false, muted: ['mail'] })
  // The later save of inApp alone has to keep this change, and not write back the older value from
  // this tab's memory.
  localStorage.setItem('zandro.notifyPrefs', JSON.stringify({ ...notifyPrefs, system: true }))
  dispatchEvent(new StorageEvent('storage', { key: 'zandro.notifyPrefs' })) // another tab
  await vi.advanceTimersByTimeAsync(0)
  await saveNotifyPrefs({ inApp: true })
  expect(notifyPrefs).toEqual({ inApp: true, system: true, muted: ['mail'] })
  await saveNotifyPrefs({ system: false })
  const { state } = await mounted(useNotifications)
  // The count is taken before tell turns the muted kind away, so both rings count but one toast
  // appears. Its link begins with two slashes, which a browser reads as another host, so it gets
  // no button.
  ring(itemOf('quiet', 'mail'), 1)
  ring({ ...itemOf('loud'), href: '//elsewhere.example' }, 2)
  expect(state.unread.value).toBe(2)
  expect(useToast().toasts).toMatchObject([{ text: 'loud', action: undefined }])
})

it('tells by the browser only while the page is hidden, and a click leads to the matter', async () => {
  const shown: PlayedNotification[] = []
  class PlayedNotification {
    static permission = 'granted'
    onclick = () => {}
    close() {}
    options: NotificationOptions
    constructor(_title: string, options: NotificationOptions) {
      this.options = options
      shown.push(this)
    }
  }
  vi.stubGlobal('Notification', PlayedNotification)
  onTestFinished(() => void vi.unstubAllGlobals())
  vi.spyOn(window, 'focus').mockImplementation(() => {})
  const push = vi.fn()
  await saveNotifyPrefs({ system: true })
  await mounted(useNotifications, { [routerKey]: { push } })

  ring(itemOf('seen'), 1)
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  ring({ ...itemOf('outside'), href: '//elsewhere.example' }, 2)
  ring({ ...itemOf('inside'), href: '/dokument/d1' }, 3)
  // The tag is the item's id. The first is missing because the page was still visible when it
  // rang.
  expect(shown.map(({ options }) => options.tag)).toEqual(['outside', 'inside'])

  for (const one of shown) one.onclick()
  expect(push.mock.calls).toEqual([['/dokument/d1']])
})

it('lets the service worker tell where a page can’t, as on phones', async () => {
  const showNotification = vi.fn()
  // An arrow function can't be called with new: that throws a TypeError, and the service worker
  // has to step in.
  vi.stubGlobal(
    'Notification',
    Object.assign(() => {}, { permission: 'granted' }),
  ) // no constructor
  vi.stubGlobal('navigator', { serviceWorker: { ready: Promise.resolve({ showNotification }) } })
  onTestFinished(() => void vi.unstubAllGlobals())
  await saveNotifyPrefs({ system: true })
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  await mounted(useNotifications)
  ring({ ...itemOf('at two'), href: '/kalender' }, 1)
  await flushPromises()
  expect(showNotification).toHaveBeenCalledWith(
    'at two',
    expect.objectContaining({ data: { url: '/kalender' } }),
  )
})

it.each([
  ['granted', true],
  ['denied', false],
] as const)('asks whoever sets a reminder until it is %s', async (answer, system) => {
  const asked = { permission: 'default', requestPermission: vi.fn(async () => (asked.permission = answer)) }
  vi.stubGlobal('Notification', asked)
  onTestFinished(() => void vi.unstubAllGlobals())
  await askToRemind()
  expect(notifyPrefs.system).toBe(system)

  // The granted case is the telling one: system was on, is switched off by hand, and asking again
  // neither turns it on nor prompts a second time.
  await saveNotifyPrefs({ system: false }) // their own choice stays
  await askToRemind()
  expect([notifyPrefs.system, asked.requestPermission.mock.calls.length]).toEqual([false, 1])
})

describe('the feed', () => {
  const pageOf = (ids: string[], nextCursor: string | null = null) => ({
    items: ids.map((id) => itemOf(id)),
    nextCursor,
    unread: ids.length,
  })

  it('puts back row and count when the server refuses to mark it read', async () => {
    vi.spyOn(notificationsApi, 'list').mockResolvedValue(pageOf([]))
    const refused = lateAnswer<never>()
    vi.spyOn(notificationsApi, 'read').mockReturnValue(refused.promise)
    const { state: feed } = await mounted(useNotificationFeed)
    feed.filter.value = 'unread'
    await flushPromises()
    // The same item rings twice and still makes one row, as a known id is replaced and not added.
    ring(itemOf('new'), 1)
    ring(itemOf('new'), 1)
    await flushPromises()

    // Not awaited yet, so that the state before the answer can be checked: the row leaves the
    // unread filter and the count drops at once.
    const marking = feed.markRead(feed.visible.value[0]!)
    expect([feed.visible.value.length, feed.unread.value]).toEqual([0, 0])
    refused.refuse(noNetwork())
    await marking
    expect([feed.visible.value.length, feed.unread.value]).toEqual([1, 1])
  })

  it('shows as read what was read in another window, or by a press without an answer', async () => {
    const list = vi.spyOn(notificationsApi, 'list').mockResolvedValue(pageOf(['a', 'b']))
    const { state: feed } = await mounted(useNotificationFeed)
    const readOf = async (unread: number) => {
      connections.at(-1)!.send({ type: 'count', unread })
      await flushPromises()
      return feed.items.value.map(({ read }) => read)
    }
    list.mockResolvedValue({
      items: [itemOf('a'), { ...itemOf('b'), read: true }],
      nextCursor: null,
      unread: 1,
    })
    expect(await readOf(1)).toEqual([false, true])
    // The list still gives the first one as unread, but a count of 0 outweighs it.
    expect(await readOf(0)).toEqual([true, true])
  })

  it('lets go of one that has gone with its paper', async () => {
    vi.spyOn(notificationsApi, 'list').mockResolvedValue(pageOf(['a']))
    vi.spyOn(notificationsApi, 'read').mockRejectedValue(new ApiError(404, 'not_found', 'Weg.'))
    vi.spyOn(notificationsApi, 'count').mockResolvedValue({ unread: 0 })
    const { state: feed } = await mounted(useNotificationFeed)
    // The 404 doesn't bring the row back as unread: the count is fetched instead, and its 0 is
    // taken as the answer.
    await feed.markRead(feed.items.value[0]!)
    expect([feed.items.value[0]!.read, feed.unread.value]).toEqual([true, 0])
  })

  it('keeps its length when the app comes back, and what it shows when there is no line', async () => {
    const older = Array.from({ length: 40 }, (_, at) => `older ${at}`)
    const list = vi
      .spyOn(notificationsApi, 'list')
      .mockResolvedValueOnce(pageOf(['a'], 'after a'))
      .mockResolvedValueOnce(pageOf(older, 'after older'))
      .mockRejectedValueOnce(noNetwork())
    const { state: feed } = await mounted(useNotificationFeed)
    await feed.loadMore()
    await turn('hidden')
    await turn('visible')
    // The reload asks for 1 + 40 = 41 rows at once, so that the list doesn't shrink to its first
    // page. It fails here, and rows and cursor stay without an error.
    expect(list).toHaveBeenLastCalledWith({ status: 'all', limit: 41 }, expect.anything())
    expect([feed.items.value.length, feed.cursor.value, feed.error.value]).toEqual([41, 'after older', null])
  })

  it('drops a further page that arrives after the filter has changed', async () => {
    const late = lateAnswer<NotificationListResult>()
    vi.spyOn(notificationsApi, 'list')
      .mockResolvedValueOnce(pageOf(['a'], 'after a'))
      .mockReturnValueOnce(late.promise)
      .mockResolvedValueOnce(pageOf(['b']))
    const { state: feed } = await mounted(useNotificationFeed)
    const paging = feed.loadMore()
    feed.filter.value = 'unread'
    await flushPromises()
    // Taking this page in would put a row of the old filter below the new list and leave a cursor
    // that belongs to the other one.
    late.give(pageOf(['old'], 'after old'))
    await paging
    expect([feed.items.value.map(({ id }) => id), feed.cursor.value]).toEqual([['b'], null])
  })
})
