import { addDays, addMonths, daysBetween, todayIso } from '@vandrel/shared'
import type { EditorDocMeta } from '@vandrel/shared/wire/editor'
import { fieldText, writeMeta } from './metaFields'

/** As a new offer or invoice has them. */
const OFFER_DAYS = 30
const PAYMENT_DAYS = 14

type IsMoved = (end: string, usualEnd: string, day: string) => boolean

/** Gives a letter another day. One that comes from a term in days moves along. */
export function dateLetter(meta: EditorDocMeta, day: string) {
  const formerTerm = daysBetween(fieldText(meta.date) || todayIso(), fieldText(meta.dueDate))
  moveDates(meta, day, (end, usualEnd) => end === usualEnd)
  // "31.12." was typed while the invoice still had a day of January: no reminder would come for a year. A shorter term
  // only has a mistyped year beside it, and a longer one was agreed.
  const dueDate = fieldText(meta.dueDate)
  if (formerTerm > 182 && formerTerm < 365 && daysBetween(day, dueDate) >= 365)
    writeMeta(meta, 'dueDate', addMonths(dueDate, -12))
}

/** Gives a letter that goes out later than it was begun that day: no term may be over before it begins. */
export const dateLetterAnew = (meta: EditorDocMeta, day: string) =>
  moveDates(meta, day, (end, usualEnd, begin) => end === usualEnd || daysBetween(end, begin) > 0)

function moveDates(meta: EditorDocMeta, day: string, isMoved: IsMoved) {
  const date = fieldText(meta.date)
  if (date || day) writeMeta(meta, 'date', day)
  // Without a date, it bears today's.
  const [from, to] = [date || todayIso(), day || todayIso()]
  const terms = { validUntil: OFFER_DAYS, dueDate: meta.paymentDays ?? PAYMENT_DAYS }
  for (const [key, days] of Object.entries(terms)) {
    const end = fieldText(meta[key])
    if (end && isMoved(end, addDays(from, days), to))
      writeMeta(meta, key, addDays(to, date ? daysBetween(date, end) : days))
  }
}
