import {
  cutText,
  docTypeLabel,
  effectiveDate,
  formatEur,
  formatIsoDate,
  normalizeSearchText,
  PERIOD_KEYWORDS,
  resolvePeriod,
  type PeriodRange,
} from '@vandrel/shared'
import { caseNamed } from '../cases/cases'
import { senderOf, type StoredDocument } from '../documents/documents'
import { conditionsOf } from '../search/searchDocuments'
import { plain, type Answer, type Request } from './answer'

/** Words that narrow nothing down. Others, such as "nicht" or "nur", may turn a question around. */
const FILLERS = new Set(
  (
    'kannst du koennt ihr bitte mir mich uns mal sag sage sagen zeig zeige zeigen gib nenn nenne ' +
    'was wie viel viele wieviel welche welchen welcher welches wer wen wem wann wo ist sind hat habe haben hast ' +
    'wir ich es gibt wird werden da denn noch gerade aktuell derzeit momentan jetzt bisher insgesamt alle alles eigentlich ' +
    'unser unsere unseren unserer mein meine meinen meiner die der das den dem des ein eine einen einer ' +
    'und von vom bei im in an am auf aus fuer mit zu zum zur pendro'
  ).split(' '),
)

const GREETING = /^(guten (morgen|tag|abend)|hallo|hi|moin)\b( pendro)?[\s,.!]*/i

export const withoutGreeting = (sentence: string) => sentence.replace(GREETING, '')

/** Actions write a chosen period out: "in dieser Woche (28.12.–03.01.)". */
export function takeWrittenPeriod(sentence: string): { range?: PeriodRange; rest: string } {
  const range = PERIOD_KEYWORDS.flatMap(({ value }) => resolvePeriod(value) ?? []).find(({ label }) =>
    sentence.includes(label),
  )
  return { range, rest: range ? sentence.replace(range.label, ' ') : sentence }
}

/** The words that neither the answering rule nor anybody else makes anything of. */
export function unknownWords(sentence: string, ownWords: RegExp): string[] {
  return withoutGreeting(sentence)
    .split(/\s+/)
    .filter((word) => {
      const folded = normalizeSearchText(word)
      return folded && !FILLERS.has(folded) && !new RegExp(`^(${ownWords.source})$`).test(folded)
    })
    .map((word) => word.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}]+$/gu, ''))
}

/** Half an answer would look like a whole one. */
export const notAllUnderstood = (words: readonly string[]): Answer => ({
  sources: [],
  text: `Auf diesem Rechner habe ich kein Sprachmodell, und „${plain(cutText(words.join(' '), 80))}“ verstehe ich in Deiner Frage nicht. Frag mich bitte ohne das, dann stimmt die Antwort.`,
})

/** To which papers a question keeps, by supplier, amount, period and project. */
export function narrowPapers({ session, sentence, scope }: Request, ownWords: RegExp) {
  const { range, rest } = takeWrittenPeriod(withoutGreeting(sentence))
  const { parsed, meets } = conditionsOf(session, rest.replace(/[?!.]+$/, '').trim())
  const { docType, party, minAmount, maxAmount, caseName, fields } = parsed
  const { from, to } = range ?? parsed
  const left = unknownWords(parsed.text, ownWords)

  /** People also call a supplier by a later word of its name: "bei Vogt". */
  const isNamed = (paper: StoredDocument) => {
    const name = normalizeSearchText(senderOf(session, paper) ?? '').split(' ')
    return left
      .map(normalizeSearchText)
      .every((word) => name.some((part) => [part, `${part}n`].includes(word)))
  }
  const phrase = [
    party ? ` von ${party}` : left.length > 0 && ` von ${left.join(' ')}`,
    caseName && ` für „${plain(caseName)}“`,
    minAmount !== undefined && ` ab ${formatEur(minAmount)}`,
    maxAmount !== undefined && ` bis ${formatEur(maxAmount)}`,
    from && (to ? ` vom ${formatIsoDate(from)} bis ${formatIsoDate(to)}` : ` seit ${formatIsoDate(from)}`),
    !from && to && ` bis zum ${formatIsoDate(to)}`,
  ]
  return {
    phrase: phrase.filter(Boolean).join(''),
    hasPeriod: !!(from ?? to),
    /** A project's name also says who may hear the answer. */
    sources: caseName ? [caseNamed(session, caseName)?.id ?? []].flat() : [],
    isMeant: (paper: StoredDocument) =>
      meets(paper) &&
      isNamed(paper) &&
      (!range || (effectiveDate(paper) >= range.from && effectiveDate(paper) <= range.to)) &&
      (scope?.holds(paper.id) ?? true),
    /** Words that name the sender of none of the papers, or ask for another kind of them. */
    unknownAmong: (papers: readonly StoredDocument[]) => [
      ...(papers.some(isNamed) ? [] : left),
      ...(docType && docType !== 'rechnung' ? [docTypeLabel(docType)] : []),
      ...(fields ?? []).map(({ phrase: said }) => said),
    ],
  }
}
