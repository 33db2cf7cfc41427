import type { UploadAnswer } from '@vandrel/shared/wire/documents'

/** How far the server's clock may be behind the device's. */
const CLOCK_SLACK_MS = 120_000

/**
 * The document ids that captures sent in the background have become, by client id. `uploads` are newest first. Where a
 * server doesn't echo the client id, captures and answers are paired in their order.
 */
export function matchCapturesToDocuments(
  captures: readonly { clientId: string; createdAt: number }[],
  uploads: readonly UploadAnswer[],
  claimed: Iterable<string> = [],
): Map<string, string> {
  const matches = new Map<string, string>()
  const used = new Set(claimed)
  const isFree = ({ document }: UploadAnswer) => !used.has(document.id)

  function match(clientId: string, answer: UploadAnswer | undefined) {
    if (!answer || !isFree(answer)) return
    matches.set(clientId, answer.document.id)
    used.add(answer.document.id)
  }

  for (const { clientId } of captures) {
    match(
      clientId,
      uploads.find((answer) => answer.clientId === clientId),
    )
  }

  const unmatched = captures
    .filter(({ clientId }) => !matches.has(clientId))
    .sort((a, b) => a.createdAt - b.createdAt)
  if (!unmatched[0]) return matches

  const cutoff = unmatched[0].createdAt - CLOCK_SLACK_MS
  const nameless = uploads
    .filter(({ clientId, document }) => !clientId && Date.parse(document.createdAt ?? '') >= cutoff)
    .reverse()
  for (const { clientId } of unmatched) match(clientId, nameless.find(isFree))
  return matches
}
