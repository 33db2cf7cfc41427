/*
 * Fills the owner's demo mailbox with sample mails and one filing rule. `demoMails` describes them
 * briefly, with ages in hours and attachments as demo papers or bare sizes, and `addDemoMails`
 * turns that into stored mails with real times, an HTML body and measured attachments. All times
 * count back from the moment it runs, so the mailbox looks equally fresh on any day. The documents
 * it links to must be there before it runs.
 */
import { randomUUID } from 'node:crypto'
import { together } from '../core/session'
import type { Demo } from '../core/subject'
import { FIRMS } from '../demo/letterheads'
import { dayAgo, deliveryNote, invoice, offer, order, type DemoPaper } from '../demo/paperKinds'
import { documentsOf } from '../documents/documents'
import { folderNamed } from '../folders/demoFolders'
import { escapeHtml } from '../operator/html'
import { printAttachment } from './fileMail'
import { INBOX_ID, mailboxes, mailRules, mails, type StoredMail } from './mailbox'

const HOUR_MS = 3_600_000
/**
 * Spread into the stored mailbox; its address is also the one that all the mails are sent to.
 */
const MAILBOX = { name: 'Beispiel-Postfach', email: 'beispiel@tischlerei-kessler.example' }

/**
 * The short form of a mail. What is left out gets its default in `addDemoMails`: unread, in the
 * inbox, without copies or attachments.
 */
interface DemoMail {
  from: [name: string, address: string]
  subject: string
  hoursAgo: number
  isRead?: boolean
  folderId?: string
  cc?: StoredMail['cc']
  /** Paragraphs; a line of `|` is a table's row. A mail without `isPlain` also comes as HTML. */
  text: string[]
  isPlain?: boolean
  /**
   * A paper is printed to learn its size. A number is itself the size in bytes, for a file that
   * has no letter to show, such as the `.dxf` with 96,400.
   */
  files?: [name: string, paper: DemoPaper | number][]
  /** The start of the title of the document that its first file has become. */
  filedAs?: string
}

/**
 * Used for both the order confirmation and the delivery note, so their number and positions agree:
 * 8 × 164.50 = 1,316.00. The cast is needed because TypeScript would otherwise infer an array of
 * mixed strings and numbers, not a tuple.
 */
const oak = {
  title: '',
  from: FIRMS.brandner,
  number: '2026-1244',
  daysAgo: 0,
  positions: [['Massivholzplatte Eiche 40 mm', 8, 'Stk', 164.5] as [string, number, string, number]],
}
const hinges = {
  title: '',
  from: FIRMS.vogt,
  number: '4431',
  daysAgo: 0,
  positions: [['Topfscharnier 110°, gedämpft', 48, 'Stk', 3.7] as [string, number, string, number]],
}
/**
 * Basis of the offer from Glas Mayr, 4 × 86 = 344. The power bill spreads it too and replaces
 * sender and number.
 */
const glass = {
  title: '',
  from: FIRMS.glas,
  number: 'G-2208',
  daysAgo: 2,
  positions: [['Vitrinenscheibe ESG 6 mm', 4, 'Stk', 86] as [string, number, string, number]],
}

/**
 * A function and not a constant, so that the date in the price list mail is worked out on each
 * call; `dayAgo(-20)` lies 20 days ahead. The mails are listed from the newest to the oldest.
 */
const demoMails = (): DemoMail[] => [
  {
    from: ['Glas Mayr', 'termine@glas-mayr.example'],
    subject: 'Liefertermin Vitrinenscheiben',
    hoursAgo: 1,
    text: [
      'Guten Morgen Frau Kessler,',
      'die Scheiben kommen am Dienstag zwischen 7 und 9 Uhr. Ist dann jemand in der Werkstatt?',
      'Viele Grüße\nMaria Mayr',
    ],
  },
  {
    from: ['Ute Brandner', 'u.brandner@brandner.example'],
    subject: 'Auftragsbestätigung: Eiche für die Praxis Lindner',
    hoursAgo: 2,
    isRead: true,
    cc: [{ name: 'Tobias Renz', address: 'renz@brandner.example' }],
    text: [
      'Guten Morgen Frau Kessler,',
      'vielen Dank für Ihre Bestellung. Die Auftragsbestätigung und den Lieferschein finden Sie im Anhang.',
      'Position|Menge|Lieferung',
      'Massivholzplatte Eiche 40 mm|8 Stück|Dienstag',
      'Multiplex Birke 24 mm|3 Stück|Donnerstag',
      'Passt Ihnen eine Teillieferung, oder sollen wir alles zusammen bringen?',
      'Freundliche Grüße\nUte Brandner',
    ],
    files: [
      ['Auftragsbestätigung 2026-1244.pdf', order(oak)],
      ['Lieferschein 2026-1244.pdf', deliveryNote(oak)],
      ['Zuschnitt.dxf', 96_400],
    ],
  },
  {
    from: ['Beschlagzentrum Vogt', 'rechnung@vogt.example'],
    subject: 'Rechnung 4431',
    hoursAgo: 3,
    text: [
      'Sehr geehrte Damen und Herren,',
      'anbei erhalten Sie unsere Rechnung 4431. Vielen Dank für Ihren Einkauf.',
      'Beschlagzentrum Vogt GmbH',
    ],
    files: [['Rechnung 4431.pdf', invoice(hinges)]],
  },
  {
    from: ['Anna Hofer', 'anna.hofer@post.example'],
    subject: 'Montagetermin Küche',
    hoursAgo: 20,
    isPlain: true,
    text: [
      'Liebe Frau Kessler,',
      'bleibt es bei Donnerstag um 14 Uhr? Wir räumen vorher alles aus.',
      'Herzliche Grüße\nAnna Hofer',
    ],
  },
  {
    from: ['Steuerbüro Ott', 'sabine@steuer-ott.example'],
    subject: 'Umsatzsteuer: zwei Belege fehlen',
    hoursAgo: 26,
    isPlain: true,
    text: [
      'Hallo Frau Kessler,',
      'für die Voranmeldung fehlen mir noch zwei Tankbelege vom letzten Monat. Schaffen Sie das bis Freitag?',
      'Sabine Ott',
    ],
  },
  {
    from: ['Stadtwerke Nord', 'rechnung@stadtwerke-nord.example'],
    subject: 'Ihre Stromrechnung',
    hoursAgo: 50,
    isRead: true,
    text: ['Guten Tag,', 'Ihre neue Rechnung liegt bei. Den Betrag buchen wir ab.', 'Ihre Stadtwerke Nord'],
    files: [['Stromrechnung.pdf', invoice({ ...glass, from: FIRMS.stadtwerke, number: 'S-88120' })]],
    filedAs: 'Stadtwerke',
  },
  {
    from: ['Glas Mayr', 'angebote@glas-mayr.example'],
    subject: 'Angebot Vitrinenscheiben',
    hoursAgo: 54,
    isRead: true,
    text: ['Guten Tag Frau Kessler,', 'gern bieten wir Ihnen die Scheiben wie besprochen an.', 'Maria Mayr'],
    files: [['Angebot G-2208.pdf', offer(glass)]],
  },
  {
    from: ['Dr. Eva Lindner', 'praxis@dr-lindner.example'],
    subject: 'AW: Farbmuster Empfangstresen',
    hoursAgo: 74,
    isRead: true,
    isPlain: true,
    text: ['Wir nehmen das hellere Grau. Danke fürs Vorbeibringen!', 'Eva Lindner'],
  },
  {
    from: ['Tobias Renz', 'renz@brandner.example'],
    subject: '',
    hoursAgo: 120,
    isRead: true,
    isPlain: true,
    text: ['Der Lkw steht ab 10 Uhr bereit. Ruft kurz durch, wenn Ihr kommt.'],
  },
  {
    from: ['Autohaus Remstal', 'service@autohaus-remstal.example'],
    subject: 'Ihr Bus ist abholbereit',
    hoursAgo: 170,
    isRead: true,
    text: ['Guten Tag,', 'die Inspektion ist abgeschlossen. Sie können das Fahrzeug ab 16 Uhr abholen.'],
  },
  {
    from: ['Familie Aydin', 'aydin@post.example'],
    subject: 'Anfrage Einbauschrank',
    hoursAgo: 200,
    isRead: true,
    isPlain: true,
    text: [
      'Hallo,',
      'bauen Sie auch Schränke unter Dachschrägen? Es geht um etwa drei Meter.',
      'Familie Aydin',
    ],
  },
  {
    from: ['Brandner Holzhandel', 'preise@brandner.example'],
    subject: 'Neue Preisliste Plattenware',
    hoursAgo: 300,
    isRead: true,
    folderId: 'folder-suppliers',
    text: [
      'Guten Tag,',
      `ab dem ${dayAgo(-20)} gelten neue Preise für Plattenware. Rufen Sie uns bei Fragen gern an.`,
    ],
  },
]

/** Each run of table rows becomes one table. */
function htmlOf(paragraphs: string[]): string {
  const parts = paragraphs.map((paragraph) => {
    // Escaping must come first. The other way round, the `<br>` put in for a line break would be
    // escaped as well and show up as text.
    const text = escapeHtml(paragraph).replaceAll('\n', '<br>')
    // `Position|Menge|Lieferung` gives three cells. A paragraph without a bar gives just one,
    // which is how the next line tells text from a row.
    const cells = text.split('|').map((cell) => `<td style="padding:4px 16px 4px 0">${cell}</td>`)
    return cells.length > 1 ? `<tr>${cells.join('')}</tr>` : `<p>${text}</p>`
  })
  // The match reaches from the first row to the last, so the heading and the two rows of the oak
  // mail end up in one table. It can span them because no line breaks are left, which `.` would
  // not match. Without rows nothing is replaced.
  return parts.join('').replace(/(<tr>.*<\/tr>)/, '<table>$1</table>')
}

/** A dozen mails to the owner. They came in after the rules last ran, or long before. */
export function addDemoMails({ owner }: Demo) {
  // Takes fractions too: 3.5 hours are 12,600,000 ms.
  const ago = (hours: number) => new Date(Date.now() - hours * HOUR_MS).toISOString()
  const owned = { name: owner.account.name, address: MAILBOX.email }

  together(owner, () => {
    // The last sync lies 3.5 hours back, so the mails that are 1, 2 and 3 hours old are newer than
    // it and the others older. The mailbox was connected 2,000 hours ago, well before the oldest
    // mail at 300.
    mailboxes(owner).put({ id: 'mailbox', ...MAILBOX, connectedAt: ago(2_000), lastSyncAt: ago(3.5) })
    for (const { from, subject, hoursAgo, text, files = [], ...mail } of demoMails()) {
      // Looks for the filed document by the start of its title. If `filedAs` is missing or no
      // title fits, the attachment is stored without a document.
      const document = mail.filedAs && documentsOf(owner).find(({ title }) => title.startsWith(mail.filedAs!))
      // The plain text is stored for each mail, with a blank line between paragraphs and the bars
      // of table rows left in. The HTML stays empty for a plain mail.
      mails(owner).add({
        subject,
        from: { name: from[0], address: from[1] },
        to: [owned],
        cc: mail.cc ?? [],
        folderId: mail.folderId ?? INBOX_ID,
        receivedAt: ago(hoursAgo),
        isRead: mail.isRead ?? false,
        isFlagged: false,
        bodyText: text.join('\n\n'),
        bodyHtml: mail.isPlain ? '' : htmlOf(text),
        documentId: null,
        attachments: files.map(([name, content], at) => {
          const letter = typeof content === 'number' ? null : content.letter
          // The size is that of the printed letter, so it agrees with what `printAttachment`
          // yields for it. Only the first file can carry the document's id, even if a mail has
          // several.
          return {
            id: randomUUID(),
            name,
            letter,
            size: letter ? printAttachment(letter).length : Number(content),
            documentId: (at === 0 && document && document.id) || null,
          }
        }),
      })
    }
    mailRules(owner).add({
      name: 'Rechnungen von Vogt',
      enabled: true,
      outlookFolderId: null,
      outlookFolderName: null,
      senderPattern: '@vogt.example',
      subjectContains: 'Rechnung',
      scope: 'attachments',
      targetFolderId: folderNamed(owner, 'Rechnungen').id,
      targetCaseId: null,
      tags: [],
      matchCount: 4,
      position: 1,
    })
  })
}
