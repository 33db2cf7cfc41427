import { normalizeSearchText } from './searchText'

/** One key for an address, however it is written: "Lindenstr. 4a" is "lindenstraße 4 a". */
export const placeKey = (text: string) =>
  normalizeSearchText(text)
    .replace(/str\b/g, 'strasse')
    .replace(/(?<=\d) (?=[a-z]\b)/g, '')

/** One key for "Mila Hartung" and "Hartung, Mila", as lists have it. */
export const personKey = (name: string) => normalizeSearchText(name).split(' ').sort().join(' ')
