import { cutText } from '@vandrel/shared'
import type { CaseDetailField, CaseDetailValues } from '@vandrel/shared/wire/cases'

export const DETAIL_MAX = 200

export const draftOf = (fields: readonly CaseDetailField[]): CaseDetailValues =>
  Object.fromEntries(fields.map(({ key, value }) => [key, value ?? '']))

/** What is sent of a draft. A field left out is emptied. */
export function filledValues(draft: Readonly<Record<string, unknown>>): CaseDetailValues {
  const texts = Object.entries(draft).map(([key, value]) => [
    key,
    cutText(String(value ?? '').trim(), DETAIL_MAX),
  ])
  return Object.fromEntries(texts.filter(([, text]) => text))
}

/** The choices of a select. A value that the trade no longer offers can still be kept. */
export function detailChoices({ options = [] }: CaseDetailField, current: string) {
  const offered = current && !options.includes(current) ? [current, ...options] : options
  return [
    { value: '', label: '– nicht festgelegt –' },
    ...offered.map((option) => ({ value: option, label: option })),
  ]
}
