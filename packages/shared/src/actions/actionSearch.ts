import { normalizeActionSearchText } from '../search/searchText'
import type { ActionDef } from './actions'

export type SearchableAction = Pick<ActionDef, 'title' | 'description' | 'category' | 'keywords'> & {
  readonly categoryLabel?: string
}

/** How well an action fits a search: 0 when one of the words is missing, 1 for a search without words. */
export function actionSearchScore(action: SearchableAction, query: string): number {
  const words = normalizeActionSearchText(query)
    .split(' ')
    .filter((word) => word.length > 1)
  if (words.length === 0) return 1

  const { description, category, categoryLabel = '', keywords = [] } = action
  const title = ` ${normalizeActionSearchText(action.title)}`
  const rest = ` ${normalizeActionSearchText([description, category, categoryLabel, ...keywords].join(' '))}`
  const scores = words.map((word): number => {
    if (title.includes(` ${word}`)) return 3
    if (title.includes(word)) return 2
    if (rest.includes(` ${word}`)) return 1
    return rest.includes(word) ? 0.5 : 0
  })
  return scores.includes(0) ? 0 : scores.reduce((sum, score) => sum + score)
}
