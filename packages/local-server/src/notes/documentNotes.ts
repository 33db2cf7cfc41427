/*
 * Lists and adds the notes on a document, and tells the people mentioned in them. Both routes look
 * the document up first and use the id they find, so a note is reached through a document that the
 * caller can open. A new note passes from the route to `addNote`, which works out whom to tell,
 * notifies them and stores the note with their names.
 */
import type { DocumentNote } from '@vandrel/shared/wire/documentRecord'
import { firmTable, sessionIn, together, type Session } from '../core/session'
import type { Api } from '../core/subject'
import {
  documents,
  findDocument,
  findEditableDocument,
  type StoredDocument,
  visibleWithPaper,
} from '../documents/documents'
import { groups } from '../groups/groups'
import { readInput } from '../http/input'
import { mentionsIn } from '../mentions/mentionables'
import { notify } from '../notifications/notifications'

/** The field holds 2000 characters; mentions grow when they become tokens. */
const LONGEST_BODY = 6000

/** Reached only through their document. */
export const documentNotes = firmTable<DocumentNote & { documentId: string }>('documentNotes', {
  visibleTo: visibleWithPaper,
})

export function documentNoteRoutes(api: Api) {
  api.get('/documents/:id/notes', (c) => {
    const { id } = findDocument(c.var.session, c.req.param('id'))
    return c.json(documentNotes(c.var.session).where('documentId', id) satisfies DocumentNote[])
  })

  api.post('/documents/:id/notes', async (c) => {
    const input = await readInput(c)
    const document = findEditableDocument(c.var.session, c.req.param('id'))
    return c.json(
      addNote(c.var.session, document, input.text('body', { label: 'Die Notiz', max: LONGEST_BODY })),
      201,
    )
  })
}

/**
 * Yields account ids, with a group spelled out into its members; a group that isn't found adds
 * nobody. Ids can repeat.
 */
const peopleIn = (session: Session, body: string) =>
  mentionsIn(body).flatMap(({ kind, id }) => {
    if (kind === 'group') return groups(session).get(id)?.userIds ?? []
    return kind === 'person' ? id : []
  })

/** Mentioned colleagues are told, unless they may not see the document. */
function addNote(session: Session, { id, title }: StoredDocument, body: string): DocumentNote {
  const { account } = session
  // The set tells someone once who is mentioned both by name and through a group. The author drops
  // out, as does anyone without a session in this firm. Then each colleague's own session is asked
  // for the document, since the author's would answer for the author.
  const told = [...new Set(peopleIn(session, body))]
    .flatMap((userId) => (userId !== account.id && sessionIn(session, userId)) || [])
    .filter((colleague) => documents(colleague).get(id))

  return together(session, () => {
    for (const colleague of told) {
      const heading = `${account.name} hat Dich in einer Notiz erwähnt`
      // The notification carries the document's title and not the words of the note.
      notify(session, colleague.account.id, {
        kind: 'document',
        title: heading,
        body: title,
        href: `/dokument/${id}`,
      })
    }
    // Taken from `told`, so somebody who was mentioned but can't see the document isn't listed
    // with the note either.
    const mentions = told.map((colleague) => ({ name: colleague.account.name }))
    const createdAt = new Date().toISOString()
    return documentNotes(session).add({ documentId: id, authorName: account.name, createdAt, body, mentions })
  })
}
