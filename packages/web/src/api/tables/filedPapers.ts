import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { onSessionEnd } from '../session'
import { api } from './api'

/** Papers whose making was answered. The one whose answer got lost is none of them. */
const told = new Set<string>()
onSessionEnd(() => told.clear())

const MOST_LOOKED_THROUGH = 300 // a serial letter has up to 240

/** The papers filed since then that fit and of which no answer has told, newest first. */
export async function untoldPapers(since: number, fits: (paper: DocumentSummary) => boolean, count = 20) {
  const { items } = await api.documents.list({ limit: Math.min(count, MOST_LOOKED_THROUGH) })
  return items.filter((paper) => Date.parse(paper.createdAt) >= since && !told.has(paper.id) && fits(paper))
}

/** For the answer of a call that files papers. */
export const tellPapers =
  <Made>(idsOf: (made: Made) => readonly string[]) =>
  (made: Made): Made => {
    for (const id of idsOf(made)) told.add(id)
    return made
  }

/** The copies of a paper that the user filled in: the server lays their title out further. */
export async function untoldCopies(documentId: string, since: number) {
  const [{ title, mime }, { user }] = await Promise.all([api.documents.get(documentId), api.auth.me()])
  const isCopy = (paper: DocumentSummary) =>
    paper.id !== documentId && paper.mime === mime && paper.title.startsWith(title)
  const copies = await untoldPapers(since, isCopy)
  const details = await Promise.all(copies.map(({ id }) => api.documents.get(id)))
  return details.filter(({ history }) => {
    const people = history.filter(({ actorKind }) => actorKind === 'user')
    return people.length === 0 || people.some(({ actor }) => actor === user.name)
  })
}
