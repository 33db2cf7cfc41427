import { randomUUID } from 'node:crypto'
import { docPlainText, noteTemplateById, type RichTextNode } from '@vandrel/shared'
import type { Note, NoteVersion } from '@vandrel/shared/wire/notes'
import { firmTable, type Session } from '../core/session'
import { childrenOf } from '../editor/letterOf'
import { notebooks, writableNotebook } from './notebooks'

export interface StoredPage extends Omit<Note, 'excerpt' | 'openTodos' | 'canWrite'> {
  content: RichTextNode
  /** The last version that somebody wrote. Those after it only carry a to-do's change, which is no conflict. */
  writtenVersion: number
}

/** Through a session: the pages of the notebooks that the person may read, those in the trash included. */
export const pages = firmTable<StoredPage>('notePages', {
  missing: 'Diese Seite gibt es nicht mehr.',
  visibleTo(session) {
    const readable = notebooks(session)
    return ({ notebookId }) => readable.get(notebookId) !== undefined
  },
})

function visibleWithPage(session: Session) {
  const readable = pages(session)
  return ({ pageId }: { pageId: string }) => readable.get(pageId) !== undefined
}

export const versions = firmTable<NoteVersion & { pageId: string; content: RichTextNode }>('noteVersions', {
  visibleTo: visibleWithPage,
})
export const pageFiles = firmTable<{ id: string; pageId: string; fileName: string; mime: string }>(
  'noteFiles',
  { visibleTo: visibleWithPage },
)

export const livePages = (session: Session) => pages(session).where('deletedAt', null)

export function writablePage(session: Session, id: string | undefined) {
  const page = pages(session).require(id)
  writableNotebook(session, page.notebookId)
  return page
}

/** A new page comes first in its notebook. */
export function addPage(session: Session, values: Pick<StoredPage, 'notebookId'> & Partial<StoredPage>) {
  const { id: template, title, content } = noteTemplateById(values.template ?? '')
  const sorts = pages(session)
    .where('notebookId', values.notebookId)
    .map(({ sort }) => sort)
  return pages(session).put({
    id: randomUUID(),
    sectionId: null,
    title,
    content,
    color: null,
    icon: null,
    cover: null,
    pinned: false,
    sort: Math.min(0, ...sorts) - 1,
    version: 1,
    writtenVersion: 1,
    updatedAt: new Date().toISOString(),
    updatedByName: session.account.name,
    deletedAt: null,
    ...values,
    template,
  })
}

/** The text with every piece passed through `change`, from the outside in. */
export function mapNodes(node: RichTextNode, change: (node: RichTextNode) => RichTextNode): RichTextNode {
  const changed = change(node)
  return changed.content
    ? { ...changed, content: childrenOf(changed).map((child) => mapNodes(child, change)) }
    : changed
}

export const wordsOf = ({ content }: Pick<StoredPage, 'content'>) =>
  docPlainText(content).replace(/\s+/g, ' ')
