import type { UserRole } from '@vandrel/shared/wire/session'

/** Demo data, shown at every start: it protects nothing. */
export const demoPassword = 'Hobelbank-2026'

interface DemoPerson {
  name: string
  title: string
  role: UserRole
  /** What goes into the field „Benutzername“. */
  login: string
  /** Secret of the authenticator app; `totpCode` makes the current code of it. */
  totpSecret?: string
  /** Takes the password's place until the first one is set. */
  startCode?: string
  /** Opens the developer pages. */
  developer?: true
}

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
} satisfies Record<string, DemoPerson>

export const demoPersonList: DemoPerson[] = Object.values(demoPeople)
