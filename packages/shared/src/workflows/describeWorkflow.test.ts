/*
 * Pins the exact German wording of triggers, conditions, steps and the one-line summary. Tables of
 * cases feed small definitions to the describe functions. Nodes are compared by title and subtitle
 * alone, so a changed icon or tone passes here, while a changed letter in either text doesn't.
 */
import { expect, it } from 'vitest'
import { describeCondition, describeStep, describeTrigger, workflowSummaryLine } from './describeWorkflow'
import type { WorkflowStep, WorkflowTrigger } from './workflowDefinition'

/**
 * `as const` keeps `op` as the literal `gt`; widened to `string` it would no longer fit a
 * condition's type. The trigger and summary tests share this object.
 */
const over5000 = { field: 'amountGross', op: 'gt', value: 5000 } as const

// Several rows pin fallbacks. The cast lets an unknown type `gone` past the compiler, and it must
// read "Dokument". The deadline kind `constructor` must not find the member that every object
// inherits, so the text stays "Frist". A watchdog without `days` counts as 0.
it.each<[WorkflowTrigger, string, string]>([
  [{ event: 'document.received', docType: 'rechnung' }, 'Rechnung kommt an', 'Mail, Scan, Foto, E-Rechnung'],
  [
    { event: 'document.filed', docType: 'gone' as never },
    'Dokument wird abgelegt',
    'sobald es sicher erkannt oder von Dir bestätigt ist',
  ],
  [{ event: 'field.changed' }, '„Wert“ geändert wird', 'bei jedem Dokument: Dokument – einmal je neuem Wert'],
  [
    { event: 'date', date: { source: 'field', field: 'cancellation_deadline', offsetDays: -14 } },
    '14 Tage vor „Kündigen bis“',
    'bei jedem Dokument: Dokument',
  ],
  [{ event: 'date', date: { source: 'field' } }, 'am Tag „Datum“', 'bei jedem Dokument: Dokument'],
  [
    { event: 'date', date: { source: 'deadline', deadlineKind: 'constructor', offsetDays: 1 } },
    '1 Tag nach der Frist',
    'bei jedem Dokument: Dokument',
  ],
  [
    { event: 'watchdog', watchdog: { expect: 'invoice_for_delivery' } },
    'Lieferschein nach 0 Tagen ohne Rechnung',
    'ich schaue jeden Tag nach',
  ],
  [
    { event: 'watchdog', watchdog: { expect: 'payment', days: 7, from: 'due' } },
    'Rechnung 7 Tage nach Fälligkeit unbezahlt',
    'ich schaue jeden Tag nach',
  ],
  [
    { event: 'schedule', cadence: { kind: 'daily', time: '08:00' } },
    'Täglich um 08:00 Uhr',
    'ganz ohne Dokument',
  ],
  [{ event: 'schedule' }, 'nach Zeitplan', 'ganz ohne Dokument'],
])('tells when a workflow starts: %o', (trigger, title, sub) => {
  // The conditions stay empty because a single one would replace the subtitle that these rows
  // check.
  expect(describeTrigger({ trigger, conditions: [], steps: [] })).toMatchObject({
    title: `Wenn: ${title}`,
    sub,
  })
})

// An amount is told without its field's name, while `subject` gets its label "Betreff" from the
// fields of the document types, since the table of condition fields lacks it.
it('tells the conditions in place of the way in', () => {
  const conditions = [over5000, { field: 'subject', op: 'contains', value: 'Rückruf' } as const]
  expect(describeTrigger({ trigger: { event: 'document.filed' }, conditions, steps: [] }).sub).toBe(
    'nur wenn > 5.000 € und Betreff enthält Rückruf',
  )
})

// The string "4999.5" counts as a number and is formatted as money; "viel" doesn't, so that row
// falls back to field name, sign and raw value.
it.each([
  [{ field: 'amountGross', op: 'lte', value: '4999.5' }, '≤ 4.999,50\u00a0€'],
  [{ field: 'amountNet', op: 'gt', value: 'viel' }, 'Netto > viel'],
  [{ field: 'docType', op: 'eq', value: 'rechnung' }, 'Typ = Rechnung'],
  [{ field: 'due_date', op: 'eq', value: 'heute' }, 'Fällig am = heute'],
  [{ field: 'sender', op: 'neq', value: 'Ott' }, 'Absender ≠ Ott'],
] as const)('writes a condition: %o', (condition, text) => {
  expect(describeCondition(condition)).toBe(text)
})

// The approval rows show that a person or a group hides the role. A due time of 0 days is still
// told, and a wait without any target reads "0 Tage warten".
it.each<[WorkflowStep, string, string]>([
  [{ kind: 'approval', label: 'Chef', role: 'owner' }, 'Freigabe: Chef', 'Rolle: Inhaber'],
  [
    { kind: 'approval', label: 'Chef', role: 'owner', assigneeId: 'lukas' },
    'Freigabe: Chef',
    'Genau an eine Person',
  ],
  [
    { kind: 'approval', label: 'Chef', role: 'owner', groupId: 'bauleitung' },
    'Freigabe: Chef',
    'Genau an eine Gruppe',
  ],
  [
    { kind: 'task', label: 'Ansehen', taskKind: 'review', dueInDays: 3 },
    'Dann: Aufgabe „Ansehen“',
    'Prüfen · in 3 Tagen',
  ],
  [
    { kind: 'task', label: 'Ansehen', taskKind: 'custom', dueInDays: 0 },
    'Dann: Aufgabe „Ansehen“',
    'Aufgabe · in 0 Tagen',
  ],
  [{ kind: 'notify', label: 'Bescheid geben' }, 'Dann: Bescheid geben', 'Benachrichtigung an Dich'],
  [
    { kind: 'escalate', label: 'Erinnern', afterDays: 1, role: 'owner' },
    'Falls noch offen: Erinnern',
    'nach 1 Tag an Inhaber',
  ],
  [
    { kind: 'wait', label: 'Warten', untilEvent: 'document.paid', timeoutDays: 30, onEvent: 'stop' },
    'Dann: Warten',
    'bis die Rechnung bezahlt ist · höchstens 30 Tage · dann fertig',
  ],
  [
    { kind: 'wait', label: 'Warten', untilField: 'due_date', offsetDays: -3 },
    'Dann: Warten',
    'bis 3 Tage vor „Fällig am“',
  ],
  [{ kind: 'wait', label: 'Warten' }, 'Dann: Warten', '0 Tage warten'],
])('tells a step: %o', (step, title, sub) => {
  // This also fails on null, so each kind in the table has to be one that `describeStep` knows.
  expect(describeStep(step)).toMatchObject({ title, sub })
})

// The second case ends with an escalation, yet the line must name the DATEV export before it. Its
// two approvals are only counted: neither their labels nor the `when` of the first appear.
it.each<[WorkflowStep[], string]>([
  [[{ kind: 'approval', label: 'Chef', role: 'owner' }], 'Rechnung wird abgelegt → Freigabe'],
  [
    [
      { kind: 'approval', label: 'Chef', role: 'owner', when: [over5000] },
      { kind: 'approval', label: 'Büro', role: 'admin' },
      { kind: 'datev_export', label: 'DATEV-Export' },
      { kind: 'escalate', label: 'Erinnern', afterDays: 1, role: 'owner' },
    ],
    'Rechnung wird abgelegt → 2 Freigaben → DATEV-Export',
  ],
  [[], 'Rechnung wird abgelegt'],
])('sums a workflow up', (steps, line) => {
  // The definition carries a condition that no expected line mentions, because the summary takes
  // the trigger's title and conditions only reach the subtitle.
  const trigger = { event: 'document.filed', docType: 'rechnung' } as const
  expect(workflowSummaryLine({ trigger, conditions: [over5000], steps })).toBe(line)
})
