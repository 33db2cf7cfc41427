import { listSearch, normalizeSearchText, searchableText } from '@vandrel/shared'
import type { PrivacySubject, PrivacySubjectQuery } from '@vandrel/shared/wire/privacy'
import type { Session } from '../core/session'
import { deadlines, type StoredDeadline } from '../deadlines/deadlines'
import { allDocumentsOf, documentsOf, parties, textOf, type StoredDocument } from '../documents/documents'
import { folders } from '../folders/folders'
import { invalid } from '../http/refusal'
import { doerOf, todos, type StoredTodo } from '../notes/todos'
import { colleaguesOf, findColleague, formerColleaguesOf, type Colleague } from '../people/colleagues'
import { isPurged } from '../protection/retention'
import { tasks, type StoredTask } from '../tasks/tasks'

const SUBJECTS_MAX = 30

export interface Finding {
  document: StoredDocument
  via: string[]
}

/** All that is stored about one person, as far as whoever asks may see it. */
export interface Findings {
  name: string
  colleague: Colleague | null
  documents: Finding[]
  deadlines: StoredDeadline[]
  tasks: Pick<StoredTask | StoredTodo, 'title' | 'dueDate' | 'status'>[]
}

export function findSubjects(session: Session, search: string): PrivacySubject[] {
  if (normalizeSearchText(search).length < 2) return []
  const isMeant = listSearch(search)
  // Fields that are null or empty are passed over, so a colleague without an email can still match
  // by name.
  const matches = (...words: (string | null)[]) => words.some((text) => text && isMeant(searchableText(text)))
  const members = [...colleaguesOf(session), ...formerColleaguesOf(session)]
    .filter(({ account: { name, email, loginName } }) => matches(name, email, loginName))
    .map(({ account: { id, name, email } }) => ({ id, kind: 'member' as const, name, email }))
  const papers = documentsOf(session)
  // Not those who have written only what the caller may not see: a name can tell enough.
  const senders = new Set(allDocumentsOf(session).map(({ senderId }) => senderId))
  const contacts = parties(session)
    .list(({ id, name }) => senders.has(id) && matches(name))
    .map(({ id, name }) => {
      // The count comes from documentsOf, the senders above from allDocumentsOf. Where the two
      // differ, a contact can be listed with 0 documents.
      const documents = papers.filter(({ senderId }) => senderId === id).length
      return { id, kind: 'party' as const, name, documents }
    })
  // Members stand first, so the cut falls on contacts: 28 members and 5 contacts give 28 and 2.
  return [...members, ...contacts].slice(0, SUBJECTS_MAX)
}

/** Covers whom the query names, and nobody else. */
export function findingsFor(session: Session, query: PrivacySubjectQuery): Findings {
  const contacts = query.partyIds.map((id) => parties(session).require(id))
  // Former colleagues are tried first, and findColleague is asked only if none of them has the id.
  // With userId null both steps give nothing and colleague stays null.
  const former = formerColleaguesOf(session).find(({ account }) => account.id === query.userId)
  const colleague = former ?? (query.userId ? findColleague(session, query.userId) : null)
  const names = [query.name, ...contacts.map(({ name }) => name), colleague?.account.name ?? '']
  const mentions = mentionsOf(names)
  if (!mentions) throw invalid('name', 'Bitte sag mir, um wen es geht.')

  const userId = colleague?.account.id
  const ownFolders = new Set(
    folders(session)
      .list(({ name }) => mentions(name))
      .map(({ id }) => id),
  )
  const documents = allDocumentsOf(session).flatMap((document): Finding[] => {
    if (isPurged(session, document)) return []
    const { senderId, folderId, title, source, createdBy } = document
    // Each entry is either a German reason or a falsy value, and the filter keeps the reasons. A
    // paper can have several of them; one with none is left out.
    const via = [
      senderId && query.partyIds.includes(senderId) && 'Absender',
      userId && source === 'form' && createdBy === userId && 'eigener Antrag',
      folderId && ownFolders.has(folderId) && 'im Ordner der Person',
      mentions(title) && 'im Titel',
      mentions(textOf(session, document)) && 'im Text',
    ].filter((reason) => typeof reason === 'string' && reason !== '') as string[]
    return via.length > 0 ? [{ document, via }] : []
  })

  const found = new Set(documents.map(({ document }) => document.id))
  // One hit is enough: the entry hangs on a found document, is assigned to the person, or names
  // them in its title. Without a userId the second test can't succeed, so entries assigned to
  // nobody don't slip in.
  const isAbout = (title: string, documentId: string | null, personId: string | null) =>
    (documentId !== null && found.has(documentId)) || (!!userId && personId === userId) || mentions(title)
  // The typed name wins over those of contacts and the colleague. The assertion holds because
  // mentionsOf has already refused a list without a usable name.
  return {
    name: names.find((name) => name.trim())!.trim(),
    colleague,
    documents,
    deadlines: deadlines(session).list(({ title, documentId, ownerId }) =>
      isAbout(title, documentId, ownerId),
    ),
    tasks: [
      ...tasks(session).list(({ title, documentId, assigneeId }) => isAbout(title, documentId, assigneeId)),
      ...todos(session).list((todo) => isAbout(todo.title, null, doerOf(todo))),
    ],
  }
}

/** Tells whether a text names one of them in whole words: "Ott" is not in "Otto". Null when there is no name. */
function mentionsOf(names: readonly string[]) {
  // Names of one or two characters are dropped, as they would match too much. If only such names
  // are left, findingsFor refuses the query.
  const wanted = names.map(normalizeSearchText).filter((name) => name.length > 2)
  if (wanted.length === 0) return null
  return (text: string) => {
    // The added spaces let the first and last word count as whole words: " an petra ottweilersen "
    // doesn't contain " petra ottweiler ". A name of several words has to appear in the same
    // order, side by side.
    const words = ` ${normalizeSearchText(text)} `
    return wanted.some((name) => words.includes(` ${name} `))
  }
}
