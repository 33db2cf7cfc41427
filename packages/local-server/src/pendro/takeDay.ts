import { addDays, GERMAN_MONTHS, GERMAN_WEEKDAYS, parseWrittenDay } from '@vandrel/shared'

const DAYS_FROM_TODAY = ['heute', 'morgen', 'übermorgen']
const WEEKDAYS = GERMAN_WEEKDAYS.map((name) => name.toLowerCase())
const SHORT_WEEKDAYS = WEEKDAYS.map((name) => name.slice(0, 2))

const DAY = new RegExp(
  String.raw`(?:^|[\s,]+)(?:(?:bis|am|zum|für|den|nächsten|kommenden) )*(` +
    [
      ...DAYS_FROM_TODAY,
      ...WEEKDAYS,
      `(?<=(?:bis|am|nächsten|kommenden) )(?:${SHORT_WEEKDAYS.join('|')})`, // alone, "so" and "do" are words
      String.raw`in \d{1,3} (?:tagen|wochen)`,
      String.raw`\d{4}-\d{2}-\d{2}`,
      String.raw`\d{1,2}\.\d{1,2}\.(?:\d{4}|\d{2})?`,
      String.raw`\d{1,2}\. ?(?:${GERMAN_MONTHS.join('|')})(?: \d{4})?`,
    ].join('|') +
    String.raw`)(?=[\s,.;!?]|$)`,
  'giu',
)
/** "Die Rechnung vom 12.3." is called so; it isn't due then. */
const PART_OF_NAME = /(^|\s)(vom|von|seit|des)$/i
const DUE = /^[\s,]*(bis|am|zum)\s/i

/** Takes the day that a request names out of its words. A weekday or a date without year means the next such day. */
export function takeDay(text: string, today: string): { day: string | null; rest: string } {
  const days = [...text.matchAll(DAY)].filter(({ index }) => !PART_OF_NAME.test(text.slice(0, index)))
  const found = days.find(([said]) => DUE.test(said)) ?? days[0]
  const day = found ? readDay(found[1]!.toLowerCase(), today) : null
  if (!found || !day) return { day: null, rest: text }
  return { day, rest: (text.slice(0, found.index) + text.slice(found.index + found[0].length)).trim() }
}

function readDay(said: string, today: string): string | null {
  if (DAYS_FROM_TODAY.includes(said)) return addDays(today, DAYS_FROM_TODAY.indexOf(said))
  const weekday = WEEKDAYS.findIndex((name, at) => [name, SHORT_WEEKDAYS[at]].includes(said))
  if (weekday >= 0) return addDays(today, (weekday - new Date(today).getUTCDay() + 7) % 7 || 7)
  const [, count, unit] = /^in (\d+) (\w+)/.exec(said) ?? []
  if (count) return addDays(today, Number(count) * (unit === 'wochen' ? 7 : 1))

  return parseWrittenDay(said, 'coming', { today, min: today })
}
