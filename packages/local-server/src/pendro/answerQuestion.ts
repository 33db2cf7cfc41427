/*
 * Answers a chat question by fixed rules. `readRequest` gathers the typed text, its mentions and
 * its context into one `Request`, `rulesFor` chooses the rules that may try it, and the first that
 * gives an answer ends the search. That answer then passes the check against the profile's tools
 * and gets the scope among its sources. Since rules are tried in turn, their order decides what a
 * question means when several would fit.
 */
import { ASKED_ON, normalizeSearchText, parseDateText, todayIso } from '@vandrel/shared'
import type { CapabilitiesCardData } from '@vandrel/shared/wire/cards'
import type { ChatContext } from '@vandrel/shared/wire/conversations'
import { allowanceRefusal } from '../ai/budget'
import { cases } from '../cases/cases'
import type { Session } from '../core/session'
import { documents, onlySubmitted } from '../documents/documents'
import { folderIdsBelow, folders } from '../folders/folders'
import { savedSearchFilter } from '../folders/savedSearch'
import { mentionsIn, withMentionedNames } from '../mentions/mentionables'
import { newCard, QUESTIONS, type Answer, type Request, type Rule } from './answer'
import { showDeadlineBook } from './bookRule'
import { invoiceCard, openInvoices, spending } from './figureRules'
import { fillForm } from './formRule'
import { findPapers, guessSearch, newestPapers, readPapers, showPapers, surveyScope } from './paperRules'
import { getToKnow } from './gettingToKnow'
import { planWork } from './planningRule'
import { answeringProfile, TOOLS } from './profiles'
import { briefing, dueDates, waitingTasks } from './workRules'

export interface Question {
  /**
   * As typed, still with mentions and the note of the day it was asked on; `readRequest` takes
   * them apart.
   */
  text: string
  /** Shown in place of the text. */
  label?: string
  /** Ids of documents. */
  attachments?: string[]
  /**
   * What is open on the screen. Its project and folder go before mentioned ones, while its
   * documents are joined with the mentioned ones.
   */
  context?: ChatContext
  /** The conversation's project, which a question goes on to ask about. */
  caseId?: string | null
  /**
   * Chooses the profile whose tools limit the answer.
   */
  pendroId?: string | null
}

const NOT_UNDERSTOOD: Answer = {
  sources: [],
  text: 'Auf diesem Rechner habe ich kein Sprachmodell, aber ich finde gern Unterlagen für Dich, zeige Fälliges und offene Rechnungen, lege Aufgaben und Fristen an und sage Dir, was ich aus einer Datei gelesen habe.',
  suggestions: [QUESTIONS.abilities, QUESTIONS.due],
}

/** A request that also holds a word we know must not get half an answer that looks like a whole one. */
const NEEDS_A_MODEL = /\b(schreib|schreibe|entwirf|entwerfe?|uebersetze?|formuliere?|beantworte|postfach)\b/

/** "Wann ist das fällig?" asks about the open paper, "Was ist diese Woche fällig?" doesn't. */
const POINTS_AT_PAPERS = /\b(das|es|hier|davon|dazu|dokumente?|diese[mnrs]?(?! (woche|monat|jahr)))\b/

const abilities: Rule = ({ words }) => {
  // A greeting must be the whole sentence: "hallo pendro" is answered here, but a greeting
  // followed by a real question is left to the later rules.
  if (!/was kannst du|wer bist du|^(hilfe|hallo|hi|moin)( pendro)?$/.test(words)) return null
  const offers = [
    [
      'Finden',
      'magnifying-glass',
      'Unterlagen nach Art, Absender, Betrag oder Wort',
      'Finde Rechnungen über 500 €',
    ],
    ['Erinnern', 'calendar', 'Fristen und Aufgaben, die anstehen', QUESTIONS.due],
    ['Auswerten', 'table', 'Offene Rechnungen und Ausgaben', QUESTIONS.byMonth],
    [
      'Anlegen',
      'list-check',
      'Aufgaben und Fristen, erst nach Deinem OK',
      'Leg eine Aufgabe an: Ablage prüfen, bis morgen',
    ],
  ] as const
  const items = offers.map(([title, icon, text, example]) => ({ title, icon, text, example }))
  return {
    sources: [],
    text: 'Ich bin Pendro. Auf diesem Rechner arbeite ich ohne Sprachmodell, nach festen Regeln: Ich verstehe ein paar einfache Bitten und antworte nur mit dem, was in Eurer Ablage steht.',
    cards: [newCard<CapabilitiesCardData>('capabilities', { items })],
  }
}

/** The first that understands a request answers it. */
const GENERAL_RULES = [
  getToKnow,
  abilities,
  fillForm,
  findPapers,
  invoiceCard,
  openInvoices,
  spending,
  briefing,
  showDeadlineBook,
  dueDates,
  waitingTasks,
  newestPapers,
  showPapers,
  guessSearch,
]

/** Pendro without a language model. It changes nothing but what it has asked about the person, and reads only what the person may see. */
export function answerQuestion(session: Session, question: Question): Answer {
  // Comes before anything is read, so a used-up allowance ends the question whatever it asks.
  const refusal = allowanceRefusal(session)
  if (refusal) return { sources: [], text: refusal }
  const request = readRequest(session, question)
  for (const rule of rulesFor(request, !!question.attachments?.length)) {
    const answer = rule(request)
    // Null means not understood, so the next rule has its turn. Rules after the one that answers
    // aren't called.
    if (!answer) continue
    const { scope } = request
    // Which tools were used is known only from the finished answer, so the check comes after the
    // rule and replaces the answer as a whole. The scope becomes a source because an answer is
    // withheld from those who may not see one of its sources.
    return (
      refusalByProfile(session, question, answer) ??
      (scope ? { ...answer, sources: [...answer.sources, scope.id] } : answer)
    )
  }
  return NOT_UNDERSTOOD
}

/**
 * `planWork` goes first in each case. Attachments narrow the rest to reading them, so that no
 * general rule answers past the files that were just handed over.
 */
function rulesFor({ text, words, papers }: Request, hasAttachments: boolean): Rule[] {
  if (hasAttachments) return [planWork, readPapers]
  // Tests the whole text, while the rules mostly see its first sentence: "Welche Rechnungen sind
  // offen? Schreib dem Kunden" must not be answered with the invoices alone.
  if (NEEDS_A_MODEL.test(normalizeSearchText(text))) return [planWork]
  if (papers.length > 0 && POINTS_AT_PAPERS.test(words)) return [planWork, findPapers, readPapers]
  // The last rule depends on what is at hand: papers are read, otherwise the folder or project is
  // surveyed. It comes after the general rules, so it gets only what they left.
  return [planWork, ...GENERAL_RULES, papers.length > 0 ? readPapers : surveyScope]
}

function refusalByProfile(
  session: Session,
  { pendroId }: Question,
  { step, proposals = [] }: Answer,
): Answer | null {
  // No profile and an empty list of tools both mean that nothing is barred.
  const allowed = answeringProfile(session, pendroId)?.tools ?? []
  // An answer without a step leaves an undefined entry, which matches no tool. One barred proposal
  // is enough to refuse the whole answer, even if its step is allowed.
  const used = [step, ...proposals].map((one) => one?.tool)
  const barred = TOOLS.find(
    ({ name }) => used.includes(name) && allowed.length > 0 && !allowed.includes(name),
  )
  return barred ? { sources: [], text: `„${barred.label}“ ist in meinen Einstellungen ausgeschaltet.` } : null
}

function readRequest(
  session: Session,
  { text: typed, attachments = [], context = {}, caseId }: Question,
): Request {
  // Ids of one kind of mention, in the order in which they were typed.
  const mentioned = (wanted: string) =>
    mentionsIn(typed).flatMap(({ kind, id }) => (kind === wanted ? id : []))
  // An ask button puts its subject in front.
  const text = withMentionedNames(session, typed.replace(ASKED_ON, '')).replace(/^Zu „.*?“: /, '')
  // Attachments take the place of open and mentioned papers instead of joining them: who attaches
  // a file asks about that file.
  const paperIds =
    attachments.length > 0 ? attachments : [...(context.documentIds ?? []), ...mentioned('document')]
  // Leaves out the conversation's own project on purpose of its meaning: it serves as scope below,
  // but the question didn't name it, so no reminder may rest on it.
  const namedCaseId = context.caseId ?? mentioned('project')[0]
  const folderId = context.folderId ?? mentioned('folder')[0]
  // A sentence ends only after four letters in a row, so that dates and short abbreviations don't
  // cut it. "Was ist am 3. Mai fällig? Danke." gives "Was ist am 3. Mai fällig?".
  const [sentence = ''] = text.split(/(?<=\p{L}{4}[.?!])\s/u, 1)
  // A day noted in the typed text goes before the present one. Double, unknown and trashed papers
  // drop out of `papers`, whereas `isHandedIn` looks at the raw ids, as it is about papers that
  // the person can no longer see. The conversation's project becomes the scope only if neither a
  // project nor a folder is given.
  return {
    session,
    today: parseDateText(ASKED_ON.exec(typed)?.[1] ?? '') ?? todayIso(),
    text,
    sentence,
    words: normalizeSearchText(sentence),
    papers: [...new Set(paperIds)]
      .flatMap((id) => documents(session).get(id) ?? [])
      .filter(({ trash }) => !trash),
    isHandedIn: paperIds.some((id) => onlySubmitted(session, id)),
    namedCaseId,
    scope: scopeOf(session, namedCaseId ?? (folderId ? null : caseId), folderId),
  }
}

/**
 * A project goes before a folder. An id that isn't found counts as not given, so the folder is
 * tried next and null is the end.
 */
function scopeOf(session: Session, caseId?: string | null, folderId?: string): Request['scope'] {
  const papers = documents(session)
  const project = cases(session).get(caseId)
  if (project)
    return {
      id: project.id,
      name: project.name,
      caseId: project.id,
      // Looks the paper up among those of the session, so an unknown id is simply not held.
      holds: (id) => papers.get(id)?.caseId === project.id,
    }

  const folder = folders(session).get(folderId)
  if (!folder) return null
  const places = folderIdsBelow(session, folder.id)
  // A folder with a saved search holds what the search finds, wherever it is filed; for the others
  // the place of the paper decides.
  const matchesSearch = folder.smartQuery && savedSearchFilter(session, folder.smartQuery)
  function holds(id: string | null | undefined) {
    const paper = papers.get(id)
    return !!paper && (matchesSearch ? matchesSearch(paper) : places.has(paper.folderId ?? ''))
  }
  return { id: folder.id, name: folder.name, caseId: null, holds }
}
