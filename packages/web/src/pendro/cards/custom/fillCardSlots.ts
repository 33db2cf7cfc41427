import type { CustomCardRow } from '@vandrel/shared/wire/customCards'

const SLOT = /\{(\w{1,40})\}/g
const VALUE_MAX = 200

/** The question of a card's action with the values of a row or a form in its `{slots}`. */
export function fillCardSlots(text: string, values: CustomCardRow): string {
  const valueOf = (name: string) => (Object.hasOwn(values, name) ? String(values[name] ?? '') : '')
  const filled = text
    .replace(SLOT, (_, name: string) =>
      valueOf(name)
        .replace(/[\r\n]+/g, ' ')
        .slice(0, VALUE_MAX),
    )
    .trim()
  // The chat takes a leading "word:" for one of its own commands, and values come from foreign papers.
  return /^[a-z]+:/i.test(filled) ? `Bitte ${filled}` : filled
}
