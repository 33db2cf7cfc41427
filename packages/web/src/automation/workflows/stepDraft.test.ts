/*
 * Takes workflow steps through the editor and back: `stepToDraft` turns a step into the texts of
 * the input fields, and `buildStep` reads them into either a `step` or a `fault`. The tables cover
 * the unchanged round trip, what gets left out or cut, and the message for each invalid entry. The
 * rest checks how a step is replaced in its definition and which dates and approvers are on offer.
 */
import type { WorkflowStep } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { buildStep, replaceStep, stepToDraft, type StepDraft } from './stepDraft'
import { approverOptions, DATE_FIELD_OPTIONS } from './stepOptions'

const task: WorkflowStep = { kind: 'task', label: 'Ansehen', taskKind: 'review', dueInDays: 3 }
const wait: WorkflowStep = {
  kind: 'wait',
  label: 'Warten',
  untilEvent: 'document.paid',
  timeoutDays: 9,
  onEvent: 'stop',
}
/**
 * Carries a condition and a chosen person, so the cases below show whether both survive an edit.
 */
const approval: WorkflowStep = {
  kind: 'approval',
  label: 'Chef',
  role: 'admin',
  when: [{ field: 'amountGross', op: 'gt', value: 5 }],
  assigneeId: 'u1',
}
/**
 * Longer than the 500 characters that are kept, so even an unchanged draft comes back shortened.
 */
const ai: WorkflowStep = { kind: 'ai', label: 'Lesen', instruction: 'x'.repeat(600) }

/**
 * Opens a step as a draft, lays the changes over it as if typed, and builds it again with the
 * original at hand.
 */
const edit = (step: WorkflowStep, changes: Partial<StepDraft> = {}) =>
  buildStep(step.kind, { ...stepToDraft(step), ...changes }, step)

it.each<WorkflowStep>([
  task,
  wait,
  approval,
  { kind: 'approval', label: 'Team', role: 'member', groupId: 'g1' },
  { kind: 'tag', tag: 'Holz' },
  { kind: 'move_to_case', caseName: 'Küche Hofer' },
  { kind: 'export', label: 'Senden', target: 'email' },
  { kind: 'notify', label: 'Bescheid', role: 'admin' },
  { kind: 'wait', label: 'Warten', untilField: 'due_date', offsetDays: -365 },
  { kind: 'escalate', label: 'Erinnern', afterDays: 3, role: 'owner' },
  { kind: 'datev_export', label: 'Export', period: 'current_month' },
])('gives a step back as it was: %o', (step) => {
  // An exact match, so a value that the editor made up or lost on the way would fail here.
  expect(edit(step)).toEqual({ step })
})

// An empty number is left out, but a typed 0 stays as a deadline, whereas an offset of 0 days says
// nothing and is dropped. Changing the way of waiting drops the fields of the old way: `wait` with
// 2 days keeps neither its event nor its timeout. Offsets may be typed with a plus or with the
// typographic minus, which `Number` alone would not read.
it.each<[WorkflowStep, Partial<StepDraft>, object]>([
  [task, { dueInDays: '' }, { kind: 'task', label: 'Ansehen', taskKind: 'review' }],
  [task, { dueInDays: ' 0 ' }, { ...task, dueInDays: 0 }],
  [approval, { role: '', approver: '' }, { ...approval, role: 'owner', assigneeId: undefined }],
  [{ kind: 'notify', label: 'Bescheid', role: 'manager' }, {}, { kind: 'notify', label: 'Bescheid' }],
  [wait, { waitMode: 'days', days: '2' }, { kind: 'wait', label: 'Warten', days: 2 }],
  [
    wait,
    { timeoutDays: '', onEvent: 'continue' },
    { kind: 'wait', label: 'Warten', untilEvent: 'document.paid' },
  ],
  [
    wait,
    { waitMode: 'field', untilField: 'due_date', offsetDays: '0' },
    { kind: 'wait', label: 'Warten', untilField: 'due_date' },
  ],
  // As the field's label writes them
  ...(['+3', '−3'] as const).map((offsetDays): [WorkflowStep, Partial<StepDraft>, object] => [
    wait,
    { waitMode: 'field', untilField: 'due_date', offsetDays },
    { kind: 'wait', label: 'Warten', untilField: 'due_date', offsetDays: offsetDays === '+3' ? 3 : -3 },
  ]),
  [{ kind: 'tag', tag: 'x'.repeat(50) }, {}, { kind: 'tag', tag: 'x'.repeat(40) }],
  [ai, {}, { ...ai, instruction: 'x'.repeat(500) }],
])('writes only what was filled in: %o with %o', (step, changes, after) => {
  // `toEqual` treats a key that is undefined like one that is absent, so the approval case passes
  // either way.
  expect(edit(step, changes).step).toEqual(after)
})

// One message at a time: the first case has a blank label and a bad deadline, and only the label
// is named. The lower bounds differ, since a deadline may be 0 days but a timeout or reminder
// starts at 1. Texts are judged without their outer spaces, so " ab " counts as two letters and is
// too short for an instruction.
it.each<[WorkflowStep, Partial<StepDraft>, string]>([
  [task, { label: ' ', dueInDays: '-1' }, 'Bitte gib dem Schritt eine Beschriftung.'],
  ...['366', '-1', '1.5', 'drei', '3+'].map((dueInDays): [WorkflowStep, Partial<StepDraft>, string] => [
    task,
    { dueInDays },
    'Die Frist muss zwischen 0 und 365 Tagen liegen.',
  ]),
  [wait, { waitMode: 'field' }, 'Bitte wähle das Datum im Dokument.'],
  [
    wait,
    { waitMode: 'field', untilField: 'due_date', offsetDays: '400' },
    'Der Versatz muss zwischen -365 und 365 Tagen liegen.',
  ],
  [wait, { waitMode: 'days' }, 'Wie viele Tage soll ich warten? Bitte 0 bis 365.'],
  [wait, { timeoutDays: '0' }, 'Höchstens wie viele Tage? Bitte 1 bis 365.'],
  [
    { kind: 'escalate', label: 'Erinnern', afterDays: 1, role: 'owner' },
    { afterDays: '' },
    'Nach wie vielen Tagen? Bitte 1 bis 365.',
  ],
  [ai, { instruction: ' ab ' }, 'Was soll die KI im Dokument nachsehen? Bitte ein paar Worte.'],
  [{ kind: 'tag', tag: 'x' }, { tag: ' ' }, 'Bitte nenne das Schlagwort.'],
])('says what is missing: %o with %o', (step, changes, fault) => {
  expect(edit(step, changes)).toEqual({ fault })
})

it('leaves a definition alone when the step is gone', () => {
  const definition = { trigger: { event: 'document.filed' as const }, steps: [task] }
  // Index 1 lies behind the only step. The very same object has to come back, not an equal copy.
  expect(replaceStep(definition, 1, wait)).toBe(definition)
  expect(replaceStep(definition, 0, wait).steps).toEqual([wait])
})

it('offers each date once, under the label it has first', () => {
  expect(DATE_FIELD_OPTIONS.slice(0, 4).map(({ label }) => label)).toEqual([
    'Rechnungsdatum',
    'Leistung von',
    'Leistung bis',
    'Fällig am',
  ])
  // As many different values as entries means that no date is offered twice.
  expect(new Set(DATE_FIELD_OPTIONS.map(({ value }) => value)).size).toBe(28)
  expect(DATE_FIELD_OPTIONS).toHaveLength(28)
})

it('offers no guest as approver, and keeps the name of one who was chosen earlier', () => {
  const people = [
    { userId: 'l', name: 'Leyla', role: 'admin' as const },
    { userId: 's', name: 'Sabine', role: 'guest' as const },
  ]
  // The third argument is the value chosen so far, written as "user:" and the id.
  const offered = (chosen: string) => approverOptions([], people, chosen).map(({ label }) => label)
  expect(offered('')).toEqual(['Alle mit dieser Rolle', 'Leyla'])
  // Sabine is a guest and appears only because she is already chosen; without her entry the field
  // could not show her name.
  expect(offered('user:s')).toEqual(['Alle mit dieser Rolle', 'Leyla', 'Sabine'])
})
