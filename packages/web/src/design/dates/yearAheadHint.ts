import { addDays, todayIso } from '@vandrel/shared'
import { formatMonthLabel } from './dateLabels'

/** For a day to come that may have been meant as one just over: in January, "28.12." is taken for the next December. */
export const yearAheadHint = (day: string | null | undefined, today = todayIso()) =>
  day && day > addDays(today, 300) && day <= addDays(today, 366)
    ? `Das ist erst im ${formatMonthLabel(day.slice(0, 7))}. War der letzte gemeint? Dann schreib das Jahr dazu.`
    : undefined
