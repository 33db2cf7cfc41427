/*
 * Defines what a device remembers about its user and turns untyped data into such a profile. The
 * two lists are the source for both the types and the checks at run time, so an entry added there
 * reaches both. Whatever comes from storage, the server or a setting passes through
 * `normalizeLocalProfile`, which never fails but puts a default in place of each value it does not
 * accept. Nothing here reads or writes storage.
 */
import { federalStates, isRecord, type FederalStateCode } from '@vandrel/shared'

/** What `/` may lead to on the first visit. */
export const START_AREAS = [
  { key: 'chat', label: 'Pendro', path: '/' },
  { key: 'heute', label: 'Heute', path: '/heute' },
  { key: 'ablage', label: 'Ablage', path: '/ablage' },
  { key: 'projekte', label: 'Projekte', path: '/projekte' },
  { key: 'kalender', label: 'Kalender', path: '/kalender' },
  { key: 'postfach', label: 'Postfach', path: '/postfach' },
  { key: 'formulare', label: 'Formulare', path: '/formulare' },
  { key: 'ablaeufe', label: 'Abläufe', path: '/ablaeufe' },
  { key: 'dokumente', label: 'Dokumente', path: '/dokumente' },
  { key: 'aktionen', label: 'Aktionen', path: '/aktionen' },
  { key: 'team', label: 'Team', path: '/team' },
  { key: 'suche', label: 'Suche', path: '/suche' },
] as const

export type StartArea = (typeof START_AREAS)[number]['key']

/** What the assistant may learn and use on this device. */
export const LEARN_TOGGLES = [
  { key: 'routines', label: 'Routinen & Orte', hint: 'Welche Dinge Du wann erledigst' },
  { key: 'style', label: 'Schreibstil & Anrede', hint: 'Damit Antworten klingen wie Du' },
  { key: 'vocab', label: 'Wortschatz für Sprache', hint: 'Namen und Fachwörter, die Du oft sagst' },
  { key: 'geo', label: 'Standort (nur Baustellen)', hint: 'Beim Erfassen, nie im Hintergrund' },
  { key: 'calendar', label: 'Kalender lesen', hint: 'Termine für Fristen und Erinnerungen' },
] as const

/**
 * A new toggle becomes a required field of the profile, so the compiler then asks for its default
 * and for its line in `normalizeLocalProfile`.
 */
type LearnSwitches = Record<(typeof LEARN_TOGGLES)[number]['key'], boolean>

/** How this device treats its user. */
export interface LocalProfile extends LearnSwitches {
  anrede: 'du' | 'sie'
  view: 'grid' | 'list'
  startArea: StartArea
  /** Decides on the holidays. */
  state: FederalStateCode
  /** A photo as a data address. */
  avatar: string | null
}

/**
 * Stored with each record as `v`. Values from elsewhere that are to be normalized need it as well,
 * or a start area of `heute` is taken for an old one and becomes `chat`.
 */
export const PROFILE_VERSION = 2

/**
 * Shared by all who need a default, hence frozen; the store spreads it into an object of its own
 * before changing anything. All values are primitives, so the shallow freeze covers them.
 */
export const LOCAL_PROFILE_DEFAULTS: Readonly<LocalProfile> = Object.freeze({
  anrede: 'du',
  view: 'grid',
  startArea: 'chat',
  state: 'NW',
  routines: true,
  style: true,
  vocab: true,
  geo: true,
  calendar: false,
  avatar: null,
})

const START_AREA_KEYS = START_AREAS.map(({ key }) => key)
const STATE_CODES = federalStates.map(({ code }) => code)

/** A complete, valid profile out of anything that was stored or chosen. */
export function normalizeLocalProfile(value: unknown): LocalProfile {
  // Anything but a record counts as an empty one, which gives the defaults throughout.
  const given = isRecord(value) ? value : {}

  function oneOf<Key extends keyof LocalProfile>(
    key: Key,
    allowed: readonly LocalProfile[Key][],
  ): LocalProfile[Key] {
    // Compares strictly: the text 'false' for `geo` matches neither boolean and gives the default,
    // true. A real false is found and stays, because `??` replaces only null and undefined; `||`
    // would switch it on again.
    return allowed.find((candidate) => candidate === given[key]) ?? LOCAL_PROFILE_DEFAULTS[key]
  }
  const isOn = (key: keyof LearnSwitches) => oneOf(key, [true, false])
  // Before version 2 the day was everybody's start; who wants it today has chosen it.
  const wasNeverChosen = given.v !== PROFILE_VERSION && given.startArea === 'heute'

  // Names each field instead of spreading `given`, so that `v`, `userId` and `others` of a stored
  // record don't get into the profile. Who stores the result must add `v` again.
  return {
    anrede: oneOf('anrede', ['du', 'sie']),
    view: oneOf('view', ['grid', 'list']),
    startArea: wasNeverChosen ? 'chat' : oneOf('startArea', START_AREA_KEYS),
    state: oneOf('state', STATE_CODES),
    routines: isOn('routines'),
    style: isOn('style'),
    vocab: isOn('vocab'),
    geo: isOn('geo'),
    calendar: isOn('calendar'),
    avatar: typeof given.avatar === 'string' && given.avatar.startsWith('data:image/') ? given.avatar : null,
  }
}

/**
 * A normalized profile always finds its entry; the first one only serves a key that is not in the
 * list.
 */
export const startAreaOf = ({ startArea }: LocalProfile) =>
  START_AREAS.find(({ key }) => key === startArea) ?? START_AREAS[0]

/** The profile in words, for the page that shows what this device keeps. */
export function describeLocalProfile(profile: LocalProfile): { label: string; value: string }[] {
  const onOrOff = (isOn: boolean) => (isOn ? 'an' : 'aus')
  const learnRow = (wanted: keyof LearnSwitches) => ({
    label: LEARN_TOGGLES.find(({ key }) => key === wanted)?.label ?? wanted,
    value: onOrOff(profile[wanted]),
  })
  // The rows come in the order in which they are shown. Of the photo only its presence is told,
  // not the long data address.
  return [
    { label: 'Anrede', value: profile.anrede === 'sie' ? 'Sie' : 'Du' },
    { label: 'Bevorzugte Ansicht', value: profile.view === 'list' ? 'Liste' : 'Kacheln' },
    { label: 'Startbereich', value: startAreaOf(profile).label },
    {
      label: 'Bundesland (Feiertage)',
      value: federalStates.find(({ code }) => code === profile.state)?.name ?? profile.state,
    },
    learnRow('vocab'),
    learnRow('geo'),
    learnRow('calendar'),
    { label: 'Profilfoto', value: profile.avatar ? 'gespeichert' : 'keins' },
  ]
}
