/*
 * Describes the steps of a legal deadline as data: the button, the form, the test of its inputs
 * and the call to the server. The values of startForm are meant to pass through check of the
 * chosen step and then go to its send. The completion note isn't among the forms, though its
 * button is here.
 */
import {
  checkReentry,
  proceduralDeadlineById,
  type CheckResult,
  type LegalDeadlineAction,
} from '@vandrel/shared'
import type { LegalDeadline, LegalDeadlineItem } from '@vandrel/shared/wire/law'
import { isMadeFrom } from '@/api/post'
import { kanzleiApi } from '@/api/tables/kanzleiApi'

/** What was decided about its former end doesn't hold for the new one. */
export const MOVED_MEANWHILE = 'Jemand hat diese Frist inzwischen verlängert. Bitte prüf sie noch einmal.'

/**
 * What to say of a deadline that was closed with other words than those `written` now. They may be the user's own, whose
 * answer got lost.
 */
export function closedMeanwhile({ legal }: LegalDeadlineItem, written: Partial<LegalDeadline>) {
  // Null means there is nothing to tell: the deadline is plain, not closed yet, or closed with the
  // very words written now.
  if (!legal || !['erledigt', 'gestrichen'].includes(legal.state) || isMadeFrom(written)(legal)) return null
  const by = legal.doneBy ? ` (von ${legal.doneBy.name})` : ''
  return `Diese Frist ist schon ${legal.state}${by}. Was Du jetzt geschrieben hast, steht nicht dabei.`
}

interface ActionButton {
  label: string
  icon: string
  variant: 'primary' | 'secondary' | 'danger'
}

export const ACTION_BUTTONS: Record<LegalDeadlineAction, ActionButton> = {
  bestaetigen: { label: 'Zustellung bestätigen', icon: 'calendar-check', variant: 'primary' },
  pruefen: { label: 'Prüfen', icon: 'clipboard-check', variant: 'primary' },
  erledigen: { label: 'Erledigungsvermerk', icon: 'stamp', variant: 'secondary' },
  verlaengern: { label: 'Verlängern', icon: 'calendar-plus', variant: 'secondary' },
  streichen: { label: 'Streichen', icon: 'ban', variant: 'danger' },
  wiederoeffnen: { label: 'Wieder öffnen', icon: 'rotate-left', variant: 'secondary' },
}

/** What is filled in here, in the deadline's own sheet. The completion note has a sheet of its own. */
export type FormAction = Exclude<LegalDeadlineAction, 'erledigen'>

export const ruleOf = ({ legal }: LegalDeadlineItem) => proceduralDeadlineById(legal?.ruleId ?? '')

/** The days that are checked or confirmed start empty: they have to be read off the document. */
export const startForm = (item: LegalDeadlineItem) => ({
  triggerKind: item.legal?.triggerKind ?? ruleOf(item)?.trigger ?? ('zustellung' as const),
  triggerDate: '',
  verkuendungDate: item.legal?.verkuendungDate ?? '',
  abroad: item.legal?.abroad ?? false,
  dueDate: '',
  newDueDate: '',
  text: '',
})

export type ActionForm = ReturnType<typeof startForm>

/**
 * check names what is missing without asking the server; send makes the request and returns the
 * item the server answers with.
 */
interface FormRules {
  submit: string
  success: string
  check: (form: ActionForm) => CheckResult
  send: (id: string, form: ActionForm) => Promise<LegalDeadlineItem>
}

/**
 * isMet may be of any type, so a date string works as it stands: '' fails and '2026-03-12' passes.
 */
const need = (isMet: unknown, reason: string): CheckResult =>
  isMet ? { ok: true, reason: '' } : { ok: false, reason }
/**
 * Spaces around the text don't count, so ' ok ' has 2 characters and fails.
 */
const needReason = ({ text }: ActionForm) => need(text.trim().length >= 5, 'Bitte begründe kurz.')

export const ACTION_FORMS: Record<FormAction, FormRules> = {
  bestaetigen: {
    submit: 'Bestätigen und eintragen',
    success: 'Zustellung bestätigt – die Frist ist eingetragen.',
    check: ({ triggerDate }) =>
      need(triggerDate, 'Gib das Datum vom Eingangsstempel oder Empfangsbekenntnis ein.'),
    // An empty verkuendungDate goes out as null, since in the form '' means not given.
    send: (id, { triggerKind, triggerDate, verkuendungDate, abroad }) =>
      kanzleiApi.eintragen(id, {
        triggerKind,
        triggerDate,
        verkuendungDate: verkuendungDate || null,
        abroad,
      }),
  },
  pruefen: {
    submit: 'Prüfung festhalten',
    success: 'Geprüft – danke für das zweite Paar Augen.',
    check: ({ dueDate, triggerDate }) => checkReentry(dueDate, triggerDate),
    // What goes out are the retyped days, since startForm leaves both empty; the item's own days
    // don't stand in for them.
    send: (id, { dueDate, triggerDate }) => kanzleiApi.pruefen(id, { dueDate, triggerDate }),
  },
  verlaengern: {
    submit: 'Verlängerung eintragen',
    success: 'Verlängerung eingetragen – bitte noch einmal prüfen lassen.',
    // A missing day is named before a missing note, so the user gets one reason at a time.
    check: ({ newDueDate, text }) =>
      newDueDate
        ? need(text.trim().length >= 3, 'Schreib kurz dazu, wer verlängert hat.')
        : need(false, 'Neues Fristende fehlt.'),
    // Trimmed as in check, so the characters that were counted are those that are sent.
    send: (id, { newDueDate, text }) => kanzleiApi.verlaengern(id, { newDueDate, note: text.trim() }),
  },
  streichen: {
    submit: 'Frist streichen',
    success: 'Frist gestrichen.',
    check: needReason,
    send: (id, { text }) => kanzleiApi.streichen(id, text.trim()),
  },
  wiederoeffnen: {
    submit: 'Wieder öffnen',
    success: 'Frist ist wieder offen.',
    check: needReason,
    send: (id, { text }) => kanzleiApi.wiederoeffnen(id, text.trim()),
  },
}
