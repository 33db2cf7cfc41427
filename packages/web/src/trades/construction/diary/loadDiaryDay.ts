import type { BauDiaryEntry } from '@vandrel/shared/wire/construction'
import { isAbortError, isApiError, isUnreached } from '@/api/errors'
import { bauApi } from '@/api/tables/bauApi'
import { bauCache } from '../offline/bauCache'
import type { BauOutbox, WaitingDiary } from '../offline/bauOutbox'
import { blankDay, withSaved } from './diaryDraft'
import { mergedDay } from './saveDay'

export interface LoadedDay {
  entry: BauDiaryEntry
  /** It comes from this device, because the server could not be asked. */
  isLastState: boolean
}

/** Lays what waits to be sent over what is known of the day. */
export const withWaiting = (entry: BauDiaryEntry, waiting?: WaitingDiary) =>
  withSaved(entry, waiting && mergedDay(waiting.body, entry, waiting))

/** The day as the device knows it, or that it had no entry yet; null when the device knows neither. */
export function dayOnDevice(outbox: BauOutbox, caseId: string, date: string): BauDiaryEntry | null {
  const [known, waiting] = [bauCache.diary.load(caseId, date), outbox.waitingDiary(caseId, date)]
  const isBlank = bauCache.overview.load(caseId)?.diaryDays.includes(date) === false
  return known || waiting || isBlank ? withWaiting(known ?? blankDay(caseId, date), waiting) : null
}

/** The day as the server has it, else as the device knows it, under what still waits to be sent. */
export async function loadDiaryDay(
  outbox: BauOutbox,
  caseId: string,
  date: string,
  signal?: AbortSignal,
): Promise<LoadedDay> {
  // It may be sent while the server answers with the text before it.
  const waitedAtFirst = outbox.waitingDiary(caseId, date)
  try {
    const { entry } = await bauApi.diary(caseId, date, signal)
    bauCache.diary.save(entry, caseId, date)
    return {
      entry: withWaiting(entry, outbox.waitingDiary(caseId, date) ?? waitedAtFirst),
      isLastState: false,
    }
  } catch (error) {
    if (!isApiError(error) || isAbortError(error)) throw error
    const kept = dayOnDevice(outbox, caseId, date)
    if (!kept && !isUnreached(error)) throw error
    return { entry: kept ?? blankDay(caseId, date), isLastState: true }
  }
}
