/*
 * Checks that categoriesOf counts repeats and sorts by place in the library, not by first
 * appearance: mail comes first here but ends behind schreiben.
 */
import { expect, it } from 'vitest'
import { categoriesOf } from './actionCategories'

it('counts actions per category, in the order of the library and with unknown ones last', () => {
  const actions = ['mail', 'neuland', 'schreiben', 'mail'].map((category) => ({ category }))
  expect(categoriesOf(actions).map(({ id, label, count }) => [id, label, count])).toEqual([
    ['schreiben', 'Schreiben', 1],
    ['mail', 'Mail', 2],
    ['neuland', 'Eigene Aktionen', 1],
  ])
})
