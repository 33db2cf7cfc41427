import { addDays, GERMAN_MONTHS, GERMAN_WEEKDAYS, parseWrittenDay } from '@vandrel/shared'

const DAYS_FROM_TODAY = ['heute', 'morgen', 'übermorgen']
const WEEKDAYS = GERMAN_WEEKDAYS.map((name) => name.toLowerCase())

const DAY = new RegExp(
  String.raw`(?:^|[\s,]+)(?:(?:bis|am|zum|für|den|nächsten|kommenden) )*(` +
    [
      ...DAYS_FROM_TODAY,
      ...WEEKDAYS,
      String.raw`in \d{1,3} (?:tagen|wochen)`,
      String.raw`\d{4}-\d{2}-\d{2}`,
      String.raw`\d{1,2}\.\d{1,2}\.(?:\d{4}|\d{2})?`,
      String.raw`\d{1,2}\. ?(?:${GERMAN_MONTHS.join('|')})(?: \d{4})?`,
    ].join('|') +
    String.raw`)(?=[\s,.;!]|$)`,
  'iu',
)

/** Takes the day that a request names out of its words. A weekday or a date without year means the next such day. */
export function takeDay(text: string, today: string): { day: string | null; rest: string } {
  const found = DAY.exec(text)
  const day = found && readDay(found[1]!.toLowerCase(), today)
  return { day, rest: day ? text.replace(DAY, '').trim() : text }
}

function readDay(said: string, today: string): string | null {
  if (DAYS_FROM_TODAY.includes(said)) return addDays(today, DAYS_FROM_TODAY.indexOf(said))
  if (WEEKDAYS.includes(said))
    return addDays(today, (WEEKDAYS.indexOf(said) - new Date(today).getUTCDay() + 7) % 7 || 7)
  const [, count, unit] = /^in (\d+) (\w+)/.exec(said) ?? []
  if (count) return addDays(today, Number(count) * (unit === 'wochen' ? 7 : 1))

  return parseWrittenDay(said, 'coming', { today, min: today })
}
