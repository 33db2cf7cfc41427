/*
 * Runs the chat store against a simulated server, network, clock and storage, and checks what
 * becomes of questions that can't go out at once. Most tests build a scene, ask something, change
 * the network, session or window, and then compare three views: the lines in the thread, the texts
 * in local storage and the requests the server received. Streams are told, ended or cut by hand,
 * so each step of an answer is under the test's control. The last table checks the sick note
 * detection that marks uploads as confidential.
 */
import { describe, expect, it, vi } from 'vitest'
import { setUnauthorizedHandler } from '@/api/client'
import { ApiError } from '@/api/errors'
import { sessionOwner } from '@/api/session'
import { formatDate } from '@/platform/time'
import { chatScene, conversationOf, done, pass, settle, started, storedOf, token } from '@/testing/chatScene'
import { noNetwork } from '@/testing/failures'
import { lateAnswer } from '@/testing/lateAnswer'
import { sessionOf } from '@/testing/sessions'
import { isSickNoteText } from './isSickNoteText'
import { saveFile } from './sendingFiles'

type Upload = ReturnType<typeof lateAnswer<void>>

const file = (name: string) => new File([name], name, { type: 'application/pdf' })
/**
 * Reads the raw storage instead of the store, which shows what would outlast a closed window. A
 * missing entry counts as an empty list.
 */
const storedTexts = () =>
  JSON.parse(localStorage.getItem('zandro.chat.outbox') ?? '[]').map(({ text }: { text: string }) => text)

/** Mia has asked without network. */
async function askedOffline(...questions: string[]) {
  const scene = await chatScene()
  // The scene begins online and loses its network before the first question, so everything asked
  // here has to wait.
  await scene.setOnline(false)
  for (const question of questions) await scene.ask(question)
  return scene
}

describe('questions asked offline', () => {
  it('go out in their order into one conversation, each answer below its question', async () => {
    const { chat, server, lines, setOnline } = await askedOffline('Eins', 'Zwei')
    expect([lines(), chat.pendingCount]).toEqual([['Eins<pending>', 'Zwei<pending>'], 2])

    await setOnline(true)
    await server.stream.tell(started(), token('A'))
    // 'Zwei' still waits although the network is back: the outbox sends the next question only
    // when the answer before it has ended.
    expect(lines()).toEqual(['Eins', 'A<streaming>', 'Zwei<pending>'])
    await server.stream.end(done())
    await server.stream.end(started('r2'), token('B'), done('a2'))
    // Both were asked without a conversation. The second gets 'c1' from the run of the first, or
    // it would begin a conversation of its own.
    expect(server.asked).toEqual([{ question: 'Eins' }, { question: 'Zwei', conversationId: 'c1' }])
    expect([lines(), storedTexts()]).toEqual([['Eins', 'A', 'Zwei', 'B'], []])
  })

  it('go out in the background, as they were asked, when another conversation is open', async () => {
    const { chat, server, ask, lines, toasts, setOnline } = await askedOffline()
    chat.setModel('smart')
    await ask('Eins')
    await ask('Zwei')
    // The model is changed after asking, and both requests below still carry 'smart': the choice
    // is kept with the question, not read when it is sent.
    chat.setModel('fast')
    server.stored.other = []
    await chat.open('other')
    await setOnline(true)
    await server.stream.end(started(), token('A'), done())
    expect(server.asked).toEqual([
      { question: 'Eins', model: 'smart' },
      { question: 'Zwei', model: 'smart', conversationId: 'c1' },
    ])
    // The open conversation stays empty, and a toast tells of the answer instead. There is only
    // one, since the answer to 'Zwei' has not ended yet.
    expect([lines(), toasts()]).toEqual([[], ['Antwort fertig: ‚Eins‘']])
  })

  it.each(['another conversation', 'another screen'])(
    'wait again when the line does not carry them while the user looks at %s',
    async (place) => {
      const { chat, server, toasts, setOnline } = await askedOffline('Eins', 'Zwei')
      server.stored.other = []
      if (place === 'another screen') chat.setViewing(false)
      else await chat.open('other')
      await setOnline(true)
      // The line breaks before the server has told of a run, so the question counts as unsent and
      // returns to the outbox without a toast.
      await server.stream.cut()
      expect([storedTexts(), server.streams.length, toasts()]).toEqual([['Eins', 'Zwei'], 1, []])
      // With 'other' open the thread is empty and this holds trivially; it tells something only
      // for the other screen.
      expect(chat.messages.every(({ pending }) => pending)).toBe(true)

      // After 15 seconds the outbox tries 'Eins' again. The 400 is a refusal and not a lost line,
      // so 'Eins' is dropped with a toast and 'Zwei' moves up, which makes three requests in all.
      await pass(15_000)
      await server.stream.answer(400)
      expect(toasts()).toEqual(['‚Eins‘ wurde nicht gesendet. Das geht gerade nicht.'])
      expect(server.asked.map(({ question }) => question)).toEqual(['Eins', 'Eins', 'Zwei'])
    },
  )

  it('wait again when the line does not carry them before the user’s eyes', async () => {
    const { server, lines, setOnline } = await askedOffline('Eins', 'Zwei')
    await setOnline(true)
    await server.stream.cut()
    expect([lines(), storedTexts()]).toEqual([
      ['Eins<pending>', 'Zwei<pending>'],
      ['Eins', 'Zwei'],
    ])
    // Only 'Eins' is tried again. 'Zwei' must not overtake it, as it belongs below it in the same
    // conversation.
    await pass(15_000)
    expect(server.asked.map(({ question }) => question)).toEqual(['Eins', 'Eins'])
  })

  it('can be discarded, and their files with them', async () => {
    const { chat, server, lines, setOnline } = await askedOffline()
    await chat.send('Eins', [file('a')])
    // The question is found by its local key, because it has no id from the server while it waits.
    await chat.discardPending(chat.messages[0]!.key)
    await setOnline(true)
    expect([lines(), storedTexts(), server.asked, server.uploads]).toEqual([[], [], [], []])
  })

  it('take a scan with them that the server has refused', async () => {
    const { chat, offline, server, ask } = await chatScene()
    server.beforeUpload = () => Promise.reject(new ApiError(415, 'type', 'Das geht nicht.'))
    // This answer stays under way, so 'Zwei' has to wait and can still be discarded after its scan
    // was refused.
    await ask('Eins')
    await chat.send('Zwei', [file('a')], { source: 'camera' })
    // A refused scan stays in the queue as failed, so discarding the question must remove it there
    // too, or it would be left without an owner.
    expect(offline.failedCount).toBe(1)
    await chat.discardPending(chat.messages.find(({ pending }) => pending)!.key)
    expect(offline.items).toEqual([])
  })

  it.each([
    ['user', sessionOf('ben')],
    ['firm', sessionOf('mia', 'private')],
  ])('are not seen, sent or lost by another %s', async (_, session) => {
    const { auth, server, ask, lines, setOnline } = await askedOffline('Von Mia')
    await auth.setSession(session)
    await ask('Danach')
    // Both questions lie in the same storage, but the thread shows only those of the current
    // session. The second case is the same user in another firm, so the user's id alone is not
    // enough to tell owners apart.
    expect([lines(), storedTexts()]).toEqual([['Danach<pending>'], ['Von Mia', 'Danach']])
    await setOnline(true)
    await server.stream.end(started(), done())
    expect(server.asked).toEqual([{ question: 'Danach' }])

    // Once Mia is back in her first session, her question goes out by itself, without another
    // change of the network.
    await auth.setSession(sessionOf('mia'))
    await settle()
    expect(server.stream.request).toEqual({ question: 'Von Mia' })
  })

  it.each([
    ['the sign-in has run out', 401],
    ['the user signs out', null],
  ])('wait for their owner when %s before the server has taken them', async (_, status) => {
    const { auth, server, ask, setOnline } = await askedOffline('Eins')
    await pass(1000)
    await ask('Zwei')
    // Ties a 401 to the logout, as both cases must end signed out with the questions still stored.
    setUnauthorizedHandler(auth.logout)
    await setOnline(true)
    if (status) await server.stream.answer(status)
    else await auth.logout()
    await settle()
    // Sorted, because the order in storage after the return is not what this test is about.
    expect([auth.isAuthenticated, storedTexts().sort()]).toEqual([false, ['Eins', 'Zwei']])

    await auth.setSession(sessionOf('mia'))
    await settle()
    // 'Eins' appears twice since its first request was never confirmed. 'Zwei' is missing because
    // the second attempt has no answer yet.
    expect(server.asked).toEqual([{ question: 'Eins' }, { question: 'Eins' }])
  })

  it('go out once, and one after the other, when two windows know them', async () => {
    const first = await askedOffline('Eins', 'Zwei')
    const second = await first.openWindow({ online: false })
    // Both windows get their network at the same moment and know the same stored questions, so
    // without agreement between them 'Eins' would be asked twice.
    await Promise.all([first.setOnline(true), second.setOnline(true)])
    expect(first.server.asked).toEqual([{ question: 'Eins' }])

    await first.server.stream.end(started(), done())
    await first.server.stream.end(started('r2'), done('a2'))
    expect(first.server.asked).toEqual([{ question: 'Eins' }, { question: 'Zwei', conversationId: 'c1' }])
    // The lines of both windows taken together hold each question once. The empty texts are the
    // answers, for which no token was sent.
    expect([...first.lines(), ...second.lines()]).toEqual(['Eins', '', 'Zwei', ''])
  })

  it('go out in their order also after the holidays, and tell their day', async () => {
    const { close, openWindow, ask, server } = await askedOffline('Eins')
    await pass(1000)
    await ask('Zwei')
    close()
    // Taken before the clock jumps by 14 days, as the questions must name the day on which they
    // were asked, not the day on which they are sent.
    const day = formatDate(Date.now())
    vi.setSystemTime(Date.now() + 14 * 86_400_000)
    const { lines } = await openWindow()
    await server.stream.end(started(), done())
    await settle()
    const questions = [`Eins (gefragt am ${day})`, `Zwei (gefragt am ${day})`]
    expect(server.asked.map(({ question }) => question)).toEqual(questions)
    // The lines also hold answers, so this checks only that the dated questions are among them.
    expect(lines()).toEqual(expect.arrayContaining(questions))
  })

  it('find the answer that got lost before midnight', async () => {
    const { chat, server, lines, setOnline } = await askedOffline('Eins')
    chat.setViewing(false)
    await setOnline(true)
    // The line is cut before any event arrives, yet the server has the question and its answer.
    // The chat can learn this only from the stored conversation.
    await server.stream.cut()
    const createdAt = new Date().toISOString()
    server.list = [conversationOf('c1', { updatedAt: createdAt })]
    server.stored.c1 = [storedOf('q1', 'Eins', { createdAt }), storedOf('a1', 'A', { createdAt })]
    await setOnline(false)
    // A full day offline moves the date on. A question sent on a later day gets its day added,
    // while the stored text is plain 'Eins', and the two must still be recognised as the same.
    await pass(86_400_000)
    await setOnline(true)
    await server.stream.answer(204)
    // One request in all: the lost answer is shown, and the question is not asked a second time.
    expect([server.asked, lines().at(-1)]).toEqual([[{ question: 'Eins' }], 'A'])
  })

  it('are kept in memory when the device is full', async () => {
    const { server, ask, setOnline } = await askedOffline()
    // Every write fails and every read finds nothing, so a question that still goes out can only
    // come from memory.
    const setItem = () => {
      throw new DOMException('Full', 'QuotaExceededError')
    }
    vi.stubGlobal('localStorage', { getItem: () => null, setItem })
    await ask('Eins')
    await setOnline(true)
    await server.stream.end(started(), done())
    expect(server.asked).toEqual([{ question: 'Eins' }])
  })
})

describe('a question with files', () => {
  it('is asked with the documents that have arrived, each once', async () => {
    const { chat, server, toasts } = await chatScene()
    server.beforeUpload = ({ name }) =>
      name === 'b' && Promise.reject(new ApiError(415, 'type', 'Das geht nicht.'))
    // 'doc-a' is given here and is also the id that the upload of 'a' gets, so the request has to
    // name it once. 'b' is refused and adds nothing.
    void chat.send('Krankmeldung', [file('a'), file('b')], { attachments: ['doc-a', 'x'], caseId: 'k' })
    expect(chat.busy).toBe(true)
    await vi.waitFor(() =>
      expect(server.asked).toEqual([{ question: 'Krankmeldung', attachments: ['doc-a', 'x'] }]),
    )

    // `confidential` comes from the question's text, as 'Krankmeldung' reads like a sick note. The
    // list has one entry because the refused file never arrived.
    expect(server.uploads).toMatchObject([
      { fields: { source: 'upload', caseId: 'k', confidential: 'sick' } },
    ])
    expect(chat.messages[0]).toMatchObject({
      pending: false,
      attachments: [
        { status: 'sent', documentId: 'doc-a' },
        { status: 'error', error: 'Das geht nicht.' },
      ],
    })
    expect(toasts()).toEqual(['Das geht nicht.'])
    expect(storedTexts()).toEqual([])
  })

  it('files them in the project that it is about, also those that were saved before', async () => {
    const { chat, server } = await chatScene()
    const photo = file('a')
    // Saved without a project beforehand. Sending the same file must add the project to the saved
    // entry, not only to the new file 'b'.
    await saveFile(photo, { source: 'camera' }, sessionOwner())
    void chat.send('Fotos vom Tag', [photo, file('b')], { source: 'camera', context: { caseId: 'k' } })
    await vi.waitFor(() => expect(server.uploads).toHaveLength(2))
    expect(server.uploads).toMatchObject([{ fields: { caseId: 'k' } }, { fields: { caseId: 'k' } }])
  })

  it('is not asked when neither text nor file is left', async () => {
    const { chat, server, lines } = await chatScene()
    server.beforeUpload = () => Promise.reject(new ApiError(415, 'type', 'Das geht nicht.'))
    await chat.send(' ', [file('a')])
    // The text is blank and the only file was refused, so nothing remains to ask. The message
    // stays in the thread, but the chat is free again and nothing waits in storage.
    expect([lines(), server.asked, chat.busy, storedTexts()]).toEqual([[''], [], false, []])
  })

  it('outlasts the app without network: one question, one file', async () => {
    const { chat, server, close, openWindow } = await askedOffline()
    await chat.send('Leg das ab', [file('a')])
    expect(chat.messages).toMatchObject([{ pending: true, attachments: [{ status: 'queued' }] }])
    close()

    const next = await openWindow()
    await vi.waitFor(() => expect(server.asked).toEqual([{ question: 'Leg das ab', attachments: ['doc-a'] }]))
    expect(server.uploads).toHaveLength(1)
    expect(next.chat.messages[0]).toMatchObject({ pending: false, attachments: [{ status: 'sent' }] })
  })

  it('waits on the device for the end of another answer, also when the app is closed before', async () => {
    const { chat, server, ask, lines, close, openWindow } = await chatScene()
    await ask('Erst das')
    await server.stream.tell(started())
    await chat.send('Leg das ab', [file('a')])
    // Index 2 because the first question and its unfinished answer come before it.
    expect([lines()[2], storedTexts()]).toEqual(['Leg das ab<pending>', ['Leg das ab']])

    close()
    // For the new window the first answer is still running on the server. It must join that stream
    // and hold the stored question back until the end, so the count of questions stays at 1 for
    // now.
    server.list = [conversationOf('c1', { running: true })]
    await openWindow()
    await vi.waitFor(() => expect(server.stream.path).toContain('/live'))
    await settle()
    expect(server.asked).toHaveLength(1)

    await server.stream.end(started(), done())
    await vi.waitFor(() =>
      expect(server.asked[1]).toMatchObject({ conversationId: 'c1', attachments: ['doc-a'] }),
    )
    expect(server.uploads).toHaveLength(1)
  })

  it('is on the device during the upload, and stays in its conversation when the user moves on', async () => {
    const { chat, server, lines } = await chatScene()
    server.stored = { c1: [], other: [] }
    await chat.open('c1')
    const upload = lateAnswer<void>()
    server.beforeUpload = () => upload.promise
    void chat.send('Leg das ab', [file('a')])
    // The text is stored before the upload has ended, so a window closed at this point would not
    // lose it.
    await vi.waitFor(() => expect(storedTexts()).toEqual(['Leg das ab']))

    await chat.open('other')
    upload.give()
    // The conversation is fixed when the question is sent: it goes to 'c1' although 'other' is
    // open by now.
    await vi.waitFor(() =>
      expect(server.asked).toMatchObject([{ conversationId: 'c1', attachments: ['doc-a'] }]),
    )
    expect(lines()).toEqual([])
  })

  it('is given back when it is stopped, and sends nothing twice when it is asked after all', async () => {
    const { chat, offline, server, lines } = await chatScene()
    const upload = lateAnswer<void>()
    server.beforeUpload = ({ name }) => name === 'b' && upload.promise
    const files = [file('a'), file('b'), file('c')]
    const sending = chat.send('Leg das ab', files)
    await vi.waitFor(() => expect(chat.messages[0]?.attachments[0]?.status).toBe('sent'))

    // The first abort hands back the text and the very same files; the second finds nothing left
    // to give back. At this point 'a' has arrived and 'b' hangs.
    expect([chat.abort(), chat.abort()]).toEqual([{ text: 'Leg das ab', files }, null])
    await expect(sending).rejects.toThrow('abort')
    expect([lines(), storedTexts(), chat.busy, offline.items]).toEqual([[], [], false, []])

    server.beforeUpload = () => undefined
    void chat.send('Leg das weg', files)
    await vi.waitFor(() =>
      expect(server.asked).toEqual([{ question: 'Leg das weg', attachments: ['doc-a', 'doc-b', 'doc-c'] }]),
    )
    // 'a' is not uploaded again although its question was stopped: the same file object is
    // recognised, and its document goes with the new question.
    expect(server.uploads.map(({ name }) => name)).toEqual(['a', 'b', 'c'])
  })

  it('leaves its scans to the queue when it is stopped', async () => {
    const { chat, server } = await chatScene()
    const upload = lateAnswer<void>()
    server.beforeUpload = () => upload.promise
    const sending = chat.send('Leg das ab', [file('a'), file('b')], { source: 'camera' })
    await vi.waitFor(() => expect(storedTexts()).toEqual(['Leg das ab']))
    chat.abort()
    await expect(sending).rejects.toThrow('abort')

    upload.give()
    // Scans are uploaded even though their question was stopped, unlike the picked files of the
    // test before. Their order is left open, hence the sorting.
    await vi.waitFor(() => expect(server.uploads.map(({ name }) => name).sort()).toEqual(['a', 'b']))
    expect([server.asked, storedTexts()]).toEqual([[], []])
  })

  it.each([
    ['arrives', (upload: Upload) => upload.give(), 'Leg das ab'],
    ['is refused', (upload: Upload) => upload.refuse(new ApiError(415, 'type', 'Das geht nicht.')), 'Und?'],
  ])('holds back the next question until its photo %s', async (_, end, first) => {
    const { chat, server, ask, setOnline } = await askedOffline()
    await chat.send('Leg das ab', [file('a')], { source: 'camera' })
    await ask('Und?')
    const upload = lateAnswer<void>()
    server.beforeUpload = () => upload.promise
    await setOnline(true)
    // The network is back, but the photo is still on its way. 'Und?' has no files and could go,
    // yet it must not overtake the question before it.
    expect(server.asked).toEqual([])

    end(upload)
    await vi.waitFor(() => expect(server.asked).toMatchObject([{ question: first }]))
  })

  it('goes out without a file that has left the queue, and remembers one that arrived', async () => {
    const { chat, offline, server, close, openWindow } = await chatScene()
    server.beforeUpload = ({ name }) => name === 'b' && Promise.reject(noNetwork())
    await chat.send('Beide', [file('a'), file('b')])
    // 'a' has arrived, and 'b' is discarded from the queue while its question waits. The next
    // window must neither wait for 'b' nor forget the document of 'a'.
    await offline.discard(offline.items[0]!.clientId)
    close()
    await openWindow()
    await vi.waitFor(() => expect(server.asked).toEqual([{ question: 'Beide', attachments: ['doc-a'] }]))
  })
})

// The rejected texts each come close to a match: 'Krankenkasse' and 'Attest' do match a sick word,
// but naming the insurer or searching overrules it, and 'Auftrag' begins with 'au' without being
// that word. A hospital counts only after 'bin' or 'liege'.
it.each([
  ['Krankmeldung vom 3.5.', true],
  ['Ich bin arbeitsunfähig', true],
  ['Hier die AU-Bescheinigung', true],
  ['eAU', true],
  ['Bin im Krankenhaus, hier die Bescheinigung', true],
  ['Fenster im Krankenhaus Nord', false],
  ['Formular Krankmeldung', false],
  ['Brief der Krankenkasse', false],
  ['Suche mein Attest', false],
  ['Auftrag für den Schrank', false],
])('takes "%s" for a sick note: %s', (text, expected) => expect(isSickNoteText(text)).toBe(expected))
