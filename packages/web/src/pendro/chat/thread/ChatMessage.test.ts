/*
 * Mounts one message at a time as the latest of a chat and checks its visible text, its buttons
 * and what pressing them sets off. Tests of a change alter the same message object in place and
 * let `settle` bring the view up to date. The last table needs no scene and checks how a question
 * becomes the title of a saved action.
 */
import { makeCard } from '@vandrel/shared'
import type { ChatStep } from '@vandrel/shared/wire/conversations'
import { expect, it, vi } from 'vitest'
import { h, provide } from 'vue'
import { CARD_ACTIONS, DEFAULT_CARD_ACTIONS } from '@/pendro/cards/context'
import {
  makeAnswerPlaceholder,
  makeQuestion,
  type InlineConfirm,
  type ThreadMessage,
} from '@/stores/chat/messages'
import { mountInChat } from '@/testing/mountInChat'
import ChatMessage from './ChatMessage.vue'
import { actionFromQuestion } from './savedAction'

/**
 * Replaces `openCanvas` alone and keeps the other default card actions. The store is given the
 * same message object as the component, so both see later changes.
 */
async function show(message: ThreadMessage, answers = {}) {
  const openCanvas = vi.fn()
  const scene = await mountInChat(
    () => {
      provide(CARD_ACTIONS, { ...DEFAULT_CARD_ACTIONS, openCanvas })
      return () => h(ChatMessage, { message, latest: true })
    },
    { answers },
  )
  scene.chat.messages = [message]
  return { ...scene, openCanvas }
}

const answer = (fields: Partial<ThreadMessage>) =>
  Object.assign(makeAnswerPlaceholder('Was ist fällig?'), fields)
/**
 * The label is also the id, so labels must differ within one message.
 */
const step = (label: string, more: Partial<ChatStep> = {}): ChatStep => ({
  id: label,
  tool: '',
  label,
  status: 'done',
  ...more,
})

it('shows what goes on while it streams, and steps, sources and tools when it is done', async () => {
  const message = answer({
    steps: [
      step('Erst', { kind: 'note' }),
      step('Gesucht'),
      step('Dann', { kind: 'note' }),
      step('Lese', { status: 'running' }),
    ],
    citations: [{ n: 1, documentId: 'd', title: 'Vogt 4410', page: 3 }],
    suggestions: ['Und morgen?'],
  })
  const { text, press, control, settle, openCanvas } = await show(message)
  // Of four steps the latest note and the running one are shown; the older note and the finished
  // search stay hidden.
  expect(text().replaceAll(' ', '')).toBe('DannLese')

  // Cutting off `Lese` leaves two notes and one real step, hence the button `1 Schritt`, which
  // unfolds the three in their order.
  Object.assign(message, { status: 'done', text: 'Drei.', steps: message.steps.slice(0, 3) })
  await settle()
  expect(text()).not.toMatch(/Dann|Gesucht/)
  expect(control('Und morgen?')).toBeDefined()

  await press('1 Schritt')
  expect(text()).toMatch(/Erst.*Gesucht.*Dann/)
  await press('1Vogt 4410 · S. 3')
  expect(openCanvas).toHaveBeenCalledWith({ kind: 'document', documentId: 'd', page: 3 })
})

/**
 * The id serves as title too, so a step that is shown can be found by its id in the text.
 */
const confirm = (stepId: string): InlineConfirm => ({
  stepId,
  tool: '',
  label: '',
  title: stepId,
  rows: [],
  state: 'pending',
})

it('asks for a step once, and takes no second decision', async () => {
  const card = makeCard('confirm', { runId: 'r', stepId: 'as card', title: 'Karte', rows: [] })
  // Step `as card` comes both as inline confirmation and as card. The card is titled `Karte`, so
  // the text `as card` could come from the inline one alone, which has to give way.
  const message = answer({ runId: 'r', confirms: [confirm('inline'), confirm('as card')], cards: [card] })
  const { text, press, control } = await show(message, { 'POST /api/ask/r/confirm': {} })
  expect(text()).not.toContain('as card')

  document.querySelector('[data-card-kind]')?.remove() // its buttons bear the same names
  await press('Nein')
  expect(text()).toContain('Abgelehnt')
  expect([control('Ja, mach das')?.disabled, control('Nein')?.disabled]).toEqual([true, true])
})

it('shows a streamed table with one cell to each column', async () => {
  // The first row has a cell too many, which is dropped; the second lacks one and gets a dash.
  // That dash bears `num` like the 3 above it.
  await show(answer({ tables: [{ columns: ['Wer', 'Anzahl'], rows: [['Vogt', 3, 'zu viel'], ['Ott']] }] }))
  const cells = [...document.querySelectorAll('td')]
  expect(cells.map((cell) => cell.textContent.trim())).toEqual(['Vogt', '3', 'Ott', '–'])
  expect(cells.map((cell) => cell.classList.contains('num'))).toEqual([false, true, false, true])
})

it('offers a waiting question no way back, only not to send it', async () => {
  const { chat, control, settle } = await show(makeQuestion({ text: 'Hallo', pending: true }))
  // With a conversation active, the missing way back cannot be put down to there being none.
  chat.activeId = 'c'
  await settle()
  expect([!!control('Nicht senden'), !!control('Zurück zu hier')]).toEqual([true, false])
})

it('blames the network only for a question whose files are not on their way', async () => {
  const file = {
    clientId: 'f',
    fileName: 'a.jpg',
    mime: 'image/jpeg',
    size: 1,
    documentId: null,
    error: null,
  }
  // Progress and `pending` are the same in both states, so the notice can depend on the status
  // alone.
  const attachments = (status: 'uploading' | 'queued') => [{ ...file, progress: 0.4, status }]
  const question = makeQuestion({ text: '', pending: true, attachments: attachments('uploading') })
  const { text, settle } = await show(question)
  expect(text()).not.toContain('auf Netz')

  question.attachments = attachments('queued')
  await settle()
  expect(text()).toContain('Wartet auf Netz')
})

// Closing marks are taken off the title, and eight words are cut to six. The lead `AKTION:` is
// recognised in capitals too; it gives null like a missing question, which `?.` turns into
// undefined.
it.each([
  [' Was ist morgen fällig?! ', 'Was ist morgen fällig'],
  ['Eins zwei drei vier fünf sechs sieben acht', 'Eins zwei drei vier fünf sechs'],
  ['AKTION: Woche', undefined],
  [null, undefined],
])('names the action for %j', (question, title) => {
  expect(actionFromQuestion(question)?.title).toBe(title)
})
