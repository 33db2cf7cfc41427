/*
 * Walks through the kept page lists of the given notebooks, compares normalized title and text
 * with the normalized words of the query, and cuts each snippet from the text as written.
 */
import { docPlainText, normalizeSearchText } from '@vandrel/shared'
import type { Notebook, NoteSearchHit } from '@vandrel/shared/wire/notes'
import { pageListOnDevice, pageOnDevice } from './loadThroughCache'

const CONTEXT_LENGTH = 30
const SNIPPET_LENGTH = 160

/** The pages that hold every word, of those that the device has kept. */
export async function searchOnDevice(
  userId: string,
  notebooks: readonly Notebook[],
  query: string,
): Promise<NoteSearchHit[]> {
  const words = normalizeSearchText(query).split(' ').filter(Boolean)
  const hits: NoteSearchHit[] = []
  for (const { id: notebookId, name: notebookName } of notebooks) {
    for (const { id, title, excerpt } of (await pageListOnDevice(userId, notebookId)) ?? []) {
      const page = await pageOnDevice(userId, id)
      // Without the kept page, words beyond its excerpt are not found.
      const text = page ? docPlainText(page.content).replace(/\s+/g, ' ') : excerpt
      const searched = normalizeSearchText(`${title} ${text}`)
      if (!words.every((word) => searched.includes(word))) continue
      const at = text.toLowerCase().indexOf(query.toLowerCase())
      // A query found at 100 gives characters 70 to 229; one that isn't there in one piece gives
      // -1, and the snippet starts at 0.
      const snippet = text.slice(Math.max(0, at - CONTEXT_LENGTH)).slice(0, SNIPPET_LENGTH)
      hits.push({ id, title, notebookName, snippet })
    }
  }
  return hits
}
