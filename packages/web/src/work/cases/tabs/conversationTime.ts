import { formatClock } from '@/platform/time'

const MINUTE = 60_000

/** "gerade eben", "vor 5 Min.", "heute 09:05", "gestern", "5.3." or "5.3.2024". */
export function conversationTimeLabel(time: string, now = new Date()): string {
  const moment = new Date(time)
  if (Number.isNaN(moment.getTime())) return ''
  const passed = now.getTime() - moment.getTime()
  // Half a minute still counts as now, where rounding would make it one.
  const minutes = passed <= MINUTE / 2 ? 0 : Math.round(passed / MINUTE)
  if (minutes < 1) return 'gerade eben'
  if (minutes < 60) return `vor ${minutes} Min.`

  const isOn = (day: Date) => day.toDateString() === moment.toDateString()
  if (isOn(now)) return `heute ${formatClock(moment)}`
  if (isOn(new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1))) return 'gestern'
  const day = `${moment.getDate()}.${moment.getMonth() + 1}.`
  return moment.getFullYear() === now.getFullYear() ? day : `${day}${moment.getFullYear()}`
}
