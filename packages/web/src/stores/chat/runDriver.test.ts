/*
 * Plays whole conversations through the chat store against a scripted server, to pin down how
 * answers are followed, resumed, stopped and dropped. Most tests open or ask something, let
 * server.stream tell events, end, break or answer with a status, and then compare the visible
 * lines, the requests and the toasts. server.stream is the newest stream, so a test that needs an
 * older one has to keep hold of it. Waiting is done with pass, whose milliseconds must fit the
 * retry delays of the driver.
 */
import { describe, expect, it, vi } from 'vitest'
import { watchEffect } from 'vue'
import {
  chatScene,
  conversationOf,
  done,
  pass,
  refusal,
  settle,
  started,
  storedOf,
  token,
} from '@/testing/chatScene'
import { lateAnswer } from '@/testing/lateAnswer'
import { sessionOf } from '@/testing/sessions'
import { runUi } from '../guide'
import { INTERRUPTED_TEXT } from './messages'

// Intents of the server end here, so that tests can count them without steering an app.
vi.mock('../guide', () => ({ runUi: vi.fn(async () => true) }))

const EARLIER = [storedOf('q0', 'Früher?'), storedOf('a0', 'Damals.')]

/** Mia has asked in a conversation that had one answer before. */
async function askedAgain(question = 'Und nun?') {
  // Afterwards the thread holds four messages: the earlier question and answer at 0 and 1, the new
  // question at 2 and its answer at 3.
  const scene = await chatScene()
  scene.server.stored.c1 = EARLIER
  await scene.chat.open('c1')
  await scene.ask(question)
  return scene
}

describe('asking', () => {
  it('streams an answer into a new conversation, and marks it seen', async () => {
    const { chat, server, ask, lines, toasts } = await chatScene()
    chat.setModel('smart')
    chat.setContext({ caseId: 'k' })
    chat.pendroId = 'p'
    // Eleven attachments go in and ten, a to j, come out below; the spaces around the question are
    // gone, too.
    await ask(' Was ist fällig? ', { attachments: [...'abcdefghijk'], actionId: 'due' })
    // The first answer is still on its way, so this question is dropped, and server.asked keeps a
    // single entry.
    await ask('Doppelt gedrückt')
    expect(server.asked).toEqual([
      {
        question: 'Was ist fällig?',
        attachments: [...'abcdefghij'],
        pendroId: 'p',
        model: 'smart',
        context: { caseId: 'k' },
        actionId: 'due',
      },
    ])

    server.list = [conversationOf('c1')]
    await server.stream.tell(started(), token('Zwei '), token('Rechnungen'))
    expect([chat.busy, chat.activeConversation?.id]).toEqual([true, 'c1'])
    await server.stream.end(done())
    expect(lines()).toEqual(['Was ist fällig?', 'Zwei Rechnungen'])
    expect(server.bodiesOf('POST /api/conversations/c1/seen')).toHaveLength(1)
    expect([chat.busy, toasts()]).toEqual([false, []])

    await ask('Weiter')
    expect(server.stream.request).toMatchObject({ conversationId: 'c1' })
    // The pendroId goes only with the question that starts the conversation; later ones name the
    // conversation instead.
    expect(server.stream.request).not.toHaveProperty('pendroId')
  })

  it('wakes nothing with a token but the readers of its text', async () => {
    const { chat, server } = await askedAgain()
    await server.stream.tell(started())
    const answer = chat.messages.at(-1)!
    // Reads everything around the streaming text, but not the text itself. If a token replaced the
    // message list or touched the other fields, this would run a second time.
    const all = vi.fn(() => [
      chat.busy,
      chat.runningIds,
      answer.cards,
      chat.messages.slice(0, -1).map((m) => m.text),
    ])
    const texts: string[] = []
    // Without the sync flush, several changes could be gathered into one run and hide a needless
    // wake-up.
    watchEffect(all, { flush: 'sync' })
    watchEffect(() => texts.push(answer.text), { flush: 'sync' })

    await server.stream.tell(token('a'), token('b'))
    expect(texts).toEqual(['', 'a', 'ab'])
    expect(all).toHaveBeenCalledOnce()
  })

  it('goes on out of sight, is there on return, and is announced when it ends unseen', async () => {
    const { chat, server, lines, toasts } = await askedAgain()
    await server.stream.tell(started(), token('Halb'))
    chat.startNew()
    // busy speaks of the open thread, which is now empty, while c1 goes on running behind it.
    expect([chat.busy, chat.isRunning(conversationOf('c1'))]).toEqual([false, true])

    // The server has stored only 'H' so far. The line below must show 'Halb' from the run on this
    // device, which is further on.
    server.stored.c1 = [...EARLIER, storedOf('q1', 'Und nun?'), storedOf('a1', 'H', { status: 'running' })]
    await chat.open('c1')
    expect(lines()).toEqual(['Früher?', 'Damals.', 'Und nun?', 'Halb<streaming>'])
    // Coming back joins the run that is there and opens no second stream.
    expect(server.streams).toHaveLength(1)

    chat.startNew()
    await server.stream.end(done())
    expect(toasts()).toEqual(['Antwort fertig: ‚Und nun‘'])
    expect(server.bodiesOf('POST /api/conversations/c1/seen')).toEqual([])
  })

  // In the first case the run has no id yet, so the stored answer is known only by its question
  // and by not being the former one. In the second, the run is named and its beginning 'Je' must
  // give way to the whole text.
  it.each([
    ['before its stream begins', []],
    ['while its stream lags behind', [started(), token('Je')]],
  ])('is there once, and whole, when the user comes back %s', async (_, events) => {
    const { chat, server, lines } = await askedAgain()
    if (events.length > 0) await server.stream.tell(...events)
    chat.startNew()
    server.stored.c1 = [...EARLIER, storedOf('q1', 'Und nun?'), storedOf('a1', 'Jetzt.')]
    await chat.open('c1')
    expect([lines(), chat.busy]).toEqual([['Früher?', 'Damals.', 'Und nun?', 'Jetzt.'], false])
  })

  it('is not taken for the last one when the same question is still on its way', async () => {
    // The words equal those of q0, so the stored a0 looks like an answer to this question. Taking
    // it would end the run before 'Heute' arrives.
    const { chat, server, lines } = await askedAgain('Früher?')
    chat.startNew()
    await chat.open('c1')
    await server.stream.end(started(), token('Heute'), done())
    expect(lines()).toEqual(['Früher?', 'Damals.', 'Früher?', 'Heute'])
  })

  it('lets only an answer that was asked here and is shown steer the app, once for each intent', async () => {
    const { chat, server } = await askedAgain()
    // Three intents are sent: u1 twice in the shown thread, u2 after the user has left it, and u3
    // in an answer that was picked up as already running. Only the first u1 may reach runUi.
    const intent = (id: string) => ({ type: 'ui', id, action: 'navigate', target: '/heute' }) as const
    await server.stream.tell(started(), intent('u1'), intent('u1'))
    chat.startNew()
    await server.stream.end(intent('u2'), done())
    server.stored.c2 = [storedOf('a5', '', { status: 'running' })]
    await chat.open('c2')
    await settle()
    await server.stream.tell(started('r2', 'c2'), intent('u3'))
    expect(runUi).toHaveBeenCalledExactlyOnceWith(intent('u1'))
  })
})

describe('a broken line', () => {
  it('ends with the text whole and not doubled', async () => {
    const { server, lines } = await askedAgain()
    await server.stream.tell(started(), token('Zwei '))
    await server.stream.cut()
    // The first resume comes 400 ms after the break.
    await pass(400)
    expect(server.stream.path).toBe('/api/chat/conversations/c1/live')
    // The live stream tells the answer from its start again, so 'Zwei ' arrives twice, and the
    // text has to begin anew with it.
    await server.stream.tell(started(), token('Zwei '), token('Rechnungen'), done())
    // The answer is done by now, so this break must not open a third stream.
    await server.stream.cut()
    await pass(60_000)
    expect(lines().at(-1)).toBe('Zwei Rechnungen')
    expect(server.streams).toHaveLength(2)
  })

  // 502, 503 and 504 count as a broken line, and as the conversation is known, the answer waits to
  // be resumed. Any other status here is the server's own refusal and ends it.
  it.each([
    [502, 'streaming'],
    [503, 'streaming'],
    [504, 'streaming'],
    [500, 'error'],
    [429, 'error'],
  ])('leaves the answer after status %i %s', async (status, expected) => {
    const { chat, server } = await askedAgain()
    await server.stream.answer(status)
    expect(chat.messages.at(-1)?.status).toBe(expected)
  })

  // Without a conversation id there is no live stream to go back to, so a break ends in an error.
  // The retry has to repeat the whole request, with attachments, context and action, and not just
  // the words.
  it('fails a question whose conversation is not known, which can then be asked again', async () => {
    const { chat, server, ask, lines } = await chatScene()
    await ask('Langer Auftrag', {
      label: 'Kurz',
      attachments: ['d'],
      context: { caseId: 'k' },
      actionId: 'x',
    })
    await server.stream.cut()
    expect(lines()).toEqual(['Langer Auftrag', '<error>'])
    void chat.retry(chat.messages[1]!.key)
    expect(lines()).toEqual(['Langer Auftrag', '<streaming>'])
    expect(chat.messages[0]?.label).toBe('Kurz')
    await settle()
    expect(server.asked[1]).toEqual(server.asked[0])
  })

  it.each(['at once', 'when it is asked again'])(
    'takes the answer to a new question that was heard although its line broke, %s',
    async (moment) => {
      const { chat, server, ask, lines } = await chatScene()
      await ask('Leim kaufen')
      const createdAt = new Date().toISOString()
      const heard = [conversationOf('c9', { updatedAt: createdAt })]
      server.stored.c9 = [storedOf('q9', 'Leim kaufen', { createdAt }), storedOf('a9', 'Soll ich?')]
      // In the second case the list fails as well, so the device can't learn at first that the
      // question was heard, and finds c9 only on the retry.
      server.answers['GET /api/conversations'] = () => (moment === 'at once' ? heard : refusal(503))
      await server.stream.cut()
      if (moment !== 'at once') {
        expect(lines()).toEqual(['Leim kaufen', '<error>'])
        server.answers['GET /api/conversations'] = () => heard
        void chat.retry(chat.messages[1]!.key)
        await settle()
      }
      expect(server.stream.path).toBe('/api/chat/conversations/c9/live')
      // Status 204 brings no event, which sends the driver to the stored conversation for the
      // answer.
      await server.stream.answer(204)
      expect(lines()).toEqual(['Leim kaufen', 'Soll ich?'])
      expect([chat.activeId, server.asked.length]).toEqual(['c9', 1])

      // The same words asked afresh must not be given the answer of c9 again, since that has been
      // taken already. With no other conversation to find, the question fails.
      chat.startNew()
      await ask('Leim kaufen')
      await server.stream.cut()
      expect(lines()).toEqual(['Leim kaufen', '<error>'])
    },
  )

  it('takes the answer that the list of conversations had led to while the question’s own line hung', async () => {
    const { chat, server, ask, lines } = await chatScene()
    await ask('Leim kaufen')
    // Kept because loading the list opens another stream, which then becomes server.stream.
    const hanging = server.stream
    const createdAt = new Date().toISOString()
    server.stored.c9 = [storedOf('q9', 'Leim kaufen', { createdAt }), storedOf('a9', 'Soll ich?')]
    server.list = [conversationOf('c9', { updatedAt: createdAt, running: true })]
    await chat.loadConversations()
    server.list = [conversationOf('c9', { updatedAt: createdAt })]
    // Ends the stream that the list led to. Its answer a9 has then been followed to the end, yet
    // the question that still hangs must be able to claim it.
    await server.stream.end(started('a9', 'c9'), token('Soll ich?'), done('a9'))

    await hanging.cut()
    await server.stream.answer(204)
    expect(lines()).toEqual(['Leim kaufen', 'Soll ich?'])
    expect(server.asked).toHaveLength(1)
  })

  it('has the former answer back when the question that was asked anew never arrives', async () => {
    const { chat, server, lines } = await chatScene()
    const REWIND = 'POST /api/conversations/c1/rewind'
    // Changes the stored conversation when the call arrives, not when the test sets it up, as a
    // server would.
    const store = (messages: typeof EARLIER, answer: object) => () => {
      server.stored.c1 = messages
      return answer
    }
    server.stored.c1 = EARLIER
    server.answers[REWIND] = store([], { text: 'Früher?', rewindId: 'w' })
    server.answers[`${REWIND}/w/undo`] = store(EARLIER, {})
    await chat.open('c1')
    void chat.retry('s-a0')
    await settle()
    expect(lines()).toEqual(['Früher?', '<streaming>'])
    await server.stream.cut()
    await pass(400)
    // The live stream is empty and the stored conversation has no messages, so the new question is
    // known to be lost. The undo then stores the earlier pair again.
    await server.stream.answer(204)
    expect(lines()).toEqual(['Früher?', 'Damals.'])
  })

  it('answers anew where it was asked, though the user has gone on to another conversation meanwhile', async () => {
    const { chat, server, lines } = await chatScene()
    server.stored.c1 = EARLIER
    server.stored.c2 = [storedOf('q2', 'Anderes')]
    // Holds the rewind back until the user has opened c2, so that the question goes out with
    // another thread in sight.
    const rewound = lateAnswer()
    server.answers['POST /api/conversations/c1/rewind'] = () => rewound.promise
    await chat.open('c1')
    void chat.retry('s-a0')
    await settle()
    await chat.open('c2')
    server.stored.c1 = []
    rewound.give({ text: 'Früher?', rewindId: 'w' })
    await settle()
    expect(server.asked).toEqual([{ question: 'Früher?', conversationId: 'c1' }])
    expect(lines()).toEqual(['Anderes'])
  })

  it('asks a stored question again with the documents that it shows', async () => {
    const { chat, server } = await chatScene()
    // The stored question has its document only in a card; the request must draw the attachment
    // 'd' from there.
    const cards = [{ id: 'k', kind: 'documents' as const, documentIds: ['d'] }]
    server.stored.c1 = [storedOf('q1', 'Lies', { cards }), storedOf('a1', '', { status: 'interrupted' })]
    await chat.open('c1')
    void chat.retry('s-a1')
    await settle()
    expect(server.asked).toEqual([{ question: 'Lies', conversationId: 'c1', attachments: ['d'] }])
  })

  it('leaves an answer that has carried out a step, so that the next one knows of it', async () => {
    const { chat, server, lines } = await chatScene()
    // An approved step has had its effect. Rewinding would take away the record of it, so the
    // question is asked again below the old answer.
    const cards = [{ id: 'k', kind: 'confirm' as const, runId: 'r', stepId: 's', status: 'approved' }]
    server.stored.c1 = [
      storedOf('q1', 'Leg an'),
      storedOf('a1', 'Angelegt', { status: 'interrupted', cards }),
    ]
    await chat.open('c1')
    void chat.retry('s-a1')
    await settle()
    expect(server.bodiesOf('POST /api/conversations/c1/rewind')).toEqual([])
    expect(lines()).toEqual(['Leg an', 'Angelegt<error>', 'Leg an', '<streaming>'])
  })

  // A 503 while reading the stored answer leaves the run lost, to be tried again. A 500 leaves
  // nothing to take, so the beginning 'Je' is marked as interrupted.
  it.each([
    [503, 'Jetzt.'],
    [500, 'Je<error>'],
  ])('takes no beginning for the whole when the stored answer fails with %i', async (status, line) => {
    const { server, lines } = await askedAgain()
    await server.stream.tell(started(), token('Je'))
    await server.stream.cut()
    await pass(400)
    server.answers['GET /api/conversations/c1'] = () => refusal(status)
    await server.stream.answer(204)

    server.answers = {}
    server.stored.c1 = [...EARLIER, storedOf('q1', 'Und nun?'), storedOf('a1', 'Jetzt.')]
    // The break before used the 400 ms delay, so the next resume is due after 2000 ms. After the
    // 500 the run is over, and neither this nor the readable store changes its line.
    await pass(2000)
    await server.stream.answer(204)
    expect(lines().at(-1)).toBe(line)
  })

  it('tries eight times, ever more slowly, and then waits for a signal', async () => {
    const { chat, server } = await askedAgain()
    // These are the driver's delays in order. No stream gives an event here, so the count of
    // retries is never set back.
    for (const delay of [400, 2000, 5000, 15_000, 30_000, 30_000, 30_000, 30_000]) {
      const opened = server.streams.length
      await server.stream.cut()
      // One millisecond short of the delay nothing may have opened; the next one opens exactly one
      // stream.
      await pass(delay - 1)
      expect(server.streams).toHaveLength(opened)
      await pass(1)
      expect(server.streams).toHaveLength(opened + 1)
    }
    await server.stream.cut()
    await pass(600_000)
    // The first stream and eight resumes make nine. The run stays in the table, so resumeAll can
    // still wake it.
    expect(server.streams).toHaveLength(9)
    await chat.resumeAll()
    expect(server.streams).toHaveLength(10)
  })

  it('follows a long answer to its end, though a proxy closes each stream after a minute', async () => {
    const { server, lines } = await askedAgain()
    // Ten closings are more than the three immediate retries allow. Each stream has held for 60 s
    // with events, though, which is over the 20 s that set the count back to 0, so every closing
    // counts as the first.
    for (let minute = 1; minute <= 10; minute++) {
      await server.stream.tell(started(), token('Ich '))
      await pass(30_000)
      await server.stream.tell(token('lese …'))
      await pass(30_000)
      await server.stream.end()
    }
    expect(lines().at(-1)).toMatch('<streaming>')
    await server.stream.end(started(), token('Alles gelesen.'), done())
    expect(lines().at(-1)).toBe('Alles gelesen.')
  })

  it('waits while the device is offline or the app is hidden', async () => {
    const { chat, server, setOnline } = await askedAgain()
    const visibility = vi.spyOn(document, 'visibilityState', 'get')
    function setHidden(isHidden: boolean) {
      visibility.mockReturnValue(isHidden ? 'hidden' : 'visible')
      vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden)
      document.dispatchEvent(new Event('visibilitychange'))
    }
    await setOnline(false)
    await server.stream.cut()
    // The resume timer runs out in this time, but finds the device offline and opens nothing.
    await pass(60_000)
    expect(chat.busy).toBe(false)

    setHidden(true)
    await setOnline(true)
    // Back online the run counts as busy again, yet no stream opens until the app is visible.
    expect([chat.busy, server.streams.length]).toEqual([true, 1])
    setHidden(false)
    await settle()
    expect(server.streams).toHaveLength(2)
  })

  it.each([
    ['Etwas', 'Etwas'],
    [' ', ' <error>'],
  ])('asks three times more when a stream closes early, and then takes "%s" as it is', async (text, line) => {
    const { server, lines } = await askedAgain()
    // The first stream and three retries make four. No time passes between them, so the count
    // isn't set back. After the fourth, 'Etwas' stands as the answer, while a blank text becomes
    // an error.
    for (let time = 0; time < 4; time++) await server.stream.end(started(), token(text))
    expect([server.streams.length, lines().at(-1)]).toEqual([4, line])
  })

  it.each([
    [
      'has been answered meanwhile',
      'Und nun?',
      [storedOf('q1', 'Und nun?'), storedOf('a1', 'Jetzt.')],
      'Jetzt.',
    ],
    ['never arrived', 'Und nun?', [], INTERRUPTED_TEXT],
    ['never arrived, and is the same as the last', 'Früher?', [], INTERRUPTED_TEXT],
    [
      'is not the one answered',
      'Und nun?',
      [storedOf('q1', 'Anderes'), storedOf('a1', 'Ja.')],
      INTERRUPTED_TEXT,
    ],
  ])('looks at what is stored when the question %s', async (_, question, added, expected) => {
    const { chat, server } = await askedAgain(question)
    await server.stream.cut()
    await pass(400)
    server.stored.c1 = [...EARLIER, ...added]
    await server.stream.answer(204)
    const answer = chat.messages[3]!
    // The question stays with the failed answer as well.
    expect([answer.error ?? answer.text, answer.question, chat.busy]).toEqual([expected, question, false])
  })

  it('shows an answer once that was stored while its run was lost', async () => {
    const { chat, server, lines } = await askedAgain()
    await server.stream.tell(started(), token('Je'))
    await server.stream.cut()
    server.stored.c1 = [...EARLIER, storedOf('q1', 'Und nun?'), storedOf('a1', 'Jetzt.')]
    // Reopening brings a1 from the store while the run is still due to resume. The thread must not
    // end up with both.
    await chat.open('c1', { force: true })
    await pass(400)
    await server.stream.answer(204)
    expect(lines()).toEqual(['Früher?', 'Damals.', 'Und nun?', 'Jetzt.'])
  })
})

describe('an answer that began elsewhere', () => {
  it('is rebuilt in its place after a reload', async () => {
    const { chat, server, lines } = await chatScene()
    server.stored.c1 = [storedOf('q1', 'Frage'), storedOf('a1', 'Zwei ', { status: 'running' })]
    await chat.open('c1')
    await settle()
    // The stored beginning 'Zwei ' is told again by the stream and replaced, not added to.
    await server.stream.end(started(), token('Zwei '), token('Rechnungen'), done())
    expect(lines()).toEqual(['Frage', 'Zwei Rechnungen'])
  })

  it('is followed from the list, announced once, and not asked for again at once', async () => {
    const { chat, server, toasts } = await chatScene()
    // The conversation isn't open, so its answer is followed out of sight and announced with a
    // toast.
    server.list = [conversationOf('c1', { running: true })]
    await chat.loadConversations()
    await settle()
    await server.stream.end(started(), token('Ja'), done())
    expect([server.streams.length, toasts()]).toEqual([1, ['Antwort fertig: ‚Titel c1‘']])

    await pass(10_000)
    // The list still calls c1 running, so a second stream opens. It names the finished run r1
    // again, and is cut off without another toast.
    await chat.loadConversations()
    await settle()
    await server.stream.tell(started(), done())
    expect([server.streams.length, server.stream.signal?.aborted, toasts()]).toEqual([2, true, []])
  })
})

describe('stopping', () => {
  // r1 is the run that started() names when it is given no id.
  const STOP = 'POST /api/chat/runs/r1/stop'

  it('keeps what has come, and tells the server', async () => {
    const { chat, server, lines } = await askedAgain()
    await server.stream.tell(started(), token('Halb'))
    chat.abort()
    await server.stream.tell(token(' und mehr'))
    expect([lines().at(-1), chat.busy, server.bodiesOf(STOP).length]).toEqual(['Halb<aborted>', false, 1])
  })

  it('reaches the server as soon as that has named the run', async () => {
    const { chat, server, lines } = await askedAgain()
    chat.abort()
    // The server can't be told yet, as the run has no id. The stream is therefore left open until
    // it brings one, while the user already sees the answer as stopped.
    expect([lines().at(-1), chat.busy, server.stream.signal?.aborted]).toEqual(['<aborted>', false, false])
    await server.stream.tell(started(), token('Zu spät'))
    expect([lines().at(-1), server.bodiesOf(STOP).length]).toEqual(['<aborted>', 1])
    expect(server.stream.signal?.aborted).toBe(true)
  })

  it('ends a lost run for good', async () => {
    const { chat, server } = await askedAgain()
    await server.stream.tell(started())
    await server.stream.cut()
    // No stream is open at this moment, so the run ends at once. The time that passes then shows
    // that no resume follows.
    chat.abort()
    await pass(60_000)
    expect([server.streams.length, server.bodiesOf(STOP).length]).toEqual([1, 1])
  })
})

describe('the sign-in', () => {
  it('keeps its runs when only the token is renewed', async () => {
    const { auth, server, lines } = await askedAgain()
    // The same user in the same firm with a new token is still the same session.
    await auth.setSession({ ...sessionOf('mia'), token: 'renewed' })
    await server.stream.end(started(), token('Ja'), done())
    expect(lines().at(-1)).toBe('Ja')
  })

  // A change of user and a change of firm for the same user must both clear the chat.
  it.each([
    ['user', sessionOf('ben')],
    ['firm', sessionOf('mia', 'private')],
  ])('leaves nothing for the next %s', async (_, session) => {
    const { auth, chat, server, toasts } = await askedAgain()
    server.answers['GET /api/chat/start'] = () => ({ cards: [] })
    await chat.loadStart()
    await server.stream.tell(started(), token('Geheim'))
    expect(chat.conversations).toHaveLength(1)

    // The new session's list never arrives, so the empty list below comes from the clearing and
    // not from a reload.
    server.answers['GET /api/conversations'] = () => new Promise(() => {})
    await auth.setSession(session)
    // Long enough for a resume that was left over to show itself as a second stream.
    await pass(60_000)
    expect(server.stream.signal?.aborted).toBe(true)
    expect(chat).toMatchObject({ messages: [], conversations: [], activeId: null, start: null, busy: false })
    expect([toasts(), server.streams.length]).toEqual([[], 1])
  })
})
