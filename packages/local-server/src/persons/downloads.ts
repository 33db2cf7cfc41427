/*
 * Makes the files that can be downloaded about persons: a CSV of absences, a record's history as
 * text, a child's portfolio as PDF and a ZIP of evidence papers. The first three start from
 * entriesOf and put the entries in order of date before they write them, with the pseudonym in
 * place of the name in the parts they add themselves. The ZIP starts from evidenceOf instead and
 * is written to a temporary file, which is removed again whatever happens.
 */
import { randomUUID } from 'node:crypto'
import { rmSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { daysBetween, ENTRY_KIND_LABELS, formatEur, formatIsoDate, todayIso } from '@vandrel/shared'
import { wholeFirm, type Firm, type Session } from '../core/session'
import { documents } from '../documents/documents'
import { csv } from '../exports/csv'
import { openZip, refuseOversizedZip, safeName } from '../exports/zipFile'
import { runFileTool } from '../fileTools/runFileTool'
import type { Block } from '../pdf/writeLetters'
import { retentionOf } from './describeRecord'
import { evidenceOf } from './reckonLists'
import { childrenOf, entriesOf, type StoredEntry, type StoredPerson } from './records'

/**
 * On the same day the entry written first comes first, so the order is the same in each download.
 */
const oldestFirst = (a: StoredEntry, b: StoredEntry) =>
  a.date.localeCompare(b.date) || a.createdAt.localeCompare(b.createdAt)

/** Parents prolong a sick note by another one: together they are one absence, and no day counts twice. */
function absencesOf(entries: readonly StoredEntry[]) {
  // Kept in order and without overlap: an entry is pushed only if it starts after the last end, so
  // that end is also the latest one.
  const absences: { date: string; end: string; status: string | null }[] = []
  for (const { kind, date, validUntil, status } of entries.toSorted(oldestFirst)) {
    if (kind !== 'fehlzeit') continue
    // A note without an end covers a single day.
    const end = validUntil ?? date
    const former = absences.at(-1)
    // 02.02.–03.02. and 03.02.–05.02. become 02.02.–05.02. The later end wins, so a short note
    // within a long one doesn't shorten it. The status stays that of the first note. A note that
    // starts the day after the former end is an absence of its own.
    if (former && date <= former.end) former.end = [former.end, end].sort()[1]!
    else absences.push({ date, end, status })
  }
  return absences
}

/** Absences that fall into the period. Pseudonyms only: such lists leave the house. */
export function absenceList(firm: Firm, from: string, to: string): Buffer {
  // Notes are joined before the period is applied, and an absence that touches the period is
  // listed whole: one from 30.01. to 02.02. appears in a list for February with all 4 days.
  const rows = childrenOf(firm).flatMap((child) =>
    absencesOf(entriesOf(firm, child))
      .filter(({ date, end }) => date <= to && end >= from)
      .map(({ date, end, status }) => {
        // Both the first and the last day count: from the 2nd to the 5th are 3 days apart, but 4
        // days of absence.
        const days = String(daysBetween(date, end) + 1)
        return [child.pseudonym, child.group, formatIsoDate(date), formatIsoDate(end), days, status]
      }),
  )
  return csv([['Pseudonym', 'Gruppe', 'Von', 'Bis', 'Tage', 'Stand'], ...rows])
}

/**
 * The amount is compared with null, so that 0 is still printed; parts that are null, false or
 * empty drop out together with their separator.
 */
const lineOf = ({ kind, title, validUntil, amount, status }: StoredEntry) =>
  [
    ENTRY_KIND_LABELS[kind],
    title,
    validUntil && `bis ${formatIsoDate(validUntil)}`,
    amount !== null && formatEur(amount),
    status,
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * The parts are joined by blank lines, and the empty last part lets the text end with one. A note
 * stands directly below the line of its entry.
 */
export function historyText(session: Session, person: StoredPerson): string {
  const { basis, until } = retentionOf(session, person)
  // The paper's present title takes the place of the one in the entry; the entry's own title
  // serves where no paper is found.
  const entries = entriesOf(session, person)
    .toSorted(oldestFirst)
    .map((entry) => ({ ...entry, title: documents(session).get(entry.documentId)?.title ?? entry.title }))
    .map((entry) => [`${formatIsoDate(entry.date)}  ${lineOf(entry)}`, entry.note].filter(Boolean).join('\n'))
  return [
    `Akte ${person.pseudonym}`,
    `Stand ${formatIsoDate(todayIso())} · ${basis} – bis ${formatIsoDate(until)}`,
    ...entries,
    '',
  ].join('\n\n')
}

/** What was observed of a child, with the photos. */
export async function portfolioPdf({ server, tenant }: Session, person: StoredPerson): Promise<Uint8Array> {
  // Only server and tenant are handed on, so the selection of observations doesn't depend on who
  // asks.
  const firm = wholeFirm({ server, tenant })
  const observations = entriesOf(firm, person).filter(({ kind }) => kind === 'beobachtung')
  // The photos are read at the same time, yet Promise.all returns the blocks in the order of the
  // entries. One unreadable photo makes the whole portfolio fail.
  const blocks = await Promise.all(
    observations.toSorted(oldestFirst).map(async ({ id, date, title, note, photoMime }): Promise<Block[]> => {
      // A photo is filed under the id of its entry. Without `photoMime` there is none, and nothing
      // is read.
      const photo = photoMime && (await readFile(server.files.original(id))).toString('base64')
      return [
        { kind: 'text', text: `${formatIsoDate(date)} · ${title}`, level: 2 },
        ...(note ? [{ kind: 'text' as const, text: note }] : []),
        ...(photo
          ? [
              {
                kind: 'picture' as const,
                src: `data:${photoMime};base64,${photo}`,
                alt: title,
                percent: 60,
              },
            ]
          : []),
      ]
    }),
  )
  const title = `Portfolio ${person.pseudonym}`
  const { bytes } = await runFileTool(server, 'writeLetters', [
    {
      title,
      firm: { name: tenant.name, address: '', contact: '' },
      window: null,
      dateLine: formatIsoDate(todayIso()),
      subject: title,
      blocks: blocks.flat(),
      footer: [tenant.name, title].join(' · '),
      watermark: null,
    },
  ])
  return bytes
}

/** The checklist with the papers that were found for it. */
export async function evidenceZip(session: Session, title: string): Promise<Buffer> {
  const { files } = session.server
  // Reckoned once, so the checklist and the folders below show the same papers.
  const items = evidenceOf(session)
  // Comes before the temporary file is opened, so a refusal leaves nothing behind.
  refuseOversizedZip(items.flatMap(({ documents }) => documents))
  // A random name keeps two downloads at the same time from writing into one file.
  const target = files.upload(randomUUID())
  try {
    const zip = await openZip(target)
    const lines = items.map(({ label, documents }) =>
      [`[${documents.length > 0 ? 'x' : ' '}] ${label}`, ...documents.map((one) => `    ${one.title}`)].join(
        '\n',
      ),
    )
    await zip.add('Checkliste.txt', Buffer.from([title, '', ...lines, ''].join('\n')))
    for (const [at, { label, documents }] of items.entries()) {
      for (const [number, { id, fileName }] of documents.entries()) {
        // The numbers keep the folders in the order of the checklist and make each path unique,
        // even if two papers share a file name. A paper that fits several points is put into each
        // of their folders.
        const path = `${at + 1} ${safeName(label)}/${number + 1} ${safeName(fileName)}`
        await zip.add(path, await readFile(files.original(id)))
      }
    }
    // Must be closed before it is read, as a ZIP gets its directory of contents only at the end.
    await zip.close()
    // Without `await`, the `finally` block would remove the file before it had been read.
    return await readFile(target)
  } finally {
    // `force` keeps this quiet if the file was never made.
    rmSync(target, { force: true })
  }
}
