/*
 * Tests the conversation list inside a chat scene: searching, pinning, moving between projects,
 * and the rule for which conversations count as recent. Most tests put one conversation straight
 * into the chat store, work its menu by label, and compare the PATCH bodies sent with what the
 * store and the toasts show afterwards.
 */
import type { Conversation } from '@vandrel/shared/wire/conversations'
import { expect, it } from 'vitest'
import { h } from 'vue'
import { SERVER_TROUBLE } from '@/pendro/cards/sampleKit'
import { mountInChat } from '@/testing/mountInChat'
import ConversationList from './ConversationList.vue'
import { recentConversationIds } from './history/recent'

/**
 * It already belongs to project p, which the moving test relies on.
 */
const skonto: Conversation = {
  id: 'c',
  title: 'Skonto',
  pinned: false,
  caseId: 'p',
  kind: 'chat',
  updatedAt: '',
}

async function list(answers = {}) {
  const scene = await mountInChat(() => () => h(ConversationList), { answers })
  scene.chat.conversations = [skonto]
  await scene.settle()
  async function choose(entry: string) {
    await scene.press('Mehr zu „Skonto“')
    await scene.press(entry)
  }
  // Bodies are the raw JSON strings, in the order sent, so a change too many shows as an extra
  // entry.
  const changes = () =>
    scene.fetch.mock.calls.flatMap(([, request]) => (request?.method === 'PATCH' ? [request.body] : []))
  return { ...scene, choose, changes }
}

it('says that nothing was found only once it knows the conversations', async () => {
  const { chat, settle } = await mountInChat(() => () => h(ConversationList))
  // Before the conversations are known, an empty list doesn't mean that nothing matches.
  expect(document.body.textContent).not.toContain('Nichts gefunden.')

  chat.conversations = [skonto]
  const search = document.querySelector('input')!
  search.value = 'Glas'
  search.dispatchEvent(new Event('input'))
  await settle()
  expect(document.body.textContent).toContain('Nichts gefunden.')
})

it('takes back a change that the server refuses', async () => {
  const { choose, chat, toasts, changes } = await list({ 'PATCH /api/conversations/c': SERVER_TROUBLE })
  await choose('Anheften')
  expect(changes()).toEqual(['{"pinned":true}'])
  // The pin is undone in the store, leaving the conversation as it was, and the user is told once.
  expect([chat.conversations, toasts().length]).toEqual([[skonto], 1])
})

it('moves a conversation only to another place', async () => {
  const { choose, settle, toasts, changes } = await list({
    'GET /api/cases': [{ id: 'p', name: 'Halle 3' }],
    'PATCH /api/conversations/c': { ...skonto, caseId: undefined },
  })
  // Halle 3 is where the conversation already lies, so choosing it sends nothing; only "Kein
  // Projekt" leads to a request, with null for the project.
  for (const name of ['Halle 3', 'Kein Projekt']) {
    await choose('In Projekt verschieben')
    const options = [...document.querySelectorAll<HTMLElement>('[role="option"]')]
    options.findLast(({ textContent }) => textContent.includes(name))!.click()
    await settle()
  }
  expect([changes(), toasts()]).toEqual([['{"caseId":null}'], ['Aus dem Projekt gelöst']])
})

it('counts as recent the latest five, and whatever was active in three days', () => {
  const now = Date.parse('2026-03-20T12:00Z')
  const recentOf = (days: number[]) => {
    const active = (day: number) => new Date(now - day * 86_400_000).toISOString()
    const conversations = days.map((day) => ({ ...skonto, id: String(day), lastActivityAt: active(day) }))
    return [...recentConversationIds(conversations, now)].map(Number)
  }
  // Given out of order, they come back newest first, and the sixth, 60 days old, falls out.
  expect(recentOf([60, 10, 20, 30, 40, 50])).toEqual([10, 20, 30, 40, 50])
  // All within three days stay, even though they are more than five. Exactly 3 days still counts,
  // 3.1 doesn't.
  expect(recentOf([0, 0.5, 1, 1.5, 2, 3, 3.1])).toEqual([0, 0.5, 1, 1.5, 2, 3])
})
