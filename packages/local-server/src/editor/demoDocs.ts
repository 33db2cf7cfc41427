/*
 * Fills a demo archive with five editor documents, written by its owner, admin and member. Each is
 * described as a draft with markdown text and an age in days, and `addDraft` turns that into a
 * stored document with matching dates and a first history entry. All dates are counted from today,
 * so the samples keep their age whenever the demo is set up. A project that a draft names must
 * exist before this runs.
 */
import { addDays, markdownToDoc, normalizeEditorDoc, todayIso } from '@vandrel/shared'
import type { EditorDocKind, EditorDocMeta, StoredPosition } from '@vandrel/shared/wire/editor'
import { caseNamed } from '../cases/cases'
import type { Session } from '../core/session'
import type { Demo } from '../core/subject'
import { CUSTOMERS } from '../demo/letterheads'
import { addEditorDoc, historyStep } from './editorDocs'

/**
 * `daysAgo` sets both the date in the letter and the times of creation and last change. Whatever
 * `meta` holds wins over the values `addDraft` fills in.
 */
interface Draft {
  title: string
  kind: EditorDocKind
  daysAgo: number
  markdown: string
  meta?: EditorDocMeta
  project?: string
}

/**
 * Lets the drafts write a position as one short row: description, quantity, unit, unit price.
 */
const positions = (...lines: [string, number, string, number][]): StoredPosition[] =>
  lines.map(([description, quantity, unit, unitPrice]) => ({ description, quantity, unit, unitPrice }))

function addDraft(author: Session, { title, kind, daysAgo, markdown, meta, project }: Draft) {
  // One hour more than the full days, so that a draft of today also lies in the past: 0 days gives
  // 1 hour ago, 3 days give 73.
  const at = new Date(Date.now() - (daysAgo * 24 + 1) * 3_600_000).toISOString()
  // Offers, invoices and letters get a closing with the author's name, and the author as contact;
  // reports and notes get neither.
  const isLetter = kind !== 'report' && kind !== 'note'
  const text = isLetter ? `${markdown}\n\nMit freundlichen Grüßen\n\n${author.account.name}` : markdown
  // The project is looked up by name without a fallback, so a name that matches no case makes the
  // whole setup fail here.
  addEditorDoc(author, {
    title,
    kind,
    content: normalizeEditorDoc(markdownToDoc(text)),
    meta: { date: addDays(todayIso(), -daysAgo), ...(isLetter && { contact: author.account.name }), ...meta },
    caseId: project ? caseNamed(author, project)!.id : null,
    version: 3,
    createdAt: at,
    updatedAt: at,
    history: [{ ...historyStep(author, 'Angelegt'), at }],
  })
}

export function addDemoDocs({ owner, admin, member }: Demo) {
  // The positions come to 3480, 444 (2.4 × 185) and 558 (9 × 62), together 4482. They are kept as
  // data in `meta`; the text has just the placeholder.
  addDraft(owner, {
    title: 'Angebot Einbauschrank Hofer',
    kind: 'offer',
    daysAgo: 0,
    project: 'Küche Hofer',
    meta: {
      recipient: CUSTOMERS.hofer.join('\n'),
      recipientEmail: 'anna.hofer@post.example',
      subject: 'Angebot: Einbauschrank im Flur',
      customerNumber: '1042',
      validUntil: addDays(todayIso(), 30),
      billingType: 'angebot',
      vatRate: 19,
      positions: positions(
        ['Einbauschrank Eiche, 240 × 260 cm, vier Türen', 1, 'Stk', 3480],
        ['Innenausbau mit Böden und Kleiderstange', 2.4, 'lfm', 185],
        ['Lieferung und Montage', 9, 'Std', 62],
      ),
    },
    markdown: `Sehr geehrte Frau Hofer,

vielen Dank für das Gespräch bei Ihnen im Haus. Gern bieten wir Ihnen den Schrank im Flur **passend zur neuen Küche** an:

{{positionen}}

Die Montage dauert einen Tag. Wir freuen uns auf Ihren Auftrag.`,
  })
  // The letter is dated yesterday, so a due date 13 days from today leaves 14 days to pay. The
  // positions come to 456 and 45, together 501.
  addDraft(admin, {
    title: 'Rechnung Krone, Stühle geleimt',
    kind: 'invoice',
    daysAgo: 1,
    meta: {
      recipient: CUSTOMERS.krone.join('\n'),
      subject: 'Rechnung',
      serviceDate: addDays(todayIso(), -3),
      dueDate: addDays(todayIso(), 13),
      billingType: 'rechnung',
      vatRate: 19,
      positions: positions(
        ['Wirtshausstuhl zerlegt und neu verleimt', 12, 'Stk', 38],
        ['Anfahrt', 1, 'psch', 45],
      ),
    },
    markdown: `Sehr geehrte Damen und Herren,

vielen Dank für Ihren Auftrag. Wir berechnen Ihnen folgende Leistungen:

{{positionen}}`,
  })
  // Has no recipient and leaves `{{anrede}}` and `{{termin}}` open, which makes it a template for
  // a serial letter.
  addDraft(admin, {
    title: 'Betriebsferien an Kunden',
    kind: 'letter',
    daysAgo: 3,
    meta: { subject: 'Unsere Werkstatt macht Pause' },
    markdown: `{{anrede}}

unsere Werkstatt bleibt für zwei Wochen geschlossen. Ab dem **{{termin}}** sind wir wieder für Sie da.

In dringenden Fällen erreichen Sie uns wie gewohnt am Telefon.`,
  })
  addDraft(owner, {
    title: 'Montagetermin Praxis Lindner',
    kind: 'letter',
    daysAgo: 6,
    meta: { recipient: CUSTOMERS.lindner.join('\n'), subject: 'Montage des Empfangstresens' },
    markdown: `Sehr geehrte Frau Dr. Lindner,

Ihr Tresen ist fertig. Damit der Einbau den Praxisbetrieb nicht stört, bitten wir Sie um drei Dinge:

- ein Parkplatz vor dem Eingang
- der alte Tresen ist ausgeräumt
- Strom und Netzwerk liegen bis zur Wand`,
  })
  // A report, so no closing is added. Its table and ticked list show what the markdown conversion
  // has to carry over.
  addDraft(member, {
    title: 'Werkstattbesprechung',
    kind: 'report',
    daysAgo: 8,
    meta: { subject: 'Protokoll' },
    markdown: `## Teilnehmer

- Miriam
- Leyla
- Jonas

## Ergebnisse

| Auftrag | Stand | Wer |
| --- | --- | --- |
| Küche Hofer | Korpusse verleimt | Jonas |
| Praxis Lindner | Lack trocknet | Miriam |

## Nächste Schritte

- [x] Sägeblätter zum Schärfen geben
- [ ] Scharniere nachbestellen`,
  })
}
