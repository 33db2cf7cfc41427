import { isRecord } from '@vandrel/shared'
import type { FullNote, NoteSaveResult } from '@vandrel/shared/wire/notes'
import { isApiError } from '@/api/errors'
import { notesApi } from '@/api/tables/notesApi'
import { ignoring, reportFault } from '@/platform/failures'
import { isSameText, type NoteOp, type NoteText, type WrittenOn } from './noteOps'

type SaveOp = NoteOp & { kind: 'save' }

async function joinedWith(
  op: SaveOp,
  base: WrittenOn,
  theirs: NoteText,
  baseVersion: number,
): Promise<SaveOp> {
  try {
    const { joinTexts } = await import('./joinTexts')
    return { ...op, body: { ...joinTexts(base, op.body, theirs), baseVersion } }
  } catch (error) {
    reportFault(error)
    return op // the server keeps theirs as a version
  }
}

async function withNewer(op: SaveOp, base: WrittenOn, there: FullNote) {
  const { body } = op
  // A heading has room for one: on the old version, the server keeps the other, and says so.
  const replacesTitle = ![base.title, body.title].includes(there.title) && body.title !== base.title
  const joined = await joinedWith(op, base, there, replacesTitle ? body.baseVersion : there.version)
  // All of it had arrived, and the answer not: on its old version, the server tells again what it has replaced.
  return isSameText(joined.body, there)
    ? { ...joined, body: { ...joined.body, baseVersion: body.baseVersion } }
    : joined
}

/** With the text that this save has just replaced; nothing when all of that stands in it. */
async function withReplaced(op: SaveOp, base: WrittenOn, { note }: NoteSaveResult) {
  const conflicts = (await notesApi.versions(op.noteId)).filter(({ reason }) => reason === 'conflict')
  const latest = conflicts.sort((one, other) => one.createdAt.localeCompare(other.createdAt)).at(-1)
  const replaced = latest && (await notesApi.version(op.noteId, latest.id))
  if (!isRecord(replaced?.content)) return undefined
  const joined = await joinedWith(op, base, replaced, note.version)
  return isSameText(joined.body, op.body) ? undefined : joined
}

/** While both write on over a slow line, somebody may be quicker each time. */
const MOST_REPAIRS = 20

/**
 * Two people write on one page, or one of them without network. The server takes the later save as it is: a line that a
 * colleague has added to a shared list would be gone, and the to-do with it. So it goes out with what is there by now,
 * and again for as long as somebody was quicker still. Gives an answer only if the text was saved as it was written.
 */
export async function sendJoined(
  op: SaveOp,
  base: WrittenOn,
  look: () => Promise<FullNote | undefined>,
  send: (op: NoteOp) => Promise<unknown>,
) {
  const { since } = base
  let [sent, writtenOn] = [op, base]
  for (let repairs = 0; ; repairs++) {
    const there = await look()
    if (there && there.version > sent.body.baseVersion) {
      sent = await withNewer(sent, writtenOn, there)
      writtenOn = { ...there, since }
    }
    const answer = (await send(sent)) as NoteSaveResult
    const repaired =
      answer.conflict &&
      repairs < MOST_REPAIRS &&
      (await withReplaced(sent, writtenOn, answer).catch(ignoring(isApiError)))
    if (!repaired) return sent === op ? answer : undefined
    writtenOn = { ...sent.body, since }
    sent = repaired
  }
}
