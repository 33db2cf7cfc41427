/*
 * Writes a fixed list of site days into the diary of one case. The list has no dates: they are
 * given out by walking back from today over the weekdays, and the entries are then saved from the
 * oldest to the newest. Each day is wrapped in an `Input`, the form in which `saveDay` takes its
 * values.
 */
import { addDays, todayIso, weekdayOf } from '@vandrel/shared'
import type { BauDiarySave, BauStaffRow } from '@vandrel/shared/wire/construction'
import { caseNamed } from '../cases/cases'
import type { Session } from '../core/session'
import { Input } from '../http/input'
import { saveDay } from './diary'

/**
 * `sky` and `temps` are a short form of the weather, spelled out before saving. The lower
 * temperature has to come first, as the two are taken by position.
 */
type DemoDay = Partial<Omit<BauDiarySave, 'weather'>> & { sky: string; temps: [min: number, max: number] }

const own = (count: number, hours = 8): BauStaffRow => ({
  name: 'Eigenes Personal',
  kind: 'own',
  count,
  hours,
})
const sub = (name: string, count: number, hours: number): BauStaffRow => ({ name, kind: 'sub', count, hours })

/** The last working days of the surgery's fitting-out, newest first. */
const DAYS: DemoDay[] = [
  {
    sky: 'Bedeckt',
    temps: [4, 9],
    staff: [own(3), sub('Elektro Seidel', 2, 4.5)],
    workDone: 'Empfangstresen gestellt und ausgerichtet. Einbauschränke in Behandlung 1 und 2 montiert.',
    deliveries: 'Beschläge von Vogt, vollständig.',
    hindrances: 'Estrich im Flur noch feucht, Garderobe kann nicht gestellt werden.',
  },
  {
    sky: 'Regen',
    temps: [3, 8],
    staff: [own(3), sub('Elektro Seidel', 2, 6)],
    workDone: 'Unterkonstruktion für den Tresen befestigt, Wandpaneele im Wartezimmer begonnen.',
    hindrances: 'Estrich im Flur noch feucht.',
  },
  {
    sky: 'Heiter',
    temps: [2, 11],
    staff: [own(4)],
    workDone: 'Korpusse für Behandlung 1 und 2 hochgetragen und verschraubt.',
    deliveries: 'Korpusse aus der Werkstatt, zwei Fahrten.',
  },
  {
    sky: 'Bedeckt',
    temps: [1, 7],
    staff: [own(2)],
    workDone: 'Türzargen gesetzt: Behandlung 1 bis 3, Labor.',
  },
  {
    sky: 'Schneeregen',
    temps: [0, 4],
    staff: [own(2, 6)],
    workDone: 'Türzargen gesetzt: Empfang, Büro, Personalraum.',
    notes: 'Frau Dr. Lindner war da und hat die Farbe der Fronten bestätigt.',
  },
  {
    sky: 'Heiter',
    temps: [-2, 6],
    staff: [own(2), sub('Trockenbau Wirth', 3, 8)],
    workDone: 'Trennwand Labor beplankt, Aussparungen für die Zargen geprüft.',
  },
  {
    sky: 'Bedeckt',
    temps: [1, 5],
    staff: [sub('Trockenbau Wirth', 3, 8)],
    workDone: 'Ständerwerk für Labor und Personalraum gestellt.',
    deliveries: 'Gipsplatten und Profile, auf der Rückseite gelagert.',
  },
  {
    sky: 'Regen',
    temps: [4, 7],
    staff: [own(2, 5)],
    workDone: 'Aufmaß vor Ort, Höhen angezeichnet.',
    hindrances: 'Aufzug bis Mittag gesperrt.',
  },
]

export function addDemoDiary(owner: Session) {
  const caseId = caseNamed(owner, 'Praxis Lindner')!.id
  // Shared by the callbacks below: `map` runs in list order, so each day carries on from the one
  // before it.
  let date = todayIso()
  const written = DAYS.map((day) => {
    // Steps back before it tests, so today itself never gets an entry. Run on a Monday, the first
    // entry falls on the Friday before. Public holidays aren't skipped.
    do date = addDays(date, -1)
    while (weekdayOf(date) === 0 || weekdayOf(date) === 6)
    return { date, day }
  })
  // `reverse` turns round the new array made by `map`, so `DAYS` keeps its order.
  for (const { date: on, day } of written.reverse()) {
    // The short forms are taken out here, so that `body` holds only fields of the diary. What a
    // day leaves out, such as deliveries, is missing from the input as well.
    const { sky, temps, ...body } = day
    const weather = { text: sky, source: 'station', tempMin: temps[0], tempMax: temps[1] }
    saveDay(owner, caseId, on, new Input({ ...body, weather }))
  }
}
