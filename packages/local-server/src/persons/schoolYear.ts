/*
 * Turns an uploaded calendar file into deadlines for the school year. readSchoolDays splits the
 * text into events and yields dated titles, two for each holiday. The route keeps those within the
 * chosen period, leaves out what is already among the deadlines and answers with a preview or,
 * with apply, stores the rest. endPassedDays comes last, once the new days are in.
 */
import { addDays, holidayOn, isWeekend } from '@vandrel/shared'
import type { SchoolYearPreview } from '@vandrel/shared/wire/persons'
import { stateOf } from '../absences/rules'
import type { Api } from '../core/subject'
import { deadlines, endPassedDays } from '../deadlines/deadlines'
import { readInput } from '../http/input'
import { invalid } from '../http/refusal'
import { requirePack } from '../packs/packs'

const LONGEST_FILE = 2_000_000

type SchoolDay = SchoolYearPreview['items'][number]

/**
 * Steps back over weekends and public holidays: from Tuesday 2027-03-30 past Easter Monday, the
 * weekend and Good Friday to Thursday 2027-03-25.
 */
function lastSchoolDayBefore(holidays: string, state?: string): string {
  let day = addDays(holidays, -1)
  while (isWeekend(day) || holidayOn(day, state)) day = addDays(day, -1)
  return day
}

/** The days of a calendar file (RFC 5545) that a school plans by, soonest first. Times of day don't count. */
export function readSchoolDays(ics: string, state?: string): SchoolDay[] {
  const unfolded = ics.replace(/\r?\n[ \t]/g, '') // a long line goes on in the next, after a blank
  const days = unfolded
    .split('BEGIN:VEVENT')
    .slice(1)
    .flatMap((event): SchoolDay[] => {
      // Without a match the parts stay undefined, the date can't be parsed and the event is
      // dropped below.
      const [, y, m, d] = /^DTSTART[^:\r\n]*:(\d{4})(\d\d)(\d\d)/m.exec(event) ?? []
      const summary = /^SUMMARY[^:\r\n]*:(.+)/m.exec(event)?.[1] ?? ''
      // The escaped line break goes first; the general rule after it would leave a bare n.
      const title = summary.replace(/\\n/gi, ' ').replace(/\\(.)/g, '$1').trim().slice(0, 160)
      const dueDate = `${y}-${m}-${d}`
      if (!title || Number.isNaN(Date.parse(dueDate))) return []
      if (!/ferien/i.test(title)) return [{ dueDate, title }]
      return [
        { dueDate: lastSchoolDayBefore(dueDate, state), title: `Letzter Schultag vor: ${title}` },
        { dueDate, title: `Ferienbeginn: ${title}` },
      ]
    })
  return days.sort((a, b) => a.dueDate.localeCompare(b.dueDate))
}

export function schoolYearRoutes(api: Api) {
  api.use('/schule/*', requirePack('schule'))

  api.post('/schule/schuljahr/import', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const ics = input.text('ics', { label: 'Die Datei', max: LONGEST_FILE })
    if (!ics.includes('BEGIN:VCALENDAR')) throw invalid('ics', 'Das ist keine Kalender-Datei (.ics).')
    const [from, to] = [input.date('from'), input.date('to')]
    if (!from || !to || to < from) throw invalid('from', 'Wähl ein Schuljahr.')

    // Filters the derived days, not the events: holidays that begin on the first day of the period
    // keep their start and lose the last school day before it.
    const items = readSchoolDays(ics, stateOf(session)).filter(
      ({ dueDate }) => dueDate >= from && dueDate <= to,
    )
    // An item counts as known by day and title together; the same title on another day is added.
    const keyOf = ({ dueDate, title }: SchoolDay) => `${dueDate} ${title}`
    const known = new Set(deadlines(session).list().map(keyOf))
    const added = items.filter((item) => !known.has(keyOf(item)))
    const skipped = items.length - added.length
    if (!input.flag('apply')) return c.json({ items, created: 0, skipped } satisfies SchoolYearPreview)

    const blank = { documentId: null, caseId: null, ownerId: null, amount: null, note: null }
    for (const item of added)
      deadlines(session).add({ ...blank, ...item, kind: 'appointment', status: 'open' })
    endPassedDays(session)
    return c.json({ items, created: added.length, skipped } satisfies SchoolYearPreview)
  })
}
