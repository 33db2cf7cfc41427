import { inGermanLetters } from '@vandrel/shared'

/** A login name as the server accepts it: 3 to 40 characters, the first a letter. */
export const LOGIN_NAME_PATTERN = /^[a-z][a-z0-9._-]{2,39}$/

const LOGIN_NAME_MAX = 40

/** A full login name: firm and person, in two or three parts. */
export function isLoginName(text: string): boolean {
  const parts = text.split('.')
  return (
    LOGIN_NAME_PATTERN.test(text) &&
    (parts.length === 2 || parts.length === 3) &&
    parts.every((part) => part !== '')
  )
}

export type LoginInputKind = 'email' | 'login' | 'legacy' | 'invalid'

/** What someone typed to sign in. `legacy` is a login name of one word, from earlier days. */
export function classifyLoginInput(text: string): LoginInputKind {
  const input = text.trim().toLowerCase()
  if (/^[^\s@]+@[^\s@.]+(\.[^\s@.]+)+$/.test(input)) return 'email'
  if (isLoginName(input)) return 'login'
  return LOGIN_NAME_PATTERN.test(input) && !input.includes('.') ? 'legacy' : 'invalid'
}

const UMLAUTS: Readonly<Record<string, string>> = { ä: 'ae', ö: 'oe', ü: 'ue', ß: 'ss' }
const withoutLooseEnd = (text: string) => text.slice(0, LOGIN_NAME_MAX).replace(/[._-]+$/, '')

function firmPart(slug: string): string {
  const letters = slug
    .toLowerCase()
    .replace(/-[0-9a-f]{6}$/, '')
    .replace(/[^a-z0-9]/g, '')
    .replace(/^[^a-z]+/, '')
  return letters.slice(0, 20) || 'firma'
}

function personPart(name: string): string {
  const words = inGermanLetters(name.toLowerCase())
    .replace(/[äöüß]/g, (letter) => UMLAUTS[letter] ?? letter)
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .split(/\s+/)
    .map((word) => word.replace(/[^a-z0-9-]/g, '').replace(/^-+|-+$/g, ''))
    .filter(Boolean)
  const names = words.length > 1 ? [words[0], words.at(-1)] : words
  const person = names.join('.').replace(/^[^a-z]+/, '')
  if (!person) return 'person'
  return withoutLooseEnd(person.length < 3 ? `${person}.team` : person)
}

/** The login name that we propose for a person of a firm. */
export const loginNameFromName = (firmSlug: string, personName: string) =>
  withoutLooseEnd(`${firmPart(firmSlug)}.${personPart(personName)}`)
