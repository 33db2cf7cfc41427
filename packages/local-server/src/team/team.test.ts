/*
 * Tests the messenger from outside, by HTTP calls and sockets against one server that all tests
 * share. They run in order and mostly talk in the channel „Küche Hofer“, so messages, notices and
 * settings of earlier tests are still there: a test compares with what it read before, or marks
 * the channel as read first. Sockets have to be closed at the end of a test, because a person who
 * is still connected is notified later than one who isn't. A clientId must be new for each
 * message, or the same author gets the earlier one back.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { NotificationItem } from '@vandrel/shared/wire/notifications'
import type { RealtimeEvent, ServerFrame, TeamChannel, TeamMessage } from '@vandrel/shared/wire/team'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import { demoPeople } from '../accounts/demoPeople'
import { startTestServer, type Answer, type TestServer } from '../testing/startTestServer'

type Call = (method: string, path: string, body?: unknown) => Promise<Answer>

let server: TestServer
let owner: Call
let member: Call
let admin: Call

beforeAll(async () => {
  server = await startTestServer()
  ;[owner, admin, member] = await Promise.all([
    server.callerFor('owner'),
    server.callerFor('admin'),
    server.callerFor('member'),
  ])
})
afterAll(() => server.stop())

async function channelOf(call: Call, name: string): Promise<TeamChannel> {
  const { channels } = (await call('GET', '/team/channels')).body
  // Undefined when the caller doesn't see the channel, in spite of the return type; the test of
  // the closed project relies on that.
  return channels.find((channel: TeamChannel) => channel.name === name)
}

/** Follows the events of someone from the welcome on. */
async function listen(call: Call) {
  const { ticket } = (await call('POST', '/team/ticket', {})).body
  // Only the first „http“ is replaced, which turns http into ws and would turn https into wss.
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}/rt`)
  const events: RealtimeEvent[] = []
  const closed = new Promise<number>((resolve) => socket.once('close', resolve))
  const send = (frame: object) => socket.send(JSON.stringify(frame))
  socket.on('open', () => send({ type: 'auth', ticket }))
  // Await this before causing an event: what is told before the server has admitted the socket
  // never arrives in `events`.
  const welcomed = new Promise<void>((resolve) =>
    socket.on('message', (data) => {
      const frame = JSON.parse(String(data)) as ServerFrame
      if (frame.type === 'welcome') resolve()
      else if (frame.type === 'event') events.push(frame.event)
    }),
  )
  return { socket, ticket, events, closed, welcomed, send }
}

function upload(call: Call, channelId: string, type = 'image/jpeg') {
  const form = new FormData()
  // Three bytes will do, as only name and type matter here. The name comes back in the assistant's
  // answer about filing.
  form.append('file', new File([new Uint8Array([1, 2, 3])], 'Foto.jpg', { type }))
  return call('POST', `/team/channels/${channelId}/attachments`, form)
}

it('takes a message that is sent twice once, and gives the same one again', async () => {
  const { id, lastSeq } = await channelOf(member, 'Küche Hofer')
  const body = { text: 'Bin unterwegs', clientId: 'twice' }
  // Both go out together, so the second can arrive while the first is still being handled. Equal
  // ids alone wouldn't show that nothing was stored twice; the check of lastSeq does.
  const answers = await Promise.all([1, 2].map(() => member('POST', `/team/channels/${id}/messages`, body)))
  const ids = answers.map(({ body }) => body.message.id)
  expect(ids[0]).toBe(ids[1])
  expect((await channelOf(member, 'Küche Hofer')).lastSeq).toBe(lastSeq + 1)
})

it('tells a change by a higher rev, which a catch-up finds', async () => {
  const { id } = await channelOf(owner, 'Küche Hofer')
  const { items, lastRev } = (await owner('GET', `/team/channels/${id}/messages?limit=2`)).body
  const [first] = items as TeamMessage[]
  await owner('POST', `/team/messages/${first!.id}/reactions`, { emoji: '👍', on: true })
  // Asks for what has changed after the rev read above. The reaction gives an old message a new
  // rev but leaves its seq, so a client replaces its copy in place: at a lastRev of 7, the message
  // comes back with 8 or more.
  const since = (await owner('GET', `/team/channels/${id}/messages?since=${lastRev}`)).body
  expect(since.items).toMatchObject([{ id: first!.id, seq: first!.seq, reactions: [{ emoji: '👍' }] }])
  expect(since.lastRev).toBeGreaterThan(lastRev)
})

it('keeps a direct conversation, its files and its events from a third person', async () => {
  const userId = (await owner('GET', '/team/people')).body.find(
    ({ name }: { name: string }) => name === 'Leyla Demir',
  ).id
  // The admin is Leyla Demir, the other side of the conversation, and the member is the outsider.
  // Both listen, so that one can prove the event was sent while the other shows that it wasn't
  // received.
  const [third, admitted] = [await listen(member), await listen(admin)]
  await Promise.all([third.welcomed, admitted.welcomed])

  const { id } = (await owner('POST', '/team/direct', { userId })).body.channel
  const { attachment } = (await upload(owner, id)).body
  const posted = await owner('POST', `/team/channels/${id}/messages`, {
    attachmentIds: [attachment.id],
    clientId: 'secret',
  })
  // Without this wait, the check of the outsider's events could pass just because nothing had been
  // sent yet.
  await vi.waitFor(() => expect(admitted.events.some(({ type }) => type === 'message')).toBe(true))
  // Subscribing to a channel that one isn't in must not open it.
  third.send({ type: 'sub', channels: [id] })

  const messageId = posted.body.message.id
  const tries = await Promise.all([
    member('GET', `/team/channels/${id}/messages`),
    member('GET', `/team/attachments/${attachment.id}/file`),
    member('POST', `/team/messages/${messageId}/reactions`, { emoji: '👍' }),
    member('POST', `/team/messages/${messageId}/actions`, { action: 'file' }),
    upload(member, id),
  ])
  // 404 and not 403: the answer doesn't even reveal that the conversation exists.
  expect(tries.map(({ status }) => status)).toEqual([404, 404, 404, 404, 404])
  // Searches all events as text, so that the id may not turn up in any type of event or nested
  // field.
  expect(JSON.stringify(third.events)).not.toContain(id)
  third.socket.close()
  admitted.socket.close()
})

it('brings into the channel of a closed project only those who may see the project', async () => {
  const { id: caseId } = (await owner('POST', '/cases', { name: 'Abmahnung', kind: 'project' })).body
  const folders = (await owner('GET', '/folders')).body
  // Creating the project has also made a folder of the same name, and the rights of that folder
  // decide who may see the project.
  const folder = folders.find((one: { name: string }) => one.name === 'Abmahnung')
  await owner('PUT', `/folders/${folder.id}/rights`, { mode: 'admins' })
  await owner('POST', '/team/channels', { kind: 'project', name: 'Abmahnung', caseId })
  expect(await channelOf(admin, 'Abmahnung')).toMatchObject({ caseId })
  expect(await channelOf(member, 'Abmahnung')).toBeUndefined()

  // Opened to all, the project still has one channel, and nobody reads on his own what was said in it.
  await owner('PUT', `/folders/${folder.id}/rights`, { mode: 'inherit' })
  // The member can see the project now but isn't in its channel. The refusal names someone who can
  // take them in.
  const second = await member('POST', '/team/channels', { kind: 'project', name: 'Abmahnung', caseId })
  expect([second.status, second.body.error.message]).toEqual([
    409,
    'Dieses Projekt hat schon einen Kanal. Miriam Kessler kann Dich aufnehmen.',
  ])

  // Whoever is taken in reads as long as the project is open to them.
  const { id } = await channelOf(owner, 'Abmahnung')
  const take = async () => {
    const { userId } = (await owner('GET', '/members')).body.items.find(
      ({ name }: { name: string }) => name === demoPeople.member.name,
    )
    return (await owner('PATCH', `/team/channels/${id}`, { addMemberIds: [userId] })).status
  }
  // The array is worked out from left to right, so the member has been taken in before they try to
  // read.
  expect([await take(), (await member('GET', `/team/channels/${id}/messages`)).status]).toEqual([200, 200])
  await owner('PUT', `/folders/${folder.id}/rights`, { mode: 'admins' })
  // With the folder closed again, adding is refused, and the membership from before no longer lets
  // the member read.
  expect([await take(), (await member('GET', `/team/channels/${id}/messages`)).status]).toEqual([422, 404])
})

it('lets a ticket in once', async () => {
  const first = await listen(member)
  await first.welcomed
  const second = new WebSocket(`${server.url.replace('http', 'ws')}/rt`)
  second.on('open', () => second.send(JSON.stringify({ type: 'auth', ticket: first.ticket })))
  // The first socket was welcomed before, so its ticket is spent. 4401 is the close code for a
  // socket that isn't authorized.
  expect(await new Promise((resolve) => second.once('close', resolve))).toBe(4401)
  first.socket.close()
})

it('makes a task, a deadline and a paper of messages', async () => {
  const { id } = await channelOf(member, 'Küche Hofer')
  const { attachment } = (await upload(member, id)).body
  const body = { text: 'Neue Platte bestellen', attachmentIds: [attachment.id], clientId: 'work' }
  const { message } = (await member('POST', `/team/channels/${id}/messages`, body)).body
  // All actions below go to this one message, which can become a task, a deadline and a paper side
  // by side.
  const act = (fields: object) => member('POST', `/team/messages/${message.id}/actions`, fields)

  await act({ action: 'task', title: 'Platte bestellen' })
  await act({ action: 'deadline', title: 'Platte da', dueDate: '2031-05-05' })
  const filed = (await act({ action: 'file' })).body.message.attachments[0].documentId
  const titles = async (path: string) =>
    (await member('GET', path)).body.map(({ title }: { title: string }) => title)
  expect(await titles('/tasks')).toContain('Platte bestellen')
  expect(await titles('/deadlines')).toContain('Platte da')
  const paper = (await member('GET', `/documents/${filed}`)).body
  expect(paper.receivedAt).toBe(message.createdAt) // it may be filed days later

  // Asked only for the caller's own userId, which the balance happens to carry. Other tests get
  // ids in the same way.
  const assigneeId = (await owner('GET', '/absences/balance')).body.userId
  await act({ action: 'task', title: 'Leim holen', assigneeId })
  expect((await owner('GET', '/notifications')).body.items).toContainEqual(
    expect.objectContaining({ title: 'Jonas Brand gibt Dir eine Aufgabe', body: 'Leim holen' }),
  )
  // The channel belongs to a project, so the task made in it has to show up in that project, too.
  const { caseId } = await channelOf(owner, 'Küche Hofer')
  const { tasks } = (await owner('GET', `/cases/${caseId}`)).body
  expect(tasks).toContainEqual(expect.objectContaining({ title: 'Leim holen' }))

  const glue = (await owner('GET', '/tasks')).body.find(
    ({ title }: { title: string }) => title === 'Leim holen',
  )
  await owner('POST', `/tasks/${glue.id}/action`, { actionId: 'dismiss' })
  // The newest notice comes first. It goes to the member, who gave the task, since the owner was
  // the one to dismiss it.
  expect((await member('GET', '/notifications')).body.items[0]).toMatchObject({
    title: 'Miriam Kessler lässt Deine Aufgabe weg',
    body: 'Leim holen',
  })

  await owner('POST', `/documents/${filed}/trash`, {})
  // For a paper in the trash, findFiled gives null, so the attachment counts as not filed and a
  // second filing makes a new document.
  expect((await act({ action: 'file' })).body.message.attachments[0].documentId).not.toBe(filed)
})

it('answers a mention of the assistant, and lets only the one who asked say yes', async () => {
  const { id } = await channelOf(member, 'Küche Hofer')
  // The answer of the assistant comes back in the same response as the posted message, so there is
  // nothing to wait for.
  const { pendro } = (
    await member('POST', `/team/channels/${id}/messages`, {
      text: '@vandrel leg eine Aufgabe an: Holz bestellen',
      clientId: 'ask',
    })
  ).body
  const [card] = pendro.cards
  expect(card).toMatchObject({ kind: 'confirm', status: 'pending' })
  const yes = { stepId: card.stepId, approve: true }
  // The owner sees the card in the channel, but the step belongs to the member who asked: for
  // anyone else there is nothing to confirm.
  expect((await owner('POST', `/ask/${card.runId}/confirm`, yes)).status).toBe(404)
  expect((await member('POST', `/ask/${card.runId}/confirm`, yes)).body.status).toBe('approved')
  // The answer is found after its own earlier rev only if the approval has raised it. The status
  // comes from the asker's steps, so colleagues see it as well.
  const news = (await owner('GET', `/team/channels/${id}/messages?since=${pendro.rev}`)).body
  expect(news.items[0].cards[0].status, 'as colleagues see it').toBe('approved')
  // Once a message is deleted, describeMessage no longer looks up the asker, so the confirmed card
  // goes along with the text.
  expect((await owner('DELETE', `/team/messages/${pendro.id}`)).body).toMatchObject({ text: '', cards: [] })
})

it('answers in a project’s channel for that project', async () => {
  const { id } = await channelOf(owner, 'Küche Hofer')
  // Neither question names the project, so its name in the answer can only come from the channel.
  for (const text of ['@vandrel welche Rechnungen sind offen?', '@vandrel welche Fristen kommen?']) {
    const { body } = await owner('POST', `/team/channels/${id}/messages`, { text, clientId: text })
    expect(body.pendro.text).toContain('in „Küche Hofer“')
  }
})

it('does with the quoted message what a command asks for', async () => {
  const { id } = await channelOf(member, 'Küche Hofer')
  const path = `/team/channels/${id}/messages`
  const { attachment } = (await upload(member, id)).body
  const quote = { text: 'Bitte Leisten bestellen.', attachmentIds: [attachment.id], clientId: 'quoted' }
  const { message } = (await member('POST', path, quote)).body
  // The clientId joins text and quoted id, because the same command is sent with and without a
  // quote. Without one it ends in „undefined“, which still makes it different.
  const command = async (text: string, replyToId?: string): Promise<TeamMessage> =>
    (await owner('POST', path, { text: `@vandrel ${text}`, replyToId, clientId: text + replyToId })).body
      .pendro

  // Without a quoted message there is nothing to make a task of, so the answer asks for a reply
  // instead of proposing something.
  expect((await command('mach daraus eine Aufgabe')).text).toContain('Antworte damit')
  expect((await command('mach daraus eine Aufgabe', message.id)).cards).toMatchObject([{ kind: 'confirm' }])
  // The request becomes „Leg eine Frist an: Bitte Leisten bestellen bis Freitag“: the full stop of
  // the quoted message is gone, and the date follows it.
  const [deadline] = (await command('Frist bis Freitag', message.id)).cards
  expect(JSON.stringify(deadline)).toContain('Bitte Leisten bestellen')
  expect((await command('leg das in die Ablage', message.id)).text).toBe('„Foto.jpg“ liegt in der Ablage.')
  // „es“ instead of „das“ makes this a new message with a clientId of its own, where a repeated
  // text would only return the first answer.
  expect((await command('leg es in die Ablage', message.id)).text).toBe('Das liegt schon in der Ablage.')
})

it('tells a mentioned person at once, others once an hour until they have read the channel, and nobody who doesn’t want it', async () => {
  const { id } = await channelOf(owner, 'Küche Hofer')
  const adminId = (await admin('GET', '/absences/balance')).body.userId
  // The text serves as clientId, so each text may be posted only once in this test.
  const post = async (text: string, mentionIds: string[] = []) =>
    (await owner('POST', `/team/channels/${id}/messages`, { text, mentionIds, clientId: text })).body.message
  // Unread notices of this channel alone, newest first. Those about leave or tasks don't count.
  const heardBy = async (call: Call) =>
    (await call('GET', '/notifications')).body.items
      .filter(({ href, read }: NotificationItem) => href === `/team/${id}` && !read)
      .map(({ title }: NotificationItem) => title)

  await admin('POST', `/team/channels/${id}/read`, {}) // what the tests before have said
  await post('Eins')
  await post('Zwei')
  await post('Drei', [adminId])
  const news = 'Miriam Kessler schreibt in „Küche Hofer“'
  // „Eins“ rang, and while that notice is unread, „Zwei“ and „Drei“ stay silent for the member.
  // The admin is mentioned in „Drei“, which rings in spite of it.
  expect(await heardBy(member)).toEqual([news])
  const mention = 'Miriam Kessler erwähnt Dich in „Küche Hofer“'
  expect(await heardBy(admin)).toEqual([mention, news])
  await member('POST', `/team/channels/${id}/read`, {})
  expect(await heardBy(member)).toEqual([])
  await member('PUT', '/push/prefs', { types: { message: false } })
  // The member has read everything, so only the setting keeps this one silent.
  const { id: messageId } = await post('Vier')
  expect(await heardBy(member)).toEqual([])
  for (const text of ['Vier für @Leyla', 'Vier Türen für @Leyla'])
    await owner('PATCH', `/team/messages/${messageId}`, { text })
  // One more mention, not two: the first edit brings the name in, while the second merely keeps
  // it.
  expect(await heardBy(admin)).toEqual([mention, mention, news])

  // Whoever is connected has a moment to read it.
  await admin('POST', `/team/channels/${id}/read`, {})
  const { welcomed, socket } = await listen(admin)
  await welcomed
  await post('Fünf')
  // The notice is held back for three seconds while the admin is online, so nothing is there yet.
  // The wait below has to be longer than that.
  expect(await heardBy(admin)).toEqual([])
  await vi.waitFor(async () => expect(await heardBy(admin)).toEqual([news]), 10_000)
  socket.close()

  // Whoever has left that unread hears of what is written later.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_001 })
  // The clock is now 3 600 001 ms ahead, one more than the quiet hour, so the unread notice for
  // „Fünf“ is too old to silence this. Only Date is faked; the timers run as usual.
  await post('Sechs')
  // Waits again, as the server may not have noticed yet that the socket is closed, and would then
  // give the admin the three seconds.
  await vi.waitFor(async () => expect(await heardBy(admin)).toEqual([news, news]), 10_000)

  // On leave, that is once a day, but for its last one.
  async function ringsOnLeave(hoursLater: number, daysLeft: number) {
    // The hours add up from call to call, since each one starts from the clock that the last one
    // left behind.
    vi.setSystemTime(Date.now() + hoursLater * 3_600_000)
    const [start, end] = [-7, daysLeft].map((days) => addDays(todayIso(), days))
    const leave = { kind: 'vacation', userId: adminId, approveNow: true, start, end }
    const { absence } = (await owner('POST', '/absences', leave)).body
    const before = await heardBy(admin)
    await post(`Noch ${daysLeft} Tage, ${hoursLater} Stunden später`)
    // Cancelled after every round, so that the next one starts with a leave of its own that has a
    // different end.
    await owner('POST', `/absences/${absence.id}/cancel`, {})
    return (await heardBy(admin)).length > before.length
  }
  // The leave lasts until tomorrow, so one notice holds for 24 hours, and that for „Sechs“ is just
  // 2 hours old.
  expect(await ringsOnLeave(2, 1)).toBe(false)
  // 2 + 23 = 25 hours after „Sechs“, the day is over and it rings again.
  expect(await ringsOnLeave(23, 1)).toBe(true)
  // The leave ends today, so the usual hour applies, and the last notice is 2 hours old.
  expect(await ringsOnLeave(2, 0)).toBe(true)
  // The tests that follow need the true time again.
  vi.useRealTimers()
})

it('brings a channel back to whoever is taken in again, and keeps the name of a talk whose other one has left', async () => {
  const leaver = await server.callerFor('developer')
  const idOf = async (call: Call) => (await call('GET', '/absences/balance')).body.userId
  const [memberId, leaverId] = [await idOf(member), await idOf(leaver)]
  await leaver('POST', '/team/direct', { userId: memberId })
  const { channel } = (await leaver('POST', '/team/channels', { name: 'Lager', memberIds: [memberId] })).body
  const path = `/team/channels/${channel.id}`

  const { welcomed, events, send, socket } = await listen(member)
  await welcomed
  await leaver('PATCH', path, { removeMemberIds: [memberId] })
  // The client mutes the channel that it has lost. Being taken in again must reach it all the
  // same, which is why tellFirm lets channel_changed through a mute.
  send({ type: 'unsub', channels: [channel.id] })
  await leaver('GET', path) // by then, the server has heard it
  await leaver('PATCH', path, { addMemberIds: [memberId] })
  const news = { type: 'channel_changed', channelId: channel.id }
  await vi.waitFor(() => expect(events).toContainEqual(news))
  socket.close()

  await owner('DELETE', `/members/${leaverId}`)
  // The talk is still found under the name of the person who has left, though only the other one
  // is listed as a member.
  expect((await channelOf(member, demoPeople.developer.name)).members).toMatchObject([{ id: memberId }])
})

it('calls a message read by whoever is added only once they have opened the channel', async () => {
  const { id } = (await admin('POST', '/team/channels', { name: 'Abholung', memberIds: [] })).body.channel
  const news = { text: 'Morgen um 7', clientId: 'early' }
  const { seq } = (await admin('POST', `/team/channels/${id}/messages`, news)).body.message
  const memberId = (await member('GET', '/absences/balance')).body.userId
  await admin('PATCH', `/team/channels/${id}`, { addMemberIds: [memberId] })
  const readTo = async (call: Call) =>
    (await channelOf(call, 'Abholung')).members.find((one) => one.id === memberId)?.lastReadSeq
  // The two see different values for the same person: to the admin, the new member has read
  // nothing, while for the member, what was said before counts as read.
  expect([await readTo(admin), await readTo(member)]).toEqual([0, seq])
  expect((await channelOf(member, 'Abholung')).unread).toBe(1) // that they are in it, not what was said before

  await member('POST', `/team/channels/${id}/read`, {})
  // Joining has itself taken a place in the channel. If the early message had seq 2, joining would
  // be 3: one unread, and read up to 3 after opening.
  expect(await readTo(admin)).toBe(seq + 1)
})

it('leaves a group that its maker has left to whoever has been in it the longest', async () => {
  const memberIds = [(await member('GET', '/absences/balance')).body.userId]
  await admin('POST', '/team/channels', { name: 'Azubis', memberIds })
  const { id, canManage } = await channelOf(member, 'Azubis')
  // Checked before the maker leaves, so that the change afterwards can only come from that.
  expect(canManage).toBe(false)
  await admin('POST', `/team/channels/${id}/leave`, {})
  expect((await channelOf(member, 'Azubis')).canManage).toBe(true)
})
