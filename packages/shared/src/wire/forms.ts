import type { FormTemplate } from '../forms/formTemplates'
import type { DocumentSummary } from './documents'

export interface FormRecord {
  id: string
  name: string
  description: string
  schema: FormTemplate
  status: 'active' | 'draft'
  submissions: number
  createdAt: string
}

export interface FormDraft {
  schema: FormTemplate
  explanation: string
}

export interface FormSubmission {
  data: Record<string, unknown>
  caseId?: string
  clientId?: string
}

export interface FormSubmissionAnswer {
  document: DocumentSummary
  /** The approval task that the submission opened. */
  task?: { title: string } | null
}

export interface FormPrefill {
  values: Record<string, unknown>
  /** German texts: where each value came from. */
  sources: Record<string, string>
}
