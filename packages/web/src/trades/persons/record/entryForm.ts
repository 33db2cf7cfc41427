import {
  ENTRY_KIND_LABELS,
  STAFF_PROOF_KINDS,
  todayIso,
  type ApplicationState,
  type EntryKind,
  type RecordKind,
} from '@vandrel/shared'
import type { NewRecordEntry, NewRecordPhoto, PaymentState } from '@vandrel/shared/wire/persons'
import { typedEuros } from '@/platform/typedFigures'

/** What staff write into a record of each kind; the first is chosen. Papers are filed, not written. */
export const ENTRY_KINDS_BY_RECORD_KIND: Readonly<Record<RecordKind, readonly EntryKind[]>> = {
  patient: ['notiz'],
  klient: ['verordnung', 'antrag', 'notiz'],
  kind: ['beobachtung', 'fehlzeit', 'zahlung', 'notiz'],
  personal: ['nachweis', 'notiz'],
}

export const STAFF_PROOF_OPTIONS = STAFF_PROOF_KINDS.map(({ key, label, months }) => ({
  value: key,
  label: months ? `${label} (alle ${months} Monate)` : label,
}))

export const entryKindOptions = (kind: RecordKind) =>
  ENTRY_KINDS_BY_RECORD_KIND[kind].map((value) => ({ value, label: ENTRY_KIND_LABELS[value] }))

export interface EntryForm {
  kind: EntryKind
  title: string
  date: string | null
  until: string | null
  note: string
  amount: string
  proof: string
  state: ApplicationState
  payment: PaymentState
  /** YYYY-MM */
  month: string | null
}

export const newEntryForm = (kind: EntryKind): EntryForm => ({
  kind,
  title: '',
  date: todayIso(),
  until: '',
  note: '',
  amount: '',
  proof: 'erste_hilfe',
  state: 'gestellt',
  payment: 'soll',
  month: todayIso().slice(0, 7),
})

/* Who has begun an observation may enter an absence first: its text is no part of that, and waits unseen. */
const hasTitle = ({ kind }: EntryForm) => kind !== 'fehlzeit'
export const hasNote = ({ kind }: EntryForm) => kind === 'beobachtung' || kind === 'notiz'

/** A certificate ends the deadline of the one before it by its kind, whatever its title says. */
export function titleHint({ kind, title, proof }: EntryForm): string | undefined {
  if (kind !== 'nachweis' || !title.trim()) return
  return `Zählt als „${STAFF_PROOF_KINDS.find(({ key }) => key === proof)?.label}“, auch bei den Fristen.`
}

/* Several observations may be of one day. A certificate or an absence has its own. */
const hasOwnDay = ({ kind }: EntryForm) => kind === 'nachweis' || kind === 'fehlzeit'

/** After it was entered: what the next entry is likely to share stays. */
export const clearEntry = (form: EntryForm): EntryForm => ({
  ...form,
  date: hasOwnDay(form) ? todayIso() : form.date,
  title: hasTitle(form) ? '' : form.title,
  note: hasNote(form) ? '' : form.note,
  until: '',
  amount: '',
})

/** Whether something runs out, or is to be decided. */
export function hasDeadline({ kind, until, proof, state }: EntryForm) {
  if (kind === 'antrag') return !['widerspruch', 'erledigt'].includes(state)
  const isRenewed =
    kind === 'nachweis' && STAFF_PROOF_KINDS.some(({ key, months }) => key === proof && months)
  return isRenewed || (['verordnung', 'nachweis'].includes(kind) && !!until)
}

const textsOf = (form: EntryForm) => ({
  title: (hasTitle(form) && form.title.trim()) || undefined,
  note: (hasNote(form) && form.note.trim()) || undefined,
  date: form.date || todayIso(),
})

export const photoOfForm = (form: EntryForm, image: string): NewRecordPhoto => ({ ...textsOf(form), image })

export function entryOfForm(form: EntryForm): NewRecordEntry {
  const { kind, until } = form
  return { kind, ...textsOf(form), ...detailsOf(form, until || null) }
}

/** Whether the record's entry is what the new one became. */
function detailsOf(form: EntryForm, validUntil: string | null): Partial<NewRecordEntry> {
  switch (form.kind) {
    case 'verordnung':
      return { validUntil }
    case 'fehlzeit':
      return { validUntil, status: 'entschuldigt' }
    case 'antrag':
      return { status: form.state }
    case 'nachweis':
      // Without a day, the server reckons it from the usual period.
      return { data: { art: form.proof }, ...(validUntil && { validUntil }) }
    case 'zahlung':
      return {
        status: form.payment,
        amount: typedEuros(form.amount) ?? 0,
        data: { monat: form.month ?? '', zweck: 'Schulgeld' },
      }
    default:
      return {}
  }
}
