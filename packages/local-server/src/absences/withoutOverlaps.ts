import { eachDay } from '@vandrel/shared'

interface Entry {
  status: string
  start: string
  end: string
}

const covers = (entry: Entry, from: string, to = from) => entry.start <= from && to <= entry.end

/**
 * One person's absences as colleagues see them. Only a sickness can share days with another entry, so two bars at
 * once would give it away: it is cut to the working days that it adds, and swallows what lies between them.
 */
export function withoutOverlaps<One extends Entry>(
  entries: One[],
  isWorkday: (day: string) => boolean,
): One[] {
  let shown = entries.filter(({ status }) => status !== 'reported')
  for (const sickness of entries.filter(({ status }) => status === 'reported')) {
    const days = eachDay(sickness.start, sickness.end)
    const free = days.filter((day) => !shown.some((entry) => covers(entry, day)))
    const added = free.length < days.length ? free.filter(isWorkday) : days
    const [start, end] = [added[0], added.at(-1)]
    if (!start || !end) continue
    const cut = { ...sickness, start, end }
    shown = [...shown.filter((entry) => !covers(cut, entry.start, entry.end)), cut]
  }
  return shown
}
