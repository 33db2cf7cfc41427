/*
 * Keeps how a person works in one space and puts together the description that the app shows.
 * Stored rows are read through profileOf, which fills gaps with defaults, and changed through
 * changeProfile, which writes the whole profile back. Requests first pass through readChanges,
 * which picks out the fields that were sent. The description joins the profile with two other
 * sources: the marks that count how often an action was used, and the places learned from filing.
 */
import {
  PRIVACY_DEFAULTS,
  PROFILE_JOBS,
  PROFILE_ROLES,
  WORKPLACES,
  type ProfileOption,
} from '@vandrel/shared'
import type { ProfilePrivacy, ServerProfile } from '@vandrel/shared/wire/profile'
import { actionMarks } from '../actions/actionMarks'
import { libraryOf } from '../actions/library'
import { userTable, wholeFirm, type Session } from '../core/session'
import { learned } from '../filing/learnedPlaces'
import type { Input } from '../http/input'

/** How someone works in one space. */
interface Profile {
  id: string
  role: string | null
  jobs: string[]
  workplaces: string[]
  salutation: 'du' | 'sie'
  inputPreference: 'tippen' | 'sprechen'
  startView: string | null
  privacy: ProfilePrivacy
  habits: NonNullable<ServerProfile['habits']>
  /** The writing style in words. */
  style: { text: string } | null
  /**
   * Null until the step is done, and null again when a request sends the flag as false.
   */
  onboardedAt: string | null
  tourDoneAt: string | null
}

const MOST_LEARNED = 50
const TOP_ACTIONS = 5

/** Work at these places is often work without a network. */
const AWAY_FROM_OFFICE = ['unterwegs', 'baustelle']

export const profiles = userTable<Profile>('profiles')

const newProfile = (id: string): Profile => ({
  id,
  role: null,
  jobs: [],
  workplaces: [],
  salutation: 'du',
  inputPreference: 'tippen',
  startView: null,
  privacy: PRIVACY_DEFAULTS,
  habits: [],
  style: null,
  onboardedAt: null,
  tourDoneAt: null,
})

/**
 * The stored row comes second and so wins over the defaults. Someone without a row gets the plain
 * defaults, and nothing is written by reading.
 */
export const profileOf = (session: Session): Profile => ({
  ...newProfile(session.account.id), // also completes a profile that an earlier version has written
  ...profiles(session).get(session.account.id),
})

/**
 * Replaces top-level fields as a whole: a new jobs list takes the place of the old one. Parts of
 * privacy have to be merged beforehand, as readChanges does.
 */
export const changeProfile = (session: Session, changes: Partial<Profile>) =>
  profiles(session).put({ ...profileOf(session), ...changes })

export function readChanges(input: Input, before: Profile): Partial<Profile> {
  const now = new Date().toISOString()
  // Holds a key only for what was sent. An absent field must not appear here even as undefined,
  // since the spread in changeProfile would overwrite the stored value with it.
  const changes: Partial<Profile> = {}
  if (input.has('role')) changes.role = input.optionalText('role')
  if (input.has('jobs')) changes.jobs = input.texts('jobs')
  if (input.has('workplaces')) changes.workplaces = input.texts('workplaces')
  if (input.has('salutation')) changes.salutation = input.oneOf('salutation', ['du', 'sie'])
  if (input.has('inputPreference')) {
    changes.inputPreference = input.oneOf('inputPreference', ['tippen', 'sprechen'])
  }
  if (input.has('startView')) changes.startView = input.optionalText('startView')
  // Merged with the earlier settings, so sending place alone leaves routines and style as they
  // were.
  if (input.has('privacy')) changes.privacy = { ...before.privacy, ...readPrivacy(input.part('privacy')) }
  // The client sends a flag, but the time is the server's. Sending true again moves it to now.
  if (input.has('onboarded')) changes.onboardedAt = input.flag('onboarded') ? now : null
  if (input.has('tourDone')) changes.tourDoneAt = input.flag('tourDone') ? now : null
  return changes
}

function readPrivacy(input: Input): Partial<ProfilePrivacy> {
  // Leaves out what wasn't sent, so that no missing switch is taken for one that is off.
  const given = (['routines', 'style', 'place'] as const).filter((key) => input.has(key))
  return Object.fromEntries(given.map((key) => [key, input.flag(key)]))
}

/** Forgets what one person taught, or what all did; gives the number. */
export function forgetLearned(session: Session, ofAll: boolean): number {
  const all = learned(wholeFirm(session)) // also what leads to folders that are closed to them
  const rows = ofAll ? all.list() : all.where('taughtBy', session.account.id)
  // Walks over a copy, so that removing rows can't disturb the loop.
  for (const { id } of [...rows]) all.remove(id)
  return rows.length
}

export function forgetHabits(session: Session) {
  // Habits are in the profile, the use of actions in the marks; both have to go. The marks stay as
  // rows, because they also hold the favourites.
  changeProfile(session, { habits: [] })
  for (const marks of actionMarks(session).list(({ uses }) => uses > 0)) {
    actionMarks(session).put({ ...marks, uses: 0, lastUsedAt: undefined })
  }
}

async function topActionsOf(session: Session) {
  const { actions } = await libraryOf(session)
  return actionMarks(session)
    .list(({ uses }) => uses > 0)
    .sort((one, other) => other.uses - one.uses)
    .flatMap(({ id, uses, favorite }) => {
      // An action that the library no longer has gives no title and is dropped. This happens
      // before the cut, so the next one moves up and fills the five places.
      const title = actions.find((action) => action.id === id)?.title
      return title ? { id, title, uses, favorite } : []
    })
    .slice(0, TOP_ACTIONS)
}

/**
 * Labels come in the order of the options, not in that of the person's choice. A value without an
 * option is left out, and no match gives an empty text.
 */
const labelsOf = (options: readonly ProfileOption[], values: readonly string[]) =>
  options
    .filter(({ value }) => values.includes(value))
    .map(({ label }) => label)
    .join(', ')

function knownOf({ role, jobs, workplaces, salutation, style }: Profile) {
  const known = [
    { label: 'Deine Rolle', icon: 'user', value: labelsOf(PROFILE_ROLES, role ? [role] : []) },
    { label: 'Was Du erledigst', icon: 'list-check', value: labelsOf(PROFILE_JOBS, jobs) },
    { label: 'Wo Du arbeitest', icon: 'building', value: labelsOf(WORKPLACES, workplaces) },
    { label: 'Anrede', icon: 'comment', value: salutation === 'sie' ? 'Sie' : 'Du' },
    { label: 'Dein Schreibstil', icon: 'pen', value: style?.text ?? '' },
  ]
  // Lines without a value are hidden. The salutation always has one, so even a new profile shows
  // that line.
  return known.filter(({ value }) => value)
}

export async function describeProfile(session: Session): Promise<ServerProfile> {
  // The id is taken out so that the spread below doesn't send it along; it is still needed to tell
  // whose correction each learned place was.
  const { id, ...profile } = profileOf(session)
  // total counts all rows, while items stops at the first 50 of the reversed list.
  const items = learned(session).list().reverse()
  return {
    ...profile,
    hints: {
      salutation: profile.salutation,
      startView: profile.startView,
      offlineStock: profile.workplaces.some((place) => AWAY_FROM_OFFICE.includes(place)),
    },
    knows: knownOf({ id, ...profile }),
    topActions: await topActionsOf(session),
    learned: {
      total: items.length,
      items: items
        .slice(0, MOST_LEARNED)
        .map(({ signal, target, taughtBy }) => ({ signal, target, byYou: taughtBy === id })),
    },
  }
}
