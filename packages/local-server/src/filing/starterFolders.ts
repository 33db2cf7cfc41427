import { randomUUID } from 'node:crypto'
import type { Folder, FolderField } from '../documents/document'
import type { Server } from '../server'

type Column = [key: string, label: string, type: FolderField['type'], sourceKey?: string]
type Starter = Pick<Folder, 'name' | 'icon' | 'color' | 'description'> &
  Partial<Pick<Folder, 'isInbox' | 'docTypes' | 'kind' | 'smartQuery'>> & { columns?: Column[] }

const SENDER: Column = ['sender', 'Absender', 'text', 'sender|@sender']
const DATE: Column = ['doc_date', 'Datum', 'date', '@date']
const AMOUNT: Column = ['amount', 'Betrag', 'money', 'total_gross|amount_due|amount|@amount']
const PROJECT: Column = ['project', 'Projekt', 'link', '@case|project']

/** The folders with which every space begins. */
const STARTER_FOLDERS: readonly Starter[] = [
  {
    name: 'Eingang',
    icon: 'inbox',
    color: 'gray',
    description: 'Was noch keinen Platz hat.',
    isInbox: true,
  },
  {
    name: 'Rechnungen',
    icon: 'file-invoice-dollar',
    color: 'yellow',
    description: 'Rechnungen und Gutschriften mit Betrag und Fälligkeit.',
    docTypes: ['rechnung', 'gutschrift', 'mahnung'],
    columns: [
      SENDER,
      ['invoice_number', 'Rechnungsnr.', 'text'],
      DATE,
      AMOUNT,
      ['due_date', 'Fällig', 'date', 'due_date|payment_due'],
      ['paid', 'Bezahlt', 'checkbox', '@paid'],
    ],
  },
  {
    name: 'Lieferscheine & Bestellungen',
    icon: 'truck',
    color: 'teal',
    description: 'Was bestellt, bestätigt und geliefert wurde.',
    docTypes: ['lieferschein', 'bestellung', 'auftragsbestaetigung'],
    columns: [
      SENDER,
      ['delivery_note_number', 'Nummer', 'text', 'delivery_note_number|order_number'],
      DATE,
      PROJECT,
    ],
  },
  {
    name: 'Angebote & Verträge',
    icon: 'file-signature',
    color: 'violet',
    description: 'Angebote, Verträge und ihre Fristen.',
    docTypes: ['angebot', 'vertrag'],
    columns: [SENDER, DATE, AMOUNT, ['end', 'Läuft bis', 'date', 'valid_until|end_date']],
  },
  {
    name: 'Belege',
    icon: 'receipt',
    color: 'blue',
    description: 'Kassenbons, Quittungen und Kontoauszüge.',
    docTypes: ['quittung', 'kontoauszug'],
    columns: [SENDER, DATE, AMOUNT],
  },
  {
    name: 'Behörden & Post',
    icon: 'landmark',
    color: 'rose',
    description: 'Bescheide und Briefe.',
    docTypes: ['bescheid', 'brief'],
    columns: [SENDER, ['subject', 'Betreff', 'text'], DATE],
  },
  {
    name: 'Braucht Dich',
    icon: 'circle-question',
    color: 'rose',
    description: 'Dokumente mit offenen Fragen, egal, wo sie liegen.',
    kind: 'smart',
    smartQuery: { status: ['needs_review'] },
  },
]

export function addStarterFolders(records: Server['records'], tenantId: string) {
  STARTER_FOLDERS.forEach(({ columns = [], ...starter }, order) => {
    records.put('folders', {
      id: randomUUID(),
      tenantId,
      parentId: null,
      caseId: null,
      kind: 'folder',
      isInbox: false,
      smartQuery: null,
      docTypes: [],
      ...starter,
      order,
      fields: columns.map(([key, label, type, sourceKey = key], at) => ({
        id: randomUUID(),
        key,
        label,
        type,
        sourceKey,
        required: false,
        options: [],
        order: at,
        readOnly: false,
      })),
    })
  })
  records.put('zones', {
    id: randomUUID(),
    tenantId,
    name: 'Eingang',
    icon: 'inbox',
    color: 'yellow',
    folderId: null,
    caseId: null,
    presets: {},
    rules: [],
    isInbox: true,
    autoStampReceived: false,
  })
}
