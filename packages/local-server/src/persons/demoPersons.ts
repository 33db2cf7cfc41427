/*
 * Fills a firm with example people and entries about them. The tables hold fixed birth dates but
 * give entries as distances from today, so the examples stay recent whenever they are created.
 * People come first, because the entries find them by name; both go through the same functions for
 * adding, on behalf of the owner. A former patient with a back-dated record comes last.
 */
import { addDays, todayIso, type RecordKind } from '@vandrel/shared'
import type { Session } from '../core/session'
import { Input } from '../http/input'
import { addPerson } from './newPerson'
import { persons } from './records'
import { addEntry, readEntry } from './writeEntries'

/**
 * An email is what gives a person a guardian; lang belongs to that guardian and has no effect
 * without one.
 */
type Row = [name: string, birthDate: string, group: string, family?: string, email?: string, lang?: string]

const PEOPLE: Record<RecordKind, Row[]> = {
  kind: [
    ['Mila Hartung', '2021-03-14', 'Igelgruppe', 'Hartung', 'hartung@post.example'],
    ['Jonte Hartung', '2022-09-02', 'Mäusegruppe', 'Hartung', 'hartung@post.example'],
    ['Elif Aksoy', '2021-06-21', 'Igelgruppe', 'Aksoy', 'aksoy@post.example', 'tr'],
    ['Ben Kurz', '2020-11-30', 'Igelgruppe', 'Kurz', 'kurz@post.example'],
    ['Sofiia Melnyk', '2022-01-17', 'Mäusegruppe', 'Melnyk', 'melnyk@post.example', 'uk'],
    ['Theo Lindner', '2021-12-05', 'Mäusegruppe', 'Lindner'],
  ],
  patient: [
    ['Gerda Pohl', '1948-05-09', ''],
    ['Mehmet Aksoy', '1986-02-11', ''],
    ['Sabine Kurz', '1979-08-23', ''],
  ],
  klient: [
    ['Hannelore Wiese', '1939-10-01', 'Tour Nord'],
    ['Karl-Heinz Brüning', '1944-03-28', 'Tour Nord'],
    ['Ursula Fenske', '1941-07-16', 'Tour Süd'],
  ],
  personal: [
    ['Nadine Schröter', '1990-04-04', 'Igelgruppe'],
    ['Paul Okafor', '1985-12-12', 'Tour Nord'],
    ['Dr. Lena Voss', '1976-01-25', 'Praxis'],
  ],
}

/**
 * The name must be spelled as in PEOPLE. The number counts back from today, while a days field
 * inside the entry is a duration that starts at that date.
 */
type EntryRow = [name: string, days: number, entry: Record<string, unknown>]

/** How many days ago, or ahead below zero, and what was entered then. */
const ENTRIES: EntryRow[] = [
  [
    'Mila Hartung',
    12,
    {
      kind: 'beobachtung',
      title: 'Turm aus Kisten',
      note: 'Baut mit Elif einen Turm, zählt bis zwölf und erklärt den Jüngeren, warum er unten breit sein muss.',
    },
  ],
  ['Mila Hartung', 30, { kind: 'fehlzeit', days: 2 }],
  ['Mila Hartung', 26, { kind: 'zahlung', title: 'Essensgeld', status: 'soll', amount: 68 }],
  ['Jonte Hartung', 26, { kind: 'zahlung', title: 'Essensgeld', status: 'soll', amount: 68 }],
  ['Jonte Hartung', 20, { kind: 'zahlung', title: 'Überweisung', status: 'bezahlt', amount: 68 }],
  ['Elif Aksoy', 26, { kind: 'zahlung', title: 'Essensgeld', status: 'soll', amount: 68 }],
  ['Elif Aksoy', 19, { kind: 'zahlung', title: 'Überweisung', status: 'bezahlt', amount: 68 }],
  [
    'Elif Aksoy',
    8,
    {
      kind: 'beobachtung',
      title: 'Erzählt vom Wochenende',
      note: 'Spricht in ganzen Sätzen, wechselt sicher zwischen Deutsch und Türkisch.',
    },
  ],
  ['Ben Kurz', 9, { kind: 'fehlzeit', days: 4 }],
  [
    'Gerda Pohl',
    15,
    { kind: 'notiz', title: 'Rückruf gewünscht', note: 'Möchte den nächsten Termin am Vormittag.' },
  ],
  ['Hannelore Wiese', 80, { kind: 'verordnung', title: 'Medikamentengabe', days: 90 }],
  ['Karl-Heinz Brüning', 24, { kind: 'antrag', title: 'Höherer Pflegegrad', status: 'begutachtung' }],
  ['Ursula Fenske', 60, { kind: 'verordnung', title: 'Kompressionsstrümpfe', days: 57 }],
  ['Nadine Schröter', 710, { kind: 'nachweis', data: { art: 'erste_hilfe' } }],
  ['Nadine Schröter', 200, { kind: 'nachweis', data: { art: 'masernschutz' } }],
  ['Paul Okafor', 371, { kind: 'nachweis', data: { art: 'hygiene' } }],
  ['Dr. Lena Voss', 90, { kind: 'nachweis', data: { art: 'brandschutz' } }],
]

export function addDemoPersons(owner: Session) {
  for (const [kind, rows] of Object.entries(PEOPLE) as [RecordKind, Row[]][]) {
    for (const [name, birthDate, group, family = null, email, lang = null] of rows) {
      // The guardian's name stays blank, as the rows hold none.
      const guardians = email ? [{ name: '', email, lang }] : []
      addPerson(owner, { kind, name, birthDate, group: group || null, family, guardians })
    }
  }
  // Takes days out of the entry, so that it reaches the input as an end date and not as a field of
  // its own.
  for (const [name, daysAgo, { days, ...entry }] of ENTRIES) {
    const date = addDays(todayIso(), -daysAgo)
    // An entry from 80 days ago that lasts 90 is valid for another 10 days; one from 60 days ago
    // that lasts 57 ran out 3 days ago. Without days there is no end date.
    const validUntil = typeof days === 'number' ? addDays(date, days) : undefined
    // Absences in the table carry no status and are all entered as excused. Other kinds keep
    // theirs, if they have one.
    const status = entry.kind === 'fehlzeit' ? 'entschuldigt' : entry.status
    // Wrapped as Input so that readEntry can read a table row. The computed fields come after the
    // spread and therefore win over fields of the same name.
    const input = new Input({ ...entry, date, validUntil, status })
    // Takes the first person of that name, so names in PEOPLE have to be unique for entries to
    // land on the right record.
    addEntry(owner, persons(owner).where('name', name)[0]!, readEntry(owner, input))
  }
  addFormerPatient(owner)
}

/** Last seen so long ago that the record may go. */
function addFormerPatient(owner: Session) {
  // Makes 4,380 days. Leap days aren't counted, so this is a few days short of twelve calendar
  // years.
  const lastSeen = addDays(todayIso(), -12 * 365)
  const { id } = addPerson(owner, {
    kind: 'patient',
    name: 'Wilhelm Ehlers',
    birthDate: '1931-02-19',
    group: null,
    family: null,
    guardians: [],
  })
  // The input above has no creation date, so the record is dated back after it has been added.
  persons(owner).patch(id, { createdAt: `${lastSeen}T08:00:00.000Z` })
}
