/*
 * Answers questions about the day, waiting tasks and deadlines without a model of the language:
 * each rule tests the words with patterns and returns null when the question isn't its own. The
 * task and deadline rules then take out what they understand, and reply with notAllUnderstood
 * rather than ignore a word that is left. Work comes from openWork and deadlines, and goes back as
 * text, sources and cards. Days are ISO strings throughout, so comparing them as text compares
 * them in time.
 */
import {
  addDays,
  firstNameOf,
  formatEur,
  formatIsoDate,
  formatWeekdayDate,
  GERMAN_MONTHS,
  monthPeriod,
  resolvePeriod,
  todayIso,
  type PeriodRange,
} from '@vandrel/shared'
import type { BriefingCardData } from '@vandrel/shared/wire/cards'
import type { TasksCardData } from '@vandrel/shared/wire/figureCards'
import type { DeadlinesCardData } from '@vandrel/shared/wire/timeCards'
import type { Session } from '../core/session'
import { caseNameOf, deadlines, soonestFirst } from '../deadlines/deadlines'
import { cameSinceYesterday, counts, documents, documentsOf } from '../documents/documents'
import { profileOf } from '../profile/profiles'
import { openWork } from '../tasks/dueTodos'
import { deadlineHint } from '../today/overview'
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
  type Request,
  type Rule,
} from './answer'
import { notAllUnderstood, takeWrittenPeriod, unknownWords, withoutGreeting } from './narrowing'
import { takeDay } from './takeDay'

const NAMED_IN_TEXT = 8
/**
 * Cards carry only the first ids, but the full total: 12 tasks give ten ids and a total of 12.
 */
const LISTED_IN_CARD = 10
/**
 * How far dueDates looks when the question names no time at all.
 */
const DAYS_AHEAD = 14

/** None for no tasks. */
export function tasksCards(tasks: readonly { id: string }[], title: string) {
  const taskIds = tasks.slice(0, LISTED_IN_CARD).map(({ id }) => id)
  return tasks.length > 0 ? [newCard<TasksCardData>('tasks', { title, taskIds, total: tasks.length })] : []
}

/** None for no deadlines. */
export const deadlinesCards = (deadlineIds: readonly string[]) =>
  deadlineIds.length > 0
    ? [
        newCard<DeadlinesCardData>('deadlines', {
          deadlineIds: deadlineIds.slice(0, LISTED_IN_CARD),
          total: deadlineIds.length,
        }),
      ]
    : []

const filedSinceYesterday = (session: Session) =>
  documentsOf(session)
    .filter((paper) => counts(paper) && paper.status === 'filed')
    .filter(cameSinceYesterday())

/** Those that the day's overview lists, too. A task on the same paper stands for them. */
function urgentDeadlines(session: Session) {
  const papers = new Set(openWork(session).map(({ documentId }) => documentId))
  return deadlines(session)
    .sorted(soonestFirst)
    .filter((deadline) => {
      // What is overdue counts whatever deadlineHint says. A deadline without a paper is never
      // dropped for a task, because an empty documentId proves no connection.
      const { status, dueDate, documentId } = deadline
      const isNear = dueDate < todayIso() || deadlineHint(session, deadline)
      return status === 'open' && isNear && !(documentId && papers.has(documentId))
    })
}

/** `own` is the firm's greeting, in which "{vorname}" stands for the first name. */
export function briefingCard(session: Session, own = '', now = new Date()) {
  const { name } = session.account
  const hour = now.getHours()
  // 4 o'clock gives "Hallo", 5 to 10 "Guten Morgen", 11 to 17 "Guten Tag", and 18 onwards "Guten
  // Abend".
  const word = hour < 5 ? 'Hallo' : hour < 11 ? 'Guten Morgen' : hour < 18 ? 'Guten Tag' : 'Guten Abend'
  const usual = `${word}, ${profileOf(session).salutation === 'sie' ? name : firstNameOf(name)}`
  const papers = documentsOf(session).filter(counts)
  // Adds up the same two lists that the briefing rule shows as cards, so the number and the cards
  // agree.
  const needsYou = openWork(session).length + urgentDeadlines(session).length
  // The first name is put in by a function, so that a "$" in it isn't read as a replacement
  // pattern. An empty greeting of the firm falls through to the usual one.
  return newCard<BriefingCardData>('briefing', {
    dateLabel: formatWeekdayDate(now),
    greeting: own.replaceAll('{vorname}', () => firstNameOf(name)) || usual,
    stats: { needsYou, filed: filedSinceYesterday(session).length, linked: 0 },
    processing: papers.filter(({ status }) => status === 'processing').length,
  })
}

export const briefing: Rule = ({ session, words }) => {
  // A greeting counts only when it is the whole message. "guten morgen was ist faellig" doesn't
  // match here, so the question in it isn't swallowed by the briefing.
  if (!/braucht (mich|uns)|ueberblick|^guten (morgen|tag|abend)( pendro)?$|seit gestern/.test(words))
    return null
  const waiting = openWork(session)
  const due = urgentDeadlines(session)
  return {
    sources: [...sourcesOf([...waiting, ...due]), ...filedSinceYesterday(session).map(({ id }) => id)],
    step: { tool: 'list_work', label: 'Den Tag durchgesehen' },
    text:
      waiting.length + due.length > 0
        ? 'Hier ist Dein Tag, und darunter alles, was auf Dich wartet.'
        : 'Gerade wartet nichts auf Dich.',
    cards: [
      briefingCard(session),
      ...tasksCards(waiting, 'Braucht Dich'),
      ...deadlinesCards(due.map(({ id }) => id)),
    ],
    suggestions: [QUESTIONS.due, QUESTIONS.newest],
  }
}

/**
 * Words that may stand in the question without changing the answer.
 */
const WAITING_WORDS = /aufgaben|freigaben|offene?n?|warten|wartet|heute|zuerst/

export const waitingTasks: Rule = ({ session, sentence, words }) => {
  if (!/\b(aufgaben|freigaben)\b/.test(words)) return null
  const unknown = unknownWords(sentence, WAITING_WORDS)
  if (unknown.length > 0) return notAllUnderstood(unknown)
  // "Freigaben" alone narrows the list to approvals. When "Aufgaben" is said too, all tasks are
  // meant.
  const onlyApprovals = !words.includes('aufgaben')
  const waiting = openWork(session).filter(({ kind }) => !onlyApprovals || kind === 'approve')
  const [one, many] = onlyApprovals ? ['Freigabe', 'Freigaben'] : ['Aufgabe', 'Aufgaben']
  const count = counted(waiting.length, `${one} wartet`, `${many} warten`)
  return {
    sources: sourcesOf(waiting),
    step: { tool: 'list_work', label: 'Aufgaben durchgesehen' },
    text: `${waiting.length > 0 ? count : `Keine ${one} wartet`} auf Dich.`,
    cards: tasksCards(waiting, many),
  }
}

/**
 * A span of ISO days with both ends included.
 */
interface DueDays {
  /** None when what is overdue counts, too. */
  from?: string
  until: string
  /**
   * Completes "Eine ist …", "3 sind …" and "Keine ist …", so it has to read well after each of
   * them.
   */
  phrase: string
}

const DUE_WORDS =
  /faellige?[nrs]?|fristen?|steht|stehen|kommen|kommt|anstehende?|zahlungen|aufgaben|seit|demnaechst|bald|als|naechstes?/
/**
 * The lookahead keeps "Woche" from matching inside "Wochenende". The preposition belongs to the
 * match, so that it leaves the sentence together with the period.
 */
const PERIODS = /(?:(?:in|im|für) )?(diese|nächste|kommende)[nrsm]? (woche|monat|quartal|jahr)(?=\W|$)/i
const MONTH = new RegExp(
  String.raw`(?:(bis|im|in|für) )?(${GERMAN_MONTHS.join('|')})(?: (20\d\d))?(?=\W|$)`,
  'i',
)

/** Of "ab Montag" and "nach dem 3.2.", the same words would turn the question around. */
const SAID_BESIDES = /\blaufen (.+) ab\b|\bsortiert nach datum\b/gi

/** Takes the days that a question asks about out of its words. */
function takeDueDays(sentence: string, today: string): { days: DueDays; rest: string } {
  const dueBy = (until: string) => ({ until, phrase: `bis zum ${formatIsoDate(until)} fällig` })
  /** A time that has begun already also holds what is overdue. */
  const dueIn = ({ from, to, label }: PeriodRange) =>
    from > today ? { from, until: to, phrase: `${label} fällig` } : dueBy(to)
  // Leaves a space, so that the words on both sides don't grow together.
  const without = (said: string) => sentence.replace(said, ' ')

  // From here on, the first reading that fits wins: a written period, "überfällig", a named
  // period, a month, then a single day.
  const written = takeWrittenPeriod(sentence)
  if (written.range) return { days: dueIn(written.range), rest: written.rest }

  // Takes endings along, as in "überfälligen". The span stops yesterday, since what is due today
  // isn't late yet.
  const overdue = /überfällig\p{L}*/iu.exec(sentence)
  if (overdue) return { days: { until: addDays(today, -1), phrase: 'überfällig' }, rest: without(overdue[0]) }

  const [period, which = '', unit = ''] = PERIODS.exec(sentence) ?? []
  // Builds the key for resolvePeriod, whose ending follows the gender of the noun: "nächsten
  // Monat" becomes "naechster-monat", "dieses Quartal" becomes "dieses-quartal". "kommende" is
  // treated like "nächste".
  const ending = { woche: 'e', monat: 'er', quartal: 'es', jahr: 'es' }[unit.toLowerCase()] ?? ''
  const word = which.toLowerCase() === 'diese' ? 'dies' : 'naechst'
  const range = period && resolvePeriod(`${word}${ending}-${unit.toLowerCase()}`)
  if (period && range) return { days: dueIn(range), rest: without(period) }

  const [month, lead, name = '', year] = MONTH.exec(sentence) ?? []
  if (month) {
    const number = GERMAN_MONTHS.findIndex((one) => one.toLowerCase() === name.toLowerCase()) + 1
    // A month that has passed means next year's. Asked in November, "März" adds one year because 3
    // < 11, while "November" and "Dezember" stay in this year.
    const coming = Number(today.slice(0, 4)) + Number(number < Number(today.slice(5, 7)))
    const meant = monthPeriod(year ? Number(year) : coming, number)
    // "bis März" runs to the end of March and includes what is overdue. "im März" starts with the
    // month, unless that has begun already.
    return { days: lead?.toLowerCase() === 'bis' ? dueBy(meant.to) : dueIn(meant), rest: without(month) }
  }
  // When no day is found, the words come back unchanged, so a time that wasn't understood can
  // still turn up among the unknown words.
  const { day, rest } = takeDay(sentence, today)
  return { days: dueBy(day ?? addDays(today, DAYS_AHEAD)), rest }
}

/**
 * Within a scope, a deadline belongs by its paper or by its case. The check for a caseId keeps one
 * without a case from matching a scope that has none either. The order matters to dueDates, which
 * takes the first as the next one.
 */
export const openDeadlines = ({ session, scope }: Request) =>
  deadlines(session)
    .sorted(soonestFirst)
    .filter(({ status }) => status === 'open')
    .filter(
      ({ documentId, caseId }) => !scope || scope.holds(documentId) || (!!caseId && caseId === scope.caseId),
    )

export const dueDates: Rule = (request) => {
  const { session, sentence, words, scope } = request
  if (!/faellig|\bfristen\b|\bsteht .*\ban$/.test(words)) return null
  const today = todayIso()
  // "laufen diese Woche ab" is reduced to "diese Woche". For the sorting phrase the group is
  // empty, so it simply disappears.
  const { days, rest } = takeDueDays(withoutGreeting(sentence).replace(SAID_BESIDES, '$1'), today)
  // An empty `from` sorts before every date, so it sets no lower limit.
  const { from = '', until, phrase } = days
  const unknown = unknownWords(rest, DUE_WORDS)
  if (unknown.length > 0) return notAllUnderstood(unknown)

  const open = openDeadlines(request)
  const due = open.filter(({ dueDate }) => dueDate >= from && dueDate <= until)
  // Tasks without a day are left out. They appear as a card only and aren't part of the count in
  // the text.
  const tasks = openWork(session).filter(
    ({ dueDate, documentId }) =>
      dueDate && dueDate >= from && dueDate <= until && (scope?.holds(documentId) ?? true),
  )

  const { citations, cite } = collectCitations()
  // When nothing is due, the soonest open deadline is named instead. With none open either, the
  // list stays empty and the text doesn't announce one.
  const named = due.length > 0 ? due.slice(0, NAMED_IN_TEXT) : open.slice(0, 1)
  const lines = named.map((deadline) => {
    const { title, dueDate, amount, documentId } = deadline
    const paper = documents(session).get(documentId)
    const caseName = caseNameOf(session, deadline)
    const day = `**${formatIsoDate(dueDate)}**${dueDate < today ? ' (überfällig)' : ''}`
    // Without a case name, no separator is left dangling.
    const what = [title, caseName].filter(Boolean).join(' · ')
    return `${day} ${plain(what)}${amount ? `, ${formatEur(amount)}` : ''}${paper ? ` ${cite(paper)}` : ''}`
  })
  const finding =
    due.length > 0
      ? `${due.length === 1 ? 'Eine ist' : `${due.length} sind`} ${phrase}:`
      : `Keine ist ${phrase}.${lines.length > 0 ? ' Als Nächstes kommt:' : ''}`
  // The sources hold every deadline that is due, also those beyond the eight named. The pointer to
  // "Heute" appears only then: with nothing due, 0 is not greater than the one named.
  return {
    sources: sourcesOf([...due, ...named, ...tasks]),
    step: { tool: 'list_work', label: 'Fristen geprüft', summary: `${due.length} fällig` },
    text: paragraphs(
      `Ich habe Deine Fristen${inScope(request)} durchgesehen. ${finding}`,
      bullets(lines),
      due.length > named.length && 'Die übrigen findest Du unter „Heute“.',
    ),
    citations,
    cards: tasksCards(tasks, 'Fällige Aufgaben'),
    suggestions: [QUESTIONS.openInvoices],
  }
}
