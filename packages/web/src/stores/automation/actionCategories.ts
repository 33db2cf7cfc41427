import {
  ACTION_CATEGORIES,
  actionCategoryById,
  actionCategoryTone,
  type ActionCategory,
} from '@vandrel/shared'

export interface ActionFilter {
  q: string
  /** Empty for any. */
  category: string
  /** The id of a pack, `all` for the actions of no trade, empty for any. */
  branch: string
  favorites: boolean
  custom: boolean
  offline: boolean
  /** Without it, hidden and active actions pass. */
  hidden?: boolean
}

export const EMPTY_FILTER: Readonly<ActionFilter> = {
  q: '',
  category: '',
  branch: '',
  favorites: false,
  custom: false,
  offline: false,
}

/** The categories that these actions fill, in the library's order; unknown ones come last. */
export function categoriesOf(
  actions: readonly { category: string }[],
): (ActionCategory & { count: number })[] {
  const counts = new Map<string, number>()
  for (const { category } of actions) counts.set(category, (counts.get(category) ?? 0) + 1)

  const position = (id: string) => {
    const index = ACTION_CATEGORIES.findIndex((category) => category.id === id)
    return index < 0 ? ACTION_CATEGORIES.length : index
  }
  return [...counts]
    .map(([id, count]) => ({ ...actionCategoryById(id), id, count }))
    .sort((a, b) => position(a.id) - position(b.id))
}

export const actionToneClass = ({ category }: { category?: string | null }) =>
  `tone-${actionCategoryTone(category)}`
