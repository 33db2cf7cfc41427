import { DRAFT_WATERMARK, OUTGOING_DOC_KINDS, type OutgoingDocKind, type Tone } from '@vandrel/shared'
import type { EditorBilling, EditorDocKind, EditorDocMeta } from '@vandrel/shared/wire/editor'

export interface BillingTypeOption {
  value: OutgoingDocKind
  label: string
}

export interface DeriveTarget extends BillingTypeOption {
  /** It asks for a share of the order. */
  percent: boolean
}

const FOLLOW_UPS = new Map<unknown, OutgoingDocKind[]>([
  ['angebot', ['auftragsbestaetigung', 'rechnung', 'abschlagsrechnung', 'schlussrechnung']],
  ['auftragsbestaetigung', ['rechnung', 'abschlagsrechnung', 'schlussrechnung']],
  ['abschlagsrechnung', ['abschlagsrechnung', 'schlussrechnung']],
  ['rechnung', ['gutschrift']],
  ['schlussrechnung', ['gutschrift']],
])

const typesOf = (kind: EditorDocKind) => OUTGOING_DOC_KINDS.filter((type) => type.kind === kind)

export const billingTypeLabel = (type: unknown) =>
  OUTGOING_DOC_KINDS.find(({ id }) => id === type)?.label ?? 'Beleg'

export const billingTypeOption = (value: OutgoingDocKind): BillingTypeOption => ({
  value,
  label: billingTypeLabel(value),
})

/** What a user may choose. A cancellation invoice comes only from cancelling. */
export const billingTypesOfKind = (kind: EditorDocKind) =>
  typesOf(kind)
    .filter(({ id }) => id !== 'stornorechnung')
    .map(({ id }) => billingTypeOption(id))

/** The stored type if it fits the kind, else the kind's first. */
export function billingTypeOf(meta: EditorDocMeta, kind: EditorDocKind): OutgoingDocKind | null {
  const types = typesOf(kind)
  return (types.find(({ id }) => id === meta.billingType) ?? types[0])?.id ?? null
}

/** What can be made from a final document of this type. */
export const deriveTargets = (billingType: unknown): DeriveTarget[] =>
  (FOLLOW_UPS.get(billingType) ?? []).map((type) => ({
    ...billingTypeOption(type),
    percent: type === 'abschlagsrechnung',
  }))

export const billingStatus = (billing: EditorBilling | null | undefined) => billing?.status ?? 'draft'

/** The chip beside the title. */
export function billingBadge(billing: EditorBilling | null | undefined): { text: string; tone: Tone } | null {
  if (!billing) return null
  const [status, number] = [billingStatus(billing), billing.number ?? '']
  if (status === 'draft') return { text: DRAFT_WATERMARK, tone: 'gray' }
  return status === 'cancelled'
    ? { text: `${number} · storniert`, tone: 'rose' }
    : { text: number, tone: 'yellow' }
}
