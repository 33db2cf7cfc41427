/*
 * Takes a backfill from dry run to confirmation and back. `start` fills `stage` with the dry run's
 * outcome, `answer` sends the ids on the preview's card to be confirmed or declined, and the undo
 * calls work by journal id. Writes pass through `write`, which shares `busy` among them and turns
 * API errors into toasts. Runs and journal loads are tracked apart, so reloading the journal does
 * not overtake a run.
 */
import type { BackfillJournalEntry, BackfillPreview, BackfillRequest } from '@vandrel/shared/wire/folders'
import { ref, shallowRef } from 'vue'
import { errorMessage, isApiError } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { chatApi } from '@/api/tables/chatApi'
import { ignoring, rethrowUnless } from '@/platform/failures'
import { latest, type Run } from '@/platform/latest'
import { toastError, useToast } from '@/stores/toasts'

export type BackfillStage =
  | { phase: 'loading' }
  | { phase: 'preview'; text: string; card: NonNullable<BackfillPreview['card']> }
  | { phase: 'done'; text: string; journalId: string | null }
  | { phase: 'empty' | 'error' | 'undone'; text: string }

/** A dry run, the user's answer to it, and the way back. */
export function useBackfillRun({ onChanged, onDeclined }: { onChanged: () => void; onDeclined: () => void }) {
  const stage = shallowRef<BackfillStage>({ phase: 'loading' })
  const journal = ref<BackfillJournalEntry[]>([])
  const busy = ref(false)

  // A dry run may take minutes. Its answer must not turn up in a later one, where a yes would change the wrong folder.
  const runs = latest()
  // Unset until the first `start`; `write` does nothing before that.
  let run: Run | undefined
  const journalLoads = latest()

  async function loadJournal() {
    const { signal, isCurrent } = journalLoads.start()
    const entries = await ablageApi.backfill.journal(signal).catch(ignoring(isApiError))
    if (isCurrent()) journal.value = entries ?? []
  }

  async function dryRun(request: BackfillRequest): Promise<BackfillStage> {
    try {
      const { text, card } = await ablageApi.backfill.preview(request)
      // Without a card there are no ids to confirm, so the stage offers no answer.
      return card ? { phase: 'preview', text, card } : { phase: 'empty', text }
    } catch (error) {
      rethrowUnless(error, isApiError)
      return { phase: 'error', text: errorMessage(error) }
    }
  }

  async function start(request: BackfillRequest | null) {
    // Begun even when there is no request, so that a dry run still pending can't fill the new
    // stage.
    const { isCurrent } = (run = runs.start())
    stage.value = { phase: 'loading' }
    journal.value = []
    void loadJournal()
    if (!request) return
    const outcome = await dryRun(request)
    if (isCurrent()) stage.value = outcome
  }

  /** One write at a time. `isCurrent` tells whether the sheet still shows the run that it belongs to. */
  async function write(work: (isCurrent: () => boolean) => Promise<void>) {
    // Nothing is awaited between this check and the next line, so a double click can't send two
    // writes.
    if (busy.value || !run) return
    busy.value = true
    try {
      // Hands over the check of the run current now; a `start` during the write replaces `run`,
      // not this check.
      await work(run.isCurrent)
    } catch (error) {
      rethrowUnless(error, isApiError)
      toastError(error)
    } finally {
      busy.value = false
    }
  }

  const answer = (approve: boolean) =>
    write(async (isCurrent) => {
      if (stage.value.phase !== 'preview') return
      // Read before the wait, after which `stage` may hold another run.
      const { runId, stepId } = stage.value.card
      const { text, ref: entry } = await chatApi.confirm(runId, { stepId, approve })
      // Told even when the sheet has moved on, as the documents have changed all the same.
      if (approve) onChanged()
      if (!isCurrent()) return
      const journalId = entry?.kind === 'ablage_journal' ? entry.id : null
      if (approve) stage.value = { phase: 'done', text: text || 'Erledigt.', journalId }
      else onDeclined()
    })

  async function undo(journalId: string) {
    const { text } = await ablageApi.backfill.undo(journalId)
    onChanged()
    void loadJournal()
    return text
  }

  const undoRun = (journalId: string) =>
    write(async (isCurrent) => {
      const text = await undo(journalId)
      if (isCurrent()) stage.value = { phase: 'undone', text }
    })

  // Started from the journal list, not from the run on the stage, so its result goes to a toast.
  const undoEntry = ({ id }: BackfillJournalEntry) =>
    write(async () => {
      useToast().success(await undo(id))
    })

  return { stage, journal, busy, start, answer, undoRun, undoEntry }
}
