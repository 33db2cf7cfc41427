import { GERMAN_MONTHS, localIsoDate, parseWrittenDay, shiftIsoDate, weekdayOf } from '@vandrel/shared'

/* JavaScript's \b and \w know no umlauts, so words have edges of our own. */
const NO_LETTER_BEFORE = '(?<![\\p{L}\\p{N}])'
const NO_LETTER_AFTER = '(?![\\p{L}\\p{N}])'

/** A pattern for whole words, in any case. */
export const wholeWords = (pattern: string) =>
  new RegExp(`${NO_LETTER_BEFORE}(?:${pattern})${NO_LETTER_AFTER}`, 'iu')

const NUMBER_WORDS = 'null|ein|zwei|drei|vier|fünf|sechs|sieben|acht|neun|zehn'.split('|')
const WEEKDAYS = 'sonntag|montag|dienstag|mittwoch|donnerstag|freitag|samstag'.split('|')
/** A longer span is a slip of the tongue. */
const MOST_DAYS = 36_500
const FRIDAY = WEEKDAYS.indexOf('freitag')

export const MONTHS = GERMAN_MONTHS.join('|')
/** "20.6.", and "20. Juni", as dictation writes it. */
const DATE = new RegExp(
  `(?<![\\p{L}\\p{N}])\\d{1,2}\\.\\s?(?:\\d{1,2}(?:\\.\\s?(?:\\d{4}|\\d{2}))?(?!\\d)|(?:${MONTHS})(?:\\s\\d{4})?)`,
  'iu',
)
const SPAN = wholeWords('in\\s+(\\d+|[a-zäöü]+)\\s+(tag|tagen|woche|wochen)')
const NEXT_WEEKDAY = wholeWords(`(?:bis|nächsten|naechsten|kommenden|am)\\s+(${WEEKDAYS.join('|')})`)
/** "Freitag nächster Woche", "Montag in 14 Tagen": neither the next one nor so many days from today. */
const LATER_WEEKDAY = wholeWords(
  `(?:${WEEKDAYS.join('|')})\\s+(?:in|der|(?:über)?nächster?|kommender?)\\s+(?:\\S+\\s+){0,2}(?:wochen?|tagen)`,
)
const END_OF_WEEK = wholeWords('ende\\s+der\\s+woche|wochenende')
const PLAIN_WORDS = wholeWords('frist|beseitigen|erledigen|bis|spätestens|zum|am|übermorgen|morgen')
const DAY_WORDS = new RegExp(
  [DATE, SPAN, NEXT_WEEKDAY, END_OF_WEEK, PLAIN_WORDS].map(({ source }) => source).join('|'),
  'giu',
)

/** Whether a phrase that names a day says something else, too: "bis morgen Wasser abstellen". */
export const saysMoreThanDay = (phrase: string) => /[\p{L}\p{N}]/u.test(phrase.replace(DAY_WORDS, ''))

/** The day that a German phrase names ("bis Freitag", "in zwei Wochen", "20.6."); an empty text for none. */
export function parseDueText(text: string, today = localIsoDate()): string {
  const phrase = text.toLowerCase()
  const inDays = (days: number) => shiftIsoDate(today, days)
  const says = (words: string) => wholeWords(words).test(phrase)

  const date = writtenDate(phrase, today)
  if (date) return date
  if (LATER_WEEKDAY.test(phrase)) return ''
  const days = spanInDays(phrase)
  if (days > 0 && days <= MOST_DAYS) return inDays(days)
  if (says('übermorgen')) return inDays(2)
  if (says('morgen')) return inDays(1)
  if (END_OF_WEEK.test(phrase)) return inDays(daysUntil(FRIDAY, today))
  const weekday = NEXT_WEEKDAY.exec(phrase)?.[1]
  return weekday ? inDays(daysUntil(WEEKDAYS.indexOf(weekday), today)) : ''
}

/** The first date of the text. Without a year it is the next one; a day that doesn't exist is none. */
const writtenDate = (phrase: string, today: string) =>
  parseWrittenDay(DATE.exec(phrase)?.[0] ?? '', 'coming', { today, min: today })

function spanInDays(phrase: string): number {
  const [, amount = '', unit = ''] = SPAN.exec(phrase) ?? []
  return numberOf(amount) * (unit.startsWith('woche') ? 7 : 1)
}

/** 0 for a word that is no number. */
function numberOf(word: string): number {
  if (/^\d+$/.test(word)) return Number(word)
  if (word === 'vierzehn') return 14
  const stem = /^eine[nmr]?$/.test(word) ? 'ein' : word
  return Math.max(0, NUMBER_WORDS.indexOf(stem))
}

/** A week for today's own weekday. */
const daysUntil = (weekday: number, today: string) => (weekday - weekdayOf(today) + 7) % 7 || 7
