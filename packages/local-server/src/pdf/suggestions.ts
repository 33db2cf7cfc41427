import { formatIsoDate, todayIso, type CompanyTextField } from '@vandrel/shared'
import type { PdfFormField, PdfFormInfo, SplitSuggestion } from '@vandrel/shared/wire/documentTools'
import { companyOf } from '../company/company'
import type { Firm } from '../core/session'

const DETAILS: [wording: RegExp, detail: CompanyTextField | 'name'][] = [
  [/^(firma|firmenname|unternehmen)$/, 'name'],
  [/^stra(ß|ss)e(undhausnummer|hausnummer)?$/, 'street'],
  [/^(plz|postleitzahl)$/, 'zip'],
  [/^ort$/, 'city'],
  [/^telefon(nummer)?$/, 'phone'],
  [/^ustid(nr)?$/, 'vatId'],
  [/^steuernummer$/, 'taxNumber'],
  [/^iban$/, 'iban'],
]

/** What the firm has entered about itself under the name of a field, or null. */
function knownValue(firm: Firm, fieldName: string): string | null {
  const word = fieldName.toLowerCase().replace(/\P{L}/gu, '')
  const detail = DETAILS.find(([wording]) => wording.test(word))?.[1]
  return detail ? companyOf(firm)[detail] : null
}

/** For text fields that are named exactly like something the firm has entered about itself. */
export function suggestValues(firm: Firm, fields: PdfFormField[]): PdfFormInfo['suggestions'] {
  return Object.fromEntries(
    fields.flatMap(({ name, label, type }) => {
      if (type !== 'text') return []
      if (/^datum:?$/i.test(label))
        return [[name, { value: formatIsoDate(todayIso()), source: 'aus dem Kalender' }]]
      const value = knownValue(firm, label)
      return value ? [[name, { value, source: 'aus den Firmendaten' }]] : []
    }),
  )
}

const FIRST_PAGE_MARK = /^Seite 1$|\bSeite 1 ?(von|\/) ?\d+/im

/** A new part begins after a blank page, and where a page calls itself the first. */
export function suggestCuts(
  pageCount: number,
  blankPages: number[],
  pageTexts: readonly string[],
): SplitSuggestion {
  const points: SplitSuggestion['points'] = []
  for (let page = 2; page <= pageCount; page += 1) {
    if (blankPages.includes(page)) continue
    if (blankPages.includes(page - 1)) points.push({ startsAt: page, reason: 'blank' })
    else if (FIRST_PAGE_MARK.test(pageTexts[page - 1] ?? ''))
      points.push({ startsAt: page, reason: 'page_restart' })
  }
  const source = `leeren Seiten und Seitenzahlen${points.length > 0 ? '' : ' – ich habe keine Trennstelle gefunden'}`
  return { pageCount, blankPages, points, source }
}
