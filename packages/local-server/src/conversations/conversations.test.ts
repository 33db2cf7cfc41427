/*
 * Drives a running test server through a member's chat and checks how answers and proposed steps
 * behave across requests. One server and one member chat serve all tests, so what a test leaves
 * behind is still there for the next, even after the restart in between. The first group freezes
 * an answer after its first words to have time to act on it; the second decides on the cards that
 * answers bring. An owner joins in where someone other than the asker has to be turned away.
 */
import { addDays, todayIso, type Card } from '@vandrel/shared'
import { afterAll, beforeAll, describe, expect, it, onTestFinished } from 'vitest'
import { chatOf, startOf, textOf, type Chat } from '../testing/chatOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let chat: Chat

beforeAll(async () => {
  server = await startTestServer()
  chat = await chatOf(server, 'member')
})
afterAll(() => server.stop())

/**
 * Reading a conversation this way also marks it as seen, so a check for `unread: true` must come
 * before it.
 */
const contents = async (id: string) =>
  (await chat.get(`/conversations/${id}`)).messages.map(({ content }: { content: string }) => content)

/**
 * Goes through the list, which leaves `unread` as it is, and gives undefined once the conversation
 * is gone.
 */
const listed = async (wanted: string) =>
  (await chat.get('/conversations')).find(({ id }: { id: string }) => id === wanted)

describe('an answer on its way', () => {
  // Exactly the five words after which a held answer pauses. The space at the end belongs to them,
  // since a run splits its text behind the whitespace.
  const FIRST_WORDS = 'Ich habe in der Ablage '

  async function heldAnswer() {
    // The hold has to be set before the question is sent, or the answer could run past its fifth
    // word. Releasing it when the test finishes, even a failed one, keeps later answers from
    // hanging; a second release does nothing.
    const release = server.holdAnswers()
    onTestFinished(release)
    const stream = await chat.begin({ question: 'Such Hofer' })
    const events = await stream.until((sofar) => textOf(sofar) === FIRST_WORDS)
    return { ...startOf(events), stream, release }
  }

  it('goes on without its asker, and is told again from its start', async () => {
    const { conversationId, runId, stream, release } = await heldAnswer()
    await stream.cut()
    expect(await listed(conversationId)).toMatchObject({ title: 'Such Hofer', running: true })

    // Follows while the answer is still held, so its first events can only come from the run's
    // replay and the rest arrive live after the release.
    const again = await chat.follow(conversationId)
    release()
    const events = await again.until()
    expect(startOf(events).runId).toBe(runId)
    expect(events.at(-1)).toMatchObject({ type: 'done', text: textOf(events) })

    // The order matters here: the list shows the finished answer as unread, `contents` then opens
    // the conversation, and only after that is `unread` false.
    expect(await listed(conversationId)).toMatchObject({ running: false, unread: true })
    expect(await contents(conversationId)).toEqual(['Such Hofer', textOf(events)])
    expect(await listed(conversationId)).toMatchObject({ unread: false })
    expect((await chat.call('GET', `/chat/conversations/${conversationId}/live`)).status).toBe(204)
  })

  it('is stopped by its asker alone, and keeps what was said', async () => {
    const { conversationId, runId, stream, release } = await heldAnswer()
    const owner = await chatOf(server, 'owner')
    // To the owner the member's run looks as if it didn't exist, hence 404 and not 403.
    expect((await owner.call('POST', `/chat/runs/${runId}/stop`)).status).toBe(404)
    expect((await owner.call('GET', `/chat/conversations/${conversationId}/live`)).status).toBe(404)

    await chat.call('POST', `/chat/runs/${runId}/stop`)
    // Released only after the stop: the run wakes from its hold, finds itself over and adds no
    // further word.
    release()
    expect((await stream.until()).at(-1)).toMatchObject({ type: 'stopped' })
    // Another question goes through first, to show that a later run leaves the stopped answer and
    // its five words alone.
    await chat.ask('Hallo', { conversationId })
    const { messages } = await chat.get(`/conversations/${conversationId}`)
    expect(messages[1]).toMatchObject({ status: 'stopped', content: FIRST_WORDS })
  })

  it('ends with its conversation', async () => {
    const { conversationId, stream } = await heldAnswer()
    // Deleting stops the run before the rows go, so the follower still hears a last event although
    // the answer was never released here.
    await chat.call('DELETE', `/conversations/${conversationId}`)
    expect((await stream.until()).at(-1)).toMatchObject({ type: 'stopped' })
    expect(await listed(conversationId)).toBeUndefined()
  })

  it('counts as interrupted after a restart', async () => {
    const { conversationId, stream } = await heldAnswer()
    await stream.cut()
    // The stored message still says `running`, but the run itself was only in memory; the mismatch
    // is what gets told as `interrupted`.
    await server.restart()
    expect(await chat.get(`/conversations/${conversationId}`)).toMatchObject({
      conversation: { running: false },
      messages: [{ role: 'user' }, { status: 'interrupted' }],
    })
  })
})

describe('a step that waits for a yes', () => {
  // Decides as the member unless another chat is given. What `decision` holds is sent next to the
  // step's id.
  const decide = (card: Card | undefined, decision: object, by = chat) =>
    by.call('POST', `/ask/${String(card?.runId)}/confirm`, { stepId: card?.stepId, ...decision })
  const titlesAt = async (path: string, pattern: RegExp) =>
    (await chat.get(path))
      .map(({ title }: { title: string }) => title)
      .filter((title: string) => pattern.test(title))

  it('creates the ticked items, once, and only on the word of who asked', async () => {
    const { cards, conversationId } = await chat.ask('Leg Aufgaben an: Leim kaufen; Leim rühren; Leim lagern')
    const [card] = cards
    expect(await listed(conversationId)).toMatchObject({ waiting: true })
    expect((await decide(card, { approve: true }, await chatOf(server, 'owner'))).status).toBe(404)
    expect((await decide(card, { approve: true, items: [] })).status).toBe(422)
    // Neither the owner's yes nor the yes without items may have created anything by now.
    expect(await titlesAt('/tasks', /^Leim/)).toEqual([])

    // Items are named by their place in the question: '0' is Leim kaufen, '2' is Leim lagern, and
    // the unticked '1', Leim rühren, must not turn up among the tasks.
    const { body } = await decide(card, { approve: true, items: ['0', '2'] })
    expect(body).toMatchObject({ status: 'approved', text: 'Ich habe 2 Aufgaben angelegt.' })
    // A repeated yes reports the state and resumes nothing; the list of titles below still has
    // just two.
    expect((await decide(card, { approve: true })).body).toEqual({ status: 'approved', resumed: false })
    expect(await titlesAt('/tasks', /^Leim/)).toEqual(['Leim kaufen', 'Leim lagern'])
    expect(await chat.get(`/conversations/${conversationId}`)).toMatchObject({
      conversation: { waiting: false },
      messages: [{}, { cards: [{ status: 'approved' }] }, { id: body.messageId }],
    })
  })

  it('takes a no for one step and a corrected yes for the other', async () => {
    const { cards, runId } = await chat.ask(
      'Leg eine Aufgabe an: Prüfer anrufen. Trag eine Frist ein: Prüfung',
    )
    const [task, deadline] = cards
    // The match also fixes the length of the list, so no step from an earlier test may still be
    // waiting. The later step comes first, the reverse of the cards.
    expect(await chat.get('/approvals')).toMatchObject([
      { title: 'Frist eintragen' },
      { title: 'Aufgabe anlegen' },
    ])
    expect((await decide(task, { approve: false })).body.status).toBe('rejected')
    expect((await decide(deadline, { approve: true })).status).toBe(422) // it has no day yet

    const dueDate = addDays(todayIso(), 9)
    // The day arrives by replanning and the title with the yes, so the deadline found below proves
    // that the second input doesn't wipe out the first.
    await chat.call('POST', `/ask/${runId}/replan`, { stepId: deadline?.stepId, inputs: { dueDate } })
    await decide(deadline, { approve: true, inputs: { title: 'Prüfung der Absaugung' } })
    expect(await chat.get('/deadlines')).toContainEqual(
      expect.objectContaining({ title: 'Prüfung der Absaugung', dueDate }),
    )
    expect(await titlesAt('/tasks', /^Prüfer/)).toEqual([])
    expect(await chat.get('/approvals')).toEqual([])
  })

  it('is taken back with its question, and returns with it until the conversation goes on', async () => {
    // This first exchange fills places 0 and 1, so the question about Fegen is `messages[2]` and
    // its answer `messages[3]`. Rewinding to it must leave two messages.
    const { conversationId: id } = await chat.ask('Hallo')
    const { cards } = await chat.ask('Neue Aufgabe: Fegen', { conversationId: id })
    const before = await chat.get(`/conversations/${id}`)
    const rewind = async () =>
      (await chat.call('POST', `/conversations/${id}/rewind`, { messageId: before.messages[2].id })).body
    const undo = ({ rewindId }: { rewindId: string }) =>
      chat.call('POST', `/conversations/${id}/rewind/${rewindId}/undo`)

    const first = await rewind()
    expect([first.text, (await contents(id)).length]).toEqual(['Neue Aufgabe: Fegen', 2])
    expect((await decide(cards[0], { approve: true })).status).toBe(404)
    await undo(first)
    // Equal as a whole, so the card of the returned answer must be waiting again too.
    expect((await chat.get(`/conversations/${id}`)).messages).toEqual(before.messages)

    const second = await rewind()
    // A new question after the rewind closes the way back, and undoing is refused with 409.
    await chat.ask('Hallo', { conversationId: id })
    expect((await undo(second)).status).toBe(409)
  })
})
