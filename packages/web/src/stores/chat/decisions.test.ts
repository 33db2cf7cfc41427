/*
 * Drives the chat store against a scripted server and compares the thread that is shown with the
 * requests that went out. A scene opens a chat, `server.answers` holds a reply for a route,
 * `server.stream` tells the events of a running answer, and `server.stored` is what the server
 * knows of a conversation. The tests cover deciding a waiting step, rewinding a thread and running
 * an action. Much of their weight lies on lost answers and repeated presses, where device and
 * server can disagree about what has happened.
 */
import { ALL_BUILT_IN_ACTIONS } from '@vandrel/shared/actions'
import { describe, expect, it, vi } from 'vitest'
import { chatScene, done, pass, refusal, settle, started, storedOf, token } from '@/testing/chatScene'
import { offlinePrompt } from './offlinePrompt'
import { stashPendingAction, takePendingAction } from './pendingAction'

/**
 * Serves as the key for scripting the reply and for reading back the bodies sent, so its run id
 * has to match the `runId` of `CARD`.
 */
const CONFIRM = 'POST /api/ask/r1/confirm'
const ASKS = {
  type: 'confirm' as const,
  step: { id: 's1', tool: 'task', label: 'Aufgabe', preview: { title: 'Anlegen?', rows: [] } },
}
/**
 * A function, because the body of a Response can be read just once and a test may need several of
 * them.
 */
const gone = () => Response.json({ error: { code: 'not_found' } }, { status: 404 })
/**
 * Names the same step as `ASKS` and has no status, which counts as open. Tests therefore expect a
 * decision to show in both places, whichever of the two was pressed.
 */
const CARD = { id: 'k1', kind: 'confirm', runId: 'r1', stepId: 's1' } as const

/** Pendro waits for a yes, in the answer and on a card. */
async function waitingForYes() {
  // Message 0 is the question and message 1 its answer, which now holds the open step both as a
  // confirm and as a card.
  const scene = await chatScene()
  await scene.ask('Leg an')
  await scene.server.stream.tell(started(), ASKS, { type: 'card', card: CARD })
  return { ...scene, answer: scene.chat.messages[1]! }
}

describe('a step that waits', () => {
  it('is decided once, and stays decided when its stream is told again', async () => {
    const { chat, server, answer } = await waitingForYes()
    await Promise.all([chat.confirm(answer.key, 's1', true), chat.confirm(answer.key, 's1', true)])
    expect(server.bodiesOf(CONFIRM)).toEqual([{ stepId: 's1', approve: true }])

    // The stream is told again from its start, with the question and the card both open as before.
    // The decision noted under run and step has to be laid over them, or the approved step would
    // ask once more.
    await server.stream.cut()
    await pass(400)
    await server.stream.end(started(), ASKS, { type: 'card', card: CARD }, done())
    expect(answer).toMatchObject({ confirms: [{ state: 'approved' }], cards: [{ status: 'approved' }] })
  })

  it('shows what was decided on another device first', async () => {
    const { chat, server, answer } = await waitingForYes()
    // The user says no, but the server reports an earlier yes: its status wins over the one that
    // was pressed.
    server.answers[CONFIRM] = () => ({ status: 'approved' })
    await chat.confirm(answer.key, 's1', false)
    expect(answer).toMatchObject({ confirms: [{ state: 'approved' }], cards: [{ status: 'approved' }] })
  })

  it.each([1, 2])(
    'was taken when %i answers to a yes got lost, and the server knows it no longer',
    async (lost) => {
      const { chat, server, answer } = await waitingForYes()
      const lose = () => Promise.reject(new TypeError('Failed to fetch'))
      // With two lost answers the first press fails although it has asked again by itself, and the
      // second press meets the 404. A lost connection leaves open whether the yes arrived, so a
      // later 404 is read as a step already carried out.
      server.answers[CONFIRM] = () => (server.bodiesOf(CONFIRM).length > lost ? gone() : lose())
      const press = () => chat.confirmCard(answer.key, CARD, true)
      await press().catch(press)
      expect(answer).toMatchObject({ confirms: [{ state: 'approved' }], cards: [{ status: 'approved' }] })
    },
  )

  it('was not taken when a restarting server never got the yes, and knows it no longer', async () => {
    const { chat, server, answer } = await waitingForYes()
    // A single press sends twice here: first a 502, then a 404. Unlike a broken connection, the
    // 502 does not count as a yes that may have arrived, so the step ends as expired and the 404
    // reaches the caller.
    server.answers[CONFIRM] = () =>
      server.bodiesOf(CONFIRM).length > 1 ? gone() : new Response('Bad Gateway', { status: 502 })
    await expect(chat.confirmCard(answer.key, CARD, true)).rejects.toMatchObject({ status: 404 })
    expect(answer.cards).toMatchObject([{ status: 'expired' }])
  })

  it.each([
    [404, 'expired', 'expired'],
    [500, 'pending', undefined],
  ])('is after status %i %s, and the caller hears of it', async (status, state, cardStatus) => {
    const { chat, server, answer } = await waitingForYes()
    server.answers[CONFIRM] = () => refusal(status)
    await expect(chat.confirm(answer.key, 's1', true)).rejects.toMatchObject({ status })
    await expect(chat.confirmCard(answer.key, CARD, true)).rejects.toMatchObject({ status })
    // A 404 closes the step for good, while a 500 leaves it open to another try. In both cases
    // `busyCards` must be empty again, so that the card does not stay blocked.
    expect([answer.confirms[0]?.state, answer.cards[0]?.status, answer.busyCards]).toEqual([
      state,
      cardStatus,
      [],
    ])
  })

  it.each([
    [true, { stepId: 's1', approve: true, items: ['i'], inputs: { a: 1 } }, 'approved'],
    [false, { stepId: 's1', approve: false }, 'rejected'],
  ])('takes choices along only with a yes: %s', async (approve, body, status) => {
    const { chat, server, answer } = await waitingForYes()
    const press = () => chat.confirmCard(answer.key, CARD, approve, { items: ['i'], inputs: { a: 1 } })
    // Both presses start before either is answered, yet one body is expected. With a no, `items`
    // and `inputs` are left out of it.
    await Promise.all([press(), press()])
    expect([server.bodiesOf(CONFIRM), answer.cards[0]?.status]).toEqual([[body], status])
  })

  it('shows what follows without the decided card, and only in its own conversation', async () => {
    const { chat, server, answer, lines } = await waitingForYes()
    const notice = { id: 'n', kind: 'notice', tone: 'success', text: 'Alles erledigt für heute.' }
    // The card 'again' has another id but the same run and step, so it has to be dropped along
    // with `CARD`; comparing ids would let it through. Just the notice remains.
    server.answers[CONFIRM] = () => ({ text: 'Angelegt.', cards: [CARD, { ...CARD, id: 'again' }, notice] })
    await chat.confirmCard(answer.key, CARD, true)
    expect(chat.messages[2]).toMatchObject({ text: 'Angelegt.', cards: [notice] })
    expect(chat.celebrateTick).toBe(1)

    // `startNew` runs before `late` is awaited, so the confirmation finishes when another thread
    // is open and must not write a line into it.
    const late = chat.confirmCard(answer.key, CARD, true)
    chat.startNew()
    await late
    expect(lines()).toEqual([])
  })

  it('can be approved outside the chat, and the answer goes on in the thread', async () => {
    const { chat, server, answer, lines } = await waitingForYes()
    await server.stream.end(token('Soll ich?'), done('a1', { cards: [CARD] }))
    // `resumed` brings no text of its own: the rest comes through a new stream, as run r2. The
    // card still belongs to r1 and has to be marked there.
    server.answers[CONFIRM] = () => ({ resumed: true })
    const approval = { ...CARD, conversationId: 'c1', conversationTitle: null, title: '', rows: [] }
    await chat.decideApproval(approval, true)
    await settle()
    await server.stream.end(started('r2'), token('Erledigt.'), done('a2'))
    expect([lines(), answer.cards[0]?.status]).toEqual([['Leg an', 'Soll ich?', 'Erledigt.'], 'approved'])
  })
})

describe('rewinding', () => {
  const REWIND = 'POST /api/conversations/c1/rewind'

  it('learns the id of a fresh question, cuts the thread there, and can be undone', async () => {
    const { chat, server, ask, lines } = await chatScene()
    await ask('Eins')
    await server.stream.end(started(), token('A'), done())
    const photo = { id: 'card', kind: 'documents' as const, documentIds: ['photo'] }
    // The thread was built live, so the id 'q1' is known from the stored messages alone; the
    // rewind must look it up there before it can send it as `messageId`. Rewinding to an answer
    // instead of a question gives null.
    server.stored.c1 = [storedOf('q1', 'Eins', { cards: [photo] }), storedOf('a1', 'A')]
    server.answers[REWIND] = () => ({ text: 'Eins', rewindId: 'w' })
    expect(await chat.rewindTo(chat.messages[1]!.key)).toBeNull()

    const rewound = await chat.rewindTo(chat.messages[0]!.key)
    expect([rewound?.text, lines(), server.bodiesOf(REWIND)]).toEqual(['Eins', [], [{ messageId: 'q1' }]])
    expect(rewound?.documentIds).toEqual(['photo'])
    await rewound?.undo()
    expect([lines(), server.bodiesOf(`${REWIND}/w/undo`).length]).toEqual([['Eins', 'A'], 1])
  })

  it('shows what was brought back with a lost answer, though it can be brought back only once', async () => {
    const { chat, server, lines } = await chatScene()
    const stored = [storedOf('q1', 'Eins'), storedOf('a1', 'A')]
    server.stored.c1 = stored
    await chat.open('c1')
    server.answers[REWIND] = () => ((server.stored.c1 = []), { text: 'Eins', rewindId: 'w' })
    const rewound = await chat.rewindTo(chat.messages[0]!.key)
    // The first undo restores the messages and then loses its answer, so it fails with a network
    // error. The second gets a 404, since `stored` is already back, and must resolve and show the
    // thread all the same.
    server.answers[`${REWIND}/w/undo`] = () => {
      if (server.stored.c1 === stored) return refusal(404)
      server.stored.c1 = stored
      throw new TypeError('Failed to fetch')
    }
    await expect(rewound?.undo()).rejects.toMatchObject({ code: 'network' })
    await rewound?.undo()
    expect(lines()).toEqual(['Eins', 'A'])
  })

  it('goes on when the first answer gets lost, since the server has taken the question out', async () => {
    const { chat, server, lines } = await chatScene()
    server.stored.c1 = [storedOf('q1', 'Eins'), storedOf('a1', 'A')]
    await chat.open('c1')
    const lost = vi.fn().mockRejectedValueOnce(new TypeError('Failed to fetch'))
    // The single rejection queued before is used up first, so the text can come only from a second
    // request made within the same `rewindTo`.
    server.answers[REWIND] = lost.mockResolvedValue({ text: 'Eins', rewindId: 'w' })
    expect([(await chat.rewindTo(chat.messages[0]!.key))?.text, lines()]).toEqual(['Eins', []])
  })

  it('takes nothing back that was asked on another device since, and shows it', async () => {
    const { chat, server, lines } = await chatScene()
    server.stored.c1 = [storedOf('q1', 'Eins'), storedOf('a1', 'A')]
    await chat.open('c1')
    // Added after the thread was opened, so the device has yet to learn of them. The retry must
    // find them before it sends a rewind, because cutting at 'Eins' would take 'Zwei' away as
    // well.
    server.stored.c1.push(storedOf('q2', 'Zwei'), storedOf('a2', 'B'))
    await expect(chat.retry(chat.messages[1]!.key)).rejects.toThrow('ging inzwischen')
    expect([lines(), server.bodiesOf(REWIND)]).toEqual([['Eins', 'A', 'Zwei', 'B'], []])
  })

  it('never takes another question for one that the server has not stored', async () => {
    const { chat, server, ask } = await chatScene()
    await ask('Verloren')
    await server.stream.cut()
    await ask('Angekommen')
    await server.stream.end(started(), done())
    server.stored.c1 = [storedOf('q1', 'Angekommen'), storedOf('a1', 'A')]
    // 'Verloren' is first in the thread, and 'Angekommen' is the first one stored. Matching by
    // position would send 'q1' and cut out the wrong question; the result has to be null, with no
    // request sent.
    expect([await chat.rewindTo(chat.messages[0]!.key), server.bodiesOf(REWIND)]).toEqual([null, []])
  })
})

describe('an action', () => {
  // Picks a built-in action whose prompt really contains the placeholder of its first input, so
  // that filling it shows in the question.
  const withInput = (kind: string) =>
    ALL_BUILT_IN_ACTIONS.find(
      ({ inputs, prompt }) => inputs[0]?.kind === kind && prompt.includes(`{${inputs[0].key}}`),
    )!

  it('is asked as the server has filled it', async () => {
    const { chat, server } = await chatScene()
    chat.pushLocal('Vorher')
    const conversationHint = {
      newConversation: true,
      title: 'Mahnen',
      attachments: ['d'],
      context: { caseId: 'k' },
    }
    // The title in the hint replaces that of the action as the label, and `newConversation` clears
    // 'Vorher' from the thread before the question is asked.
    server.answers['POST /api/actions/x/run'] = () => ({ prompt: 'Mahne Ott', conversationHint })
    void chat.runAction({ id: 'x', title: 'Mahnung' }, { wer: 'Ott' })
    await settle()
    expect(server.asked).toEqual([
      { question: 'Mahne Ott', label: 'Mahnen', attachments: ['d'], context: { caseId: 'k' }, actionId: 'x' },
    ])
    expect(chat.messages.map(({ label }) => label)).toEqual(['Mahnen', null])
  })

  it('is not lost during another answer once it was entered, but a second tap asks nothing twice', async () => {
    const { chat, server, ask, lines } = await chatScene()
    await ask('Erst das')
    await server.stream.tell(started())
    const filled = { prompt: 'Mahne Ott', conversationHint: { actionId: 'x' } }
    // Without a filled prompt this counts as a mere tap and is dropped while an answer is running.
    // The next call brings one, so it is kept as a pending line and not yet sent.
    await chat.runAction({ id: 'x', title: 'Mahnung' })
    await chat.runAction({ id: 'x', title: 'Mahnung' }, {}, [], {}, filled)
    expect([server.asked.length, lines().slice(2)]).toEqual([1, ['Mahne Ott<pending>']])

    // A new conversation does not have to wait for the running answer: this question goes out at
    // once and heads a fresh thread.
    const conversationHint = { ...filled.conversationHint, newConversation: true }
    void chat.runAction({ id: 'x', title: 'Mahnung' }, {}, [], {}, { prompt: 'Mahne Vogt', conversationHint })
    await settle()
    expect([server.asked[1]?.question, lines()[0]]).toEqual(['Mahne Vogt', 'Mahne Vogt'])
  })

  it('is filled on the device when the server gives no answer, but not when it refuses', async () => {
    const { chat, server } = await chatScene()
    const action = withInput('photo')
    const run = `POST /api/actions/${action.id}/run`
    server.answers[run] = () => refusal(403)
    await expect(chat.runAction(action)).rejects.toMatchObject({ status: 403 })

    // No reply at all lets the device fill the prompt itself, whereas the 403 above was a decision
    // and is passed on. Two files call for the plural in the text.
    server.answers[run] = () => Promise.reject(new TypeError('Failed to fetch'))
    void chat.runAction(action, {}, [new File(['a'], 'a'), new File(['b'], 'b')])
    await vi.waitFor(() => expect(server.asked).toHaveLength(1))
    expect(server.asked[0]?.question).toContain('die angehängten Fotos')
    expect(server.uploads.map(({ fields }) => fields.source)).toEqual(['camera', 'camera'])
  })

  it('is asked with what was entered when only the server could fill it', async () => {
    const { chat, server } = await chatScene()
    // 'eigen-1' is not built in, so the device has no prompt for it and falls back to the title,
    // with the entered text on the next line.
    server.answers['POST /api/actions/eigen-1/run'] = () => Promise.reject(new TypeError('Failed to fetch'))
    void chat.runAction({ id: 'eigen-1', title: 'Notiz' }, { text: 'Kran' }, [], { text: 'Kran' })
    await vi.waitFor(() => expect(server.asked).toMatchObject([{ question: 'Notiz\nKran', label: 'Notiz' }]))
  })

  it('is filled whole, with a label in place of its value', async () => {
    const { id, inputs } = withInput('text')
    const [key, long] = [inputs[0]!.key, 'x'.repeat(3000)]
    // The label stands in for the raw value 'roh', and its 3000 characters must not be cut.
    expect(await offlinePrompt(id, { [key]: 'roh' }, 0, { [key]: long })).toContain(long)
    expect(await offlinePrompt('eigen-1', {}, 0)).toBeNull()
  })

  it('waits five minutes for the chat, and is handed over once', () => {
    const stashed = stashPendingAction({ prompt: 'Los', conversationHint: { actionId: 'x' } }, 0)
    // Neither a wrong id nor a late call uses the stash up: it can still be taken afterwards at
    // exactly 300,000 ms, the last moment allowed. Taking it empties the stash, so the call after
    // that gets null even at time 0.
    expect([takePendingAction('y', 0), takePendingAction('x', 301_000)]).toEqual([null, null])
    expect([takePendingAction('x', 300_000), takePendingAction('x', 0)]).toEqual([stashed, null])
  })
})
