import { localIsoDate } from '@vandrel/shared'

/** For the way back from the day's photos. The next morning, the diary begins with its own day again. */
export const keepLeftDay = (day: string) =>
  history.replaceState({ ...history.state, diaryDay: { day, until: localIsoDate() } }, '')

/** The day that was left for a photo; null when the diary is opened in another way. */
export function takeLeftDay(): string | null {
  const { diaryDay, ...state } = history.state ?? {}
  if (!diaryDay) return null
  history.replaceState(state, '')
  return diaryDay.until === localIsoDate() ? diaryDay.day : null
}
