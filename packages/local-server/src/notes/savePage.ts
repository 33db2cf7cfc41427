import { docPlainText, type RichTextNode } from '@vandrel/shared'
import type { NoteVersion } from '@vandrel/shared/wire/notes'
import { together, type Session } from '../core/session'
import { pages, versions, type StoredPage } from './pages'
import { syncTodos } from './todos'

interface Text {
  title: string
  content: RichTextNode
}

/** While one person goes on writing, a state is kept only this often, or when most of it goes away at once. */
const VERSION_EVERY_MS = 5 * 60_000
const isMostlyGone = (page: Text, now: Text) =>
  docPlainText(now.content).length < docPlainText(page.content).length / 2

function write(
  session: Session,
  page: StoredPage,
  { title, content }: Text,
  reason: NoteVersion['reason'] | null,
  isStale = false,
) {
  const now = new Date().toISOString()
  return together(session, () => {
    if (reason) {
      const createdByName = page.updatedByName ?? ''
      versions(session).add({
        pageId: page.id,
        reason,
        title: page.title,
        content: page.content,
        createdAt: now,
        createdByName,
      })
    }
    return pages(session).patch(page.id, {
      title,
      content: syncTodos(session, page, content, {
        overrules: reason === 'restore',
        isConflict: reason === 'conflict',
        isStale,
      }),
      version: page.version + 1,
      writtenVersion: page.version + 1,
      updatedAt: now,
      updatedByName: session.account.name,
    })
  })
}

/** A save is never refused as stale: what it overwrites is kept as a version. */
export function savePage(session: Session, page: StoredPage, text: Text, baseVersion: number) {
  // The same text again is a save whose answer was lost, or one whose tick has gone ahead of it.
  const isRepeat = JSON.stringify([page.title, page.content]) === JSON.stringify([text.title, text.content])
  const isStale = baseVersion < page.writtenVersion
  const lastKept = versions(session).where('pageId', page.id).at(-1)
  // Whoever missed the answer is told all the same that this text has overwritten another.
  const hasOverwritten = lastKept?.reason === 'conflict' && lastKept.createdAt === page.updatedAt
  if (isRepeat) return { page, conflict: isStale && hasOverwritten }

  const isWorthKeeping =
    page.writtenVersion > 1 &&
    (page.updatedByName !== session.account.name ||
      !lastKept ||
      isMostlyGone(page, text) ||
      Date.now() - Date.parse(lastKept.createdAt) > VERSION_EVERY_MS)
  return {
    page: write(
      session,
      page,
      text,
      isStale ? 'conflict' : isWorthKeeping ? 'edit' : null,
      baseVersion < page.version,
    ),
    conflict: isStale,
  }
}

export const restoreText = (session: Session, page: StoredPage, earlier: Text) =>
  write(session, page, earlier, 'restore')
