/*
 * Pins the weights of actionSearchScore against one sample action whose words lie in the title,
 * the description, the category label and a keyword.
 */
import { expect, it } from 'vitest'
import { actionSearchScore } from './actionSearch'

const action = {
  title: 'Rechnung gegen Lieferscheine prüfen',
  description: 'Mengen und Einzelpreise.',
  category: 'pruefen',
  categoryLabel: 'Prüfen & Freigeben',
  keywords: ['§ 13b'],
}

// Title hits count 3 at the start of a word and 2 inside one, other texts 1 and 0.5. "Rechnung
// prüfen" gives 3 + 3 = 6, "scheine" lies inside "Lieferscheine" and gives 2, and "freigeben 13b"
// gives 1 + 1 from label and keyword. One missing word turns the whole score into 0, while "a b"
// gives 1 because single letters are dropped and no word remains.
it.each([
  ['Rechnung prüfen', 6],
  ['rechnung PRUEFEN', 6],
  ['scheine', 2],
  ['freigeben 13b', 2],
  ['preise', 0.5],
  ['rechnung urlaub', 0],
  ['a b', 1],
])('scores "%s" with %d', (query, score) => {
  expect(actionSearchScore(action, query)).toBe(score)
})
