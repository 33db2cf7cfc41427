/*
 * Builds a table of a week's crews and hours from the site's diary, or a sentence to fill in when
 * nobody is entered.
 */
import {
  addDays,
  formatNumber,
  formatWeekdayDate,
  makeNode,
  makeText,
  paragraph,
  weekdayOf,
  type RichTextNode,
} from '@vandrel/shared'
import type { Session } from '../core/session'
import { diaryOf } from './diary'

const row = (type: string, texts: string[]) =>
  makeNode(
    'tableRow',
    texts.map((text) => makeNode(type, [text ? paragraph(makeText(text)) : paragraph()])),
  )

/** Who worked how long in the week of a day, from the site's diary. */
export function weekHours(session: Session, caseId: string, date: string): RichTextNode | string {
  // Counts back to Monday: for Wednesday, 2031-03-05, (3 + 6) % 7 is 2, which gives 2031-03-03. A
  // Sunday goes back six days.
  const monday = addDays(date, -((weekdayOf(date) + 6) % 7))
  const worked = diaryOf(session, caseId)
    .filter((day) => day.date >= monday && day.date < addDays(monday, 7))
    .toReversed()
    .flatMap((day) => day.staff.map((crew) => ({ ...crew, day: day.date })))
  if (worked.length === 0)
    return '[Im Bautagebuch stehen für diese Woche keine Stunden. Bitte trage sie hier ein.]'

  // Hours are per person, so 4 people at 7.5 make 30. Unknown hours count as 0, but the crew keeps
  // its row.
  const hoursOf = ({ count, hours }: (typeof worked)[number]) => count * (hours ?? 0)
  const sum = worked.reduce((hours, crew) => hours + hoursOf(crew), 0)
  return makeNode('table', [
    row('tableHeader', ['Tag', 'Wer', 'Personen', 'Stunden']),
    ...worked.map((crew) =>
      row('tableCell', [
        formatWeekdayDate(new Date(`${crew.day}T12:00:00`)),
        crew.name,
        String(crew.count),
        formatNumber(hoursOf(crew)),
      ]),
    ),
    row('tableCell', ['Summe', '', '', formatNumber(sum)]),
  ])
}
