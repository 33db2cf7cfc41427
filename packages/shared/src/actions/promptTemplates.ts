import { cutText } from '../text/wellFormedText'

/**
 * A request to the assistant with `{key}` for each input. A section in `[[ … ]]` goes when one of its inputs is
 * empty, so it brings its own blank or comma: "{aufgabe}[[, bis {bis}]]".
 */
export type PromptTemplate = string

export type PromptValues = Readonly<Record<string, string | null | undefined>>

const PLACEHOLDER_PATTERN = /\{([a-z][a-z0-9_]*)\}/g
const FILLED_PATTERN = /\{([a-z][a-z0-9_]*)\}([.,;:]?)/g
const SECTION_PATTERN = /\[\[(.*?)\]\]/gs

export const PROMPT_FILL_LIMIT = 2000
const MAX_SHORTENINGS = 20

/** Each key once, in the order of its first use. */
export function templatePlaceholders(template: PromptTemplate): string[] {
  return [...new Set(Array.from(template.matchAll(PLACEHOLDER_PATTERN), ([, key]) => key!))]
}

/** What is left of a template when every optional input is empty and no section stays. */
export const withoutSections = (template: PromptTemplate) => template.replace(SECTION_PATTERN, '')

/** Whether every section is closed, and none stands inside another. */
export function hasSoundSections(template: PromptTemplate): boolean {
  const isNested = [...template.matchAll(SECTION_PATTERN)].some(([, inner]) => inner!.includes('[['))
  return !isNested && !/\[\[|\]\]/.test(withoutSections(template))
}

export function fillTemplate(template: PromptTemplate, values: PromptValues): string {
  const valueOf = (key: string) => (Object.hasOwn(values, key) ? (values[key] ?? '').trim() : '')
  // Sections first and values by function: nothing that a user typed is read as template or as pattern.
  return tidyPromptText(
    template
      .replace(SECTION_PATTERN, (_, inner: string) =>
        templatePlaceholders(inner).every(valueOf) ? inner : '',
      )
      .replace(FILLED_PATTERN, (_, key: string, mark: string) => beforeMark(valueOf(key), mark)),
  )
}

/** People end what they type with a full stop, where the template goes on with a mark of its own. */
function beforeMark(value: string, mark: string): string {
  if (mark === '.' && /[.!?]$/.test(value)) return value
  // The full stop of a date or an abbreviation belongs to it: "bis 12.3., zum Projekt".
  return mark ? value.replace(/(?<=\p{L}{4})\.$/u, '') + mark : value
}

/** Closes the gaps that empty values leave. Line breaks and the no-break space of an amount stay. */
function tidyPromptText(text: string): string {
  return text
    .replace(/[ \t]+/g, ' ')
    .replace(/ ([.,;:!?)])/g, '$1')
    .replaceAll('( ', '(')
    .replace(/\n{3,}/g, '\n\n')
    .replace(/ ?\n ?/g, '\n')
    .trim()
}

/** Fills within a length by shortening the longest values, so that the request around them stays whole. */
export function fillActionPrompt(
  template: PromptTemplate,
  values: PromptValues,
  limit = PROMPT_FILL_LIMIT,
): string {
  const entries = Object.entries(values).filter((entry): entry is [string, string] => entry[1] != null)
  let text = fillTemplate(template, values)

  for (let pass = 0; pass < MAX_SHORTENINGS && text.length > limit; pass++) {
    const length = Math.max(...entries.map(([, value]) => value.length))
    const longest = entries.find(([, value]) => value.length === length)
    if (!longest || length <= 1) break
    const keep = Math.max(0, length - (text.length - limit) - 1)
    longest[1] = `${cutText(longest[1], keep).trimEnd()}…`
    text = fillTemplate(template, Object.fromEntries(entries))
  }
  return text.length > limit ? `${cutText(text, limit - 1)}…` : text
}
