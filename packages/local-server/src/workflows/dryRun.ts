/*
 * Tries a definition on existing papers and tells in words what its steps would do. dryRun takes
 * up to 20 papers, asks fits about each, and lets stepText describe the steps for those that
 * match. Each step is judged by the paper as it is now, not as earlier steps would leave it.
 */
import { describeStep, type WorkflowDefinition, type WorkflowStep } from '@vandrel/shared'
import type { DryRunResult } from '@vandrel/shared/wire/workflows'
import { caseNamed } from '../cases/cases'
import type { Firm } from '../core/session'
import { counts, documentsOf, type StoredDocument } from '../documents/documents'
import { allHold, fits } from './conditions'
import { approvalName, noProject } from './runs'

const TRIED = 20

/** What a workflow would have done with the latest papers of its type; it changes nothing. */
export function dryRun(firm: Firm, definition: WorkflowDefinition): DryRunResult {
  const { docType } = definition.trigger
  const results = documentsOf(firm)
    .filter((one) => counts(one) && one.status !== 'processing' && (!docType || one.docType === docType))
    .slice(0, TRIED)
    .map((document) => {
      const matched = fits(firm, definition, document)
      // flatMap drops the [] that stepText gives for a step with nothing to tell, so a matched
      // paper can still have no steps.
      const steps = matched ? definition.steps.flatMap((step) => stepText(firm, step, document)) : []
      return { matched, steps }
    })
  return { checked: results.length, matched: results.filter(({ matched }) => matched).length, results }
}

/** No text for an approval that isn't needed. */
function stepText(firm: Firm, step: WorkflowStep, document: StoredDocument): string | [] {
  if (step.kind === 'approval')
    return allHold(firm, step.when, document) ? `Freigabe: ${approvalName(step)}` : []
  // A real run would enter the same text as its error.
  if (step.kind === 'move_to_case' && !caseNamed(firm, step.caseName)) return noProject(step.caseName)
  return describeStep(step)?.title.replace(/^Dann: /, '') ?? []
}
