import type { DocTypeId } from './documentTypes'

/** The offers and invoices that the office writes itself. */
export const OUTGOING_DOC_KINDS = [
  {
    id: 'angebot',
    label: 'Angebot',
    numberLabel: 'Angebot-Nr.',
    prefix: 'AN',
    kind: 'offer',
    docType: 'angebot',
    typeCode: null,
  },
  {
    id: 'auftragsbestaetigung',
    label: 'Auftragsbestätigung',
    numberLabel: 'AB-Nr.',
    prefix: 'AB',
    kind: 'offer',
    docType: 'auftragsbestaetigung',
    typeCode: null,
  },
  {
    id: 'rechnung',
    label: 'Rechnung',
    numberLabel: 'Rechnungs-Nr.',
    prefix: 'RE',
    kind: 'invoice',
    docType: 'rechnung',
    typeCode: 380,
  },
  {
    id: 'abschlagsrechnung',
    label: 'Abschlagsrechnung',
    numberLabel: 'Rechnungs-Nr.',
    prefix: 'AR',
    kind: 'invoice',
    docType: 'rechnung',
    typeCode: 326,
  },
  {
    id: 'schlussrechnung',
    label: 'Schlussrechnung',
    numberLabel: 'Rechnungs-Nr.',
    prefix: 'SR',
    kind: 'invoice',
    docType: 'rechnung',
    typeCode: 380,
  },
  {
    id: 'gutschrift',
    label: 'Gutschrift',
    numberLabel: 'Gutschrift-Nr.',
    prefix: 'GS',
    kind: 'invoice',
    docType: 'gutschrift',
    typeCode: 381,
  },
  {
    id: 'stornorechnung',
    label: 'Stornorechnung',
    numberLabel: 'Storno-Nr.',
    prefix: 'ST',
    kind: 'invoice',
    docType: 'rechnung',
    typeCode: 381,
  },
] as const satisfies readonly OutgoingDocDef[]

export type OutgoingDocKind = (typeof OUTGOING_DOC_KINDS)[number]['id']

export interface OutgoingDocDef {
  readonly id: string
  readonly label: string
  readonly numberLabel: string
  /** Begins the number of the document. */
  readonly prefix: string
  readonly kind: 'offer' | 'invoice'
  /** The type under which the written document is filed. */
  readonly docType: DocTypeId
  /** What e-invoices call it (UNTDID 1001): invoice, partial invoice or credit note. */
  readonly typeCode: 380 | 326 | 381 | null
}

/** Stands across every document that is not final. */
export const DRAFT_WATERMARK = 'ENTWURF'

export function isOutgoingDocKind(value: unknown): value is OutgoingDocKind {
  return OUTGOING_DOC_KINDS.some(({ id }) => id === value)
}
