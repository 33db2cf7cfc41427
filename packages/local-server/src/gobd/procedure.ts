/*
 * Composes the firm's procedure document as plain data: a title, a subtitle and six sections of
 * paragraphs, ready for the PDF writer. Fixed sentences describe how the server works, figures are
 * counted afresh from the papers at each call, and questions with a blank line are left for the
 * firm to answer by hand. The papers come from the same filter as the year's export, and the last
 * section lists the exports that packYear has recorded. Nothing is stored here.
 */
import {
  docTypeLabel,
  effectiveDate,
  formatIsoDate,
  formatNumber,
  localDayOf,
  todayIso,
} from '@vandrel/shared'
import { companyOf } from '../company/company'
import type { Session } from '../core/session'
import type { StoredDocument } from '../documents/documents'
import { foldersOf } from '../folders/folders'
import type { Report } from '../pdf/writeReport'
import { auditedPapers, yearExports } from './packYear'

const gap = (question: string) => `${question} ${'_'.repeat(60)}`

/** How this server takes in and keeps papers, with the firm's own figures; what only the firm knows stays open. */
export function describeProcedure(session: Session): Report {
  // Covers all years, and trashed and voided papers as well, which section 4 counts separately.
  const papers = auditedPapers(session)
  // Any truthy result counts, so a caller may return a member such as trash itself. The counts can
  // overlap: an e-invoice that came by camera is in both figures.
  const count = (matches: (paper: StoredDocument) => unknown) => formatNumber(papers.filter(matches).length)
  // Only types that occur are listed, in the order of their first paper, so no type appears with a
  // count of zero.
  const types = [...new Set(papers.map(({ docType }) => docType))]
  // ISO dates sort by time even as text: "2023-02-01" comes before "2023-11-30". Without papers
  // this is undefined, and the sentence about the oldest document is dropped.
  const firstDay = papers.map(effectiveDate).sort()[0]

  // The fixed sentences are statements about the behaviour of other modules, such as checksums,
  // versions and backups. Whoever changes that behaviour has to change the wording here too.
  return {
    title: 'Verfahrensdokumentation',
    subtitle: `${companyOf(session).name} · Stand ${formatIsoDate(todayIso())} · erstellt von ${session.account.name}`,
    sections: [
      {
        heading: '1. Verantwortung',
        paragraphs: [
          gap('Wer ist für die Ablage verantwortlich, wer vertretungsweise?'),
          gap('Wer gibt Zahlungen frei?'),
        ],
      },
      {
        heading: '2. Bestand',
        paragraphs: [
          `Dokumente: ${formatNumber(papers.length)}, Ordner: ${formatNumber(foldersOf(session).length)}. Dokumente in privaten Ordnern und in solchen, die die erstellende Person nicht sehen darf, sind weder hier noch im Prüfer-Export enthalten.`,
          ...(firstDay ? [`Das älteste Dokument trägt das Datum ${formatIsoDate(firstDay)}.`] : []),
          types
            .map((type) => `${docTypeLabel(type, true)}: ${count(({ docType }) => docType === type)}`)
            .join(', '),
        ],
      },
      {
        heading: '3. Erfassung und Prüfung',
        paragraphs: [
          'Belege werden hochgeladen, mit der Kamera gescannt oder über einen Link geschickt. Jede Datei erhält beim Eingang eine Prüfsumme (SHA-256). Was Vandrel aus einem Beleg liest, ist ein Vorschlag, bis ein Mensch es bestätigt; die Angaben einer E-Rechnung stammen aus ihrem XML.',
          `Mit der Kamera erfasst: ${count(({ source }) => source === 'camera')}. E-Rechnungen: ${count(({ isEinvoice }) => isEinvoice)}. Noch zu prüfen: ${count(({ status }) => status === 'needs_review')}.`,
          gap('Was geschieht nach dem Scannen mit dem Papier?'),
        ],
      },
      {
        heading: '4. Schutz vor Veränderung',
        paragraphs: [
          'Wird eine Datei ersetzt, bleibt die frühere als Version erhalten. Änderungen stehen mit Person und Zeit im Protokoll des Dokuments. Wer ein Dokument sieht, bestimmen die Rolle der Person und die Rechte des Ordners.',
          'Originale sind über Prüfsummen und Sperren in der App geschützt, nicht über einen schreibgeschützten Speicher (WORM).',
          `Als ungültig markiert: ${count(({ status }) => status === 'voided')}. Im Papierkorb: ${count(({ trash }) => trash)}.`,
        ],
      },
      {
        heading: '5. Sicherung und Aufbewahrung',
        paragraphs: [
          'Alle Daten liegen in einem Ordner auf dem Rechner des Servers. Der Server legt selbst keine Sicherung an.',
          gap('Wie, wie oft und wohin wird gesichert?'),
          gap('Wer entscheidet nach Ablauf der Aufbewahrungsfrist über das Löschen?'),
        ],
      },
      {
        heading: '6. Zugriff der Prüfung',
        paragraphs: [
          'Der Prüfer-Export enthält die Belege eines Jahres mit Prüfsumme, die Ausgangsrechnungen, das Protokoll und eine Beschreibung der Listen.',
          ...yearExports(session)
            .list()
            .map(({ at, actor, label }) => `${formatIsoDate(localDayOf(at))}: ${label} (${actor})`),
        ],
      },
    ],
  }
}
