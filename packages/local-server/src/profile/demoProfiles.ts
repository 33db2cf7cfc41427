/*
 * Gives three people of the demo firm a profile and fills in what their filing corrections have
 * taught. changeProfile lays the values over the defaults, so whatever isn't named here, such as
 * the salutation, stays at its default. The tests of the profile count on these rows.
 */
import type { Demo } from '../core/subject'
import { learned } from '../filing/learnedPlaces'
import { changeProfile } from './profiles'

/** Oldest first: what the paper showed, where it went, and whose correction it was. */
const LEARNED: [signal: string, target: string, taughtBy: 'owner' | 'admin'][] = [
  ['Rechnung von Brandner Holz', 'Rechnungen', 'admin'],
  ['Lieferschein von Brandner Holz', 'Lieferscheine', 'admin'],
  ['Strom und Wasser der Stadtwerke Nord', 'Verträge', 'owner'],
  ['Schreiben vom Finanzamt', 'Finanzamt', 'admin'],
  ['„Praxis Lindner“ im Betreff', 'Projekt Praxis Lindner', 'owner'],
  ['„Hofer“ und „Küche“ im Text', 'Projekt Küche Hofer', 'owner'],
  ['Gutschrift von Glas Mayr', 'Schlagwort Gutschrift', 'owner'],
]

/** The people of the demo firm have worked with Pendro for a while. */
export function addDemoProfiles({ owner, admin, member }: Demo) {
  // The only one of the three with a writing style, and with two habits.
  changeProfile(owner, {
    role: 'inhaber',
    jobs: ['angebote', 'freigaben', 'kunden'],
    workplaces: ['buero'],
    style: { text: 'Kurze Sätze, beginnt mit „Hallo“, schließt mit „Viele Grüße, Miriam“' },
    habits: [
      { actionId: 'was-braucht-mich', daypart: 'morgens', title: 'Morgens: Was braucht mich?', count: 18 },
      {
        actionId: 'fristen-woche',
        daypart: 'montags',
        title: 'Montags: Was ist diese Woche fällig?',
        count: 6,
      },
    ],
  })
  changeProfile(admin, {
    role: 'buero',
    jobs: ['mails', 'steuer', 'ablage'],
    workplaces: ['buero', 'zuhause'],
    habits: [
      {
        actionId: 'mail-ablegen',
        daypart: 'morgens',
        title: 'Morgens: Mail mit Anhängen ablegen',
        count: 14,
      },
    ],
  })
  // Both workplaces lie away from the office, so describeProfile will hint at an offline stock for
  // this person.
  changeProfile(member, {
    role: 'monteur',
    jobs: ['fotos_unterwegs', 'stunden'],
    workplaces: ['unterwegs', 'baustelle'],
    inputPreference: 'sprechen',
  })
  const people = { owner, admin }
  // The order of the rows matters: describeProfile turns the list round, so that the last
  // correction is shown first.
  for (const [signal, target, taughtBy] of LEARNED) {
    // Added through the owner's session for both teachers; taughtBy says whose it is. This makes 4
    // rows of the owner and 3 of the admin.
    learned(owner).add({ signal, target, taughtBy: people[taughtBy].account.id })
  }
}
