/*
 * Builds two demo papers for a given project, a court's judgment and the opposing lawyers' earlier
 * reply in the same dispute. Their days are given relative to today, so the order stays the same
 * whenever the demo is set up. Each paper is dated a little before it was filed: 37 against 30
 * days ago for the judgment, 65 against 64 for the reply.
 */
import { paper, dayAgo, type DemoPaper } from '../demo/paperKinds'
import { fact, type Letterhead } from '../demo/printLetter'

const COURT: Letterhead = {
  name: 'Landgericht Stuttgart',
  logo: ['Landgericht', 'Stuttgart'],
  street: 'Archivstraße 3',
  city: '70182 Stuttgart',
  color: '#3d3d42',
}
/**
 * Sets a look of its own, unlike the court's letterhead.
 */
const OPPOSING_LAWYERS: Letterhead = {
  name: 'Lorenz Rechtsanwälte',
  logo: ['Lorenz', 'Rechtsanwälte'],
  street: 'Talstraße 40',
  city: '73630 Remshalden',
  color: '#27506b',
  look: 'stripe',
}

/**
 * The addressee of both papers, one entry for each line.
 */
const OFFICE = ['Kanzlei Brandt & Yilmaz', 'Marktgasse 12', '71332 Waiblingen']

/** What a case file holds when a deadline runs, so that a proof can be linked. */
export const courtPapers = (project: string): DemoPaper[] => [
  paper(
    'bescheid',
    { title: 'Urteil Weidner gegen Autohaus Remstal', daysAgo: 30, project },
    {
      from: COURT,
      to: OFFICE,
      details: [
        ['Aktenzeichen', fact('file_number', '12 O 204/25')],
        ['Datum', fact('notice_date', dayAgo(37))],
      ],
      heading: 'Urteil',
      intro:
        'In dem Rechtsstreit Weidner gegen Autohaus Remstal GmbH hat die 12. Zivilkammer für Recht erkannt:',
      text: ['1. Die Klage wird abgewiesen.', '2. Der Kläger trägt die Kosten des Rechtsstreits.'],
    },
  ),
  paper(
    'brief',
    { title: 'Schriftsatz Lorenz Rechtsanwälte', daysAgo: 64, project },
    {
      from: OPPOSING_LAWYERS,
      to: OFFICE,
      details: [['Datum', fact('document_date', dayAgo(65))]],
      heading: 'Klageerwiderung',
      intro: 'In Sachen Weidner gegen Autohaus Remstal GmbH beantragen wir, die Klage abzuweisen.',
      text: ['Das Fahrzeug hatte bei der Übergabe keinen Mangel. Der Kläger hat es vorher Probe gefahren.'],
    },
  ),
]
