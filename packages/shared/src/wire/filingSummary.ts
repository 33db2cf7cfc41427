import type { DocumentFolder } from './documents'

export type FilingReason = 'zone' | 'rule' | 'learned' | 'project' | 'pack' | 'inbox' | 'user' | 'kept'

/** What the assistant did when it filed a document. */
export interface FilingSummary {
  /** One paragraph in the assistant's own words. */
  text: string
  at?: string | null
  /** `reason` may be empty; `by` then tells why it went there. */
  folder: (DocumentFolder & { by: FilingReason; reason: string }) | null
  /** The folder's fields that were filled, and the page on which each value stands. */
  fields: { key: string; label: string; text: string; page: number | null }[]
  tags: { added: string[] }
  /** `status` is `proposed` for a suggestion. */
  links: { documentId: string; label: string; title: string; status: string }[]
  deadlines: { id: string; kind: string; title: string; dueDate: string }[]
  /** Required values that were not found. */
  missing: { label: string }[]
  deviations?: string[]
  question?: FilingQuestion | null
}

/** It is answered in the chat. */
export interface FilingQuestion {
  text: string
  options: { value: string; label: string }[]
  allowText: boolean
}
