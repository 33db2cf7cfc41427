import {
  addDays,
  formatIsoDate,
  GERMAN_MONTHS,
  GERMAN_WEEKDAYS,
  weatherText,
  weekdayOf,
} from '@vandrel/shared'
import type { BauDiaryEntry } from '@vandrel/shared/wire/construction'
import { cases } from '../cases/cases'
import type { Session } from '../core/session'
import { historyEntry } from '../documents/documents'
import { fileWrittenPdf } from '../filing/fileWrittenPdf'
import { runFileTool } from '../fileTools/runFileTool'
import { invalid } from '../http/refusal'
import type { Block } from '../pdf/writeLetters'
import { documentWithFile, sha256Of } from '../uploads/intake'
import { describeDay, diaryOf } from './diary'

/** Files the month's diary with the project, the oldest day first. */
export async function fileMonth(session: Session, caseId: string, month: string) {
  const { name } = cases(session).require(caseId)
  const dates = diaryOf(session, caseId, month).map(({ date }) => date)
  if (dates.length === 0)
    throw invalid('month', 'In diesem Monat gibt es noch keinen Eintrag im Bautagebuch.')

  const monthName = `${GERMAN_MONTHS[Number(month.slice(5)) - 1]} ${month.slice(0, 4)}`
  const title = `Bautagebuch ${name} ${monthName}`
  const entries = dates.reverse().map((date) => describeDay(session, caseId, date))
  const pdf = await runFileTool(session.server, 'writeLetters', [
    {
      title,
      firm: { name: session.tenant.name, address: '', contact: '' },
      window: null,
      dateLine: monthName,
      subject: `Bautagebuch ${name}`,
      blocks: entries.flatMap(printDay),
      footer: [session.tenant.name, title].join(' · '),
      watermark: null,
    },
  ])
  const firstOfNext = addDays(`${month}-28`, 4).slice(0, 7)
  const filed = documentWithFile(session, sha256Of(pdf.bytes)) // asked for again when the answer got lost
  const document =
    filed ??
    fileWrittenPdf(session, pdf, {
      title,
      createdBy: session.account.id,
      docType: 'bautagebuch',
      source: 'editor',
      caseId,
      documentDate: addDays(`${firstOfNext}-01`, -1),
      history: [historyEntry(session, ['document.created', 'Aus dem Bautagebuch geschrieben'])],
    })
  return { document: { id: document.id, title }, entries: entries.length }
}

function printDay(entry: BauDiaryEntry): Block[] {
  const { date, weather, staff, photos } = entry
  const lines = [
    ['Wetter', weatherText(weather)],
    ['Ausgeführte Leistungen', entry.workDone],
    ['Lieferungen', entry.deliveries],
    ['Behinderungen', entry.hindrances],
    ['Sonstiges', entry.notes],
    ['Fotos', photos.map(({ title }) => title).join('\n')],
  ].filter(([, text]) => text) as string[][]
  const people = staff.map(({ name, kind, count, hours }) => [
    name,
    kind === 'own' ? 'eigene Leute' : 'Nachunternehmer',
    String(count),
    hours === null ? '' : String(hours).replace('.', ','),
  ])
  const heading = `${GERMAN_WEEKDAYS[weekdayOf(date)]}, ${formatIsoDate(date)}`
  return [
    { kind: 'text', text: heading, level: 2 },
    ...(people.length > 0
      ? [
          {
            kind: 'table' as const,
            rows: [['Wer', '', 'Personen', 'Std. je Person'], ...people],
            hasHead: true,
            shares: [40, 24, 16, 20],
            figures: [2, 3],
          },
        ]
      : []),
    ...(lines.length > 0
      ? [{ kind: 'table' as const, rows: lines, hasHead: false, shares: [32, 68], figures: [] }]
      : []),
  ]
}
