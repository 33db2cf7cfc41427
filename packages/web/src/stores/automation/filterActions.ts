import { actionCategoryById, actionSearchScore, type SearchableAction } from '@vandrel/shared'
import type { LibraryAction } from '@vandrel/shared/wire/actions'
import type { ActionFilter } from './actionCategories'

function passes(action: LibraryAction, filter: ActionFilter): boolean {
  const { branches } = action
  if (filter.branch === 'all' && branches !== 'all') return false
  // A trade shows what is made for it, not what is there for everyone.
  if (filter.branch && filter.branch !== 'all') {
    if (branches === 'all' || !branches.some((id) => id === filter.branch)) return false
  }
  if (filter.category && action.category !== filter.category) return false
  if (filter.hidden !== undefined && !!action.hidden !== filter.hidden) return false
  return (
    (!filter.favorites || action.favorite) &&
    (!filter.custom || action.custom) &&
    (!filter.offline || action.offline)
  )
}

const searchables = new WeakMap<LibraryAction, SearchableAction>()

/** The action with its category's German name, the same object each time: what is searched in is kept by it. */
function searchable(action: LibraryAction): SearchableAction {
  const known = searchables.get(action)
  if (known) return known
  const made = { ...action, categoryLabel: actionCategoryById(action.category).label }
  searchables.set(action, made)
  return made
}

/** The actions that pass; for a search text the best match first, else in the order given. */
export function filterActions(actions: readonly LibraryAction[], filter: ActionFilter): LibraryAction[] {
  const found = actions.filter((action) => passes(action, filter))
  const query = filter.q.trim()
  if (!query) return found

  return found
    .map((action) => ({ action, score: actionSearchScore(searchable(action), query) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score || byTitle(a.action.title, b.action.title))
    .map(({ action }) => action)
}

const byTitle = new Intl.Collator('de').compare
