/*
 * Enters legal deadlines and takes them through their states. A deadline consists of two records
 * under one id, the plain one and its legal part, and both are written within one logged call. For
 * a later step, takeStep first makes sure that the action is on offer, then lets the matching
 * entry of STEPS work out the change, and only then writes it with a line of history. The steps
 * themselves write nothing, so a refused input leaves both records as they were.
 */
import { randomUUID } from 'node:crypto'
import {
  checkCompletion,
  checkDueOverride,
  checkReentry,
  fourEyesNote,
  legalDeadlineActions,
  proceduralDeadlineById,
  PROOF_KIND_LABELS,
  PROOF_KINDS,
  weekdayDateText,
  type CheckResult,
  type LegalDeadlineAction,
} from '@vandrel/shared'
import type { DeadlineCalcRequest, LegalDeadlineItem, NewLegalDeadline } from '@vandrel/shared/wire/law'
import type { Session } from '../core/session'
import { deadlines, type StoredDeadline } from '../deadlines/deadlines'
import { findDocument } from '../documents/documents'
import type { Input } from '../http/input'
import { forbidden, invalid, Refusal } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { berlinTimestamp } from '../schedules/cadence'
import { describeEntry, legalDeadlines, viewerOf, type StoredLegalDeadline } from './deadlineBook'
import { readDay, readTrigger } from './readDeadline'
import { preDueDateOf, reckonDeadline } from './reckon'
import { reckoningRules } from './settings'

const NOTE = { label: 'Der Vermerk', max: 2000 }
const REASON = { label: 'Der Grund', max: 2000 }

function requireOk({ ok, reason }: CheckResult, path: string) {
  if (!ok) throw invalid(path, reason)
}

/**
 * Keeps the actor's name as text, so that a later change of name does not alter the history.
 */
const historyEntry = (session: Session, label: string) => ({
  id: randomUUID(),
  at: berlinTimestamp(),
  label,
  actor: session.account.name,
})

/**
 * Whoever enters, confirms or extends answers for the day from then on. The state goes back to
 * eingetragen, so with four eyes a check is due again.
 */
const enteredBy = ({ account: { id, name } }: Session) => ({
  state: 'eingetragen' as const,
  enteredBy: { id, name },
  enteredAt: berlinTimestamp(),
})

const NOT_CHECKED = { checkedBy: null, checkedAt: null }
/**
 * Undoes what erledigen and streichen write. A field that those steps come to fill belongs in here
 * as well, or it would outlive a reopening.
 */
const NOT_DONE = {
  doneBy: null,
  doneAt: null,
  proofKind: null,
  proofDocumentId: null,
  doneNote: null,
  doneUnchecked: false,
  dismissedReason: null,
}

/** What follows from the event: for the deadline itself, and for its legal part. */
function reckoned(session: Session, request: DeadlineCalcRequest) {
  const { label, dueDate, preDueDate, notfrist, steps, warnings } = reckonDeadline(
    request,
    reckoningRules(session),
  )
  const calc = [...steps, ...warnings.map((text) => ({ text }))] // whoever checks the entry must read them, too
  // The request itself becomes part of the legal record: from there pruefen later takes the
  // trigger date, and bestaetigen the rule and the offset.
  return {
    label,
    dueDate,
    legal: { ...request, preDueDate, notfrist, calc, triggerFromDocumentDate: false },
  }
}

/**
 * Without a trigger date the due date itself takes its place.
 */
const preDueDateFor = (session: Session, dueDate: string, triggerDate: string | null) =>
  preDueDateOf(dueDate, triggerDate ?? dueDate, reckoningRules(session))

export function enterDeadline(session: Session, entry: NewLegalDeadline): LegalDeadlineItem {
  const { caseId, title, dueDateOverride, overrideReason, ...request } = entry
  requireOk(checkDueOverride(dueDateOverride, overrideReason ?? ''), 'overrideReason')
  // Days are compared as text, which follows the calendar for days written as year-month-day. The
  // day of the trigger itself is still allowed.
  if (dueDateOverride && dueDateOverride < request.triggerDate)
    throw invalid('dueDateOverride', 'Das abweichende Fristende liegt vor dem Auslöser.')

  const { label, legal, ...reckoning } = reckoned(session, request)
  // A day entered by hand wins. If 14 March is reckoned and 12 March entered, the deadline ends on
  // the 12th, its preDueDate is worked out anew from that, and the calculation gets a closing line
  // that says so.
  const dueDate = dueDateOverride ?? reckoning.dueDate
  const shownTitle = title ?? `${legal.notfrist ? 'Notfrist' : 'Frist'}: ${label}`
  const deadline = logged(session, `Frist „${shownTitle}“ eingetragen`, () => {
    // Has to come first, as the legal part is stored under the id that is given here.
    const added = deadlines(session).add({
      title: shownTitle,
      kind: proceduralDeadlineById(request.ruleId ?? '')?.kind ?? 'custom',
      dueDate,
      caseId,
      documentId: null,
      ownerId: null,
      status: 'open',
      amount: null,
      note: null,
      legal: true,
    })
    // The order of the spreads matters: the override's preDueDate and calc must follow those of
    // legal to replace them. Without an override, nothing is spread there.
    legalDeadlines(session).put({
      ...legal,
      ...enteredBy(session),
      ...NOT_CHECKED,
      ...NOT_DONE,
      ...(dueDateOverride && {
        preDueDate: preDueDateFor(session, dueDate, request.triggerDate),
        calc: [...legal.calc, { text: `Abweichend eingetragen: ${weekdayDateText(dueDate)}` }],
      }),
      id: added.id,
      extendedFrom: null,
      overrideReason: dueDateOverride && overrideReason,
      history: [historyEntry(session, `Eingetragen: Fristende ${weekdayDateText(dueDate)}`)],
    })
    return added
  })
  return describeEntry(session, deadline)
}

interface Step {
  session: Session
  item: LegalDeadlineItem
  stored: StoredLegalDeadline
  input: Input
}

interface Change {
  /** For the history. */
  label: string
  /**
   * Fields that a step leaves out keep their stored value, so whatever should go has to be set to
   * null.
   */
  legal: Partial<StoredLegalDeadline>
  deadline?: Partial<StoredDeadline>
}

const STEPS: Record<LegalDeadlineAction, (step: Step) => Change> = {
  bestaetigen({ session, item, stored: { ruleId, customOffset }, input }) {
    // Only the trigger comes from the input; rule and offset stay those of the proposal. The due
    // date may therefore move, and the label names both days.
    const { dueDate, legal } = reckoned(session, { ...readTrigger(input), ruleId, customOffset })
    return {
      label: `Zustellung bestätigt: Fristende ${weekdayDateText(dueDate)}, vorgeschlagen war ${weekdayDateText(item.deadline.dueDate)}`,
      legal: { ...legal, ...enteredBy(session), overrideReason: null }, // the day is now the reckoned one
      deadline: { dueDate },
    }
  },

  pruefen({ session, item, stored, input }) {
    const [dueDate, triggerDate] = [input.text('dueDate'), input.text('triggerDate')]
    requireOk(checkReentry(dueDate, triggerDate), 'dueDate')
    // It tells neither which day is wrong nor the right one: the second person has to read them off the paper.
    if (dueDate !== item.deadline.dueDate || triggerDate !== stored.triggerDate) {
      throw invalid(
        'dueDate',
        'Das passt nicht zum Eintrag. Lies beide Daten noch einmal am Schriftstück ab. Bleibt es dabei, klärt es zu zweit.',
      )
    }
    const { name } = session.account
    return {
      label: 'Geprüft',
      legal: { state: 'geprueft', checkedBy: { name }, checkedAt: berlinTimestamp() },
    }
  },

  // The proof's title goes into the label, so the history still names it if the link is replaced.
  // doneUnchecked records that a second look was still due at that moment, which is so only with
  // four eyes and in the state eingetragen.
  erledigen({ session, item, input }) {
    const proofKind = input.oneOf('proofKind', PROOF_KINDS)
    const proofDocumentId = input.optionalText('proofDocumentId')
    const doneNote = input.text('note', NOTE)
    requireOk(checkCompletion(proofKind, doneNote, true), 'note')
    const proof = proofDocumentId ? ` (${findDocument(session, proofDocumentId).title})` : ''
    return {
      label: `Erledigt, Nachweis: ${PROOF_KIND_LABELS[proofKind]}${proof}. ${doneNote}`,
      legal: {
        state: 'erledigt',
        doneBy: { name: session.account.name },
        doneAt: berlinTimestamp(),
        doneUnchecked: item.needs.includes('pruefen'),
        ...{ proofKind, proofDocumentId, doneNote },
      },
    }
  },

  verlaengern({ session, item, stored, input }) {
    const dueDate = readDay(input, 'newDueDate')
    const note = input.text('note', NOTE)
    // The same day is refused, too: an extension has to gain at least one day.
    if (dueDate <= item.deadline.dueDate)
      throw invalid('newDueDate', 'Das neue Fristende muss nach dem bisherigen liegen.')
    const label = `Verlängert bis ${weekdayDateText(dueDate)}: ${note}`
    // extendedFrom holds just the last day before this one. Extended from 14 to 28 March and then
    // to 11 April, it says 28 March; the earlier steps remain in calc and history.
    return {
      label,
      legal: {
        ...enteredBy(session), // so that somebody else checks the new day
        ...NOT_CHECKED,
        extendedFrom: item.deadline.dueDate,
        preDueDate: preDueDateFor(session, dueDate, stored.triggerDate),
        calc: [...stored.calc, { text: label }],
      },
      deadline: { dueDate },
    }
  },

  streichen({ input }) {
    const dismissedReason = readReason(input)
    return { label: `Gestrichen: ${dismissedReason}`, legal: { state: 'gestrichen', dismissedReason } }
  },

  wiederoeffnen({ stored, input }) {
    // Finishing and striking leave checkedBy and enteredBy alone, so the former state can be read
    // off them: checked gives geprueft, merely entered gives eingetragen, neither gives
    // vorgeschlagen.
    const before = stored.checkedBy ? 'geprueft' : stored.enteredBy ? 'eingetragen' : 'vorgeschlagen'
    return { label: `Wieder geöffnet: ${readReason(input)}`, legal: { ...NOT_DONE, state: before } }
  },
}

function readReason(input: Input) {
  const reason = input.text('reason', REASON)
  if (reason.length < 5) throw invalid('reason', 'Bitte begründe kurz.')
  return reason
}

/**
 * Looks for a reason only after the action has turned out not to be on offer. The particular ones
 * come first, one's own entry and then the missing profession; the last message covers the rest,
 * such as a state that somebody else has just changed.
 */
function refuseUnlessOffered(session: Session, item: LegalDeadlineItem, action: LegalDeadlineAction) {
  const viewer = viewerOf(session)
  if (legalDeadlineActions(item, viewer).includes(action)) return
  const ownEntry = action === 'pruefen' && fourEyesNote(item, viewer)
  if (ownEntry) throw forbidden(ownEntry)
  if (!viewer.isLawyer && (action === 'streichen' || action === 'wiederoeffnen'))
    throw forbidden('Das dürfen nur Berufsträger.')
  throw new Refusal(409, 'not_now', 'Das geht bei dieser Frist nicht, oder jemand war schneller. Lade neu.')
}

/**
 * Takes a step with a deadline and writes it into the history, so that it always shows who did what. Days and proofs
 * stand in there too: a later step may overwrite the deadline's own.
 */
export function takeStep(
  session: Session,
  id: string,
  action: LegalDeadlineAction,
  input: Input,
): LegalDeadlineItem {
  const stored = legalDeadlines(session).require(id)
  // Described from the stored records and not from what the client sent, so the step is judged by
  // the present state.
  const item = describeEntry(session, deadlines(session).require(id))
  refuseUnlessOffered(session, item, action)
  const { label, legal, deadline } = STEPS[action]({ session, item, stored, input })
  return logged(session, `Frist „${item.deadline.title}“: ${label}`, () => {
    const history = [...stored.history, historyEntry(session, label)]
    const { state } = legalDeadlines(session).patch(id, { ...legal, history })
    // The plain status follows from the legal state after every step, so that lists knowing only
    // open and done agree with the book. Reopening thereby sets it back to open.
    const status = state === 'erledigt' || state === 'gestrichen' ? 'done' : 'open'
    // Written after the legal part, so that the answer describes both new records. A step without
    // a deadline part changes the status alone.
    return describeEntry(session, deadlines(session).patch(id, { ...deadline, status }))
  })
}
