/*
 * Serves what a signed-in person sets about themselves, in two scopes. Profiles are stored under
 * the membership id, so one account has a separate profile in each space, while appearance and
 * avatar hang on the account id and follow the person everywhere. Reading stores nothing: until
 * the first write, the answers are built from defaults. Profile and appearance writes merge the
 * given fields into what was there, whereas a new avatar replaces the old one. The team route
 * joins avatars back to the members of the caller's space.
 */
import { Hono } from 'hono'
import { APPEARANCE_DEFAULTS, normalizeAppearance, type AppearancePrefs } from '@vandrel/shared'
import { currentMembership, membershipId } from '../accounts/accounts'
import type { Session, SignedIn } from '../accounts/session'
import { readInput, type Input } from '../http/input'
import { invalid } from '../http/refusal'
import type { Server } from '../server'

/** How someone works in one space. */
export interface Profile {
  id: string
  role: string | null
  jobs: string[]
  workplaces: string[]
  salutation: 'du' | 'sie'
  inputPreference: 'tippen' | 'sprechen'
  startView: string | null
  offlineStock: boolean
  privacy: { routines: boolean; style: boolean; place: boolean }
  onboardedAt: string | null
  tourDoneAt: string | null
}

/** What belongs to the person in every space. */
export interface Appearance {
  id: string
  prefs: AppearancePrefs
  updatedAt: string
}

/**
 * The id is the account's. The picture itself sits in the data URL, so no separate file has to be
 * kept in step.
 */
export interface Avatar {
  id: string
  dataUrl: string
}

/**
 * Counts characters of the data URL, not bytes of the picture. Base64 spends four characters on
 * three bytes, so this allows pictures of just under 750,000 bytes.
 */
const AVATAR_MAX_CHARACTERS = 1_000_000

export function profileRoutes({ records }: Server) {
  const routes = new Hono<SignedIn>()
  const profileOf = ({ account, tenant }: Session): Profile => {
    const id = membershipId(tenant.id, account.id)
    return records.get('profiles', id) ?? newProfile(id)
  }

  routes.get('/', (c) => c.json(describe(profileOf(c.var.session))))

  routes.put('/', async (c) => {
    // Needed twice: it fills in whatever the request leaves out, and readChanges merges single
    // privacy switches into it.
    const before = profileOf(c.var.session)
    return c.json(
      describe(records.put('profiles', { ...before, ...readChanges(await readInput(c), before) })),
    )
  })

  routes.delete('/', (c) => {
    // Works without a stored profile too, because the default one carries the same id. The next
    // read starts from the defaults again.
    records.remove('profiles', profileOf(c.var.session).id)
    return c.body(null, 204)
  })

  routes.get('/appearance', (c) => {
    const saved = records.get('appearances', c.var.session.account.id)
    // A null updatedAt tells the client that these are defaults and nothing has been saved yet.
    return c.json({ prefs: saved?.prefs ?? APPEARANCE_DEFAULTS, updatedAt: saved?.updatedAt ?? null })
  })

  routes.put('/appearance', async (c) => {
    const { values } = await readInput(c)
    const { id } = c.var.session.account
    // The given values go over the saved ones before normalizing, so a request may carry a single
    // preference without resetting the others.
    const prefs = normalizeAppearance({ ...records.get('appearances', id)?.prefs, ...values })
    const saved = records.put('appearances', { id, prefs, updatedAt: new Date().toISOString() })
    return c.json({ prefs: saved.prefs, updatedAt: saved.updatedAt })
  })

  routes.put('/avatar', async (c) => {
    const dataUrl = (await readInput(c)).text('dataUrl', { label: 'Das Foto', max: AVATAR_MAX_CHARACTERS })
    // Both ends are anchored, so nothing may stand before or after the data URL. Other picture
    // types, such as SVG or GIF, are refused.
    if (!/^data:image\/(png|jpeg|webp);base64,[\w+/=]+$/.test(dataUrl)) {
      throw invalid('dataUrl', 'Dieses Foto wird nicht unterstützt.')
    }
    records.put('avatars', { id: c.var.session.account.id, dataUrl })
    return c.body(null, 204)
  })

  routes.delete('/avatar', (c) => {
    records.remove('avatars', c.var.session.account.id)
    return c.body(null, 204)
  })

  routes.get('/onboarding', (c) => c.json({ onboardedAt: profileOf(c.var.session).onboardedAt }))
  routes.delete('/learned', (c) => c.json({ deleted: 0 }))
  routes.post('/style', (c) =>
    c.json({ text: 'Ich habe noch keine Texte von Dir, aus denen ich Deinen Stil lernen kann.' }),
  )
  routes.delete('/style', (c) => c.body(null, 204))

  return routes
}

export function teamAvatarRoutes(server: Server) {
  const routes = new Hono<SignedIn>()
  routes.get('/avatars', (c) => {
    const { tenant } = c.var.session
    // An avatar names no space, so membership in the caller's space decides which ones are listed.
    const avatars = server.records.list('avatars', ({ id }) => !!currentMembership(server, tenant.id, id))
    return c.json({ items: avatars.map(({ id, dataUrl }) => ({ userId: id, dataUrl })) })
  })
  return routes
}

function newProfile(id: string): Profile {
  return {
    id,
    role: null,
    jobs: [],
    workplaces: [],
    salutation: 'du',
    inputPreference: 'tippen',
    startView: null,
    offlineStock: false,
    privacy: { routines: true, style: true, place: false },
    onboardedAt: null,
    tourDoneAt: null,
  }
}

/**
 * Sets a key just for fields that the request contains. The result is spread over the old profile,
 * so an absent field keeps its value.
 */
function readChanges(input: Input, before: Profile): Partial<Profile> {
  const now = new Date().toISOString()
  const changes: Partial<Profile> = {}
  if (input.has('role')) changes.role = input.optionalText('role')
  if (input.has('jobs')) changes.jobs = input.texts('jobs')
  if (input.has('workplaces')) changes.workplaces = input.texts('workplaces')
  if (input.has('salutation')) changes.salutation = input.oneOf('salutation', ['du', 'sie'])
  if (input.has('inputPreference')) {
    changes.inputPreference = input.oneOf('inputPreference', ['tippen', 'sprechen'])
  }
  if (input.has('startView')) changes.startView = input.optionalText('startView')
  if (input.has('offlineStock')) changes.offlineStock = input.flag('offlineStock')
  if (input.has('privacy')) changes.privacy = { ...before.privacy, ...readPrivacy(input) }
  // The client sends a flag and the server supplies the time. Sending true again moves the time
  // forward, and false clears it to null.
  if (input.has('onboarded')) changes.onboardedAt = input.flag('onboarded') ? now : null
  if (input.has('tourDone')) changes.tourDoneAt = input.flag('tourDone') ? now : null
  return changes
}

function readPrivacy(input: Input): Partial<Profile['privacy']> {
  // Object() turns null or a missing value into an empty object, so the lookups below can't throw.
  // For { place: true, style: 'no' } the result is { place: true }: unknown keys and values that
  // aren't boolean are dropped.
  const given = Object(input.values.privacy) as Record<string, unknown>
  const known = (['routines', 'style', 'place'] as const).filter((key) => typeof given[key] === 'boolean')
  return Object.fromEntries(known.map((key) => [key, given[key]]))
}

/**
 * The shape that clients get: the id is left out and offlineStock moves into the hints, while
 * salutation and startView appear in both places. The learned parts are constant and empty.
 */
function describe({ id: _id, offlineStock, ...profile }: Profile) {
  return {
    ...profile,
    hints: { salutation: profile.salutation, startView: profile.startView, offlineStock },
    knows: [],
    habits: [],
    topActions: [],
    learned: { total: 0, items: [] },
    style: null,
  }
}
