/*
 * Stores notebooks and decides who can read or write in them. `accessTo` holds that rule; the
 * table filters by it and `mayWriteIn` asks it again, so a change there affects both lookups and
 * writing. Code that changes a notebook's content gets it through `writableNotebook`, which tells
 * a hidden notebook from one that is only readable. `ownNotebook` returns a private notebook of
 * the caller and creates one when there is none.
 */
import { NOTE_COLORS, type NoteColor } from '@vandrel/shared'
import type { Notebook, NoteShare } from '@vandrel/shared/wire/notes'
import { cases } from '../cases/cases'
import { firmTable, wholeFirm, type Firm, type Session } from '../core/session'
import { accounts } from '../core/tenants'
import { groups } from '../groups/groups'
import { forbidden } from '../http/refusal'

export type Share = Omit<NoteShare, 'name'>

export interface StoredNotebook extends Pick<
  Notebook,
  'id' | 'name' | 'color' | 'visibility' | 'ownerId' | 'sections'
> {
  shares: Share[]
  /** A notebook in the trash comes back with the first of its pages that is restored. */
  isDeleted: boolean
}

function reaches(session: Session, { kind, id }: Share): boolean {
  const { id: userId } = session.account
  if (kind === 'user') return id === userId
  if (kind === 'group') return groups(session).get(id)?.userIds.includes(userId) ?? false
  // A project share has no list of members of its own: it reaches whoever can see the project with
  // their own session.
  return cases(session).get(id) !== undefined
}

/** Administrators have no way into a notebook that isn't shared with them. */
function accessTo(
  session: Session,
  { ownerId, visibility, shares }: StoredNotebook,
): 'write' | 'read' | null {
  const isGuest = session.role === 'guest'
  // A guest only reads, even in a notebook of their own.
  if (ownerId === session.account.id) return isGuest ? 'read' : 'write'
  if (visibility === 'team') return isGuest ? null : 'write'
  // Several shares can reach the same person, and the strongest counts: read access by name plus
  // write access through a group gives write.
  const own = visibility === 'shared' ? shares.filter((share) => reaches(session, share)) : []
  if (own.length === 0) return null
  return !isGuest && own.some(({ canWrite }) => canWrite) ? 'write' : 'read'
}

export const notebooks = firmTable<StoredNotebook>('notebooks', {
  missing: 'Dieses Notizbuch gibt es nicht mehr.',
  visibleTo: (session) => (notebook) => accessTo(session, notebook) !== null,
})

/** For those who leave the firm. */
export function leaveNotebooks(scope: Firm, userId: string) {
  // Needs the view of the whole firm, because a single person's session would miss the notebooks
  // that are hidden from them.
  const all = notebooks(wholeFirm(scope))
  for (const { id, shares } of all.list())
    if (shares.some((share) => share.id === userId))
      all.patch(id, { shares: shares.filter((share) => share.id !== userId) })
}

export function mayWriteIn(session: Session, notebookId: string): boolean {
  const notebook = notebooks(session).get(notebookId)
  return !!notebook && accessTo(session, notebook) === 'write'
}

export function writableNotebook(session: Session, id: string | null | undefined) {
  const notebook = notebooks(session).require(id)
  if (!mayWriteIn(session, notebook.id))
    throw forbidden('In diesem Notizbuch darfst Du nur lesen, nichts ändern.')
  return notebook
}

/**
 * Starts over after the last colour, so any count from 0 up can serve as a place.
 */
export const colorAt = (place: number): NoteColor => NOTE_COLORS[place % NOTE_COLORS.length]!

/**
 * New notebooks are private unless `more` says otherwise; it is spread last and overrides each
 * default. The colour follows from how many notebooks the owner has so far, starting at place 0.
 */
export function addNotebook(session: Session, name: string, more: Partial<StoredNotebook> = {}) {
  const ownerId = session.account.id
  return notebooks(session).add({
    name,
    color: colorAt(notebooks(wholeFirm(session)).where('ownerId', ownerId).length),
    visibility: 'private',
    ownerId,
    sections: [],
    shares: [],
    isDeleted: false,
    ...more,
  })
}

const OWN_NAME = 'Meine Notizen'

/** Shared, it would stand beside the reader's own of that name, and they would write there for its owner to read. */
export function nameFor(session: Session, { name, ownerId }: StoredNotebook) {
  // Only the untouched default name is replaced, and only for other readers. If the owner has
  // given another name, or their account isn't found, the stored name stands.
  const colleague = ownerId !== session.account.id && accounts(session.server).get(ownerId)
  return colleague && name === OWN_NAME ? `Notizen von ${colleague.name}` : name
}

/** Where a person's page goes when nobody has said where. */
export function ownNotebook(session: Session) {
  const own = notebooks(session)
    .where('ownerId', session.account.id)
    .filter(({ isDeleted }) => !isDeleted)
  // Only matters when no private notebook is left, so a match is then one that others can read.
  // The new one gets a different name to keep the two apart.
  const hasSharedOne = own.some(({ name }) => name === OWN_NAME)
  return (
    own.find(({ visibility }) => visibility === 'private') ??
    addNotebook(session, hasSharedOne ? 'Private Notizen' : OWN_NAME)
  )
}
