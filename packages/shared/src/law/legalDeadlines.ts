import { parseIsoDay } from '../calendar/calendarDay'
import { GERMAN_WEEKDAYS, weekdayOf } from '../calendar/dates'
import type { LegalDeadlineItem, LegalDeadlineState, ProofKind } from '../wire/law'
import { proceduralDeadlineById } from './proceduralDeadlines'

export const LEGAL_DISCLAIMER = 'Hinweis, keine Rechtsberatung – prüf jede Frist am Schriftstück.'

/** "Mo, 03.02.2025", of a day or a timestamp; a dash for anything else. */
export function weekdayDateText(day: string | null | undefined): string {
  const date = (day ?? '').slice(0, 10)
  if (!parseIsoDay(date)) return '–'
  return `${GERMAN_WEEKDAYS[weekdayOf(date)]?.slice(0, 2)}, ${date.split('-').reverse().join('.')}`
}

/* ---------- Who may do what ---------- */

/** In the order in which the screens offer them. */
export type LegalDeadlineAction =
  'bestaetigen' | 'pruefen' | 'erledigen' | 'verlaengern' | 'streichen' | 'wiederoeffnen'

export interface DeadlineViewer {
  userId: string | null
  canWrite: boolean
  /** A professional of the firm, as its settings say. */
  isLawyer: boolean
  /** Who enters a deadline doesn't check it. */
  fourEyes: boolean
}

const OPEN_STATES: readonly LegalDeadlineState[] = ['vorgeschlagen', 'eingetragen', 'geprueft']

export const isLegalOpen = ({ deadline, legal }: LegalDeadlineItem) =>
  legal ? OPEN_STATES.includes(legal.state) : deadline.status === 'open'

/** Two unknown people are not the same one. */
const hasEntered = ({ legal }: LegalDeadlineItem, { userId }: DeadlineViewer) =>
  Boolean(userId) && legal?.enteredBy?.id === userId

/** A Notfrist never can; of the others the law names those that can, and a free deadline always can. */
function isExtendable({ legal }: LegalDeadlineItem): boolean {
  if (!legal || legal.notfrist) return false
  return proceduralDeadlineById(legal.ruleId ?? '')?.extendable ?? true
}

export function legalDeadlineActions(item: LegalDeadlineItem, viewer: DeadlineViewer): LegalDeadlineAction[] {
  const state = item.legal?.state
  if (!state || !viewer.canWrite) return []

  const isEntered = state === 'eingetragen'
  const isRunning = isEntered || state === 'geprueft'
  const allowed: Record<LegalDeadlineAction, boolean> = {
    bestaetigen: state === 'vorgeschlagen',
    pruefen: isEntered && !(viewer.fourEyes && hasEntered(item, viewer)),
    erledigen: isRunning,
    verlaengern: isRunning && isExtendable(item),
    streichen: viewer.isLawyer && isLegalOpen(item),
    wiederoeffnen: viewer.isLawyer && !isLegalOpen(item),
  }
  return (Object.keys(allowed) as LegalDeadlineAction[]).filter((action) => allowed[action])
}

/** Tells who entered a deadline why they can't check it. */
export function fourEyesNote(item: LegalDeadlineItem, viewer: DeadlineViewer): string | undefined {
  if (item.legal?.state !== 'eingetragen' || !viewer.fourEyes || !hasEntered(item, viewer)) return undefined
  return 'Diese Frist hast Du selbst eingetragen – prüfen muss jemand anderes.'
}

/* ---------- What each step needs ---------- */

export interface CheckResult {
  ok: boolean
  /** Why not; empty when ok. */
  reason: string
}

const OK: CheckResult = { ok: true, reason: '' }
const missing = (reason: string): CheckResult => ({ ok: false, reason })
const isShorterThan = (text: string, length: number) => text.trim().length < length

export function checkCompletion(proofKind: ProofKind | '' | null, note: string, sent: boolean): CheckResult {
  if (!sent) return missing('Erst wenn der Schriftsatz raus ist, gibt es den Erledigungsvermerk.')
  if (!proofKind) return missing('Wähl den Nachweis (beA-Eingangsbestätigung, Fax-Sendebericht …).')
  return isShorterThan(note, 3) ? missing('Schreib kurz dazu, was versandt wurde.') : OK
}

const looksLikeDay = (text: string) => /^\d{4}-\d{2}-\d{2}$/.test(text)

/** Whether the second person has typed both days. The server knows whether they are the right ones. */
export function checkReentry(dueDate: string, triggerDate: string): CheckResult {
  if (looksLikeDay(dueDate) && looksLikeDay(triggerDate)) return OK
  return missing('Gib Fristende und Auslöser-Datum selbst ein – am Schriftstück abgelesen.')
}

export function checkDueOverride(override: string | null, reason: string): CheckResult {
  if (!override || !isShorterThan(reason, 5)) return OK
  return missing('Ein abweichendes Fristende geht nur mit Grund (z. B. „vom Gericht bestimmt“).')
}
