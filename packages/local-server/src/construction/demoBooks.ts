/*
 * Fills the books of a demo firm for one building project, along with the checks of two devices.
 * Defects and inspections go through the same functions as real entries, so their deadlines and
 * the mark on the invoice arise by themselves. The case and the invoice "Glas Mayr 2291" are
 * looked up by title and must exist beforehand. Dates are counted from the day it runs, which
 * keeps the mix of overdue, pending and settled entries the same whenever the demo is set up.
 */
import { addDays, markdownToDoc, normalizeEditorDoc, todayIso } from '@vandrel/shared'
import type { NewBauDefect } from '@vandrel/shared/wire/construction'
import { caseNamed } from '../cases/cases'
import type { Session } from '../core/session'
import type { Demo } from '../core/subject'
import { addPapers } from '../demo/addDemoPapers'
import { addressOf, CUSTOMERS, FIRMS } from '../demo/letterheads'
import { dayAgo, paper } from '../demo/paperKinds'
import { changeDocument, documents } from '../documents/documents'
import { addEditorDoc } from '../editor/editorDocs'
import { addDefect, changeDefect } from './defects'
import { noteInspection } from './devices'
import { writeNotice } from './notices'
import { addSecurity } from './securities'

/**
 * Negative counts lie in the past: on the 20th, -12 gives the 8th.
 */
const inDays = (days: number) => addDays(todayIso(), days)

/** Defects, letters, securities and an order for the job in full swing; certificates and devices of the firm. */
export function addDemoBooks({ owner, admin }: Demo) {
  // Without this case, reading `id` throws here, before anything is written.
  const caseId = caseNamed(owner, 'Praxis Lindner')!.id
  addSubcontractors(owner, admin)
  addOrder(owner, caseId)
  addDefects(owner, caseId)
  writeNotice(owner, caseId, {
    kind: 'behinderung',
    text: 'Der Estrich im Flur ist noch feucht. Die Garderobe kann nicht gestellt werden.',
    location: 'Flur EG',
    date: inDays(-2),
  })
  addSecurity(owner, {
    caseId,
    kind: 'vertragserfuellung',
    direction: 'given',
    issuer: FIRMS.bank.name,
    amount: 2600,
    returnDue: null,
  })
  addSecurity(owner, {
    caseId,
    kind: 'einbehalt',
    direction: 'received',
    issuer: FIRMS.glas.name,
    amount: 400,
    returnDue: null,
  })
  addDevices(owner)
}

function addDefects(owner: Session, caseId: string) {
  // `details` is spread last, so it overrides the blanks. Where `dueDate` stays null, the defect
  // gets no deadline.
  const report = (title: string, details: Partial<NewBauDefect> = {}) =>
    addDefect(owner, caseId, { title, location: '', trade: '', contractor: '', dueDate: null, ...details })

  const scratch = report('Kratzer in der Front des Empfangstresens', {
    location: 'Empfang',
    trade: 'Tischler',
    dueDate: inDays(-12),
  })
  // Accepted, so the due day twelve days ago doesn't make it overdue, and its deadline is closed.
  changeDefect(owner, scratch.id, { status: 'accepted' })
  const glass = report('Glasboden der Vitrine hat einen Sprung', {
    location: 'Wartezimmer',
    trade: 'Glas',
    contractor: FIRMS.glas.name,
    dueDate: inDays(6),
  })
  const invoice = documents(owner).where('title', 'Glas Mayr 2291')[0]!
  // The defect is still open, so this link marks the invoice and puts 250 on it as retained.
  changeDefect(owner, glass.id, { invoiceDocumentId: invoice.id, retentionAmount: 250 })
  const door = report('Schranktür in Behandlung 2 schließt nicht', {
    location: 'Behandlung 2',
    trade: 'Tischler',
  })
  // Fixed but not accepted, so it is still counted among the open ones.
  changeDefect(owner, door.id, { status: 'fixed' })
  // The only one left open past its due day. Of the four defects reported here, `countDefects`
  // takes three as open and one as overdue.
  report('Steckdose hinter dem Tresen ohne Strom', {
    location: 'Empfang',
    trade: 'Elektro',
    contractor: 'Elektro Seidel',
    dueDate: inDays(-2),
  })
}

/** What the measurement of the wall panels and doors is held against. */
function addOrder(owner: Session, caseId: string) {
  // 110 days back in milliseconds. The letter's date is cut from the same ISO text, so it is the
  // UTC day.
  const at = new Date(Date.now() - 110 * 24 * 3_600_000).toISOString()
  const text =
    'Sehr geehrte Frau Dr. Lindner,\n\nvielen Dank für Ihren Auftrag. Wir bestätigen ihn:\n\n{{positionen}}'
  // The quantities and prices stand in `meta.positions`, while the text only holds the
  // placeholder. They come to 22 × 148 + 8 × 465 + 1 × 1980 = 8956.
  addEditorDoc(owner, {
    title: 'Auftrag Innenausbau Praxis Lindner',
    kind: 'offer',
    content: normalizeEditorDoc(markdownToDoc(text)),
    caseId,
    createdAt: at,
    updatedAt: at,
    meta: {
      recipient: CUSTOMERS.lindner.join('\n'),
      subject: 'Auftragsbestätigung Innenausbau',
      date: at.slice(0, 10),
      billingType: 'auftragsbestaetigung',
      vatRate: 19,
      positions: [
        { description: 'Wandpaneel Esche, furniert und geölt', quantity: 22, unit: 'm', unitPrice: 148 },
        { description: 'Innentür 86 × 198 cm mit Zarge', quantity: 8, unit: 'Stk', unitPrice: 465 },
        { description: 'Garderobe Esche mit Bank', quantity: 1, unit: 'Stk', unitPrice: 1980 },
      ],
    },
  })
}

function addSubcontractors(owner: Session, admin: Session) {
  // The first line of the address serves as the name in both the title and the text of the
  // certificate.
  const [name = ''] = addressOf(FIRMS.glas)
  // `dayAgo(-41)` lies 41 days ahead, so the certificate issued 300 days ago is still valid,
  // though not for long.
  addPapers(
    [owner, admin],
    [
      paper(
        'bescheid',
        { title: `Freistellungsbescheinigung ${name}`, daysAgo: 300 },
        {
          from: FIRMS.finanzamt,
          details: [['Datum', dayAgo(300)]],
          heading: 'Freistellungsbescheinigung zum Steuerabzug bei Bauleistungen',
          text: [
            `${name} wird bescheinigt, dass der Empfänger der Bauleistung vom Steuerabzug nach § 48b EStG befreit ist.`,
            `Diese Bescheinigung gilt bis zum ${dayAgo(-41)}.`,
          ],
        },
      ),
    ],
  )
  const { id, tags } = documents(owner).where('title', 'Glas Mayr 2291')[0]!
  // The list of tags is replaced as a whole, so the present ones are passed along. `markRetention`
  // later takes out or adds only its own tag and leaves this one in place.
  changeDocument(owner, id, { tags: [...tags, 'Nachunternehmer'] }, [
    'document.tagged',
    'Schlagworte geändert',
  ])
}

function addDevices(owner: Session) {
  // This kind of check has an interval of 24 months, about 730 days, so a check 690 days ago
  // leaves some 40 days until the next.
  noteInspection(owner, {
    geraet: 'Transporter',
    kennzeichen: 'HN-TK 210',
    pruefart: 'TÜV / HU',
    pruefdatum: inDays(-690),
  })
  // This kind has no interval of its own and falls back to 12 months: 300 days after the check,
  // some 65 remain. The empty `kennzeichen` is stored as null, so the saw is recognised by its
  // name.
  noteInspection(owner, {
    geraet: 'Formatkreissäge',
    kennzeichen: '',
    pruefart: 'Elektroprüfung (DGUV V3)',
    pruefdatum: inDays(-300),
  })
}
