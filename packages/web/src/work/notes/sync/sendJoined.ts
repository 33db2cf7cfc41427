import { isRecord, type RichTextNode } from '@vandrel/shared'
import type { FullNote, NoteSaveResult, NoteVersion } from '@vandrel/shared/wire/notes'
import { isApiError } from '@/api/errors'
import { notesApi } from '@/api/tables/notesApi'
import { ignoring, reportFault } from '@/platform/failures'
import { isSameText, type NoteOp, type NoteText, type WrittenOn } from './noteOps'

type SaveOp = NoteOp & { kind: 'save' }

/** The states that a text has grown from, the oldest first. */
type States = RichTextNode[]

interface KnownStates {
  /** The page as it was last shown here. */
  shown: string
  /** What was saved from here since. */
  own: States
  /** What stood on the server then. */
  there: States
}

const knownOf = new Map<string, KnownStates>()
const MOST_STATES = 20

function statesOf({ noteId, body }: SaveOp, { since, content }: WrittenOn) {
  if (!since) return { states: [content], seen: [] }
  const shown = JSON.stringify(since)
  const kept = knownOf.get(noteId)
  const known = kept?.shown === shown ? kept : { shown, own: [], there: [] }
  const states = [since, ...known.own, content]
  known.own = [...known.own, content, body.content].slice(-MOST_STATES)
  knownOf.set(noteId, known)
  return { states, seen: known.there }
}

async function joinedWith(
  op: SaveOp,
  base: WrittenOn,
  states: States,
  theirs: NoteText,
  baseVersion: number,
): Promise<SaveOp> {
  try {
    const { joinTexts, sharedState } = await import('./joinTexts')
    const shared = { ...base, content: sharedState(states, theirs), states }
    const joined = joinTexts(shared, op.body, theirs)
    states.push(op.body.content, theirs.content, joined.content)
    return { ...op, body: { ...joined, baseVersion } }
  } catch (error) {
    reportFault(error)
    return op // the server keeps theirs as a version
  }
}

async function withNewer(op: SaveOp, base: WrittenOn, states: States, there: FullNote) {
  const { body } = op
  // A heading has room for one: on the old version, the server keeps the other, and says so.
  const replacesTitle = ![base.title, body.title].includes(there.title) && body.title !== base.title
  const shared = { ...base, since: undefined } // what is there was written on one of these states
  const joined = await joinedWith(op, shared, states, there, replacesTitle ? body.baseVersion : there.version)
  // All of it had arrived, and the answer not: on its old version, the server tells again what it has replaced.
  return isSameText(joined.body, there)
    ? { ...joined, body: { ...joined.body, baseVersion: body.baseVersion } }
    : joined
}

/** With the text that this save has just replaced; nothing when all of that stands in it. */
async function withReplaced(op: SaveOp, base: WrittenOn, states: States, { note }: NoteSaveResult) {
  const conflicts = (await notesApi.versions(op.noteId)).filter(({ reason }) => reason === 'conflict')
  // By now, this save may have been replaced itself.
  const distance = ({ createdAt }: NoteVersion) =>
    Math.abs(Date.parse(createdAt) - Date.parse(note.updatedAt))
  const [nearest] = conflicts.sort((one, other) => distance(one) - distance(other))
  const replaced = nearest && (await notesApi.version(op.noteId, nearest.id))
  if (!isRecord(replaced?.content)) return undefined
  const joined = await joinedWith(op, base, states, replaced, note.version)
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
  const { states, seen } = statesOf(op, base)
  const kept = { since: base.since, shown: [...states] }
  let [sent, writtenOn] = [op, { ...base, ...kept }]
  for (let repairs = 0; ; repairs++) {
    const there = await look()
    if (there && there.version > sent.body.baseVersion) {
      sent = await withNewer(sent, writtenOn, states, there)
      states.unshift(...seen) // what is there has grown from them
      seen.push(there.content)
      seen.splice(0, seen.length - MOST_STATES)
      writtenOn = { ...there, ...kept }
    }
    const answer = (await send(sent)) as NoteSaveResult
    const repaired =
      answer.conflict &&
      repairs < MOST_REPAIRS &&
      (await withReplaced(sent, writtenOn, states, answer).catch(ignoring(isApiError)))
    if (!repaired) return sent === op ? answer : undefined
    writtenOn = { ...sent.body, ...kept }
    sent = repaired
  }
}
