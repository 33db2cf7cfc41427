/*
 * Runs the team store with its real channel list, threads, read marks and outbox, while the calls
 * to `teamApi` are mocked and the clock stands still until a test moves it. `beforeEach` signs in
 * the user `me` and gives the store one channel, `c`, with no messages. From there a test drives
 * the store through its public methods, feeds it events by `applyMessage`, `handleEvent` or a fake
 * socket, and looks at lists, toasts and mocked calls. Answers that must come late are held back
 * with `lateAnswer`, so that the order of request, event and answer is fixed. Passing one memory
 * outbox to two starts plays a restart of the app.
 */
import type { TeamAttachment, TeamChannel, TeamMessage, TeamMessagePage } from '@vandrel/shared/wire/team'
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { teamApi } from '@/api/tables/teamApi'
import { useAuthStore } from '@/stores/auth'
import { useToast } from '@/stores/toasts'
import { lateAnswer } from '@/testing/lateAnswer'
import { sessionOf } from '@/testing/sessions'
import { makeChannel, makeMessage } from '@/testing/teamMessages'
import { cachedAttachmentUrl, attachmentUrl } from './attachmentCache'
import { createMemoryOutboxStore } from './outboxRecords'
import { useTeamStore } from './teamStore'

/**
 * `fields` is spread last, so a test can replace the id or the whole member list.
 */
const channel = (fields: Partial<TeamChannel> = {}) =>
  makeChannel({ id: 'c', members: [{ id: 'me', name: 'Ich', role: 'member', lastReadSeq: 0 }], ...fields })

/**
 * The tests look messages up as `m1` or `m2`, from their seq. The default author is not `me`, so
 * such a message counts as unread.
 */
const message = (seq: number, fields: Partial<TeamMessage> = {}) =>
  makeMessage(seq, { channelId: 'c', ...fields })

const page = (items: TeamMessage[], lastRev: number): TeamMessagePage => ({
  items,
  lastRev,
  nextCursor: null,
})

beforeEach(async () => {
  // Only timers and the date are faked. Promises still settle by themselves, so an `await` needs
  // no clock, whereas delayed reads, retries and polls wait for `advanceTimersByTimeAsync`.
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearTimeout', 'clearInterval', 'Date'] })
  // Has to come before the first `useAuthStore` or `useTeamStore`, which take the active Pinia.
  setActivePinia(createPinia())
  vi.spyOn(teamApi, 'channels').mockResolvedValue({ channels: [channel()] })
  vi.spyOn(teamApi, 'read').mockResolvedValue({ unread: 0 })
  vi.spyOn(teamApi, 'messages').mockResolvedValue(page([], 0))
  // Without a signed-in user `start` returns at once and does nothing.
  await useAuthStore().finishLogin(sessionOf('me'))
})
afterEach(() => {
  // The started flag lives outside the Pinia instance, so a fresh Pinia alone would leave it
  // raised and the next test's `start` would return early. It also has to run while the timers are
  // still faked, because `reset` clears an interval that the fake clock handed out.
  useTeamStore().reset()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * Handing the outbox back lets a test start again over the same records.
 */
async function start(outbox = createMemoryOutboxStore()) {
  const team = useTeamStore()
  // With no realtime client and no device listeners, nothing changes the connection, the network
  // state or the visibility behind the test's back.
  await team.start({ outbox, realtime: false, watch: false })
  return { team, outbox }
}

const seqs = (items: readonly TeamMessage[]) => items.map(({ seq }) => seq)

it('gives the same list in whatever order messages come', async () => {
  const { team } = await start()
  await team.openChannel('c')
  // Message 2 comes with rev 9 first and then again as it was before. The late copy must not
  // overwrite the newer text, and the second 3 must not appear twice.
  for (const one of [message(3), message(1), message(2, { rev: 9, text: 'neu' }), message(2), message(3)])
    team.applyMessage('c', one)
  expect(seqs(team.thread('c').items)).toEqual([1, 2, 3])
  expect(team.findMessage('m2')?.text).toBe('neu')
})

it('fetches what colleagues wrote while the socket was down, though an own message is newer', async () => {
  const { team } = await start()
  vi.mocked(teamApi.messages).mockResolvedValueOnce(page([message(1)], 1))
  await team.openChannel('c')
  vi.spyOn(teamApi, 'post').mockResolvedValue({ message: message(4, { author: { id: 'me', name: 'Ich' } }) })
  // The answer depends on `since`. Asked from 1, where the first page ended, it gives 2, 3 and 4;
  // asked from 4, the own message's rev, it would give nothing, and the list would stay at 1 and
  // 4.
  vi.mocked(teamApi.messages).mockImplementation(async (_id, { since = 0 }) =>
    page(
      [2, 3, 4].filter((rev) => rev > since).map((seq) => message(seq)),
      4,
    ),
  )
  await team.send('c', { text: 'Hallo' })
  // Under fake timers `waitFor` moves the clock itself between its checks.
  await vi.waitFor(() => expect(seqs(team.thread('c').items)).toEqual([1, 2, 3, 4]))
})

it('misses nothing that is said between the first page and the first event', async () => {
  const socket = { readyState: WebSocket.OPEN, send() {}, close() {} } as unknown as WebSocket
  // Holds the first page back, so that the welcome can arrive while it is still being loaded.
  const first = lateAnswer<TeamMessagePage>()
  vi.mocked(teamApi.messages)
    .mockReturnValueOnce(first.promise)
    .mockResolvedValue(page([message(2)], 2))
  const team = useTeamStore()
  const realtime = { getTicket: async () => ({ enabled: true, ticket: 't' }), createSocket: () => socket }
  await team.start({ outbox: createMemoryOutboxStore(), watch: false, realtime })
  const opening = team.openChannel('c')
  // Lets the ticket be answered and the socket be made; before that there is no `onmessage` to
  // call.
  await flushPromises()
  const welcome = JSON.stringify({ type: 'welcome', userId: 'me', channels: ['c'] })
  socket.onmessage!(new MessageEvent('message', { data: welcome }))
  // The page was asked for before message 2 existed. Only a further request after the welcome can
  // bring it, and that request must not be skipped because a load was already running.
  first.give(page([message(1)], 1))
  await opening
  await vi.waitFor(() => expect(seqs(team.thread('c').items)).toEqual([1, 2]))
})

it('keeps a new channel though the list that was being loaded lacks it', async () => {
  const { team } = await start()
  const late = lateAnswer<{ channels: TeamChannel[] }>()
  const made = channel({ id: 'new', name: 'Neu' })
  // The first call answers with the list as it was before the channel was made, later calls with
  // both channels.
  vi.mocked(teamApi.channels)
    .mockReturnValueOnce(late.promise)
    .mockResolvedValue({ channels: [channel(), made] })
  const loading = team.loadChannels({ force: true })
  vi.spyOn(teamApi, 'createChannel').mockResolvedValue({ channel: made })
  await team.createChannel({ kind: 'team', name: 'Neu' })
  // The old list arrives after the new channel has been added, and must not wipe it out.
  late.give({ channels: [channel()] })
  await loading
  expect(team.channelById('new')).not.toBeNull()
})

it('tells whoever has gone on that a message was refused; in its channel it says so itself', async () => {
  const { team } = await start()
  vi.spyOn(teamApi, 'post').mockRejectedValue(
    new ApiError(403, 'forbidden', 'Du bist hier nicht mehr dabei.'),
  )
  // An open channel shows the failure itself, so no toast is expected yet.
  await team.openChannel('c')
  await team.send('c', { text: 'Hier' })
  await flushPromises()
  expect(useToast().toasts).toEqual([])

  // Were the first message still there as failed, the toast would count two and say „2 Nachrichten
  // wurden“ instead of quoting the text.
  await team.discardPending(team.pending[0]!.clientId)
  team.closeChannel('c')
  await team.send('c', { text: 'Bin in einer Stunde da' })
  await flushPromises()
  const told = '„Bin in einer Stunde da“ wurde nicht gesendet. Du bist hier nicht mehr dabei.'
  expect(useToast().toasts).toMatchObject([{ text: told, duration: 0 }])

  await team.openChannel('c')
  // The toast is taken away by a watcher, which runs only after the current code has finished.
  await flushPromises()
  expect(useToast().toasts).toEqual([])
})

it('tells again after a restart that a message was refused', async () => {
  const { team, outbox } = await start()
  vi.spyOn(teamApi, 'post').mockRejectedValue(new ApiError(422, 'invalid', 'Nein.'))
  await team.send('c', { text: 'Bin unterwegs' })
  await flushPromises()
  const { toasts, dismiss } = useToast()
  // With the first toast gone, the one found after the restart can only come from the new `start`,
  // which looks through the stored records for a failed one.
  dismiss(toasts[0]!.id)
  team.reset()
  await start(outbox)
  expect(toasts).toMatchObject([{ text: '„Bin unterwegs“ wurde nicht gesendet. Nein.', duration: 0 }])
  dismiss(toasts[0]!.id)
})

it('takes a failed message for sent once a page shows it', async () => {
  const { team } = await start()
  vi.spyOn(teamApi, 'post').mockRejectedValue(new ApiError(422, 'invalid', 'Nein'))
  const clientId = await team.send('c', { text: 'Hallo' })
  await vi.waitFor(() => expect(team.pending).toMatchObject([{ status: 'failed' }]))
  // The page carries the same `clientId` as the failed message. That is the proof that it did
  // arrive, although the answer said otherwise.
  vi.mocked(teamApi.messages).mockResolvedValue(page([message(1, { clientId })], 1))
  await team.openChannel('c')
  expect(team.pending).toEqual([])
})

it('counts what is not being read, and never the own', async () => {
  const { team } = await start()
  // A colleague's message in a channel that is not open: one unread, and the mention counts.
  team.applyMessage('c', message(1, { mentions: ['me'] }))
  expect([team.unreadTotal, team.mentioned]).toEqual([1, true])
  // Whoever writes in a channel has read it, so the own message sets both back instead of adding
  // to them.
  team.applyMessage('c', message(2, { author: { id: 'me', name: 'Ich' } }))
  expect([team.unreadTotal, team.mentioned]).toEqual([0, false])
  await team.openChannel('c')
  team.applyMessage('c', message(3))
  // Marking as read is delayed a little; 400 ms is enough for the call to go out.
  await vi.advanceTimersByTimeAsync(400)
  expect(teamApi.read).toHaveBeenLastCalledWith('c', 3)
  expect(team.unreadTotal).toBe(0)

  await vi.advanceTimersByTimeAsync(5 * 60_000) // nobody has touched anything since
  // The channel is still open and visible, but the app no longer counts as in use. So message 4
  // stays unread, and nothing is reported to the server.
  team.applyMessage('c', message(4))
  await vi.advanceTimersByTimeAsync(400)
  expect(teamApi.read).not.toHaveBeenCalledWith('c', 4)
  expect(team.unreadTotal).toBe(1)
  team.setVisible(true) // as on the return
  await vi.advanceTimersByTimeAsync(400)
  expect(teamApi.read).toHaveBeenLastCalledWith('c', 4)
})

it('drops the list that a former user was still loading, and their files', async () => {
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:photo')
  vi.spyOn(teamApi, 'attachmentBlob').mockResolvedValue(new Blob(['x']))
  const late = lateAnswer<{ channels: TeamChannel[] }>()
  vi.mocked(teamApi.channels).mockReturnValueOnce(late.promise)
  const team = useTeamStore()
  const starting = team.start({ realtime: false, watch: false, outbox: createMemoryOutboxStore() })
  // Brings `start` past the outbox and up to the channel list, where it now hangs.
  await flushPromises()
  await attachmentUrl('photo')

  // The change of user resets the store while the first `start` is still waiting.
  await useAuthStore().finishLogin(sessionOf('other', 'elsewhere'))
  late.give({ channels: [channel({ name: 'Geheim' })] })
  await starting
  // The second user's own load gets the default channel. The name `Geheim` would show here if the
  // late list had been taken over.
  await team.loadChannels()
  expect(team.channels.map(({ name }) => name)).toEqual(['Werkstatt'])
  // The former `start` must not carry on after its wait either, so the store stays stopped.
  expect([team.started, cachedAttachmentUrl('photo')]).toEqual([false, null])
})

const FILES = ['a', 'b', 'c'].map((key) => ({
  key,
  name: key,
  mime: 'text/plain',
  kind: 'file' as const,
  blob: new Blob([key]),
}))
/**
 * The id is made from the file name, `a` giving `id-a`, so the posted ids show both which files
 * were uploaded and in what order.
 */
const attachmentOf = (fileName = '') => ({
  attachment: { id: `id-${fileName}`, kind: 'file' as const, fileName, mime: '', size: 1 },
})

it('uploads no file twice, waits longer after each failure, and gives up after the sixth', async () => {
  const { team } = await start()
  const upload = vi.spyOn(teamApi, 'upload').mockImplementation(async (_id, _blob, _fields, options) => {
    if (options?.fileName === 'b') throw new ApiError(503, 'busy', 'Der Server ist gerade nicht erreichbar.')
    return attachmentOf(options?.fileName)
  })
  await team.send('c', { text: '', files: FILES })
  await flushPromises()
  // `a` went through and `b` failed. `c` is not tried before `b` has succeeded.
  expect(upload).toHaveBeenCalledTimes(2)

  // Each pair is the wait in seconds, three times the one before, and the uploads counted after
  // it. `a` is uploaded once and `b` once per try, so 7 uploads mean six tries of `b`.
  for (const [seconds, tries] of [
    [3, 3],
    [9, 4],
    [27, 5],
    [81, 6],
    [243, 7],
  ] as const) {
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    expect(upload).toHaveBeenCalledTimes(tries)
  }
  expect(team.pending).toMatchObject([{ status: 'failed', lastError: expect.stringContaining('Server') }])

  upload.mockImplementation(async (_id, _blob, _fields, options) => attachmentOf(options?.fileName))
  const post = vi.spyOn(teamApi, 'post').mockResolvedValue({ message: message(1) })
  // The id of `a` is still known from the first try, and the post lists all three in the order of
  // the files.
  await team.retryPending(team.pending[0]!.clientId)
  expect(post.mock.calls[0]![1].attachmentIds).toEqual(['id-a', 'id-b', 'id-c'])
  expect(team.pending).toEqual([])
})

it('sends a channel’s messages in the order they were written, though the first has photos or failed once', async () => {
  const { team } = await start()
  const texts: string[] = []
  vi.spyOn(teamApi, 'post').mockImplementation(async (_id, { text, clientId }) => {
    texts.push(text!)
    // Hands the `clientId` back like the server, which is how the answer is matched to the waiting
    // message.
    return { message: message(texts.length, { clientId, author: { id: 'me', name: 'Ich' } }) }
  })
  const photo = lateAnswer<Awaited<ReturnType<typeof teamApi.upload>>>()
  vi.spyOn(teamApi, 'upload').mockReturnValueOnce(photo.promise).mockResolvedValue(attachmentOf('a'))
  const files = [
    { key: 'k', name: 'a.jpg', mime: 'image/jpeg', kind: 'image', blob: new Blob(['x']) },
  ] as const
  await team.send('c', { text: 'Die muss neu', files })
  await team.send('c', { text: 'Die hier bleibt' })
  // The upload has to be under way before it can be refused.
  await vi.waitFor(() => expect(teamApi.upload).toHaveBeenCalled())
  photo.refuse(new ApiError(0, 'network', 'Kein Netz'))
  await flushPromises()
  // The second message has no photo and could go out now, but it would then overtake the first.
  expect(texts).toEqual([])
  await team.send('c', { text: 'Danke' })
  // Three seconds is the wait after a first failure. The upload then succeeds and all three
  // messages follow one another.
  await vi.advanceTimersByTimeAsync(3000)
  expect(texts).toEqual(['Die muss neu', 'Die hier bleibt', 'Danke'])
})

it('holds a channel up neither for a photo that never gets through, nor for a message that has arrived', async () => {
  const { team } = await start()
  const texts: string[] = []
  const posted = vi.spyOn(teamApi, 'post').mockImplementation(async (_id, { text, clientId }) => {
    texts.push(text!)
    return { message: message(texts.length, { clientId, author: { id: 'me', name: 'Ich' } }) }
  })
  vi.spyOn(teamApi, 'upload').mockRejectedValue(new ApiError(0, 'timeout', 'Keine Antwort'))
  await team.send('c', { text: 'Film', files: FILES })
  await team.send('c', { text: 'Ruf mich an' })
  await vi.advanceTimersByTimeAsync(2000)
  // Two seconds in, the text still waits behind the film.
  expect(texts).toEqual([])
  await vi.advanceTimersByTimeAsync(60_000)
  // The wait for a stuck upload has a limit: some time within the next minute the text goes ahead,
  // while the film remains unsent.
  expect(texts).toEqual(['Ruf mich an'])

  // This one refusal replaces the recording implementation, so `Eins` would turn up in `texts`
  // only if it were posted a second time.
  posted.mockRejectedValueOnce(new ApiError(0, 'network', 'Kein Netz'))
  const clientId = await team.send('c', { text: 'Eins' })
  await team.send('c', { text: 'Zwei' })
  // The event shows that `Eins` did arrive. It leaves the outbox, and `Zwei` goes out within a
  // second instead of after the three-second retry wait.
  team.handleEvent({ type: 'message', channelId: 'c', message: message(9, { clientId }) })
  await vi.advanceTimersByTimeAsync(1000)
  expect(texts).toEqual(['Ruf mich an', 'Zwei'])
})

it('spends no try on a busy server because more is written meanwhile', async () => {
  const { team } = await start()
  const post = vi.spyOn(teamApi, 'post').mockRejectedValue(new ApiError(503, 'busy', 'Zu viel los'))
  // Seven messages are one more than the tries a message has. If every `send` set off another try
  // of the first, that one would be given up before any time had passed.
  for (const text of ['1', '2', '3', '4', '5', '6', '7']) {
    await team.send('c', { text })
    await flushPromises()
  }
  expect(post).toHaveBeenCalledOnce()
})

it('never gives a message up for a dead line, and sends it when that is back', async () => {
  const { team } = await start()
  const post = vi.spyOn(teamApi, 'post').mockRejectedValue(new ApiError(0, 'timeout', 'Keine Antwort'))
  await team.send('c', { text: 'Bin im Keller' })
  // An hour of timeouts. Unlike the 503 above, an error with status 0 does not use up the six
  // tries.
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(team.pending).toMatchObject([{ status: 'pending' }])

  post.mockResolvedValue({ message: message(1) })
  // `force` sends at once, without waiting for the next retry to come due.
  await team.flushOutbox({ force: true })
  expect(team.pending).toEqual([])
})

it('sends at once what waits when an app that was opened on a dead line gets through', async () => {
  const socket = { readyState: WebSocket.OPEN, send() {}, close() {} } as unknown as WebSocket
  const noAnswer = new ApiError(0, 'timeout', 'Keine Antwort')
  // The first ticket fails as on a dead line, and the client has to ask for another by itself.
  const getTicket = vi.fn().mockRejectedValueOnce(noAnswer).mockResolvedValue({ enabled: true, ticket: 't' })
  const post = vi.spyOn(teamApi, 'post').mockRejectedValue(noAnswer)
  const team = useTeamStore()
  const realtime = { getTicket, createSocket: () => socket }
  await team.start({ outbox: createMemoryOutboxStore(), watch: false, realtime })
  await team.send('c', { text: 'Morgen 6:15 im Hof' })
  // Time enough for the second ticket and the socket, while the post keeps timing out.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(team.pending).toHaveLength(1)

  post.mockResolvedValue({ message: message(1) })
  // The welcome alone must set off the sending; the clock is not moved again after it.
  socket.onmessage!(new MessageEvent('message', { data: JSON.stringify({ type: 'welcome', userId: 'me' }) }))
  await flushPromises()
  expect(team.pending).toEqual([])
})

it('takes messages in an app that was opened without network', async () => {
  const noNetwork = new ApiError(0, 'network', 'Kein Netz')
  vi.mocked(teamApi.channels).mockResolvedValueOnce({ channels: [channel(), channel({ id: 'left' })] })
  const { team: before } = await start()
  // The channel has to go from the remembered list too, or it would come back with the next start
  // that gets no answer.
  before.handleEvent({ type: 'channel_removed', channelId: 'left' })
  await flushPromises()
  // `before` and `team` are the same store. Whatever the second start shows has to have outlasted
  // this `reset`.
  before.reset()
  vi.mocked(teamApi.channels).mockRejectedValue(noNetwork)
  vi.mocked(teamApi.messages).mockRejectedValueOnce(noNetwork)
  const { team } = await start()
  expect(team.channels.map(({ id }) => id)).toEqual(['c'])
  team.setOnline(false)
  await team.openChannel('c')
  await team.send('c', { text: 'Bin um drei fertig' })
  expect(team.pendingFor('c')).toMatchObject([{ text: 'Bin um drei fertig', waiting: true }])

  vi.mocked(teamApi.messages).mockResolvedValue(page([message(1)], 1))
  // The first page failed when the channel was opened, so catching up has to load a thread that
  // has nothing yet.
  await team.catchUpAll()
  expect(seqs(team.thread('c').items)).toEqual([1])
})

it('tells of a message that goes out late when it was written or spoken', async () => {
  // Without a zone the string is read as local time, so the expected 16:30 holds wherever the test
  // runs.
  vi.setSystemTime(new Date('2027-01-03T16:30'))
  const { team } = await start()
  const post = vi.spyOn(teamApi, 'post').mockResolvedValue({ message: message(1) })
  vi.spyOn(teamApi, 'upload').mockResolvedValue({ attachment: { id: 'a' } as TeamAttachment })
  const recording = {
    key: 'r',
    blob: new Blob(['…']),
    name: 'r.webm',
    mime: 'audio/webm',
    kind: 'voice',
  } as const
  await team.send('c', { text: 'Bin bis 17 Uhr da' })
  // The first round is written at 16:30 and goes out at 19:00 the same day, so the time is added.
  // The second is written at 19:00, where the clock then stands, and goes out the next morning, so
  // the date is added instead. A question is given its date only when the day has changed.
  for (const back of ['2027-01-03T19:00', '2027-01-04T07:30']) {
    team.setOnline(false)
    await team.send('c', { text: 'Komme eine Stunde später' })
    await team.send('c', { text: '', files: [recording] })
    await team.send('c', { text: '@Vandrel Was ist morgen fällig?' })
    // Moves the date without firing any timers.
    vi.setSystemTime(new Date(back))
    team.setOnline(true)
    // Both rounds share the clock, so the first has to be sent before the second is written.
    await vi.waitFor(() => expect(team.pending).toEqual([]))
  }
  expect(post.mock.calls.map(([, { text }]) => text)).toEqual([
    'Bin bis 17 Uhr da',
    'Komme eine Stunde später (geschrieben um 16:30 Uhr)',
    'Sprachnachricht, aufgenommen um 16:30 Uhr',
    '@Vandrel Was ist morgen fällig?',
    'Komme eine Stunde später (geschrieben am 03.01.2027)',
    'Sprachnachricht, aufgenommen am 03.01.2027',
    '@Vandrel Was ist morgen fällig? (gefragt am 03.01.2027)',
  ])
})

it('brings no message back that has arrived while the answer got lost', async () => {
  const { team, outbox } = await start()
  const answer = lateAnswer<never>()
  vi.spyOn(teamApi, 'post').mockReturnValue(answer.promise)
  const clientId = await team.send('c', { text: 'Hallo' })
  await flushPromises()
  // The message arrives as an event while its own post is still unanswered.
  team.handleEvent({ type: 'message', channelId: 'c', message: message(1, { clientId }) })
  answer.refuse(new ApiError(0, 'network', 'Keine Verbindung'))
  await flushPromises()
  // The refusal comes for a record that has already ended, and must put it back neither into the
  // list nor into storage.
  expect([team.pending, await outbox.all()]).toEqual([[], []])
})

it('keeps what waits over a new start, for its writer in its firm alone', async () => {
  const { team, outbox } = await start()
  team.setOnline(false)
  await team.send('c', { text: 'Später' })
  expect(team.pending).toMatchObject([{ text: 'Später', waiting: true }])

  const post = vi.spyOn(teamApi, 'post').mockResolvedValue({ message: message(1) })
  await useAuthStore().finishLogin(sessionOf('other'))
  // `reset` leaves `online` as it was, so it would still be false here. Setting it directly avoids
  // the flush that `setOnline` would start.
  team.online = true
  await start(outbox)
  await flushPromises()
  // The record is still in the same storage, but the other user neither sees it nor sends it.
  expect([team.pending, post.mock.calls]).toEqual([[], []])

  await useAuthStore().finishLogin(sessionOf('me'))
  await start(outbox)
  await vi.waitFor(() => expect(post).toHaveBeenCalledOnce())
})

it('tells which message waits only while the app is open', async () => {
  const outbox = createMemoryOutboxStore()
  const { team } = await start(outbox)
  team.setOnline(false)
  await team.send('c', { text: 'Noch Platz' })
  // Storage takes the first message and refuses the second, which is listed all the same but
  // marked as held in memory only.
  vi.spyOn(outbox, 'put').mockRejectedValue(new DOMException('Voll', 'QuotaExceededError'))
  await team.send('c', { text: 'Kein Platz' })
  expect(team.pending.map(({ inMemory }) => inMemory)).toEqual([false, true])
})

it('takes back only the reaction that was refused', async () => {
  const { team } = await start()
  await team.openChannel('c')
  team.applyMessage('c', message(1, { reactions: [{ emoji: '👍', count: 1, userIds: ['jonas'] }] }))
  const refused = lateAnswer<TeamMessage>()
  vi.spyOn(teamApi, 'react').mockReturnValue(refused.promise)
  // Not awaited, because the next line looks at what is shown before the server has answered.
  const reacting = team.react('m1', '👍')
  expect(team.findMessage('m1')?.reactions).toEqual([{ emoji: '👍', count: 2, userIds: ['jonas', 'me'] }])
  refused.refuse(new ApiError(403, 'forbidden', 'Nein'))
  await expect(reacting).rejects.toThrow('Nein')
  // Only `me` is taken out again. Jonas's reaction was there before and stays.
  expect(team.findMessage('m1')?.reactions).toEqual([{ emoji: '👍', count: 1, userIds: ['jonas'] }])
})
