/*
 * Holds the form for a letter and turns it into the request that is sent. One form serves all
 * kinds: it keeps every field, and `noticeRequest` picks those that belong to the kind chosen.
 */
import { localIsoDate, readEuros, type VobNoticeKind } from '@vandrel/shared'
import type { BauNoticeRequest } from '@vandrel/shared/wire/construction'

/** The letters that are started here; that about a defect begins with the defect. */
export const NOTICE_TILES = ['behinderung', 'bedenken', 'nachtrag', 'stundenlohn', 'abnahme'] as const

/** Says what the letter is about; the others speak for themselves. */
export const needsText = (kind: VobNoticeKind) => ['behinderung', 'bedenken', 'nachtrag'].includes(kind)

/**
 * The casts widen the types, as `NoticeForm` is derived from this result: without them `start`
 * could only ever be null.
 */
export const blankNotice = (text = '', day = localIsoDate()) => ({
  text,
  location: '',
  date: day as string | null,
  start: null as string | null,
  amount: '',
  abnahme: 'erfolgt' as 'erfolgt' | 'verlangt',
})

export type NoticeForm = ReturnType<typeof blankNotice>

export function dateLabel(kind: VobNoticeKind, { abnahme }: NoticeForm): string {
  if (kind === 'stundenlohn') return 'Woche (ein Tag daraus)'
  if (kind !== 'abnahme') return 'Datum'
  return abnahme === 'erfolgt' ? 'Tag der Abnahme' : 'Fertig gemeldet am'
}

export function noticeRequest(kind: VobNoticeKind, form: NoticeForm): BauNoticeRequest {
  const { date, start, abnahme } = form
  const amount = readEuros(form.amount)
  // Spreading false or null adds nothing, so a field of another kind, or an empty date, is absent
  // rather than null. An amount that reads as NaN goes out as null.
  return {
    kind,
    text: form.text.trim(),
    ...(date && { date }),
    location: form.location.trim() || null,
    ...(kind === 'nachtrag' && { start: start || null, amount: Number.isNaN(amount) ? null : amount }),
    ...(kind === 'abnahme' && { abnahme }),
    ...(kind === 'stundenlohn' && { weekOf: date || null }),
  }
}
