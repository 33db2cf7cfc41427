import type { UploadAnswer } from './documents'

export type StampKind = 'received' | 'checked' | 'paid'

/** The top left corner of something laid on a page, in fractions of the page's width and height. */
export interface PagePlace {
  x: number
  y: number
  /** From 1. */
  page: number
}

/** Stamps lie beside the stored file; only the stamped download carries them. */
export interface DocumentStamp extends PagePlace {
  id: string
  kind: StampKind
  label: string
  date: string
  byName: string
}

/** Pages are named by their number in the stored file, not by their new place. */
export interface PageEditRequest {
  /** Pages left out are deleted. */
  order: number[]
  ops: { op: 'rotate'; page: number; degrees: number }[]
  /** The pages of this document follow the listed ones. */
  append?: { documentId: string }
}

export interface SignRequest extends PagePlace {
  /** Fraction of the page's width. */
  width: number
  /** A PNG data URL or a typed name; without it the saved signature is used. */
  image?: string
  /** Keeps `image` as the user's saved signature. */
  remember?: boolean
}

export interface SplitSuggestion {
  pageCount: number
  blankPages: number[]
  /** `startsAt` is the first page of a new part. */
  points: { startsAt: number; reason: 'blank' | 'page_restart' | 'ai' }[]
  /** Where the proposal comes from, in German. */
  source: string
}

export interface SplitResult {
  documentIds: string[]
  originalKept: boolean
}

/** The one document made of several files. */
export interface CombineResult {
  document: UploadAnswer['document'] & { title: string }
  /** The server already had it. */
  duplicate: boolean
}

export interface HandwritingReading {
  text: string
  fields: { label: string; value: string }[]
  /** 0 to 1. */
  confidence: number
  /** `local` when the firm's own AI has read it. */
  source: { fileName: string; local: boolean }
}

export interface PdfFormField {
  /** Unique in the form. */
  name: string
  label: string
  /** `checkbox`, `select` or `radio`; any other value is a text field. */
  type: string
  /** True for a ticked checkbox. */
  value: string | boolean | null
  readOnly: boolean
  multiline?: boolean
  options?: string[]
}

export interface PdfFormInfo {
  fields: PdfFormField[]
  /** By field name; `source` says in German where the value comes from. */
  suggestions: Record<string, { value: string; source: string }>
  /** A pure XFA form, whose fields can't be filled. */
  xfa: boolean
}

/** By field name; flags for checkboxes, else texts. */
export type PdfFormValues = Record<string, string | boolean>

export interface PdfFormFilled {
  /** How many fields were written. */
  filled: number
  document: { id: string }
}
