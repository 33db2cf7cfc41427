/*
 * Mounts `useChatRouteQuery` in a chat scene with a router and canned answers, and checks what an
 * address makes it do. `visit` replaces `ask` and `speakMessage` in the store with spies, so a
 * test sees what would be sent or spoken. Some tests then push further addresses, which reach the
 * composable through its watchers instead of the mount hook. `settle` stands between such a push
 * and the checks, because taking a request out of the address is asynchronous.
 */
import { expect, it, vi } from 'vitest'
import { onMounted } from 'vue'
import { sampleFetch } from '@/pendro/cards/sampleKit'
import { useChatStore } from '@/stores/chat'
import { makeAnswerPlaceholder } from '@/stores/chat/messages'
import { stashPendingAction } from '@/stores/chat/pendingAction'
import { useCanvas } from '@/stores/shell/useCanvas'
import { mountInChat } from '@/testing/mountInChat'
import { useAttachments } from '../composer/useAttachments'
import { useChatRouteQuery } from './useChatRouteQuery'

/**
 * Pads the number to twelve digits, so `uuid(30)` ends in 000000000030 and has the form of a UUID,
 * unlike `../x` and `no` below.
 */
const uuid = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`

/**
 * The content doubles as id, so two messages of one conversation need different contents.
 */
const stored = (role: string, content: string) => ({ id: content, role, content, status: 'done' })
const answers = {
  'GET /api/chat/start': { cards: [], suggestions: [] },
  'GET /api/conversations/c1': {
    conversation: { id: 'c1', title: 'Skonto', updatedAt: '' },
    messages: [stored('user', 'Frage'), stored('assistant', 'Antwort'), stored('assistant', ' ')],
  },
}

/**
 * Both calls start in the same mount hook without waiting, as the composable has to queue its own
 * replacements of the address. `address` is a function because the route changes after `visit` has
 * returned.
 */
async function visit(address: string) {
  const spies = { ask: vi.fn(), speakMessage: vi.fn(), openCamera: vi.fn(), startDictation: vi.fn() }
  const scene = await mountInChat(
    () => {
      Object.assign(useChatStore(), { ask: spies.ask, speakMessage: spies.speakMessage })
      const { consumeQuery, readAloudFromQuery } = useChatRouteQuery(spies.openCamera, spies.startDictation)
      onMounted(() => {
        void consumeQuery()
        readAloudFromQuery()
      })
      return () => null
    },
    { address, answers },
  )
  return { ...scene, ...spies, address: () => scene.router.currentRoute.value.fullPath }
}

it('asks the question of the address once, about its first twenty documents, and keeps foreign keys', async () => {
  // The foreign `../x` stands first and takes no place among the twenty: `uuid(0)` to `uuid(19)`
  // remain, the last two are cut off. Likewise `folder=no` gives way to the second folder.
  const ids = Array.from({ length: 22 }, (_, n) => uuid(n))
  const docs = ['../x', ...ids].map((id) => `doc=${id}`).join('&')
  const { ask, address } = await visit(`/?q=+Hallo+&${docs}&folder=no&folder=${uuid(30)}&foo=1`)

  expect(ask.mock.calls).toEqual([
    ['Hallo', { context: { documentIds: ids.slice(0, 20), folderId: uuid(30) } }],
  ])
  expect(address()).toBe('/?foo=1')
})

it('leaves a question that is too long to the composer, whole and with what it is about', async () => {
  // With 2505 characters and no hand-off it goes to `typed` instead of `ask`; the last word would
  // be missing if it had been cut.
  const question = `${'x'.repeat(2500)} Ende`
  const { ask } = await visit(`/?q=${question}&doc=${uuid(1)}`)
  const { typed, context } = useChatStore()
  expect([ask.mock.calls, typed, context]).toEqual([[], question, { documentIds: [uuid(1)] }])
})

it('leaves an address alone that asks nothing', async () => {
  const { ask, address } = await visit(`/?doc=${uuid(1)}`)
  expect([ask.mock.calls, address()]).toEqual([[], `/?doc=${uuid(1)}`])
})

it('opens the camera and starts dictation behind a shortened lead', async () => {
  // Camera and dictation are checked independently, so one address can start both. Of the 50
  // characters 40 are left, followed by a space.
  const { openCamera, startDictation } = await visit(`/?kamera=1&diktat=1&vorgabe=${'x'.repeat(50)}`)
  expect(openCamera).toHaveBeenCalledOnce()
  expect(startDictation).toHaveBeenCalledExactlyOnceWith(`${'x'.repeat(40)} `)
})

it('takes a photo for the project that it was begun on, and the next one from elsewhere for none', async () => {
  const { chat, router, settle } = await visit(`/?kamera=1&case=${uuid(1)}`)
  expect(chat.context).toEqual({ caseId: uuid(1) })
  // Without `case` in the address the context stays as it is; an empty `case=` further down clears
  // it. Waiting after a push matters: `kamera` has to be gone from the address before the same
  // value counts as a change again.
  await router.push('/?kamera=1')
  await settle()
  expect(chat.context).toEqual({ caseId: uuid(1) })
  // This text does not count as begun, or the empty `case=` would leave the context alone.
  chat.typed = 'Mangel ' // a button pressed there by mistake
  await router.push('/?kamera=1&case=')
  await settle()
  expect(chat.context).toBeNull()
})

it('takes label and attachments only from the hand-off of the same action', async () => {
  const { ask, router, settle } = await visit('/')
  stashPendingAction({
    prompt: 'Los',
    conversationHint: { actionId: 'a', title: 'Woche', attachments: ['d'] },
  })
  // The foreign `b` comes first, to show that it gets no label and leaves the stash in place for
  // `a`.
  for (const id of 'ba') {
    await router.push(`/?q=Los&aktion=${id}`)
    await settle()
  }

  expect(ask.mock.calls).toEqual([
    ['Los', { actionId: 'b' }],
    ['Los', { actionId: 'a', label: 'Woche', attachments: ['d'] }],
  ])
})

it('reads the last answer with words aloud, and leaves no question behind for the next reload', async () => {
  // Two replacements are queued here, and the second reads the query at its turn; computed
  // earlier, it would bring `q` back. The blank last answer is passed over for `Antwort`.
  const { speakMessage, address } = await visit('/c/c1?vorlesen=1&q=Und')
  expect(speakMessage).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ text: 'Antwort' }))
  expect(address()).toBe('/c/c1')
})

it('reads aloud also when the notice is tapped in the chat', async () => {
  const { speakMessage, router, settle } = await visit('/')
  await router.push('/c/c1?vorlesen=1')
  await settle()
  expect(speakMessage).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ text: 'Antwort' }))
})

it('reads today’s answer of a planned job aloud where yesterday’s still stands', async () => {
  const { chat, speakMessage, router, settle, fetch } = await visit('/c/c1')
  const today = {
    ...answers['GET /api/conversations/c1'],
    messages: [stored('assistant', 'Heute: 3 Fristen')],
  }
  // The id in the address stays the same, so the route watcher does not load again.
  // `readAloudFromQuery` must reopen the thread itself, and carries the context across `startNew`.
  fetch.mockImplementation(sampleFetch({ ...answers, 'GET /api/conversations/c1': today }))
  chat.setContext({ caseId: 'hofer' })
  await router.push('/c/c1?vorlesen=1')
  await settle()
  expect(speakMessage).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ text: 'Heute: 3 Fristen' }))
  expect(chat.context).toEqual({ caseId: 'hofer' }) // a question about it may have been begun
})

it('gives a new conversation its address after another could not be opened', async () => {
  const { chat, settle, address } = await visit('/c/gone')
  expect([chat.activeId, address()]).toEqual([null, '/c/gone'])

  useCanvas().open({ kind: 'folder', folderId: 'f' })
  // The message has to be there before the id: once the address names `fresh`, a thread without
  // messages would be opened from the server, while this one merely has its canvas closed.
  chat.pushLocal('Hallo')
  chat.activeId = 'fresh'
  await settle()
  expect([address(), chat.messages.length, useCanvas().isOpen]).toEqual(['/c/fresh', 1, false])
})

it('leaves behind what another conversation was about, unless words or files about it are still to be sent', async () => {
  const { chat, router } = await visit('/')
  const { addFiles, takeFiles } = useAttachments()
  async function goOn(id: string) {
    chat.setContext({ caseId: 'hofer' })
    await router.push(`/c/${id}`)
    return chat.context
  }
  expect(await goOn('c1')).toBeNull()

  addFiles([new File(['x'], 'Lieferschein.txt')])
  expect(await goOn('c2')).toEqual({ caseId: 'hofer' })
  // Emptying the attachments leaves the failed question as the sole reason to keep the context in
  // the last case. `chat.open` puts that question into `typed` before the composable looks there.
  takeFiles()

  chat.messages = [{ ...makeAnswerPlaceholder('Was ist offen?'), status: 'error' }]
  expect([await goOn('c1'), chat.typed]).toEqual([{ caseId: 'hofer' }, 'Was ist offen?'])
})
