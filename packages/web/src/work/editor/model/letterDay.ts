import { addDays } from '@vandrel/shared'
import type { EditorDocMeta } from '@vandrel/shared/wire/editor'
import { writeMeta } from './metaFields'

/** As a new offer or invoice has them. */
const OFFER_DAYS = 30
const PAYMENT_DAYS = 14

/** Gives a letter another day. One that comes from a term in days moves along. */
export function dateLetter(meta: EditorDocMeta, day: string) {
  const { date } = meta
  writeMeta(meta, 'date', day)
  if (!date || !day) return
  const terms = { validUntil: OFFER_DAYS, dueDate: meta.paymentDays ?? PAYMENT_DAYS }
  for (const [key, days] of Object.entries(terms))
    if (meta[key] === addDays(date, days)) writeMeta(meta, key, addDays(day, days))
}
