/*
 * Checks the rows and the place line that are derived from a document just read. The functions are
 * pure, so each case is a small document built on `invoice` and compared with the expected output.
 */
import type { Task } from '@vandrel/shared/wire/tasks'
import { expect, it } from 'vitest'
import { sampleFact } from '@/testing/sampleFact'
import { captureResultRows, placeBesideNamed } from './captureResult'

const invoice = { docType: 'rechnung', facts: [], tasks: [], chips: [] }
const task = (title: string, detail = '', status = 'open') => ({ title, detail, status }) as Task

it('lists the project, then what the type requires, then the rest', () => {
  // Sender is an unlisted key, the due date is blank and one invoice number is superseded. Five
  // facts remain for four places, so the note falls out. Both 0.5 values are doubtful, but the
  // confirmed one stays “ok”.
  const facts = [
    sampleFact('order_number', 'B-7', { confidence: 0.5 }),
    sampleFact('total_gross', '119', { valueType: 'money', valueNum: 119 }),
    sampleFact('sender', 'Brandner'),
    sampleFact('due_date', ' '),
    sampleFact('invoice_number', 'alt', { status: 'superseded' }),
    sampleFact('invoice_number', '1187', { confidence: 0.5, status: 'confirmed' }),
    sampleFact('project', 'Halle 3'),
    sampleFact('note', 'one too many'),
  ]
  expect(
    captureResultRows({ ...invoice, facts }).map(({ key, tone, strong }) => [key, tone, strong]),
  ).toEqual([
    ['project', 'ok', false],
    ['invoice_number', 'ok', false],
    ['total_gross', 'ok', true],
    ['order_number', 'warn', false],
  ])
})

// The sources are tried in this order: fact, open task, chip. In the first case the fact wins over
// a matching task. An empty `values` also demands that no row comes at all, since `toMatchObject`
// compares array lengths.
it.each([
  ['a fact', { facts: [sampleFact('Preisabweichung', ' 3 % ')], tasks: [task('Abweichung')] }, ['3 %']],
  ['the detail of a task', { tasks: [task('Menge prüfen', '8 statt 10')] }, ['8 statt 10']],
  ['the title of a task', { tasks: [task('8 statt 10')] }, ['8 statt 10']],
  ['a chip', { chips: [{ label: 'Abweichung', tone: 'rose' as const }] }, ['Weicht von der Bestellung ab']],
  ['no closed task', { tasks: [task('8 statt 10', '', 'done')] }, []],
  ['no workshop', { tasks: [task('Rechnung der Werkstatt prüfen')] }, []],
])('takes a deviation from %s', (_case, given, values) => {
  expect(captureResultRows({ ...invoice, ...given })).toMatchObject(
    values.map((value) => ({ label: 'Abweichung', tone: 'bad', value })),
  )
})

// Names are compared after normalizing, so case makes no difference. A blank name on the paper
// counts as none and gives null, with or without a project.
it.each([
  ['Treppenhaus Querallee 21', 'treppenhaus querallee 21', null],
  ['Fassade Brückner', 'Treppenhaus Querallee 21', 'Es liegt in „Fassade Brückner“.'],
  [null, 'BV Querallee', 'Es liegt in keinem Projekt.'],
  ['Fassade Brückner', '', null],
  [null, '', null],
])('lying in %s while the paper names “%s”, says %s', (name, named, line) => {
  const project = name === null ? null : { id: 'p', name, number: null, kind: 'project' as const }
  expect(placeBesideNamed({ facts: [sampleFact('project', named)], case: project })).toBe(line)
})
