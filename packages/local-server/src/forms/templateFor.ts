import { normalizeSearchText, type FormTemplate } from '@vandrel/shared'
import { loadPacks } from '../packs/packs'

/** Shorter ones, as "und" and "Kind", stand in many sentences. */
const LEAST_LETTERS = 5

/** The ready-made form that a sentence names by the words of its title. */
export async function templateFor(sentence: string): Promise<FormTemplate | undefined> {
  const asked = normalizeSearchText(sentence)
  const named = ({ title }: FormTemplate) =>
    normalizeSearchText(title)
      .split(' ')
      .filter((word) => word.length >= LEAST_LETTERS && asked.includes(word))
      .join('').length
  return Object.values(await loadPacks())
    .flatMap(({ forms }) => forms)
    .filter(named)
    .sort((a, b) => named(b) - named(a) || a.title.length - b.title.length)[0]
}
