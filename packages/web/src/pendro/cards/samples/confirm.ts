/*
 * Shows confirm cards before, during and after a decision. The other cards spread `transfers` and
 * replace what differs, so they inherit its run and step ids. Only the card with inputs comes with
 * a server answer, for replanning.
 */
import type { ConfirmCard } from '@vandrel/shared/wire/cards'
import type { CardSamples } from '../sampleKit'

/**
 * The new amounts are 3 % lower, rounded to cents: 689,45 × 0.97 gives 668,77. The account row has
 * no `before`, since nothing about it changes.
 */
const transfers: ConfirmCard = {
  id: 'transfers',
  kind: 'confirm',
  runId: 'run-1',
  stepId: 'step-1',
  title: 'Drei Überweisungen für morgen vorbereiten',
  rows: [
    { label: 'Lackwerk Süd', before: '689,45 €', after: '668,77 €' },
    { label: 'Beschlagzentrum Vogt', before: '1.305,60 €', after: '1.266,43 €' },
    { label: 'Konto', after: 'Geschäftskonto' },
  ],
}

/**
 * Brings one input of each type used here: text, email, amount, date and longtext. Only the
 * subject is marked as required.
 */
const reminder: ConfirmCard = {
  ...transfers,
  id: 'reminder',
  title: 'Zahlungserinnerung an Familie Hofer',
  rows: [{ label: 'Rechnung', after: 'AR-2026-004' }],
  inputs: [
    { key: 'subject', label: 'Betreff', value: 'Zahlungserinnerung', type: 'text', required: true },
    { key: 'to', label: 'An', value: 'anna.hofer@post.example', type: 'email' },
    { key: 'fee', label: 'Gebühr', value: '', type: 'amount' },
    { key: 'until', label: 'Zahlbar bis', value: '2026-03-26', type: 'date' },
    { key: 'text', label: 'Text', value: 'Sicher ist Ihnen die Rechnung nur entgangen.', type: 'longtext' },
  ],
}

/**
 * The saw is the one item with `selected: false`; the other two leave the field out.
 */
const tasks: ConfirmCard = {
  ...transfers,
  id: 'tasks',
  title: 'Aufgaben anlegen',
  rows: [],
  items: [
    { id: 'wood', label: 'Holz bestellen', detail: 'bis morgen' },
    { id: 'glue', label: 'Leim kaufen' },
    { id: 'saw', label: 'Säge schärfen', detail: 'für Jonas', selected: false },
  ],
}

/**
 * Keeps just the first row and sets the outcome. Without a second argument `result` stays
 * undefined, which gives the plain approved card next to the one with a result text.
 */
const decided = (status: ConfirmCard['status'], result?: string): ConfirmCard => ({
  ...transfers,
  rows: transfers.rows.slice(0, 1),
  status,
  result,
})

/**
 * The replan path contains 'run-1', the `runId` that `reminder` takes over from `transfers`, so
 * the two must change together. The reply has a new id and title and swaps the subject for
 * 'Mahnung', while the other four inputs stay as they were.
 */
export const samples = {
  pending: { card: transfers },
  withInputs: {
    card: reminder,
    answers: {
      'POST /api/ask/run-1/replan': {
        card: {
          ...reminder,
          id: 'replanned',
          title: 'Mahnung an Familie Hofer',
          inputs: reminder.inputs?.map((one) => (one.key === 'subject' ? { ...one, value: 'Mahnung' } : one)),
        },
      },
    },
  },
  withItems: { card: tasks },
  sending: { card: tasks, flags: { busy: true } },
  readOnly: { card: { ...reminder, inputs: reminder.inputs?.slice(0, 1) }, host: { canWrite: false } },
  approved: { card: decided('approved') },
  approvedWithResult: { card: decided('approved', 'Die Überweisung liegt zur Freigabe bereit.') },
  rejected: { card: decided('rejected') },
  expired: { card: decided('expired') },
  failed: { card: decided('failed') },
} satisfies CardSamples
