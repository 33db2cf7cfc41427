/*
 * Builds the German prompts that ask the chat to explain a document or to draft a reply to it, and
 * the short label shown instead. Both prompts name the document through `documentPhrase` and share
 * a closing that demands sources and the disclaimer. The language list serves the explanation and
 * its label alike, so the two agree on the language.
 */
import { cutText } from '@vandrel/shared'

export const EXPLAIN_LANGUAGES = [
  { code: 'en', label: 'Englisch', phrase: 'auf Englisch' },
  { code: 'tr', label: 'Türkisch', phrase: 'auf Türkisch' },
  { code: 'pl', label: 'Polnisch', phrase: 'auf Polnisch' },
  { code: 'ro', label: 'Rumänisch', phrase: 'auf Rumänisch' },
  { code: 'uk', label: 'Ukrainisch', phrase: 'auf Ukrainisch' },
  { code: 'ru', label: 'Russisch', phrase: 'auf Russisch' },
  { code: 'ar', label: 'Arabisch', phrase: 'auf Arabisch' },
  { code: 'hr', label: 'Kroatisch', phrase: 'auf Kroatisch' },
] as const

/**
 * Quoted word for word in the closing of both prompts, so a change here changes what the chat is
 * told to end with.
 */
export const EXPLAIN_DISCLAIMER =
  'Das ist eine Lesehilfe der KI, keine Rechtsberatung. Bei wichtigen Fristen oder Streit frag eine Beratungsstelle, Steuerberatung oder Anwältin.'

const LONGEST_TITLE = 120

const CLOSING = `Kennzeichne Deine Antwort als KI-Erklärung, nenne die Stellen im Dokument als Quelle und schließe mit dem Satz: „${EXPLAIN_DISCLAIMER}“`

/**
 * Undefined for a missing or unknown code; the callers then leave the language out, and no error
 * arises.
 */
const languagePhrase = (code?: string) => EXPLAIN_LANGUAGES.find((language) => language.code === code)?.phrase

export function documentPhrase(title: string): string {
  // Whitespace is joined and trimmed before cutting, so blanks do not use up the 120 characters
  // and a title of nothing but blanks ends up empty.
  const oneLine = cutText(title.replace(/\s+/g, ' ').trim(), LONGEST_TITLE)
  return oneLine ? `das Dokument „${oneLine}“` : 'dieses Dokument'
}

/**
 * The request for a language comes last, after the closing, and is left out entirely without a
 * known code. The parts are joined with spaces into one line.
 */
export function explainPrompt(title: string, code?: string): string {
  const language = languagePhrase(code)
  return [
    `Erklär mir ${documentPhrase(title)} in einfacher Sprache:`,
    'Was will der Absender? Was muss ich tun? Bis wann (Frist mit Datum)?',
    'Nenne wichtige Beträge.',
    CLOSING,
    ...(language ? [`Antworte bitte ${language}.`] : []),
  ].join(' ')
}

export const replyDraftPrompt = (title: string): string =>
  [
    `Entwirf mir eine Antwort auf ${documentPhrase(title)} als Briefentwurf im Editor – Einspruch, Widerspruch oder Antwort, je nachdem, was passt.`,
    'Such in meiner Ablage nach passenden Belegen, häng sie an und nenne die Frist.',
    'Verschick nichts.',
    CLOSING,
  ].join(' ')

/** What the chat shows in place of the long prompt. */
export function explainLabel(code?: string): string {
  const language = languagePhrase(code)
  return language ? `Erklär mir das – ${language}` : 'Erklär mir das'
}
