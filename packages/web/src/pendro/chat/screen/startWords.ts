/*
 * Chooses the greeting, the placeholder and the suggestions of the start screen by salutation,
 * layout and hour. Greeting and suggestions both rest on dayPart, and take `now` as a parameter so
 * that a test can set it. The night has neither a greeting nor a list of its own: greetingFor
 * answers it first, and startSuggestions is left with the `any` list.
 */
import { firstNameOf } from '@vandrel/shared'

type DayPart = 'morning' | 'midday' | 'afternoon' | 'evening' | 'night'
type Salutation = 'du' | 'sie'
type Suggestions = Partial<Record<DayPart | 'any', readonly string[]>>

const MOST_SUGGESTIONS = 3

/** The overview above the suggestions has answered this already. */
const ASKS_WHAT_IS_NEEDED = /\bbraucht (mich|uns)\b/i

export const DAY_GREETINGS = {
  morning: 'Guten Morgen',
  midday: 'Hallo',
  afternoon: 'Guten Tag',
  evening: 'Guten Abend',
} as const

/**
 * `satisfies` checks the parts of the day but keeps the layout names as literal keys, from which
 * isLayout gets its type.
 */
export const LAYOUT_SUGGESTIONS = {
  chef: {
    morning: ['Welche Freigaben warten?'],
    afternoon: ['Wie sieht der Monat aus?'],
    evening: ['Was ist morgen fällig?'],
    any: ['Was ist diese Woche fällig?', 'Ausgaben dieses Jahr'],
  },
  buero: {
    morning: ['Was ist neu im Posteingang?', 'Welche Rechnungen sind fällig?'],
    midday: ['Offene Mahnungen'],
    afternoon: ['Welche Freigaben warten?'],
    evening: ['Was ist morgen fällig?'],
    any: ['Rechnungen von dieser Woche'],
  },
  feld: {
    morning: ['Was steht heute an?', 'Bautagebuch für heute'],
    midday: ['Lieferschein fotografieren'],
    afternoon: ['Stunden von heute eintragen'],
    evening: ['Bautagebuch für heute', 'Was ist morgen?'],
    any: ['Mängel aufnehmen'],
  },
  standard: {
    morning: ['Was ist heute fällig?'],
    evening: ['Was ist morgen fällig?'],
    any: ['Was kannst Du?'],
  },
} as const satisfies Record<string, Suggestions>

/**
 * By local hour: 5 to 10 is morning, 11 to 13 midday, 14 to 17 afternoon, 18 to 22 evening, and
 * the rest night.
 */
export function dayPart(now = new Date()): DayPart {
  const hour = now.getHours()
  if (hour < 5 || hour >= 23) return 'night'
  if (hour < 11) return 'morning'
  if (hour < 14) return 'midday'
  return hour < 18 ? 'afternoon' : 'evening'
}

export function greetingFor(name?: string | null, salutation: Salutation = 'du', now = new Date()): string {
  const whole = name?.trim() ?? ''
  const called = salutation === 'sie' ? whole : firstNameOf(whole)
  const part = dayPart(now)
  if (part === 'night') return called ? `Noch wach, ${called}?` : 'Noch wach?'
  return called ? `${DAY_GREETINGS[part]}, ${called}` : `${DAY_GREETINGS[part]}!`
}

export const composerPlaceholder = (salutation?: Salutation) =>
  salutation === 'sie' ? 'Fragen oder sagen Sie etwas …' : 'Frag oder sag etwas …'

/**
 * With `in`, a layout named "constructor" would be found on the prototype and give a function
 * instead of suggestions.
 */
const isLayout = (layout: string): layout is keyof typeof LAYOUT_SUGGESTIONS =>
  Object.hasOwn(LAYOUT_SUGGESTIONS, layout)

/** The server's suggestions, filled up with those that suit the user's work at this time of day. */
export function startSuggestions(layout = '', ofServer: readonly string[] = [], now = new Date()): string[] {
  const builtIn: Suggestions = LAYOUT_SUGGESTIONS[isLayout(layout) ? layout : 'standard']
  const texts = [...ofServer, ...(builtIn[dayPart(now)] ?? []), ...(builtIn.any ?? [])].map((text) =>
    text.trim(),
  )
  // Duplicates are compared in lower case and the first one wins: "was kannst du?" from the server
  // displaces the built-in "Was kannst Du?". As the server's texts stand in front, they also
  // survive the cut to three.
  const folded = texts.map((text) => text.toLowerCase())
  return texts
    .filter(
      (text, at) => text && folded.indexOf(text.toLowerCase()) === at && !ASKS_WHAT_IS_NEEDED.test(text),
    )
    .slice(0, MOST_SUGGESTIONS)
}
