import {
  addDays,
  APPLICATION_STATE_LABELS,
  daysBetween,
  ENTRY_KIND_LABELS,
  formatEur,
  formatIsoDate,
  type ApplicationState,
} from '@vandrel/shared'
import type { RecordEntry } from '@vandrel/shared/wire/persons'
import { joined } from '../recordTexts'

/** How many days a child has been away; the first and the last count, and a day of two reports counts once. */
export const absenceDays = (entries: readonly Pick<RecordEntry, 'kind' | 'date' | 'validUntil'>[]) =>
  new Set(
    entries
      .filter(({ kind }) => kind === 'fehlzeit')
      .flatMap(({ date, validUntil }) =>
        Array.from({ length: Math.max(1, daysBetween(date, validUntil ?? date) + 1) }, (_, day) =>
          addDays(date, day),
        ),
      ),
  ).size

function statusText({ kind, status }: RecordEntry) {
  const label = kind === 'antrag' && APPLICATION_STATE_LABELS[status as ApplicationState]
  return label || status
}

export const entryDetails = (entry: RecordEntry) =>
  joined(
    ENTRY_KIND_LABELS[entry.kind] ?? entry.kind,
    entry.validUntil && `bis ${formatIsoDate(entry.validUntil)}`,
    entry.amount !== null && formatEur(entry.amount),
    statusText(entry),
  )

interface ApplicationStep {
  to: ApplicationState
  label: string
  /** The states that it follows. */
  after: readonly string[]
}

const STEPS: readonly ApplicationStep[] = [
  { to: 'begutachtung', label: 'Begutachtung', after: ['gestellt'] },
  { to: 'bescheid', label: 'Bescheid da', after: ['gestellt', 'begutachtung'] },
  { to: 'widerspruch', label: 'Widerspruch', after: ['bescheid'] },
  { to: 'bescheid', label: 'Bescheid-Tag ändern', after: ['bescheid'] },
]

/** What may come next in an application; nothing once it is settled. */
export function nextSteps({ kind, status }: Pick<RecordEntry, 'kind' | 'status'>) {
  if (kind !== 'antrag' || status === 'erledigt') return []
  return [
    ...STEPS.filter(({ after }) => after.includes(status ?? '')),
    { to: 'erledigt' as const, label: 'Erledigt' },
  ]
}
