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

/** Null once the form can't be filled in without an account any more. */
export interface PublicFormLink {
  link: string | null
}

/** What somebody without an account sees of a form. */
export interface PublicFormInfo {
  title: string
  description: string
  schema: FormTemplate
  tenantName: string
  /** The federal state whose holidays count, where the server tells it. */
  state?: string
}
