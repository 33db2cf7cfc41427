/*
 * Measures what an arriving message and a typed key cost the page in a team thread of 20 and of
 * 2,000 messages, and how far the text being read shifts while older messages load. The client is
 * really served, but the channel's routes and its socket are answered from here, so thread length
 * is the thing that differs. `openThread` hands its page and `arrive` to `costs`, which slows the
 * page down before it measures. `shiftWhileLoading` gets a third thread, at normal speed. The
 * figures of the long thread are reported as multiples of the short one's.
 */
import { chromium, type Browser, type Page, type WebSocketRoute } from '@playwright/test'
import type { AuthSession } from '@vandrel/shared/wire/session'
import type { RealtimeEvent, TeamChannel, TeamMessage, TeamMessagePage } from '@vandrel/shared/wire/team'
import { findChromium } from '../scripts/chromium.mjs'
import { median, type Measurement } from './measurement.ts'
import { newDevice, signIn } from './pages.ts'
import { serveClient } from './serveClient.ts'
import { slowDown, slowUser } from './slowUser.ts'

const ARRIVALS = 40
const ARRIVAL_PAUSE_MS = 60
const PAGE_SIZE = 50
const SOCKET = 'wss://team.example/rt'
/**
 * The shift is reported with a limit of 0, so a fraction of a pixel would already exceed it.
 * Anything smaller than this counts as no movement.
 */
const NEVER_SCROLLED_PX = 0.5

const leyla = { id: 'leyla', name: 'Leyla Demir' }
const TEXTS = [
  'Die Platten sind da.',
  'Wer fährt morgen zu Hofer? Ich brauche den Transporter bis zehn.',
  'Danke Dir!',
]

/** Over many days, by two people in turn, some in one go. */
function messageOf(seq: number, me: AuthSession['user']): TeamMessage {
  // Three messages in a row share an author: 49,998 / 3 is 16,666, even, so `me` wrote it, and
  // from 50,001 on it is Leyla.
  const author = Math.floor(seq / 3) % 2 ? leyla : { id: me.id, name: me.name }
  // Ten minutes lie between neighbours, counted back from seq 100,000. Seq 49,999 is thus about
  // 347 days old, and a higher seq is later.
  return {
    id: `m${seq}`,
    channelId: 'bench',
    seq,
    rev: seq,
    kind: 'user',
    author,
    text: TEXTS[seq % TEXTS.length]!,
    attachments: [],
    mentions: [],
    reactions: seq % 20 ? [] : [{ emoji: '👍', count: 1, userIds: [leyla.id] }],
    cards: [],
    replyTo: null,
    createdAt: new Date(Date.now() - (100_000 - seq) * 600_000).toISOString(),
  }
}

/** A channel whose newest page already holds so many messages. The socket is ours, so that the line costs nothing. */
async function openThread(browser: Browser, url: string, session: AuthSession, length: number) {
  const page = await newDevice(browser, session)
  const messages = (from: number, to: number) =>
    Array.from({ length: to - from }, (_, at) => messageOf(from + at, session.user))
  // One past the newest seq: the thread ends at m49999, and the first arrival becomes m50000.
  // Starting this high leaves plenty of older pages below.
  const last = 50_000
  const channel: TeamChannel = {
    id: 'bench',
    kind: 'team',
    name: 'Werkstatt',
    topic: '',
    members: [session.user, leyla].map(({ id, name }) => ({ id, name, role: 'member', lastReadSeq: last })),
    unread: 0,
    mentioned: false,
    lastSeq: last - 1,
    lastMessage: null,
    canManage: false,
    createdAt: '2026-01-01T08:00:00.000Z',
    updatedAt: '2026-01-01T08:00:00.000Z',
  }
  await page.route('**/api/team/channels', (route) => route.fulfill({ json: { channels: [channel] } }))
  await page.route('**/api/team/channels/bench/read', (route) => route.fulfill({ json: { unread: 0 } }))
  await page.route('**/api/team/channels/bench/messages?*', (route) => {
    const query = new URL(route.request().url()).searchParams
    const before = Number(query.get('before') ?? last)
    // The first page holds the whole `length`, whatever `PAGE_SIZE` says; only requests with
    // `before` get 50. With 60 messages it starts at 49,940, and `before=49940` then brings 49,890
    // to 49,939.
    const from = query.has('before') ? before - PAGE_SIZE : last - length
    const answer: TeamMessagePage = {
      items: query.has('since') ? [] : messages(from, before),
      nextCursor: String(from),
      lastRev: last - 1,
    }
    return route.fulfill({ json: answer })
  })
  await page.route('**/api/team/ticket', (route) =>
    route.fulfill({ json: { enabled: true, url: SOCKET, ticket: 'bench' } }),
  )
  // Routed before `goto`, because only sockets opened after the routing are caught. Playwright
  // doesn't connect to the real address unless told to.
  const connected = new Promise<WebSocketRoute>((resolve) => {
    void page.routeWebSocket(`${SOCKET}**`, (socket) => {
      socket.send(JSON.stringify({ type: 'welcome', userId: session.user.id, channels: ['bench'] }))
      resolve(socket)
    })
  })
  await page.goto(`${url}/team/bench`)
  await page.locator(`[data-mid="m${last - 1}"]`).waitFor()
  const socket = await connected

  // Counts on across calls, so that no arrival repeats the id of an earlier one.
  let next = last
  async function arrive() {
    const event: RealtimeEvent = {
      type: 'message',
      channelId: 'bench',
      message: { ...messageOf(next++, session.user), author: leyla, createdAt: new Date().toISOString() },
    }
    socket.send(JSON.stringify({ type: 'event', event }))
    await page.waitForTimeout(ARRIVAL_PAUSE_MS)
  }
  return { page, arrive }
}

/** What a message that arrives, and a key typed, cost the page. */
async function costs({ page, arrive }: Awaited<ReturnType<typeof openThread>>) {
  const devTools = await slowDown(page)
  // `threadTicks` counts processor time of the thread rather than time on the clock.
  // `TaskDuration` is a running total in seconds, hence the factor 1000 and the difference between
  // two readings.
  await devTools.send('Performance.enable', { timeDomain: 'threadTicks' })
  const busyMs = async () =>
    (await devTools.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'TaskDuration')!
      .value * 1000
  // Five arrivals go uncounted, so that work done only for the first ones stays out of the
  // average. By the time keys are typed, the short thread holds 20 + 5 + 40 = 65 messages.
  for (let count = 0; count < 5; count++) await arrive()
  const before = await busyMs()
  for (let count = 0; count < ARRIVALS; count++) await arrive()
  const arrival = ((await busyMs()) - before) / ARRIVALS

  const user = await slowUser(page, {})
  await page.getByRole('textbox', { name: 'Nachricht' }).focus()
  const keys: number[] = []
  for (const key of 'Danke Leyla') keys.push(await user.key(key))
  return { arrival, key: median(keys) }
}

/** How far the message in the middle of the view moves while older ones are put above it, at most. */
async function shiftWhileLoading(page: Page) {
  // The function runs inside the page and can't see this module's constants, so the threshold is
  // passed in.
  return page.evaluate(async (leastStep) => {
    const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
    const first = () => document.querySelector('[data-mid]')!
    let area = first().parentElement!
    while (!/auto|scroll/.test(getComputedStyle(area).overflowY)) area = area.parentElement!
    let furthest = 0
    for (let pageCount = 0; pageCount < 5; pageCount++) {
      const oldest = first()
      // Near enough to the top that older messages should be asked for, with some still above the
      // view.
      area.scrollTop = 300
      const middle = area.getBoundingClientRect().top + area.clientHeight / 2
      // Messages stand in the document from top to bottom, so the first one ending below the
      // middle is the one that crosses it or follows it.
      const read = [...document.querySelectorAll('[data-mid]')].find(
        (message) => message.getBoundingClientRect().bottom > middle,
      )!
      const place = read.getBoundingClientRect().top
      for (let waited = 0; waited < 40; waited++) {
        await pause(50)
        furthest = Math.max(furthest, Math.abs(read.getBoundingClientRect().top - place))
        // Even when the older messages come at once, watching goes on for twelve samples, about
        // 600 ms, so that a late jump is caught too. It gives up after 40, about two seconds.
        if (first() !== oldest && waited > 10) break
      }
      // Without this, a thread that loads nothing would pass with a perfect shift of 0.
      if (first() === oldest) throw new Error('No older messages came')
    }
    return furthest < leastStep ? 0 : furthest
  }, NEVER_SCROLLED_PX)
}

export default async function measureTeamThread(): Promise<Measurement[]> {
  const server = await serveClient()
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const session = await signIn(server.url)
    const short = await openThread(browser, server.url, session, 20)
    const few = await costs(short)
    // Closed before the next thread opens, so that two pages don't compete for the processor while
    // one is measured.
    await short.page.close()
    const long = await openThread(browser, server.url, session, 2000)
    const many = await costs(long)
    await long.page.close()
    const { page } = await openThread(browser, server.url, session, 60)
    const shift = await shiftWhileLoading(page)
    return [
      { what: 'A new message below 20 (slow phone)', value: few.arrival, unit: 'ms' },
      {
        what: 'A new message below 2,000, against that',
        value: many.arrival / few.arrival,
        unit: 'times',
        limit: 2,
      },
      { what: 'A key typed below 20 messages', value: few.key, unit: 'ms' },
      { what: 'A key typed below 2,000, against that', value: many.key / few.key, unit: 'times', limit: 2 },
      { what: 'What is being read moves by, while older ones load', value: shift, unit: 'px', limit: 0 },
    ]
  } finally {
    await browser.close()
    await server.stop()
  }
}
