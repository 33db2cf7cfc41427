import type { NotebookSharing } from '@vandrel/shared/wire/notes'
import { changedChoice } from '@/platform/changedFields'

/** Without the names that a list of them may have. */
const sharesOf = ({ shares }: NotebookSharing) =>
  shares.map(({ kind, id, canWrite }) => ({ kind, id, canWrite }))

/** What was changed since the sheet was opened, laid over the sharing as another device has left it meanwhile. */
export function changedSharing(
  opened: NotebookSharing,
  chosen: NotebookSharing,
  now: NotebookSharing,
): NotebookSharing {
  const visibility = chosen.visibility === opened.visibility ? now.visibility : chosen.visibility
  if (visibility !== 'shared') return { visibility, shares: [] }
  const shares = changedChoice(sharesOf(opened), sharesOf(chosen), sharesOf(now))
  // Two answers to whether somebody may write: the one that was given here counts.
  return { visibility, shares: [...new Map(shares.map((one) => [`${one.kind}:${one.id}`, one])).values()] }
}
