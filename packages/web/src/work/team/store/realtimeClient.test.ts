/*
 * Takes the realtime client through cuts, a line that stays silent, refused tickets and a hang-up,
 * using a fake socket and fake timers. Each test starts a client, plays the server's part on the
 * newest socket and moves the clock by hand. The random source is fixed, which makes the waits
 * exact to the millisecond.
 */
import type { ServerFrame } from '@vandrel/shared/wire/team'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { RealtimeClient, reconnectDelay } from './realtimeClient'

class FakeSocket {
  static all: FakeSocket[] = []
  readyState: number = WebSocket.CONNECTING
  sent: { type: string }[] = []
  onopen = () => {}
  onmessage = (_event: { data: string }) => {}
  onclose = (_event: { code: number }) => {}

  constructor() {
    FakeSocket.all.push(this)
  }
  send = (text: string) => void this.sent.push(JSON.parse(text))
  /**
   * Calls `onclose` at once, so the client hears of its own closing while it is still inside the
   * call.
   */
  close = (code: number) => {
    this.readyState = WebSocket.CLOSED
    this.onclose({ code })
  }
  open() {
    this.readyState = WebSocket.OPEN
    this.onopen()
  }
  tell = (frame: ServerFrame) => this.onmessage({ data: JSON.stringify(frame) })
}
const socket = () => FakeSocket.all.at(-1)!
const WELCOME: ServerFrame = { type: 'welcome', userId: 'me', channels: [] }

beforeEach(() => {
  vi.useFakeTimers()
  FakeSocket.all = []
})
afterEach(() => vi.useRealTimers())

async function start(getTicket = async () => ({ enabled: true, ticket: 't' })) {
  const onReady = vi.fn()
  const client = new RealtimeClient(
    {
      getTicket,
      // Zero gives the smallest spread, a factor of 0.7: the base waits of 1000, 2000 and 4000 ms
      // become 700, 1400 and 2800.
      random: () => 0,
      isOnline: () => true,
      createSocket: () => new FakeSocket() as unknown as WebSocket,
    },
    { onEvent: vi.fn(), onReady },
  )
  client.start()
  // Lets the awaited ticket arrive, so that the socket exists when the test goes on.
  await vi.advanceTimersByTimeAsync(0)
  return { client, onReady }
}

it('comes back after each cut, later each time, until a welcome', async () => {
  const { client, onReady } = await start()
  client.subscribe(['a'])
  // None of these sockets gets a welcome, so the count of attempts keeps growing.
  for (const wait of [700, 1400, 2800]) {
    socket().close(1006)
    await vi.advanceTimersByTimeAsync(wait - 1)
    expect(client.state).toBe('waiting')
    await vi.advanceTimersByTimeAsync(1)
    expect(client.state).toBe('connecting')
  }
  socket().open()
  socket().tell(WELCOME)
  // The channel was asked for before any line stood; it goes out after the welcome, behind the
  // ticket.
  expect(socket().sent).toEqual([
    { type: 'auth', ticket: 't' },
    { type: 'sub', channels: ['a'] },
  ])
  expect(onReady).toHaveBeenCalledOnce()
  // The welcome has set the count back, so the wait is 700 ms again.
  socket().close(1006)
  await vi.advanceTimersByTimeAsync(700)
  expect(client.state).toBe('connecting')
  // 1000 × 2⁹ is capped at 30,000, and the largest spread of 1.3 makes 39,000.
  expect(reconnectDelay(9, () => 1)).toBe(39_000)
})

it('leaves a socket that opens half', async () => {
  const { client } = await start()
  socket().open()
  // The silence is checked every 25 seconds and may last 70, so the check at 75 seconds drops the
  // socket and a second one follows at once.
  await vi.advanceTimersByTimeAsync(100_001)
  expect(FakeSocket.all.length).toBe(2)
  expect(client.state).toBe('connecting')
})

it.each([
  [403, 'stopped'],
  [404, 'disabled'],
  [503, 'waiting'],
])('ends as told by a ticket refused with %i: %s', async (status, state) => {
  const { client } = await start(() => Promise.reject(new ApiError(status, 'x', 'x')))
  expect(client.state).toBe(state)
})

it('hears nothing of a connection that it has left', async () => {
  const { client, onReady } = await start()
  const former = socket()
  // The client lets go of the socket here, so the welcome that follows must change neither the
  // state nor reach `onReady`.
  client.offline()
  former.tell(WELCOME)
  expect([client.state, onReady.mock.calls.length]).toEqual(['offline', 0])
})
