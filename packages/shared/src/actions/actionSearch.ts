import { normalizeActionSearchText } from '../search/searchText'
import type { ActionDef } from './actions'

export type SearchableAction = Pick<ActionDef, 'title' | 'description' | 'category' | 'keywords'> & {
  readonly categoryLabel?: string
}

/** Each action's words, made comparable once: a search runs over hundreds of them at every key press. */
const comparedTexts = new WeakMap<SearchableAction, { title: string; rest: string }>()

function textsOf(action: SearchableAction) {
  const known = comparedTexts.get(action)
  if (known) return known
  const { description, category, categoryLabel = '', keywords = [] } = action
  const rest = [description, category, categoryLabel, ...keywords].join(' ')
  const texts = {
    title: ` ${normalizeActionSearchText(action.title)}`,
    rest: ` ${normalizeActionSearchText(rest)}`,
  }
  comparedTexts.set(action, texts)
  return texts
}

/** How well an action fits a search: 0 when one of the words is missing, 1 for a search without words. */
export function actionSearchScore(action: SearchableAction, query: string): number {
  const words = normalizeActionSearchText(query)
    .split(' ')
    .filter((word) => word.length > 1)
  if (words.length === 0) return 1

  const { title, rest } = textsOf(action)
  const scores = words.map((word): number => {
    if (title.includes(` ${word}`)) return 3
    if (title.includes(word)) return 2
    if (rest.includes(` ${word}`)) return 1
    return rest.includes(word) ? 0.5 : 0
  })
  return scores.includes(0) ? 0 : scores.reduce((sum, score) => sum + score)
}
