/*
 * Holds the German words and fixed choices that panels show for a document's receipt, booking
 * period and reviews, next to two small lookups. The label maps are keyed by plain strings, so a
 * key they don't hold gives undefined.
 */
import { FIELD_SET_USES, FIELD_SETS } from '@vandrel/shared'
import type { DocumentReview, ReviewStatus } from '@vandrel/shared/wire/people'

export const RECEIVED_SOURCE_LABELS = new Map([
  ['upload', 'beim Hochladen'],
  ['camera', 'beim Fotografieren'],
  ['mail', 'Mail-Eingang'],
  ['share', 'beim Teilen'],
  ['stamp', 'Eingangsstempel'],
  ['manual', 'von Hand eingetragen'],
  ['other', 'beim Erfassen'],
])

export const BOOKING_PERIOD_TYPES: readonly string[] = ['rechnung', 'gutschrift', 'quittung']

export const AUTO_PERIOD_LABELS = new Map([
  ['invoice_date', 'aus dem Rechnungsdatum'],
  ['document_date', 'aus dem Belegdatum'],
  ['created_at', 'aus dem Erfassungstag'],
])

/**
 * `satisfies` makes the compiler ask for an entry for each `ReviewStatus`, while `as const` keeps
 * the exact icon and tone names as types.
 */
export const REVIEW_STATUS_META = {
  pending: { text: 'wartet', icon: 'hourglass-half', tone: 'yellow' },
  approved: { text: 'freigegeben', icon: 'circle-check', tone: 'teal' },
  rejected: { text: 'abgelehnt', icon: 'circle-xmark', tone: 'rose' },
  cancelled: { text: 'zurückgezogen', icon: 'ban', tone: 'gray' },
} as const satisfies Record<ReviewStatus, object>

/**
 * Only a group gets a prefix: the group `Büro` reads `Gruppe Büro`, a person just the name.
 */
export const reviewTarget = ({ targetKind, targetName }: DocumentReview) =>
  targetKind === 'group' ? `Gruppe ${targetName}` : targetName

/** What a document of this type is used for next, and so is asked for. */
export const nextUseOf = (docType: string) =>
  FIELD_SET_USES.find((use) => Object.hasOwn(FIELD_SETS[use].fields, docType))
