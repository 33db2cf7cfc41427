/*
 * Follows what is typed or asked through closed windows, dead lines and changes of user, and
 * checks what the composer then offers. Each test drives a chat scene with a fake server, whose
 * stream moves only when the test tells, cuts or ends it. Drafts go to a fake IndexedDB that
 * outlives a closed window within one test. Fake locks stand for the browser's and tell the drafts
 * of an open window from those left behind. Wherever a draft must have reached the device, the
 * test settles before it closes the window or changes the user.
 */
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { beforeEach, expect, it, vi } from 'vitest'
import { chatScene, conversationOf, done, pass, settle, started, storedOf, token } from '@/testing/chatScene'
import { fakeLocks } from '@/testing/fakeLocks'
import { sessionOf } from '@/testing/sessions'

// A fresh database for each test, or drafts of one would be offered in the next.
beforeEach(() => void vi.stubGlobal('indexedDB', new IDBFactory()))

type Scene = Awaited<ReturnType<typeof chatScene>>

/** What stands in the composer each time the app is opened anew, until nothing is left. */
async function offeredAfter(close: Scene['close'], openWindow: Scene['openWindow']) {
  // The new locks must come after closing and before the next window opens: that window looks for
  // drafts left behind as soon as it starts.
  const closeWindow = (closeIt: () => void) => {
    closeIt()
    vi.spyOn(navigator, 'locks', 'get').mockReturnValue(fakeLocks()) // the browser frees those of a closed window
  }
  closeWindow(close)
  const offered: string[] = []
  // Each window offers one left question at a time. Emptying the composer and settling drops that
  // one, so the next window gets to the one after it, and the first empty composer ends the loop.
  for (let next = await openWindow(); next.chat.typed; next = await openWindow()) {
    offered.push(next.chat.typed)
    next.chat.typed = ''
    await settle()
    closeWindow(next.close)
  }
  return offered
}

it('keeps a typed question until the server has heard it, however often the app is closed before', async () => {
  const { server, openWindow, ...first } = await chatScene()
  // Rebound by openAnew, so that the steps below act on the newest window and not on a closed one.
  let { chat, ask, close } = first
  async function openAnew() {
    close()
    ;({ chat, ask, close } = await openWindow())
    return chat.typed
  }

  chat.typed = 'Was kostet die Theke?'
  chat.setContext({ documentIds: ['offer'] })
  chat.mentions = [{ label: 'Jonas Brand', ref: { kind: 'person', id: 'jonas' } }]
  await settle()
  expect(await openAnew()).toBe('Was kostet die Theke?')
  // The draft brings back what it is about, not just its words.
  expect([chat.context, chat.mentions]).toMatchObject([
    { documentIds: ['offer'] },
    [{ label: 'Jonas Brand' }],
  ])

  chat.typed = '' // as the composer does when it sends
  await ask('Was kostet die Theke?')
  // The stream has told of no start, so the question still counts as unheard although it was sent
  // and the composer emptied.
  expect(await openAnew()).toBe('Was kostet die Theke?')
  expect(chat.context).toEqual({ documentIds: ['offer'] })

  chat.typed = ''
  await ask('Was kostet die Theke?')
  // With the start the answer is known to the server, and the question drops out of what is kept.
  await server.stream.tell(started())
  expect(await openAnew()).toBe('')
})

it('offers no question again that the server had heard before the app was closed, nor asks it twice', async () => {
  const { server, ask, close, openWindow } = await chatScene()
  await ask('Leim kaufen')
  close()
  // An hour behind this device: the stored question seems to be an hour older than the moment it
  // was asked here, unless the two clocks are reconciled.
  const serverNow = new Date(Date.now() - 3_600_000) // this device's clock is fast
  const now = serverNow.toISOString()
  server.list = [conversationOf('c1', { updatedAt: now })]
  server.stored.c1 = [storedOf('q1', 'Leim kaufen', { createdAt: now }), storedOf('a1', 'Soll ich?')]

  server.answers['GET /api/conversations'] = () => Promise.reject(new TypeError('Failed to fetch'))
  const next = await openWindow()
  expect(next.chat.typed).toBe('Leim kaufen') // nobody can tell
  // The Date header lets the difference between the clocks be known.
  server.answers['GET /api/conversations'] = () =>
    Response.json(server.list, { headers: { Date: serverNow.toUTCString() } })
  next.chat.typed = ''
  await next.ask('Leim kaufen')
  // The second try sends nothing: one question was asked in all, and the window listens to the
  // answer already under way in c1.
  expect([server.asked.length, server.stream.path]).toEqual([1, '/api/chat/conversations/c1/live'])

  next.close()
  expect((await openWindow()).chat.typed).toBe('')
})

it('keeps the question being asked while others wait below it and the next one is typed', async () => {
  const { chat, server, ask, setOnline, close, openWindow } = await chatScene()
  await setOnline(false)
  await ask('Eins')
  await ask('Zwei')
  await setOnline(true)
  chat.typed = 'Drei'
  await settle()
  const left = await offeredAfter(close, openWindow)
  // Sorted, as the order in which they are offered is not the point here.
  expect(left.sort()).toEqual(['Drei', 'Eins', 'Zwei'])
  // Both waiting questions were sent, one time each, but no start was told for either, so they are
  // offered all the same.
  expect(server.asked.map(({ question }) => question)).toEqual(['Eins', 'Zwei'])
})

it('keeps every question that a dead line did not carry', async () => {
  const { server, ask, close, openWindow } = await chatScene()
  for (const question of ['Eins', 'Zwei']) {
    // The line is cut before any start, so neither question has an id or a run by which it would
    // count as heard.
    await ask(question)
    await server.stream.cut()
  }
  expect((await offeredAfter(close, openWindow)).sort()).toEqual(['Eins', 'Zwei'])
})

it('brings a question that failed back into the composer when its thread is left', async () => {
  const { chat, server, ask } = await chatScene()
  await ask('Was kostet die Theke?')
  await server.stream.cut()
  chat.typed = 'Und der Tisch?'
  await chat.open('c1')
  // The failed question goes above the newer text, joined by a line break.
  expect(chat.typed).toBe('Was kostet die Theke?\nUnd der Tisch?')
  chat.startNew()
  // Leaving once more adds nothing, since the failed message went with its thread.
  expect(chat.typed).toBe('Was kostet die Theke?\nUnd der Tisch?')
})

it('shows what is typed in one window in no other, which would overwrite it', async () => {
  // One set of locks for both windows, as in a real browser. The first window stays open and holds
  // its own, so its draft is not up for taking.
  vi.spyOn(navigator, 'locks', 'get').mockReturnValue(fakeLocks())
  const { openWindow, chat } = await chatScene()
  chat.typed = 'Leim kaufen'
  await settle()
  expect((await openWindow()).chat.typed).toBe('')
})

it('shows what was typed to nobody else', async () => {
  const { auth, chat } = await chatScene()
  chat.typed = 'Was verdient Jonas?'
  // The draft has to be on the device before the session changes, as its end empties the composer.
  await settle()
  await auth.setSession(sessionOf('leyla'))
  await settle()
  expect(chat.typed).toBe('')
  await auth.setSession(sessionOf('mia'))
  await settle()
  // The draft stayed with its owner, and the sign-in of that owner brings it back.
  expect(chat.typed).toBe('Was verdient Jonas?')
})

it('gives a question back that was taken out of its conversation with a lost answer', async () => {
  const { chat, server } = await chatScene()
  server.stored.c1 = [storedOf('q1', 'Was kostet die Theke?'), storedOf('a1', '1.250 Euro')]
  await chat.open('c1')
  const { key } = chat.messages[0]!
  // With the answer lost, nobody can tell whether the server has taken the question out. It goes
  // back into the composer either way, and the caller still gets the error.
  server.answers['POST /api/conversations/c1/rewind'] = () => Promise.reject(new TypeError('Failed to fetch'))
  await expect(chat.rewindTo(key)).rejects.toMatchObject({ isNetwork: true })
  expect(chat.typed).toBe('Was kostet die Theke?')
})

it('offers no question as failed that was asked again', async () => {
  const { chat, server, ask } = await chatScene()
  await ask('Was kostet die Theke?')
  await server.stream.cut()
  await ask('Was kostet die Theke?')
  await server.stream.end(started(), token('1.250 Euro'), done())
  chat.startNew()
  // Failed questions are compared by their words with those the server knows. The second attempt
  // was heard, so the first is not brought back.
  expect(chat.typed).toBe('')
})

it.each([
  'while its thread is open, which then shows what another device has asked',
  'after its thread was left',
])('brings a question back that the line has lost %s', async (when) => {
  const { chat, server, ask } = await chatScene()
  server.stored = { c1: [storedOf('q1', 'Hallo'), storedOf('a1', 'Ja?')], c2: [] }
  await chat.open('c1')
  await ask('Was kostet die Theke?')
  await server.stream.cut()
  if (when.startsWith('after')) await chat.open('c2')
  await pass(500)
  await server.stream.answer(204) // the server knows of no answer under way
  server.list = [conversationOf('c1', { updatedAt: new Date(Date.now() + 1000).toISOString() })]
  // Neither text matches the lost question, so it still counts as unheard once these messages take
  // its place.
  server.stored.c1!.push(storedOf('q2', 'Wer kommt?'), storedOf('a2', 'Jonas'))
  await chat.catchUp()
  expect(chat.typed).toBe('Was kostet die Theke?')
})
