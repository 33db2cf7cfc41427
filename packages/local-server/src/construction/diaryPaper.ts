/*
 * Turns a month of diary entries into one PDF and files it with the project. The days are
 * described one by one, printed as blocks and handed to the file tool that writes the PDF. The
 * result then takes one of three ways: the same file is already there, an unsigned paper of that
 * month gets a new version, or a new document is filed. The month's last day serves as document
 * date and is how the earlier paper is found again.
 */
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
import { counts, documents, historyEntry } from '../documents/documents'
import { fileWrittenPdf } from '../filing/fileWrittenPdf'
import { runFileTool } from '../fileTools/runFileTool'
import { invalid } from '../http/refusal'
import type { Block, WrittenPdf } from '../pdf/writeLetters'
import { documentWithFile, sha256Of } from '../uploads/intake'
import { replaceFile } from '../uploads/replaceFile'
import { askAnew } from '../versions/askAnew'
import { describeDay, diaryOf } from './diary'

/** Files the month's diary with the project, the oldest day first. */
export async function fileMonth(session: Session, caseId: string, month: string) {
  const { name } = cases(session).require(caseId)
  const dates = diaryOf(session, caseId, month).map(({ date }) => date)
  // Stops before the PDF is written, so a month without entries leaves no empty paper.
  if (dates.length === 0)
    throw invalid('month', 'Für diesen Monat gibt es noch keinen Eintrag im Bautagebuch.')

  // The month list counts from zero: a month ending in "03" becomes 3 - 1 = 2, which is March.
  const monthName = `${GERMAN_MONTHS[Number(month.slice(5)) - 1]} ${month.slice(0, 4)}`
  const title = `Bautagebuch ${name} ${monthName}`
  // The diary comes newest first, but the paper reads from the first day on. The array is this
  // function's own, so reversing it in place disturbs nobody.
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
  // Day 28 plus 4 days lands in the next month whatever the length: from February on March 3 or 4,
  // from December on January 1. One day before the first of that month is the last day wanted,
  // leap years included.
  const firstOfNext = addDays(`${month}-28`, 4).slice(0, 7)
  const documentDate = addDays(`${firstOfNext}-01`, -1)
  const filed = documentWithFile(session, sha256Of(pdf.bytes)) // asked for again when the answer got lost
  const document =
    filed ??
    renewPaper(session, pdf, caseId, documentDate) ??
    fileWrittenPdf(session, pdf, {
      title,
      createdBy: session.account.id,
      docType: 'bautagebuch',
      source: 'editor',
      caseId,
      documentDate,
      history: [historyEntry(session, ['document.created', 'Aus dem Bautagebuch geschrieben'])],
    })
  return { document: { id: document.id, title: document.title }, entries: entries.length }
}

/** Else nobody could tell which of the month's papers has the corrected hours. One that was signed stays as it is. */
function renewPaper(session: Session, pdf: WrittenPdf, caseId: string, day: string) {
  // The document date has to be worked out just as fileMonth does it, or the earlier paper is not
  // found and a second one is filed.
  const paper = documents(session)
    .where('caseId', caseId)
    .filter((one) => one.docType === 'bautagebuch' && one.source === 'editor' && one.documentDate === day)
    .find((one) => counts(one) && !one.history.some(({ action }) => action === 'document.signed'))
  // Undefined lets fileMonth go on to file a new document, also when the only paper of the month
  // was signed.
  if (!paper) return undefined
  const note = 'Aus dem geänderten Bautagebuch geschrieben'
  const renewed = replaceFile(session, paper.id, { ...pdf, note }, ['document.version', note])
  askAnew(session, paper.id)
  return renewed
}

function printDay(entry: BauDiaryEntry): Block[] {
  const { date, weather, staff, photos } = entry
  // Rows without text are dropped, so a day without deliveries has no empty row for them.
  const lines = [
    ['Wetter', weatherText(weather)],
    ['Ausgeführte Leistungen', entry.workDone],
    ['Lieferungen', entry.deliveries],
    ['Behinderungen', entry.hindrances],
    ['Sonstiges', entry.notes],
    ['Fotos', photos.map(({ title }) => title).join('\n')],
  ].filter(([, text]) => text) as string[][]
  // Hours are printed with a decimal comma, 7.5 as "7,5", and stay blank when null.
  const people = staff.map(({ name, kind, count, hours }) => [
    name,
    kind === 'own' ? 'eigene Leute' : 'Nachunternehmer',
    String(count),
    hours === null ? '' : String(hours).replace('.', ','),
  ])
  const heading = `${GERMAN_WEEKDAYS[weekdayOf(date)]}, ${formatIsoDate(date)}`
  // Each table is left out when it would have no rows, so a bare day prints just its heading. The
  // shares need one number per column and add up to 100; the figure columns count from zero, so 2
  // and 3 are people and hours.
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
