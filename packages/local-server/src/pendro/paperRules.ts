/*
 * Finds papers, lists them and tells what was read from them. The search rules cut a request down
 * to a query, and listPapers turns the hits into a few cited lines and a card. isWithin keeps
 * searches, newest papers and surveys to papers that count and lie in the scope. Whatever an
 * answer draws on goes into its sources, also where it borrows from the rules for invoices and
 * deadlines.
 */
import { docTypeLabel, formatAmount, formatIsoDate, isPaid, toCents, toEuros } from '@vandrel/shared'
import type { DocumentsCardData } from '@vandrel/shared/wire/cards'
import type { Session } from '../core/session'
import { deadlinesOf, soonestFirst } from '../deadlines/deadlines'
import {
  countedAmount,
  counts,
  documents,
  documentsOf,
  senderOf,
  type StoredDocument,
} from '../documents/documents'
import { currencyOf, isActive } from '../documents/facts'
import { folders } from '../folders/folders'
import { linksOf } from '../links/links'
import { bestPage, searchDocuments } from '../search/searchDocuments'
import {
  bullets,
  collectCitations,
  counted,
  inScope,
  newCard,
  paragraphs,
  plain,
  QUESTIONS,
  sourcesOf,
  type Answer,
  type Request,
  type Rule,
} from './answer'
import { openInvoices } from './figureRules'
import { narrowPapers, notAllUnderstood } from './narrowing'
import { deadlinesCards, openDeadlines } from './workRules'

const NAMED_IN_TEXT = 3
const LISTED_IN_CARD = 12
const FACTS_SHOWN = 8
const QUERY_LENGTH = 200
const SEARCH_STEP = { tool: 'search_documents', label: 'Ablage durchsucht' } as const

/** Words of a request that no paper has to hold. */
const COURTESY =
  /(?:-belege?|(?<=^|\s)(mir|uns|mal|bitte|doch|nach|alles|unterlagen|dokumente?|belege?|papiere|meine?n?|unsere?n?|(letzte|neueste)n?(?! (woche|monat|quartal|jahr))))(?=\s|$)/giu

/**
 * The total is that of the full list: for thirty papers the card gets twelve ids and the total 30.
 */
export const documentsCard = (papers: readonly { id: string }[]) =>
  newCard<DocumentsCardData>('documents', {
    documentIds: papers.slice(0, LISTED_IN_CARD).map(({ id }) => id),
    total: papers.length,
  })

/**
 * Without a scope, holds is not asked and each paper that counts passes.
 */
const isWithin =
  ({ scope }: Request) =>
  (paper: StoredDocument) =>
    counts(paper) && (scope?.holds(paper.id) ?? true)

const amountOf = ({ amountGross, facts }: StoredDocument) =>
  amountGross === null ? null : formatAmount(amountGross, currencyOf(facts))

function headline(paper: StoredDocument): string {
  const day = paper.documentDate ? ` vom ${formatIsoDate(paper.documentDate)}` : ''
  const amount = amountOf(paper)
  return `**${plain(paper.title)}**: ${docTypeLabel(paper.docType)}${day}${amount ? ` über ${amount}` : ''}`
}

/** Names the first papers with their source, and gives all of them as a card. */
function listPapers(
  session: Session,
  lead: string,
  papers: readonly StoredDocument[],
  terms: string[] = [],
): Answer {
  // Calling cite is what gives a paper its citation, so just the papers named in the text have
  // one, while sources lists them all. Without papers there are no citations, which is how the
  // search rules notice that nothing was found.
  const { citations, cite } = collectCitations()
  const lines = papers
    .slice(0, NAMED_IN_TEXT)
    .map((paper) => `${headline(paper)} ${cite(paper, bestPage(session, paper, terms).page)}`)
  return {
    sources: papers.map(({ id }) => id),
    step: { ...SEARCH_STEP, summary: `${papers.length} Treffer` },
    text: paragraphs(lead, bullets(lines)),
    citations,
    cards: papers.length > 0 ? [documentsCard(papers)] : [],
  }
}

function search(request: Request, wanted: string): Answer {
  // Keeps what stands before the first colon with a space, line break, question or exclamation
  // mark, or before a full stop at the very end. Dots inside, as in "3.5.2026", do not cut the
  // query.
  const [phrase = ''] = wanted.slice(0, QUERY_LENGTH).split(/:\s|\n|[?!]|\.$/)
  // "Lohn-Belege" becomes "Lohn", and "die letzte Rechnung" becomes "die Rechnung"; "letzte Woche"
  // stays, because it names a period. The gaps left behind are closed afterwards.
  const query = phrase
    .replace(COURTESY, '')
    .replace(/[@„“"]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
  // The terms go on to listPapers, where bestPage uses them to choose the page to cite.
  const { hits, terms } = searchDocuments(request.session, query, isWithin(request))
  const found = `Ich habe in der Ablage${inScope(request)}`
  const lead =
    hits.length === 0
      ? `${found} nichts zu „${plain(query)}“ gefunden. Versuch es mit einem Namen, einer Nummer oder einem Wort aus dem Text.`
      : `${found} ${counted(hits.length, 'Dokument', 'Dokumente')} gefunden${hits.length > NAMED_IN_TEXT ? '. Am besten passen:' : ':'}`
  return listPapers(request.session, lead, hits, terms)
}

/** That nothing was found for a whole sentence would read as if there were no such papers. */
const SEARCHED_WORDS = 8

function searchAfter(opening: RegExp): Rule {
  return (request) => {
    if (!opening.test(request.text)) return null
    const wanted = request.text.replace(opening, '')
    const answer = search(request, wanted)
    // The length is that of the wish without its opening. Up to eight words may be answered with
    // "nothing found"; a longer wish without hits gives null.
    return answer.citations?.length || wanted.split(/\s+/).length <= SEARCHED_WORDS ? answer : null
  }
}

export const findPapers = searchAfter(/^(bitte )?(such|suche|find|finde|ich suche)\s/i)

export const showPapers = searchAfter(/^(bitte )?(zeige?|wo (ist|sind|liegt|liegen)|gibt es|haben wir)\s/i)

/** A few bare words are a search, if they find something. */
export const guessSearch: Rule = (request) => {
  const { text, words, papers } = request
  // words is a single string, so this asks for more than three characters, while the limit of six
  // counts words. A closing question mark or full stop makes it a sentence, and an @ at either end
  // rules it out too.
  const isBare = words.length > 3 && text.split(/\s+/).length <= 6 && !/[?!.@]$|^@/.test(text)
  const answer =
    isBare && papers.length === 0 && !/^(danke|okay|nein)\b/.test(words) ? search(request, text) : null
  return answer?.citations?.length ? answer : null
}

export const newestPapers: Rule = (request) => {
  if (!/\bist neu\b|zuletzt\b.*gekommen/.test(request.words)) return null
  const { phrase, isMeant, unknownAmong, sources } = narrowPapers(request, /neu|zuletzt|(an)?gekommen|heute/)
  const papers = documentsOf(request.session).filter(isWithin(request))
  const unknown = unknownAmong(papers)
  if (unknown.length > 0) return notAllUnderstood(unknown)

  // Nothing is sorted here: the rule relies on documentsOf giving the latest papers first. Of
  // these five, three are named in the text and all go into the card.
  const newest = papers.filter(isMeant).slice(0, 5)
  const lead =
    newest.length > 0 ? `Das ist${inScope(request)}${phrase} zuletzt angekommen:` : 'Hier liegt noch nichts.'
  const answer = listPapers(request.session, lead, newest)
  // The project named in the question must stay among the sources, as its name appears in the
  // answer.
  return { ...answer, sources: [...sources, ...answer.sources] }
}

function sumSentence(session: Session, papers: readonly StoredDocument[]): string | null {
  const inEuros = papers.filter(
    ({ amountGross, facts }) => amountGross !== null && currencyOf(facts) === 'EUR',
  )
  // Papers in another currency or without an amount are left out, and a single amount gets no
  // sentence, since a sum would merely repeat it.
  const cents = inEuros.reduce((sum, paper) => sum + toCents(countedAmount(session, paper)), 0)
  return inEuros.length > 1
    ? `Die ${inEuros.length} Beträge in Euro ergeben zusammen **${formatAmount(toEuros(cents))}**.`
    : null
}

export const surveyScope: Rule = (request) => {
  if (!request.scope || !/zusammen|wie steht|wie viel|was (ist|liegt)/.test(request.words)) return null
  const papers = documentsOf(request.session).filter(isWithin(request))
  const size = `Ich sehe${inScope(request)} ${counted(papers.length, 'Dokument', 'Dokumente')}.`
  const lead = [size, sumSentence(request.session, papers), papers.length > 0 && 'Zuletzt kam dazu:']
    .filter(Boolean)
    .join(' ')
  const list = listPapers(request.session, lead, papers)
  // The empty sentence leaves nothing to narrow and no word to refuse, and "noch offen" meets the
  // condition that openInvoices has for a scope. The scope itself is passed on, so the figures
  // still belong to the project alone.
  const unpaid = openInvoices({ ...request, sentence: '', words: 'noch offen' })
  const due = openDeadlines(request)
  // Takes the first deadline as the next one, so openDeadlines has to give the soonest first.
  const next = due[0] && `${formatIsoDate(due[0].dueDate)} ${plain(due[0].title)}`
  // The text quotes invoices and deadlines besides the listed papers, so their sources are joined
  // here. Left out, they could not count when it is decided who may still read the answer.
  return {
    ...list,
    sources: [...list.sources, ...(unpaid?.sources ?? []), ...sourcesOf(due)],
    text: paragraphs(
      list.text,
      unpaid?.text,
      next && `${counted(due.length, 'Frist ist', 'Fristen sind')} offen, als Nächstes: **${next}**.`,
    ),
    cards: [...list.cards!, ...deadlinesCards(due.map(({ id }) => id))],
    suggestions: ['Was ist noch offen?', 'Welche Fristen kommen?'],
  }
}

/** What was read from the papers when they came in; nothing is interpreted. */
export const readPapers: Rule = ({ session, papers, isHandedIn, text }) => {
  // No papers can mean two things: something was handed in that this person does not get to see,
  // or the papers are not to be found. The first must not sound like a loss.
  if (papers.length === 0 && isHandedIn)
    return {
      sources: [],
      text: 'Das ist angekommen und liegt jetzt im Büro. Nur wer dafür zuständig ist, sieht es.',
    }
  if (papers.length === 0) return { sources: [], text: 'Diese Unterlagen finde ich nicht in der Ablage.' }
  const { citations, cite } = collectCitations()
  const isSingle = papers.length === 1
  // The paper is cited before its findings are gathered, so it gets number 1 and linked papers
  // follow. Several papers are merely introduced, one line each.
  const reports = papers.map((paper) =>
    paragraphs(
      `${introduce(session, paper)} ${cite(paper)}`,
      isSingle && bullets(findings(session, paper, cite)),
    ),
  )
  return {
    sources: papers.map(({ id }) => id),
    step: {
      tool: 'read_document',
      label: isSingle ? 'Dokument gelesen' : `${papers.length} Dokumente gelesen`,
    },
    text: paragraphs(
      isSingle ? reports[0] : bullets(reports),
      sumSentence(session, papers),
      text && 'Mehr als das Ausgelesene kann ich ohne Sprachmodell nicht dazu sagen.',
    ),
    citations,
    suggestions: [QUESTIONS.due],
  }
}

function introduce(session: Session, paper: StoredDocument): string {
  const title = `**${plain(paper.title)}**`
  // Comes first, because type, sender and values are not settled while the paper is still being
  // read.
  if (paper.status === 'processing') return `${title} lese ich noch. Frag mich gleich noch einmal.`
  const place = `liegt in „${plain(folders(session).get(paper.folderId)?.name ?? 'Eingang')}“`
  // A paper of no particular type and without active facts has nothing to tell, so the answer
  // gives the reason instead: a photo cannot be read, in another file no values were recognised.
  if (paper.docType === 'sonstiges' && !paper.facts.some(isActive)) {
    const why = paper.mime.startsWith('image/')
      ? 'Fotos kann ich auf diesem Rechner nicht lesen.'
      : 'Werte habe ich darin nicht erkannt.'
    return `${title} ${place}. ${why}`
  }
  const sender = senderOf(session, paper)
  const kind = `${docTypeLabel(paper.docType)}${sender ? ` von ${plain(sender)}` : ''}`
  // Payment is mentioned for invoices alone; for other types the mark would say nothing useful.
  const payment = isPaid(paper) ? ' und ist als bezahlt markiert' : ' und ist nicht als bezahlt markiert'
  return `${title} (${kind}) ${place}${paper.docType === 'rechnung' ? payment : ''}.`
}

function findings(
  session: Session,
  paper: StoredDocument,
  cite: (paper: StoredDocument) => string,
): string[] {
  const facts = paper.facts.filter(isActive).slice(0, FACTS_SHOWN)
  // Sorting before the search makes the first open deadline also the soonest one.
  const next = deadlinesOf(session, paper)
    .sort(soonestFirst)
    .find(({ status }) => status === 'open')
  // Links that were rejected are skipped, and so is a linked paper that is not among the documents
  // of this session.
  const linked = linksOf(session, paper)
    .filter(({ status }) => status !== 'rejected')
    .flatMap(({ other }) => documents(session).get(other.id) ?? [])
  return [
    ...facts.map(({ label, valueText }) => `${plain(label)}: ${plain(valueText)}`),
    ...(next ? [`Nächste Frist: **${formatIsoDate(next.dueDate)}**`] : []),
    ...linked.map((other) => `Dazu gehört: ${plain(other.title)} ${cite(other)}`),
  ]
}
