/*
 * Sample states of a card that proposes to-dos drawn from a document: as proposed, as a guest sees
 * it, and after creation. The draft items and the stored to-dos are separate objects that share
 * ids, and the canned answers return the stored ones.
 */
import type { Todo, TodoDraftCardData } from '@vandrel/shared/wire/notes'
import type { CardSamples } from '../sampleKit'

const card: TodoDraftCardData = {
  id: 'aus-dem-protokoll',
  kind: 'todo_draft',
  title: 'To-dos aus der Baubesprechung',
  target: 'list',
  source: 'Aus „Protokoll Kita Sonnenhang“',
  sourceHref: '/dokument/protokoll',
  items: [
    {
      id: 'nachweis',
      title: 'Brandschutznachweis anfordern',
      dueDate: '2026-03-18',
      remindAt: '2026-03-17T08:00:00.000Z',
      quote: 'Der Nachweis für die Platten ist bis zum 18. März vorzulegen.',
      page: 2,
    },
    { id: 'estrich', title: 'Restfeuchte im Estrich messen', recurrence: 'weekly' },
  ],
}

const proof: Todo = {
  id: 'nachweis',
  title: 'Brandschutznachweis anfordern',
  status: 'open',
  dueDate: '2026-03-18',
  remindAt: '2026-03-17T08:00:00.000Z',
  recurrence: null,
  assigneeId: 'jonas',
  assigneeName: 'Jonas Weber',
  noteId: 'baubesprechung',
  noteTitle: card.title,
}
/**
 * Spreading the first to-do keeps its note; whatever belongs to that to-do alone, such as dates
 * and assignee, has to be reset here.
 */
const screed: Todo = {
  ...proof,
  id: 'estrich',
  title: 'Restfeuchte im Estrich messen',
  status: 'done',
  dueDate: null,
  remindAt: null,
  assigneeId: null,
  assigneeName: null,
}

const answers = {
  'GET /api/todos': { items: [] },
  'GET /api/forms/people': [{ id: 'jonas', name: 'Jonas Weber', role: 'member' }],
  'POST /api/todos/batch': { todos: [proof, screed], noteId: proof.noteId },
  'PATCH /api/todos/nachweis': { ...proof, status: 'done' },
}

/**
 * The created state has its own card id because the lookup key contains draftId=angelegt. Change
 * one without the other and that answer no longer belongs to this card.
 */
export const samples = {
  proposed: { card, answers },
  asGuest: { card, host: { canWrite: false }, answers },
  created: {
    card: { ...card, id: 'angelegt' },
    answers: { ...answers, 'GET /api/todos?scope=all&draftId=angelegt': { items: [proof, screed] } },
  },
} satisfies CardSamples<TodoDraftCardData>
