import { isRecord } from '@vandrel/shared'
import type { FullNote, NoteSaveResult } from '@vandrel/shared/wire/notes'
import { isApiError } from '@/api/errors'
import { notesApi } from '@/api/tables/notesApi'
import { ignoring, reportFault } from '@/platform/failures'
import { isSameText, type NoteOp, type NoteText } from './noteOps'

type SaveOp = NoteOp & { kind: 'save' }

async function joinedWith(op: SaveOp, base: NoteText, theirs: NoteText, baseVersion: number) {
  try {
    const { joinTexts } = await import('./joinTexts')
    return { ...op, body: { ...joinTexts(base, op.body, theirs), baseVersion } }
  } catch (error) {
    reportFault(error)
    return op // the server keeps theirs as a version
  }
}

function withNewer(op: SaveOp, base: NoteText, there: FullNote) {
  const { body } = op
  // A heading has room for one: on the old version, the server keeps the other, and says so.
  const replacesTitle = ![base.title, body.title].includes(there.title) && body.title !== base.title
  return joinedWith(op, base, there, replacesTitle ? body.baseVersion : there.version)
}

/** With the text that this save has just replaced; nothing when all of that stands in it. */
async function withReplaced(op: SaveOp, base: NoteText, { note }: NoteSaveResult) {
  const conflicts = (await notesApi.versions(op.noteId)).filter(({ reason }) => reason === 'conflict')
  const latest = conflicts.sort((one, other) => one.createdAt.localeCompare(other.createdAt)).at(-1)
  const replaced = latest && (await notesApi.version(op.noteId, latest.id))
  if (!isRecord(replaced?.content)) return undefined
  const joined = await joinedWith(op, base, replaced, note.version)
  return isSameText(joined.body, op.body) ? undefined : joined
}

/** While both write on over a slow line, somebody may be quicker each time. */
const MOST_REPAIRS = 5

/**
 * Two people write on one page, or one of them without network. The server takes the later save as it is: a line that a
 * colleague has added to a shared list would be gone, and the to-do with it. So it goes out with what is `there` by now,
 * and again for as long as somebody was quicker still. Gives an answer only if the text was saved as it was written.
 */
export async function sendJoined(
  op: SaveOp,
  base: NoteText,
  there: FullNote | undefined,
  send: (op: NoteOp) => Promise<unknown>,
) {
  const isNewer = there && there.version !== op.body.baseVersion
  // Whoever was quicker has written on what was there, as this save has.
  const shared = isNewer ? there : base
  let sent: SaveOp | undefined = isNewer ? await withNewer(op, base, there) : op
  let answer: NoteSaveResult | undefined
  for (let tries = 0; sent && tries <= MOST_REPAIRS; tries++) {
    const result = (await send(sent)) as NoteSaveResult
    answer = sent === op ? result : undefined
    sent = result.conflict ? await withReplaced(sent, shared, result).catch(ignoring(isApiError)) : undefined
  }
  return answer
}
