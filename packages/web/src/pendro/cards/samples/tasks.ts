/*
 * Sample states of a card that lists tasks. The card data carries only task ids, while the tasks
 * come from canned answers keyed by method and path. Each sample joins a card with answers and,
 * for the guest, a host flag that takes writing away.
 */
import type { TasksCardData } from '@vandrel/shared/wire/figureCards'
import type { Task } from '@vandrel/shared/wire/tasks'
import type { CardSamples } from '../sampleKit'

const approval: Task = {
  id: 'werkzeug',
  kind: 'approve',
  title: 'Werkzeugbestellung von Jonas freigeben',
  detail: '486,20 € bei Werkzeug Huber',
  status: 'open',
  dueDate: null,
  createdAt: '2026-03-11T09:00:00Z',
  document: null,
  actions: [
    { id: 'approve', label: 'Freigeben', primary: true },
    { id: 'reject', label: 'Ablehnen', primary: false },
  ],
}
const reply: Task = {
  ...approval,
  id: 'termin',
  kind: 'reply',
  title: 'Familie Hofer fragt nach dem Montagetermin',
  detail: '',
  actions: [
    { id: 'done', label: 'Beantwortet', primary: true },
    { id: 'snooze', label: 'Später', primary: false },
  ],
}
const finished: Task = { ...reply, id: 'erledigt', status: 'done', actions: [] }

/**
 * These ids run opposite to the order in the GET answer, so the two orders can be told apart in
 * what is shown.
 */
const card: TasksCardData = { id: 'tasks', kind: 'tasks', taskIds: ['werkzeug', 'erledigt', 'termin'] }
const answers = {
  'GET /api/tasks': [reply, finished, approval],
  'POST /api/tasks/werkzeug/action': { ...approval, status: 'approved' },
  'POST /api/tasks/termin/action': { ...reply, status: 'snoozed' },
}

/**
 * The total of 14 exceeds the three ids listed, which gives the open state more tasks than it
 * names.
 */
export const samples = {
  open: { card: { ...card, title: 'Das wartet auf Dich', total: 14 }, answers },
  asGuest: { card, host: { canWrite: false }, answers },
  allDone: { card: { ...card, taskIds: ['erledigt'] }, answers },
} satisfies CardSamples<TasksCardData>
