import type { UserRole } from '@vandrel/shared/wire/session'

/** Demo data, shown at every start: it protects nothing. */
export const demoPassword = 'Hobelbank-2026'

interface DemoPerson {
  name: string
  title: string
  role: UserRole
  /** Without it, the workshop. */
  firm?: DemoFirm
  /** What goes into the field „Benutzername“. */
  login: string
  /** Secret of the authenticator app; `totpCode` makes the current code of it. */
  totpSecret?: string
  /** Takes the password's place until the first one is set. */
  startCode?: string
  /** Opens the developer pages. */
  developer?: true
}

/** The demo firms. The first is the one that most people look at, so it alone has people of every kind. */
export const demoFirms = {
  workshop: { name: 'Tischlerei Kessler', slug: 'tischlerei-kessler' },
  lawOffice: { name: 'Kanzlei Brandt & Yilmaz', slug: 'kanzlei-brandt-yilmaz' },
  foundation: { name: 'Stiftung Lindenhof', slug: 'stiftung-lindenhof' },
} as const

export type DemoFirm = keyof typeof demoFirms

export const demoPeople = {
  owner: {
    name: 'Miriam Kessler',
    title: 'Inhaberin',
    role: 'owner',
    login: 'miriam@tischlerei-kessler.example',
  },
  admin: {
    name: 'Leyla Demir',
    title: 'Büroleitung',
    role: 'admin',
    login: 'leyla@tischlerei-kessler.example',
  },
  member: {
    name: 'Jonas Brand',
    title: 'Geselle',
    role: 'member',
    login: 'jonas@tischlerei-kessler.example',
  },
  guest: {
    name: 'Sabine Ott',
    title: 'Steuerberaterin, nur lesen',
    role: 'guest',
    login: 'sabine@steuer-ott.example',
  },
  secondFactor: {
    name: 'Henrik Vogel',
    title: 'Werkstattleiter, mit zweitem Faktor',
    role: 'member',
    login: 'henrik@tischlerei-kessler.example',
    totpSecret: 'JBSWY3DPEHPK3PXPJBSWY3DPEHPK3PXP',
  },
  newcomer: {
    name: 'Emma Roth',
    title: 'Auszubildende',
    role: 'member',
    login: 'kessler.emma.roth',
    startCode: 'HOLZ-2026',
  },
  developer: {
    name: 'Robin Falk',
    title: 'IT-Betreuung, mit Entwicklerbereich',
    role: 'admin',
    login: 'robin@tischlerei-kessler.example',
    developer: true,
  },
  lawyer: {
    name: 'Helene Brandt',
    title: 'Rechtsanwältin, Inhaberin',
    role: 'owner',
    firm: 'lawOffice',
    login: 'helene@kanzlei-brandt.example',
  },
  secondLawyer: {
    name: 'Cem Yilmaz',
    title: 'Rechtsanwalt',
    role: 'admin',
    firm: 'lawOffice',
    login: 'cem@kanzlei-brandt.example',
  },
  lawClerk: {
    name: 'Petra Sommer',
    title: 'Rechtsanwaltsfachangestellte',
    role: 'member',
    firm: 'lawOffice',
    login: 'petra@kanzlei-brandt.example',
  },
  director: {
    name: 'Ruth Albers',
    title: 'Leitung',
    role: 'owner',
    firm: 'foundation',
    login: 'ruth@stiftung-lindenhof.example',
  },
  staff: {
    name: 'Tobias Reuter',
    title: 'Verwaltung',
    role: 'member',
    firm: 'foundation',
    login: 'tobias@stiftung-lindenhof.example',
  },
  auditor: {
    name: 'Ines Falkner',
    title: 'Prüferin, nur lesen',
    role: 'guest',
    firm: 'foundation',
    login: 'ines@pruefung-falkner.example',
  },
} satisfies Record<string, DemoPerson>

export const demoPeopleOf = (firm: DemoFirm): DemoPerson[] =>
  Object.values<DemoPerson>(demoPeople).filter((person) => (person.firm ?? 'workshop') === firm)
