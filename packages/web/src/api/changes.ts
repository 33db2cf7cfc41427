/** Calls that screens make by themselves or only to ask something. They change nothing that a list shows. */
const CHANGES_NOTHING =
  /\/(access|heartbeat|mentions\/resolve|preview|read|refresh|register|seen|subscribe|summary|ticket)$/

let changedAt = -Infinity

/** Notes a write that the server has taken. */
export function noteChange(path: string) {
  if (!CHANGES_NOTHING.test(path)) changedAt = Date.now()
}

/**
 * Whether this device has changed something at the server since then. One change may concern lists of many rooms: a
 * paid invoice, a filed mail and a step that the assistant has carried out all show in the archive.
 */
export const hasChangedSince = (time: number) => changedAt > time
