/*
 * Checks that the amount is written the German way in name and description, 5000 as "5.000 €", but
 * stays a bare number in the condition that compares it.
 */
import { expect, it } from 'vitest'
import { invoiceApprovalWorkflow } from './workflowTemplates'

it.each([
  [5000, '5.000 €'],
  [500, '500 €'],
])('has invoices above %d € approved', (amount, written) => {
  const workflow = invoiceApprovalWorkflow(amount, 'owner', 'Freigabe Geschäftsführung')
  expect(workflow).toMatchObject({
    name: `Rechnungen über ${written} freigeben`,
    description: `Eingangsrechnungen über ${written} gehen zur Freigabe Geschäftsführung.`,
    definition: { conditions: [{ field: 'amountGross', op: 'gt', value: amount }] },
  })
})
