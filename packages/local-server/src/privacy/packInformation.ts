/*
 * Packs the answer to a request for information into one ZIP: the draft letter, the original file
 * of each found document, a table of those documents, and a table of deadlines and tasks. The loop
 * adds a file and its table row together, so the path in the table is the path in the archive.
 */
import { readFile } from 'node:fs/promises'
import { parse } from 'node:path'
import { docTypeLabel } from '@vandrel/shared'
import type { Session } from '../core/session'
import { csv } from '../exports/csv'
import { openZip, refuseOversizedZip, safeName } from '../exports/zipFile'
import type { Findings } from './findings'
import { informationLetter } from './answerLetters'

/** Writes all that was found, with a draft of the answer, into a ZIP. */
export async function packInformation(session: Session, findings: Findings, target: string) {
  const { files, stopped } = session.server
  // Comes before openZip, so a refusal leaves no half-written file at the target.
  refuseOversizedZip(findings.documents.map(({ document }) => document))
  const zip = await openZip(target)
  await zip.add('auskunft.txt', Buffer.from(informationLetter(session, findings)))

  const rows = []
  for (const [index, { document, via }] of findings.documents.entries()) {
    // Asked before each document, so a stopping server ends a long export between two files.
    stopped.throwIfAborted()
    const { name, ext } = parse(document.fileName)
    // The number keeps two papers of one name apart.
    const file = `Dokumente/${index + 1} ${safeName(name)}${ext && safeName(ext)}`
    await zip.add(file, await readFile(files.original(document.id)))
    const place = document.trash ? 'Papierkorb' : 'Ablage'
    rows.push([
      file,
      document.title,
      docTypeLabel(document.docType),
      document.documentDate,
      place,
      via.join(', '),
    ])
  }
  await zip.add('Verzeichnis.csv', csv([['Datei', 'Titel', 'Art', 'Datum', 'Ort', 'Bezug'], ...rows]))

  const dates = [
    ...findings.deadlines.map(({ title, dueDate, status }) => ['Frist', title, dueDate, status]),
    ...findings.tasks.map(({ title, dueDate, status }) => ['Aufgabe', title, dueDate, status]),
  ]
  await zip.add('Fristen und Aufgaben.csv', csv([['Was', 'Titel', 'Fällig', 'Stand'], ...dates]))
  return zip.close()
}
