/*
 * Drives the whole chat store against a scripted server and checks what the user would see. A test
 * builds a scene, sets what the server lists, stores or answers, and then acts through the store;
 * `server.stream` plays the events of a question by hand. Where the order of replies matters,
 * `lateAnswer` holds one back until the test gives it. `openWindow` starts a second window on the
 * same device, which shows what was kept there.
 */
import type { Card } from '@vandrel/shared'
import type { ChatStep } from '@vandrel/shared/wire/conversations'
import { describe, expect, it, vi } from 'vitest'
import {
  chatScene,
  conversationOf,
  done,
  refusal,
  settle,
  started,
  storedOf,
  token,
} from '@/testing/chatScene'
import { lateAnswer } from '@/testing/lateAnswer'
import { openCanvas, useCanvas } from '../shell/useCanvas'
import { FAILED_TEXT, INTERRUPTED_TEXT, makeLocalAnswer } from './messages'
import { setPlaceHint } from './placeHint'

/**
 * `vi.mock` is moved above the imports, so the object its factory returns has to be hoisted too,
 * or it wouldn't exist yet when the factory runs.
 */
const speech = vi.hoisted(() => ({ speak: vi.fn(), stopSpeaking: vi.fn() }))
vi.mock('../speech', () => speech)

describe('opening a conversation', () => {
  it('shows what is stored', async () => {
    const { chat, server } = await chatScene()
    // The first step has no kind and is left out of the thread; the second has an unknown status
    // and is shown as done.
    const steps = [{ id: 'plain' }, { id: 'note', kind: 'note', status: 'odd' }] as unknown as ChatStep[]
    server.list = [conversationOf('c1', { unread: true })]
    server.stored.c1 = [
      storedOf('a0', 'Bericht', { steps }),
      storedOf('q1', 'Frage', { status: 'failed' }),
      ...['failed', 'interrupted', 'stopped'].map((status) => storedOf(`a-${status}`, '', { status })),
      storedOf('a-done', 'Soll ich?'),
      storedOf('a-outcome', 'Angelegt.'),
    ]
    await chat.loadConversations()
    await chat.open('c1')
    // The expected values show which question an answer belongs to. `a0` has none before it.
    // `Frage` is still the question after failed and stopped attempts, up to the first finished
    // answer; `a-outcome` comes after that and gets null, so it can't be asked again.
    expect(chat.messages).toMatchObject([
      { key: 's-a0', question: null, steps: [{ id: 'note', status: 'done' }] },
      { status: 'done', question: null },
      { status: 'error', error: FAILED_TEXT, question: 'Frage' },
      { status: 'error', error: INTERRUPTED_TEXT },
      { status: 'aborted', question: 'Frage' },
      { text: 'Soll ich?', question: 'Frage' },
      { text: 'Angelegt.', question: null },
    ])
    expect(chat.conversations).toMatchObject([{ unread: false }])
  })

  it('counts only the last wish, and keeps the thread when a reload fails', async () => {
    const { chat, server, lines } = await chatScene()
    server.stored.c1 = [storedOf('q1', 'Frage')]
    // Both are opened at once. The failure of `gone` must not show up as an error over `c1`, which
    // was wished for last. Opening `c1` again afterwards asks the server for nothing, hence the
    // single request.
    await Promise.all([chat.open('gone'), chat.open('c1')])
    await chat.open('c1')
    expect([lines(), chat.openError, server.bodiesOf('GET /api/conversations/c1').length]).toEqual([
      ['Frage'],
      null,
      1,
    ])

    // Now the server knows no conversation. A forced reload of the open thread fails silently and
    // keeps its lines, whereas a failure to open another one empties the thread and is told.
    server.stored = {}
    await chat.open('c1', { force: true })
    expect([lines(), chat.openError, chat.activeId]).toEqual([['Frage'], null, 'c1'])
    await chat.open('gone')
    expect(chat).toMatchObject({
      messages: [],
      activeId: null,
      opening: false,
      openError: 'Das geht gerade nicht.',
    })
  })

  it('does not swallow a question that is asked meanwhile', async () => {
    const { chat, server, ask, lines } = await chatScene()
    const detail = lateAnswer()
    server.answers['GET /api/conversations/c1'] = () => detail.promise
    void chat.open('c1')
    // The conversation is still being opened, so `ask` shows the question as pending and leaves it
    // to the outbox. Once the stored messages are there, it has to stand below them and be sent.
    await ask('Schnell')
    detail.give({ conversation: conversationOf('c1'), messages: [storedOf('a0', 'Früher')] })
    await settle()
    expect(lines()).toEqual(['Früher', 'Schnell', '<streaming>'])
  })
})

it('shows what another device has asked before the own question, and else leaves the thread alone', async () => {
  const { chat, server, ask, lines } = await chatScene()
  const answered = (time: string) => (server.list = [conversationOf('c1', { lastActivityAt: time })])
  server.stored.c1 = [storedOf('q1', 'Eins?'), storedOf('a1', '1')]
  answered('2026-05-04T08:01:00Z')
  await ask('Eins?')
  await server.stream.end(started(), token('1'), done('a1'))
  const [, answer] = chat.messages
  await chat.catchUp()
  // Compares by identity: when nothing foreign has come in, catching up must not even replace the
  // message object.
  expect(chat.messages[1]).toBe(answer)

  await ask('Drei?')
  // The server has `Zwei?` from elsewhere before the own `Drei?`. Catching up has to put it in
  // between, not at the end.
  server.stored.c1.push(
    ...[storedOf('q2', 'Zwei?'), storedOf('a2', '2'), storedOf('q3', 'Drei?'), storedOf('a3', '3')],
  )
  answered('2026-05-04T08:03:00Z')
  await server.stream.end(started('r3'), token('3'), done('a3'))
  await chat.catchUp()
  expect(lines()).toEqual(['Eins?', '1', 'Zwei?', '2', 'Drei?', '3'])
})

it('takes an answer away on return whose papers were withdrawn meanwhile', async () => {
  const { chat, server, lines } = await chatScene()
  const cards: Card[] = [{ id: 'bills', kind: 'documents' }]
  server.list = [conversationOf('c1')]
  server.stored.c1 = [storedOf('q1', 'Was ist offen?'), storedOf('a1', '5 Rechnungen', { cards })]
  await chat.open('c1')
  openCanvas({ kind: 'card', card: cards[0]! })
  openCanvas({ kind: 'document', documentId: 'bill' })
  // The same card is opened before and after the document, so it is both the current entry and one
  // to go back to. When its answer loses the card, both must vanish, which leaves the document
  // with nothing behind it.
  openCanvas({ kind: 'card', card: cards[0]! })
  server.stored.c1 = [storedOf('q1', 'Was ist offen?'), storedOf('a1', 'Das siehst Du nicht mehr.')]
  await chat.resumeAll()
  expect(lines()).toEqual(['Was ist offen?', 'Das siehst Du nicht mehr.'])
  expect(chat.messages[1]?.cards).toEqual([])
  expect(useCanvas()).toMatchObject({ current: { kind: 'document' }, canGoBack: false })
})

it('keeps an answer that ends while one comes back and the server is still asked for it', async () => {
  const { chat, server, lines } = await chatScene()
  server.list = [conversationOf('c1')]
  const answer = (status: 'running' | 'done') => [
    storedOf('q1', 'Was ist offen?'),
    storedOf('a1', status === 'done' ? '5 Rechnungen' : '', { status }),
  ]
  server.stored.c1 = answer('done')
  await chat.open('c1')
  server.stored.c1 = answer('running') // asked before the end, and answered after it
  await chat.resumeAll()
  expect(lines()).toEqual(['Was ist offen?', '5 Rechnungen'])
})

it('shows the kept list when the server gives none, and never an older list over a newer', async () => {
  const { chat, server, close, openWindow } = await chatScene()
  const older = lateAnswer()
  server.answers['GET /api/conversations'] = () => older.promise
  const slow = chat.loadConversations()
  await settle()
  server.answers['GET /api/conversations'] = () => [conversationOf('new')]
  // The second request overtakes the first. When the first then yields its empty list, that is
  // older and must be dropped.
  await chat.loadConversations()
  older.give([])
  await slow
  expect(chat.conversations).toMatchObject([{ id: 'new' }])
  close()

  // A page of HTML with status 200 isn't a list, so the new window has to fall back on the one
  // kept on the device.
  server.answers['GET /api/conversations'] = () => new Response('<html>Hotel</html>')
  const next = (await openWindow()).chat
  await next.loadConversations()
  expect(next.conversations).toMatchObject([{ id: 'new' }])
})

it('celebrates only when the start screen turns to all done', async () => {
  const { chat, server } = await chatScene()
  const ticks = []
  // The null stands for a refused request. The first 0 is no change, since nothing was open
  // before; the 2 opens something; the refusal leaves that standing; the next 0 turns it to all
  // done and raises the tick to 1; the last 0 repeats it and raises nothing.
  for (const needsYou of [0, 2, null, 0, 0]) {
    const cards = [{ id: 'b', kind: 'briefing', stats: { needsYou } }]
    server.answers['GET /api/chat/start'] = () => (needsYou === null ? refusal(500) : { cards })
    await chat.loadStart()
    ticks.push(chat.celebrateTick)
  }
  expect(ticks).toEqual([0, 0, 0, 1, 1])
})

it('says that the server is out of reach until the start screen is there, not only between two tries', async () => {
  const { chat, server } = await chatScene()
  server.answers['GET /api/chat/start'] = () => refusal(500)
  await chat.loadStart()
  const answer = lateAnswer()
  server.answers['GET /api/chat/start'] = () => answer.promise
  const next = chat.loadStart()
  // Checked while the second try is still under way: starting it must not clear the error.
  expect(chat.startError).toBeTruthy()
  answer.give({ cards: [] })
  await next
  expect(chat.startError).toBeNull()
})

it('drops the start screen of the day before when today’s can’t be had', async () => {
  const { chat, server } = await chatScene()
  await chat.loadStart()
  server.answers['GET /api/chat/start'] = () => refusal(503)
  await chat.loadStart()
  expect(chat.start).not.toBeNull()

  // Moves the date by 86,400,000 ms, which is one day. The real clock returns before the
  // assertion, so a failure there can't leave the wrong date to later tests.
  vi.setSystemTime(Date.now() + 86_400_000)
  await chat.loadStart()
  vi.useRealTimers()
  expect(chat).toMatchObject({ start: null, startError: expect.any(String) })
})

it('keeps the cards of the start screen while they say the same', async () => {
  const { chat, server } = await chatScene()
  let needsYou = 2
  // Each reply has a fresh card id, so a comparison that included ids would find a difference
  // every time and replace the object.
  server.answers['GET /api/chat/start'] = () => ({
    cards: [{ id: crypto.randomUUID(), kind: 'briefing', stats: { needsYou } }],
  })
  await chat.loadStart()
  const first = chat.start
  await chat.loadStart()
  expect(chat.start).toBe(first)

  needsYou = 1
  await chat.loadStart()
  expect(chat.start?.cards).toMatchObject([{ stats: { needsYou: 1 } }])
})

it('keeps the tier on the device, but the costly one only while it is chosen and allowed', async () => {
  const { chat, server, openWindow } = await chatScene()
  chat.setModel('smart')
  expect((await openWindow()).chat.model).toBe('smart')
  // A new window starts with `fast`, not with the `smart` chosen before. This window keeps
  // `complex` until the plan says that it isn't allowed.
  chat.setModel('complex')
  expect((await openWindow()).chat.model).toBe('fast')
  server.answers['GET /api/ai/plan'] = () => ({ complex: { allowed: false } })
  await chat.loadQuota()
  expect(chat.model).toBe('fast')
})

// A blank free text counts as none: the values are joined by line breaks, and `b`, which has no
// option, is its own label. Otherwise the trimmed free text wins over the values; the prefix goes
// into the text but not into the label.
it.each([
  [['a', 'b'], ' ', 'a\nb', 'Halle, b'],
  [['a'], ' Keller ', 'Projekt: Keller', 'Keller'],
])('asks the choice %j with the text "%s"', async (values, free, text, label) => {
  const { chat } = await chatScene()
  // Not awaited, since `ask` would end only with the answer. The question is in the thread before
  // its first await.
  void chat.answerChoice({ textPrefix: 'Projekt: ', options: [{ value: 'a', label: 'Halle' }] }, values, free)
  expect(chat.messages[0]).toMatchObject({ text, label })
})

it.each([
  ['granted', { lat: 48.137, lng: 11.576 }],
  ['prompt', undefined],
])('tells the rough place only with a permission that is %s already', async (state, place) => {
  const { server, ask } = await chatScene()
  const getCurrentPosition = (tell: (fix: object) => void) =>
    tell({ coords: { latitude: 48.13712, longitude: 11.57551 } })
  vi.stubGlobal('navigator', {
    geolocation: { getCurrentPosition },
    permissions: { query: async () => ({ state }) },
  })
  setPlaceHint(true)
  await ask('Wo?')
  expect(server.stream.request?.place).toEqual(place)
})

it('reads an answer aloud hands-free and then listens, unless the user or another microphone stops it', async () => {
  const { chat, server, ask } = await chatScene()
  chat.setHandsFree(true)
  // Only `heard` is read to its end and raises `listenTick` to 1. In `stopped` the user ends the
  // reading, in `silenced` it resolves to false without that, and the tick stays at 1 both times.
  for (const runId of ['heard', 'stopped', 'silenced']) {
    const reading = lateAnswer<boolean>()
    speech.speak.mockReturnValue(reading.promise)
    await ask('Frage')
    await server.stream.end(started(runId), token('Zwei Belege'), done(runId))
    await vi.waitFor(() => expect(speech.speak).toHaveBeenCalledExactlyOnceWith('Zwei Belege'))
    expect(chat.speakingKey).toBe(chat.messages.at(-1)?.key)
    // Asking for the message that is being read stops it. This is the single call of
    // `stopSpeaking` expected at the end.
    if (runId === 'stopped') await chat.speakMessage(chat.messages.at(-1)!)
    reading.give(runId === 'heard')
    await settle()
    expect([chat.speakingKey, chat.listenTick]).toEqual([null, 1])
    // Lets the next round count its own call; `stopSpeaking` is not cleared and counts over all
    // three.
    speech.speak.mockClear()
  }
  expect(speech.stopSpeaking).toHaveBeenCalledOnce()
})

it('keeps the last forty pins on the device, as plain text', async () => {
  const { chat, openWindow } = await chatScene()
  const answers = Array.from({ length: 41 }, (_, at) => makeLocalAnswer('**Ja** [1]', [], `m${at}`))
  for (const answer of answers) await chat.togglePin(answer)
  expect(await chat.togglePin(answers[40]!)).toBe(false)
  const { pins } = (await openWindow()).chat
  // Of `m0` to `m40` the oldest falls out at the forty-first pin, and the second toggle takes
  // `m40` off again. That leaves 39, newest first, from `m39` down to `m1`.
  expect([pins.length, pins[0]?.text, pins.at(-1)?.id]).toEqual([39, 'Ja', 'm1'])
})
