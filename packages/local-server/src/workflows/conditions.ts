/*
 * Decides whether a workflow applies to a document. fits checks the trigger's type first, then the
 * conditions through allHold, and last leaves out bills that the firm sent itself. For each
 * condition, holds reads the document's value with valueOf and turns it into an order with
 * compare. allHold also serves alone, for the `when` of single steps. Nothing here looks at the
 * trigger's event, so callers for whom it matters have to match it themselves.
 */
import { parseDateText, type WorkflowCondition, type WorkflowDefinition } from '@vandrel/shared'
import { cases } from '../cases/cases'
import { orderFulfils } from '../core/orderFulfils'
import type { Firm } from '../core/session'
import { directionOf, isBill, senderOf, type StoredDocument } from '../documents/documents'
import { activeFact } from '../documents/facts'

/** Whether a document is of the trigger's type, and all conditions hold. */
export const fits = (firm: Firm, definition: WorkflowDefinition, document: StoredDocument) => {
  const { trigger, conditions } = definition
  const isOfType = !trigger.docType || trigger.docType === document.docType
  return isOfType && allHold(firm, conditions, document) && !isBilledAlready(firm, definition, document)
}

/** What the firm has billed itself needs nobody's approval any more, unless a workflow asks for its sender. */
const isBilledAlready = (firm: Firm, { steps, conditions }: WorkflowDefinition, document: StoredDocument) =>
  steps.some(({ kind }) => kind === 'approval') &&
  !conditions?.some(({ field }) => field === 'sender') &&
  isBill(document) &&
  directionOf(firm, document) === 'out'

/**
 * Null, undefined or an empty list count as holding, so an approval without `when` is needed for
 * every paper.
 */
export const allHold = (
  firm: Firm,
  conditions: readonly WorkflowCondition[] | null | undefined,
  document: StoredDocument,
) => (conditions ?? []).every((condition) => holds(firm, condition, document))

function holds(firm: Firm, { field, op, value }: WorkflowCondition, document: StoredDocument): boolean {
  const actual = valueOf(firm, field, document)
  // A missing value fulfils only neq: without a gross amount, both gt 1000 and lte 1000 fail.
  if (actual === null) return op === 'neq'
  if (op === 'contains') return plain(actual).includes(plain(value))
  // An operator for which orderFulfils has no answer makes the condition fail.
  return orderFulfils(compare(actual, value), op) ?? false
}

const plain = (value: number | string) => String(value).trim().toLowerCase()

/** Dates are compared as ISO texts. */
function compare(actual: number | string, wanted: number | string): number {
  if (typeof actual === 'number') return actual - Number(wanted)
  const text = parseDateText(String(wanted)) ?? plain(wanted)
  return plain(actual).localeCompare(text, 'de')
}

function valueOf(firm: Firm, field: string, document: StoredDocument): number | string | null {
  switch (field) {
    case 'amountGross':
      return document.amountGross
    case 'amountNet':
      return activeFact(document.facts, ['total_net'])?.valueNum ?? null
    case 'docType':
      return document.docType
    case 'title':
      return document.title
    case 'quelle':
      return document.source
    case 'sender':
      return senderOf(firm, document)
    case 'project':
      return cases(firm).get(document.caseId)?.name ?? null
    default: {
      const fact = activeFact(document.facts, [field])
      // A number goes before a date, and a date before text. A valueNum of 0 still counts, since
      // ?? passes over only null and undefined.
      return fact?.valueNum ?? fact?.valueDate ?? fact?.valueText ?? null
    }
  }
}
