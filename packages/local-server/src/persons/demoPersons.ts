import type { RecordKind } from '@vandrel/shared'
import type { Session } from '../core/session'
import { addPerson } from './newPerson'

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

export function addDemoPersons(owner: Session) {
  for (const [kind, rows] of Object.entries(PEOPLE) as [RecordKind, Row[]][]) {
    for (const [name, birthDate, group, family = null, email, lang = null] of rows) {
      const guardians = email ? [{ name: '', email, lang }] : []
      addPerson(owner, { kind, name, birthDate, group: group || null, family, guardians })
    }
  }
}
