import { formatClock, passingTime } from '@/platform/time'

const DAY_MS = 86_400_000

/** "seit heute, 08:15", "seit gestern" or "seit 3 Tagen"; empty for a time that can't be read. */
export function sinceText(iso: string, now = new Date(passingTime())): string {
  const moment = new Date(iso)
  const passed = now.getTime() - moment.getTime()
  if (Number.isNaN(passed)) return ''
  const days = Math.floor(passed / DAY_MS)
  if (days > 1) return `seit ${days} Tagen`
  // Last night is less than a day ago, but no longer today.
  const isToday = passed <= 0 || moment.toDateString() === now.toDateString()
  return isToday ? `seit heute, ${formatClock(moment)}` : 'seit gestern'
}
