import { foldForSearch } from '@vandrel/shared'
import type { LibraryAction } from '@vandrel/shared/wire/actions'

const MOST_HITS = 8

/** Accents fall away rather than being spelled out, so that "pruf" finds "prüfen". */
const fold = (text: string) => foldForSearch(text).replaceAll('ß', 'ss')

type Searchable = Pick<LibraryAction, 'title' | 'description' | 'category'>

/** The actions that hold every word of the query; those that hold them in the title come first. */
export function searchActions<Action extends Searchable>(
  actions: readonly Action[],
  query: string,
): Action[] {
  const words = fold(query).split(/\s+/)
  const holdsAll = (text: string) => words.every((word) => fold(text).includes(word))
  const byTitle = actions.filter(({ title }) => holdsAll(title))
  const byAnyText = actions.filter(({ title, description, category }) =>
    holdsAll([title, description, category].join(' ')),
  )
  return [...new Set([...byTitle, ...byAnyText])].slice(0, MOST_HITS)
}
