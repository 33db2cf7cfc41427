/*
 * Runs the composable without a component, with the journal, preview and confirm calls replaced by
 * spies. Unless a test overrides it, the preview answers with run 'B' and the confirmation with an
 * empty object. The cases follow the stage from the dry run to the answer, also when replies
 * overlap or fail.
 */
import type { BackfillPreview } from '@vandrel/shared/wire/folders'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { chatApi } from '@/api/tables/chatApi'
import { useBackfillRun } from './useBackfillRun'

const previewOf = (runId: string): BackfillPreview => ({
  text: runId,
  card: { runId, stepId: 'step', rows: [] },
})
const inFolder = (folderId: string) => ({ scope: 'folder', folderId }) as const

beforeEach(() => {
  vi.spyOn(ablageApi.backfill, 'journal').mockResolvedValue([])
  vi.spyOn(ablageApi.backfill, 'preview').mockResolvedValue(previewOf('B'))
  vi.spyOn(chatApi, 'confirm').mockResolvedValue({})
})
afterEach(() => vi.restoreAllMocks())

function backfill() {
  const told = { onChanged: vi.fn(), onDeclined: vi.fn() }
  return { ...useBackfillRun(told), ...told }
}

it('applies the dry run that is shown, once, though that of another folder arrives later', async () => {
  // Holds back only the first preview, so that of folder B, asked for later, arrives earlier.
  let arrive!: (preview: BackfillPreview) => void
  vi.mocked(ablageApi.backfill.preview).mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)))
  const { start, answer, stage } = backfill()
  const slow = start(inFolder('A'))
  await start(inFolder('B'))
  arrive(previewOf('A'))
  await slow

  // The first call sets `busy` before it waits, so the second returns without sending anything.
  await Promise.all([answer(true), answer(true)])
  expect(chatApi.confirm).toHaveBeenCalledExactlyOnceWith('B', { stepId: 'step', approve: true })
  // The confirmation brought neither text nor journal entry, hence the fallback text and the null.
  expect(stage.value).toEqual({ phase: 'done', text: 'Erledigt.', journalId: null })
})

it('changes nothing on a no', async () => {
  const { start, answer, onChanged, onDeclined } = backfill()
  await start({ scope: 'inbox' })
  await answer(false)
  expect([onChanged.mock.calls.length, onDeclined.mock.calls.length]).toEqual([0, 1])
})

it('keeps the dry run for another try when the yes does not get through', async () => {
  vi.mocked(chatApi.confirm).mockRejectedValueOnce(new ApiError(0, 'network', 'Kein Netz.'))
  const { start, answer, stage, busy, onChanged } = backfill()
  await start({ scope: 'inbox' })
  // The rejection is an `ApiError`, so it ends in a toast and `answer` still resolves.
  await answer(true)
  expect([stage.value.phase, busy.value]).toEqual(['preview', false])
  expect(onChanged).not.toHaveBeenCalled()
})
