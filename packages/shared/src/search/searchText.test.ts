/*
 * Checks both search forms of a text side by side; the section sign is the one thing in which they
 * may differ.
 */
import { expect, it } from 'vitest'
import { normalizeActionSearchText, normalizeSearchText } from './searchText'

// A lone dash leaves an empty form, not a space.
it.each([
  ['Straße § 13b UStG', 'strasse 13b ustg', 'strasse § 13b ustg'],
  ['  Café,\n Überweisung! ', 'cafe ueberweisung', 'cafe ueberweisung'],
  ['Mu\u0308ller', 'mueller', 'mueller'], // as some file systems write ü
  ['Yıldız, Łukasz Sørensen', 'yildiz lukasz soerensen', 'yildiz lukasz soerensen'],
  ['–', '', ''],
])('compares "%s" by its search form', (text, form, actionForm) => {
  expect(normalizeSearchText(text)).toBe(form)
  expect(normalizeActionSearchText(text)).toBe(actionForm)
})
