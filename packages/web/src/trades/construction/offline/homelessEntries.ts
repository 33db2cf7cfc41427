/*
 * Collects the outbox entries marked homeless, turns each into plain German text and offers them
 * all in one go for copying. The ids already offered are remembered until the session ends, so
 * repeated calls bring up only new ones. Entries leave the outbox here only when the person
 * discards the offer.
 */
import { formatIsoDate, formatNumber, weatherText } from '@vandrel/shared'
import type { BauStaffRow } from '@vandrel/shared/wire/construction'
import { onSessionEnd } from '@/api/session'
import { offerToCopy } from '@/router/typedText'
import { DIARY_TEXTS } from '../diary/diaryDraft'
import { bauOutbox, type BauOutboxEntry } from './bauOutbox'

/**
 * Only null leaves the hours out; zero is written.
 */
const crewLine = ({ name, count, hours }: BauStaffRow) =>
  `${count} × ${name}${hours === null ? '' : `, je ${formatNumber(hours)} Std.`}`

function textOf(entry: BauOutboxEntry): string {
  if (entry.kind === 'defect') {
    const { title, location, trade, contractor, dueDate } = entry.body
    const due = dueDate && `bis ${formatIsoDate(dueDate)}`
    // Empty fields and a missing due date leave no blank line.
    return [`Mangel: ${title}`, location, trade, contractor, due].filter(Boolean).join('\n')
  }
  const { weather, staff } = entry.body
  const texts = DIARY_TEXTS.map((name) => entry.body[name])
  return [
    `Bautagebuch vom ${formatIsoDate(entry.date)}`,
    weatherText(weather ?? null),
    ...staff.map(crewLine),
    ...texts,
  ]
    .filter(Boolean)
    .join('\n')
}

/** Once while the page lives. */
const offered = new Set<string>()
onSessionEnd(() => offered.clear())

/** They still go out when the project is opened to their writer again, but until then they can be read nowhere. */
export function offerHomelessEntries() {
  const outbox = bauOutbox()
  const homeless = outbox.list().filter(({ id, isHomeless }) => isHomeless && !offered.has(id))
  if (homeless.length === 0) return
  // Noted before the offer is made, so a further call doesn't repeat it.
  for (const { id } of homeless) offered.add(id)
  offerToCopy(
    'Das Projekt ist nicht mehr für Dich offen. Was Du auf der Baustelle notiert hast, ist noch da.',
    homeless.map(textOf).join('\n\n'),
    { onDiscard: () => homeless.forEach(({ id }) => outbox.remove(id)) },
  )
}
