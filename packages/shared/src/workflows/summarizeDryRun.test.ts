/*
 * Checks what a dry run is boiled down to, by feeding hand-written step texts to summarizeDryRun
 * and comparing its German line and counts exactly. hit and miss each build the result of one
 * document, while invoices supplies the order of the approvers and the noun for the documents. The
 * last table tries the stripping of labels alone.
 */
import { expect, it } from 'vitest'
import { stripApprovalPrefix, summarizeDryRun } from './summarizeDryRun'
import type { WorkflowDefinition } from './workflowDefinition'

const invoices: WorkflowDefinition = {
  trigger: { event: 'document.received', docType: 'rechnung' },
  steps: [
    { kind: 'approval', label: 'Freigabe Chef', role: 'owner' },
    { kind: 'approval', label: 'Freigabe Buchhaltung', role: 'admin' },
  ],
}
const hit = (...steps: string[]) => ({ matched: true, steps })
const miss = (...steps: string[]) => ({ matched: false, steps })

it('counts who would approve, in the order of the workflow', () => {
  // Buchhaltung turns up first here, yet Chef must lead the groups, as his step is first in the
  // workflow. His 3 are the 2 texts with a note and the 1 that follows a task.
  const results = [
    ...Array(12).fill(hit('Freigabe: Buchhaltung')),
    ...Array(2).fill(hit('Freigabe durch Chef (über 5.000 €)')),
    hit('Aufgabe „Ansehen“', 'Freigabe: Chef'),
    miss('Fehler: Betrag fehlt'),
    ...Array(4).fill(miss()),
  ]
  expect(summarizeDryRun({ checked: 20, results }, invoices)).toEqual({
    line: 'Probelauf mit den letzten 20 Rechnungen: 3 → Chef, 12 → Buchhaltung, 1 Fehler',
    groups: [
      { label: 'Chef', count: 3 },
      { label: 'Buchhaltung', count: 12 },
    ],
    errors: 1,
  })
})

it.each([
  [0, [], 'Probelauf: Es gibt noch keine Dokumente zum Testen.'],
  [1, [miss()], 'Probelauf mit 1 Dokument: keines passt zu diesem Ablauf, 0 Fehler'],
  [5, [hit('fehlerhaft')], 'Probelauf mit den letzten 5 Dokumenten: keines passt zu diesem Ablauf, 1 Fehler'],
  [2, [hit(), hit('Freigabe:')], 'Probelauf mit den letzten 2 Dokumenten: 2 → ohne Schritt, 0 Fehler'],
  [
    3,
    [hit('Freigaben sammeln'), hit('Fehler: x', ' Ablegen ')],
    'Probelauf mit den letzten 3 Dokumenten: 1 → Freigaben sammeln, 1 → Ablegen, 1 Fehler',
  ],
])('writes the line for %d documents', (checked, results, line) => {
  // Without a definition the noun stays the general one, and groups keep the order in which they
  // were found.
  expect(summarizeDryRun({ checked, results }).line).toBe(line)
})

it.each([
  ['Freigabe durch Chef (über 5.000 €)', 'Chef'],
  ['Approval → Buchhaltung', 'Buchhaltung'],
  ['Chef', 'Chef'],
])('finds the approver in „%s“', (text, approver) => {
  expect(stripApprovalPrefix(text)).toBe(approver)
})
