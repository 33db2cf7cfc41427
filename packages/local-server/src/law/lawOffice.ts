/*
 * Fills a firm with a demonstration law office: its address, six case files, court papers and a
 * deadline book. The work goes through the functions that enter, check and finish real work, so
 * the records obey the same rules, and the stored times are then patched to lie in the past. Days
 * are counted from today, which keeps the book current whenever it is set up. The files come
 * first, because papers and deadlines are attached to them.
 */
import {
  addDays,
  addMonths,
  proceduralDeadlineById,
  todayIso,
  type LegalDeadlineAction,
} from '@vandrel/shared'
import type { PartyEntry } from '@vandrel/shared/wire/law'
import { addCase } from '../cases/newCase'
import { changeCompany } from '../company/company'
import type { Session } from '../core/session'
import type { OtherDemos } from '../core/subject'
import { addPapers } from '../demo/addDemoPapers'
import { Input } from '../http/input'
import { packsOf } from '../packs/projectFolders'
import { checkConflicts, conflictChecks } from './conflicts'
import { courtPapers } from './courtPapers'
import { legalDeadlines } from './deadlineBook'
import { enterDeadline, takeStep } from './deadlineSteps'
import { changeLawCase, newParty } from './lawCases'
import { reckonDeadline, workdayFrom } from './reckon'
import { reckoningRules } from './settings'

interface DemoFile {
  name: string
  /** Its number of the year in which it was begun. */
  number: string
  monthsAgo: number
  court: string
  area: string
  parties: PartyEntry[]
}

const client = (name: string): PartyEntry => ({ name, role: 'mandant' })
const opponent = (name: string): PartyEntry => ({ name, role: 'gegner' })
const opposingLawyers = (name: string): PartyEntry => ({ name, role: 'gegnervertreter' })

/**
 * The keys tie the deadlines below to their files, and “satisfies” keeps them exact for that. Each
 * file needs a party with the role “gegner”, as its name is copied into the details without a
 * test.
 */
const FILES = {
  weidner: {
    name: 'Weidner ./. Autohaus Remstal',
    number: '204',
    monthsAgo: 7,
    court: 'LG Stuttgart',
    area: 'Zivilrecht',
    parties: [
      client('Klaus Weidner'),
      opponent('Autohaus Remstal GmbH'),
      opposingLawyers('Lorenz Rechtsanwälte'),
    ],
  },
  baumann: {
    name: 'Schreinerei Haug ./. Baumann',
    number: '118',
    monthsAgo: 10,
    court: 'AG Waiblingen',
    area: 'Zivilrecht',
    parties: [client('Schreinerei Haug'), opponent('Peter Baumann')],
  },
  nagel: {
    name: 'Nagel ./. Hausverwaltung Süd',
    number: '011',
    monthsAgo: 4,
    court: 'AG Stuttgart',
    area: 'Mietrecht',
    parties: [client('Sabine Nagel'), opponent('Hausverwaltung Süd GmbH')],
  },
  arslan: {
    name: 'Arslan ./. Lenz Logistik',
    number: '027',
    monthsAgo: 3,
    court: 'LG Stuttgart',
    area: 'Verkehrsrecht',
    parties: [client('Deniz Arslan'), opponent('Lenz Logistik GmbH')],
  },
  seidel: {
    name: 'Seidel ./. Druckerei Falk',
    number: '031',
    monthsAgo: 1,
    court: 'ArbG Stuttgart',
    area: 'Arbeitsrecht',
    parties: [client('Marion Seidel'), opponent('Druckerei Falk GmbH & Co. KG')],
  },
  pohl: {
    name: 'Pohl ./. Gewerbehof Nord',
    number: '188',
    monthsAgo: 8,
    court: 'LG Heilbronn',
    area: 'Gesellschaftsrecht',
    parties: [client('Bernd Pohl'), opponent('Gewerbehof Nord GbR')],
  },
} satisfies Record<string, DemoFile>

interface DemoDeadline {
  file: keyof typeof FILES
  title: string
  /**
   * Without a rule the deadline counts as set by the court, three weeks after service.
   */
  ruleId?: string
  /**
   * Days from today, negative for the past. Except for 0, the day is moved to a workday: back if
   * it is past, onward if it is to come.
   */
  dueIn: number
  /** Otherwise it lies where the reckoning puts it. */
  preDueIn?: number
  /**
   * Left out, the deadline stays as the clerk entered it, still unchecked.
   */
  state?: 'vorgeschlagen' | 'geprueft' | 'erledigt' | 'gestrichen'
}

/**
 * The views in law.test.ts expect these titles by name and in part by order. A further entry that
 * is due or reminded of today changes what “heute” must show.
 */
const DEADLINES: DemoDeadline[] = [
  { file: 'baumann', title: 'Stellungnahme zum Gutachten', dueIn: -1, state: 'geprueft' },
  { file: 'weidner', title: 'Berufung einlegen', ruleId: 'berufung', dueIn: 0, state: 'geprueft' },
  { file: 'nagel', title: 'Klageerwiderung', dueIn: 0, state: 'geprueft' },
  {
    file: 'arslan',
    title: 'Einspruch gegen Versäumnisurteil',
    ruleId: 'einspruch_vu',
    dueIn: 4,
    preDueIn: 0,
  },
  { file: 'seidel', title: 'Kündigungsschutzklage erheben', ruleId: 'kschg_klage', dueIn: 7, preDueIn: 3 },
  { file: 'pohl', title: 'Berufung einlegen', ruleId: 'berufung', dueIn: 29, state: 'vorgeschlagen' },
  {
    file: 'weidner',
    title: 'Berufung begründen',
    ruleId: 'berufung_begruendung',
    dueIn: 32,
    state: 'geprueft',
  },
  { file: 'nagel', title: 'Replik', dueIn: -16, state: 'erledigt' },
  {
    file: 'pohl',
    title: 'Sofortige Beschwerde',
    ruleId: 'sofortige_beschwerde',
    dueIn: -9,
    state: 'gestrichen',
  },
]

/** A small law office with work in every state; the clerk enters, the lawyers check. */
export async function addLawOffice({ owner, admin, member }: OtherDemos['lawOffice']) {
  changeCompany(owner, {
    street: 'Marktgasse 12',
    zip: '71332',
    city: 'Waiblingen',
    phone: '07151 48210',
    managingDirector: owner.account.name,
    state: 'BW',
  })
  const packs = await packsOf(owner)
  const caseIds = new Map<string, string>()
  for (const [key, { name, number, monthsAgo, court, area, parties }] of Object.entries<DemoFile>(FILES)) {
    const began = addMonths(todayIso(), -monthsAgo)
    // The number takes its year from the day the file was begun: “204” begun on 2026-01-15 becomes
    // “204/26”.
    const details = {
      aktenzeichen_intern: `${number}/${began.slice(2, 4)}`,
      gericht: court,
      rechtsgebiet: area,
      gegner: parties.find(({ role }) => role === 'gegner')!.name,
    }
    const check = checkConflicts(owner, parties, null) // before the file is there to be found
    const project = addCase(owner, packs, {
      ...{ kind: 'case', name, number: details.aktenzeichen_intern, details },
      createdAt: `${began}T08:30:00+01:00`,
    })
    // Marks the check as spent, as if the file had been opened with it, so it cannot open another.
    // It also gets the time of the file, or it would look months younger than what it allowed.
    conflictChecks(owner).patch(check.id, { isUsed: true, createdAt: project.createdAt })
    // These parties replace the list that would be drawn from the details. The opponent there has
    // the same name and role, so it is not shown twice later on.
    changeLawCase(owner, project, { parties: parties.map(newParty), conflictCheckId: check.id })
    caseIds.set(key, project.id)
  }
  addPapers([owner, member], courtPapers(FILES.weidner.name))
  // The member enters and the admin checks. They must be two people, since nobody may check their
  // own deadline.
  for (const deadline of DEADLINES) addDeadline(member, admin, caseIds.get(deadline.file)!, deadline)
}

/** Entered, checked and finished as people do it, then dated back to the days after the event. */
function addDeadline(clerk: Session, lawyer: Session, caseId: string, demo: DemoDeadline) {
  const { title, ruleId = null, dueIn, preDueIn, state } = demo
  const rule = proceduralDeadlineById(ruleId ?? '')
  // Must agree with the customOffset of the request below, or the trigger date would not lead back
  // to the due date.
  const offset = rule?.offset ?? { weeks: 3 }
  const day = addDays(todayIso(), dueIn)
  // No court sets a day on which nobody works; what is due today stays, whatever day that is.
  const dueDate = dueIn === 0 ? day : workdayFrom(day, reckoningRules(clerk).state, dueIn < 0 ? -1 : 1)
  // Reckons backwards from the wanted due date: three weeks before 20 March 2026 gives 27 February
  // as the day of the event.
  const triggerDate =
    'weeks' in offset ? addDays(dueDate, -7 * offset.weeks) : addMonths(dueDate, -offset.months)
  const request = {
    ruleId,
    triggerKind: rule?.trigger ?? 'zustellung',
    triggerDate,
    verkuendungDate: null,
    abroad: false,
    customOffset: rule ? null : { weeks: 3 },
  }
  // The way forward does not always meet the day again. If today is Sunday, 15 March, the
  // reckoning moves on to Monday, and the wanted day has to be entered as an override with its
  // reason.
  const isExact = reckonDeadline(request, reckoningRules(clerk)).dueDate === dueDate
  const { deadline } = enterDeadline(clerk, {
    ...{ ...request, caseId, title },
    dueDateOverride: isExact ? null : dueDate,
    overrideReason: isExact ? null : 'Vom Gericht auf diesen Tag bestimmt',
  })

  const { id } = deadline
  const step = (action: LegalDeadlineAction, values: Record<string, string>) =>
    takeStep(lawyer, id, action, new Input(values))
  // A finished deadline is checked first, or it would be marked as done unchecked. The days handed
  // over are those just entered, because a check with others is refused.
  if (state === 'geprueft' || state === 'erledigt') step('pruefen', { dueDate, triggerDate })
  if (state === 'erledigt')
    step('erledigen', {
      proofKind: 'bea',
      note: 'Replik per beA an das Amtsgericht Stuttgart, Eingang 16:42',
    })
  if (state === 'gestrichen')
    step('streichen', { reason: 'Mandant will kein Rechtsmittel, schriftlich bestätigt' })

  // One step a day, beginning with the event: place 0 is the trigger date at 09:14, place 1 the
  // next day at 09:15.
  const momentOf = (place: number) => `${addDays(triggerDate, place)}T09:${14 + place}:00+01:00`
  // Read again after the steps, as they have added to the history and set their times.
  const { history, checkedAt, doneAt } = legalDeadlines(clerk).require(id)
  // A step that was not taken keeps its empty time. The early reminder is compared with undefined,
  // because 0 is a real value and means today.
  legalDeadlines(clerk).patch(id, {
    enteredAt: momentOf(0),
    checkedAt: checkedAt && momentOf(1),
    doneAt: doneAt && momentOf(2),
    history: history.map((entry, place) => ({ ...entry, at: momentOf(place) })),
    ...(preDueIn !== undefined && { preDueDate: addDays(todayIso(), preDueIn) }),
  })
  if (state === 'vorgeschlagen') {
    const {
      history: [entry],
    } = legalDeadlines(clerk).require(id)
    // Turns the entered deadline back into a proposal: nobody has entered it, and its trigger is
    // only the date of the document. The single history entry keeps its earlier time but names the
    // program as its author.
    legalDeadlines(clerk).patch(id, {
      ...{ state, enteredBy: null, enteredAt: null, triggerFromDocumentDate: true },
      history: [{ ...entry!, label: 'Aus der Gerichtspost vorgeschlagen', actor: 'Vandrel' }],
    })
  }
}
