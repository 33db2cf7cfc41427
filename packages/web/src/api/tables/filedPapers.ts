import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { onSessionEnd } from '../session'
import { api } from './api'
import { docRecordApi } from './docRecordApi'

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

/**
 * Those that the user has filed, or the server for nobody by name. The details tell it, too, but who loads them counts
 * as one who has looked at the paper.
 */
export async function ownPapers(papers: readonly DocumentSummary[]) {
  if (papers.length === 0) return []
  const [{ user }, ...versions] = await Promise.all([
    api.auth.me(),
    ...papers.map(({ id }) => docRecordApi.loadVersions(id)),
  ])
  return papers.filter((_paper, at) => {
    const first = versions[at]!.items.find(({ versionNo }) => versionNo === 1)
    return !first?.createdBy || first.createdBy === user.name
  })
}

/** The copies of a paper that the user filled in: the server lays their title out further. */
export async function untoldCopies(documentId: string, since: number) {
  const { title, mime } = await api.documents.get(documentId)
  const isCopy = (paper: DocumentSummary) =>
    paper.id !== documentId && paper.mime === mime && paper.title.startsWith(title)
  return ownPapers(await untoldPapers(since, isCopy))
}
