import { APPEARANCE_DEFAULTS, normalizeAppearance, type AppearancePrefs } from '@vandrel/shared'
import type { SavedAppearance, ServerProfile, TeamAvatar } from '@vandrel/shared/wire/profile'
import { serverTable } from '../core/server'
import { userTable, type Session } from '../core/session'
import type { Subject } from '../core/subject'
import { readInput, type Input } from '../http/input'
import { invalid, needsAi } from '../http/refusal'
import { colleaguesOf } from '../people/colleagues'

/** How someone works in one space. */
interface Profile {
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
interface Appearance {
  id: string
  prefs: AppearancePrefs
  updatedAt: string
}

interface Avatar {
  id: string
  dataUrl: string
}

const AVATAR_MAX_CHARACTERS = 1_000_000

const profiles = userTable<Profile>('profiles')
const appearances = serverTable<Appearance>('appearances')
const avatars = serverTable<Avatar>('avatars')

export const profileOf = (session: Session) =>
  profiles(session).get(session.account.id) ?? newProfile(session.account.id)

export default {
  guestsMayWrite: ['/profile'],
  openDuringSetup: ['/profile', '/team/avatars'],

  routes(api, server) {
    api.get('/profile', (c) => c.json(describe(profileOf(c.var.session))))

    api.put('/profile', async (c) => {
      const before = profileOf(c.var.session)
      return c.json(
        describe(profiles(c.var.session).put({ ...before, ...readChanges(await readInput(c), before) })),
      )
    })

    api.delete('/profile', (c) => {
      profiles(c.var.session).remove(profileOf(c.var.session).id)
      return c.body(null, 204)
    })

    api.get('/profile/appearance', (c) => {
      const saved = appearances(server).get(c.var.session.account.id)
      return c.json({
        prefs: saved?.prefs ?? APPEARANCE_DEFAULTS,
        updatedAt: saved?.updatedAt ?? null,
      } satisfies SavedAppearance)
    })

    api.put('/profile/appearance', async (c) => {
      const { values } = await readInput(c)
      const { id } = c.var.session.account
      const prefs = normalizeAppearance({ ...appearances(server).get(id)?.prefs, ...values })
      const saved = appearances(server).put({ id, prefs, updatedAt: new Date().toISOString() })
      return c.json({ prefs: saved.prefs, updatedAt: saved.updatedAt } satisfies SavedAppearance)
    })

    api.put('/profile/avatar', async (c) => {
      const dataUrl = (await readInput(c)).text('dataUrl', { label: 'Das Foto', max: AVATAR_MAX_CHARACTERS })
      if (!/^data:image\/(png|jpeg|webp);base64,[\w+/=]+$/.test(dataUrl)) {
        throw invalid('dataUrl', 'Dieses Foto wird nicht unterstützt.')
      }
      avatars(server).put({ id: c.var.session.account.id, dataUrl })
      return c.body(null, 204)
    })

    api.delete('/profile/avatar', (c) => {
      avatars(server).remove(c.var.session.account.id)
      return c.body(null, 204)
    })

    api.get('/profile/onboarding', (c) => c.json({ onboardedAt: profileOf(c.var.session).onboardedAt }))
    api.delete('/profile/learned', (c) => c.json({ deleted: 0 }))
    api.post('/profile/style', needsAi)
    api.delete('/profile/style', (c) => c.body(null, 204))

    api.get('/team/avatars', (c) => {
      const photos = colleaguesOf(c.var.session).flatMap(
        ({ account }) => avatars(server).get(account.id) ?? [],
      )
      return c.json({ items: photos.map(({ id, dataUrl }): TeamAvatar => ({ userId: id, dataUrl })) })
    })
  },
} satisfies Subject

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
  if (input.has('onboarded')) changes.onboardedAt = input.flag('onboarded') ? now : null
  if (input.has('tourDone')) changes.tourDoneAt = input.flag('tourDone') ? now : null
  return changes
}

function readPrivacy(input: Input): Partial<Profile['privacy']> {
  const given = Object(input.values.privacy) as Record<string, unknown>
  const known = (['routines', 'style', 'place'] as const).filter((key) => typeof given[key] === 'boolean')
  return Object.fromEntries(known.map((key) => [key, given[key]]))
}

function describe({ id: _id, offlineStock, ...profile }: Profile): ServerProfile {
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
