import type { Deadline } from '@vandrel/shared/wire/tasks'
import { splitDeadlinesByWeek } from '@/stores/tasks/deadlineRules'

interface SideOptions {
  /** Only the deadlines that this person looks after. */
  onlyMineId?: string | null
  /** Those that the screen shows elsewhere. */
  exclude?: ReadonlySet<string>
  now?: Date
  limit?: number
}

/** The next few deadlines, this week's first. */
export function pickSideDeadlines(
  deadlines: readonly Deadline[],
  { onlyMineId, exclude, now, limit = 3 }: SideOptions = {},
) {
  const wanted = deadlines.filter(
    ({ id, owner }) => (!onlyMineId || owner?.id === onlyMineId) && !exclude?.has(id),
  )
  const { thisWeek, later } = splitDeadlinesByWeek(wanted, now)
  return { shown: [...thisWeek, ...later].slice(0, limit) }
}
