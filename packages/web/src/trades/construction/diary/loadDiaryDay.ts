import type { BauDiaryEntry } from '@vandrel/shared/wire/construction'
import { isAbortError, isApiError, isUnreached } from '@/api/errors'
import { bauApi } from '@/api/tables/bauApi'
import { bauCache } from '../offline/bauCache'
import type { BauOutbox } from '../offline/bauOutbox'
import { blankDay, withSaved } from './diaryDraft'
import { mergedDay } from './saveDay'

export interface LoadedDay {
  entry: BauDiaryEntry
  /** It comes from this device, because the server could not be asked. */
  isLastState: boolean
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
  const withWaiting = (entry: BauDiaryEntry) => {
    const waiting = outbox.waitingDiary(caseId, date) ?? waitedAtFirst
    return withSaved(entry, waiting && mergedDay(waiting.body, entry, waiting))
  }
  try {
    const { entry } = await bauApi.diary(caseId, date, signal)
    bauCache.diary.save(entry, caseId, date)
    return { entry: withWaiting(entry), isLastState: false }
  } catch (error) {
    if (!isApiError(error) || isAbortError(error)) throw error
    const known = bauCache.diary.load(caseId, date)
    if (!known && !isUnreached(error)) throw error
    return { entry: withWaiting(known ?? blankDay(caseId, date)), isLastState: true }
  }
}
