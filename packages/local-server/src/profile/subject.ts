/*
 * Serves a person's own profile, appearance and photo, and the photos of their colleagues. The
 * profile belongs to one space and is handled by the functions in profiles; appearance and photo
 * lie in tables of the server, keyed by account id, and so are the same in every space. Routes
 * that change the profile read the stored state first and lay the sent fields over it. Deletions
 * that touch several tables run inside together.
 */
import { APPEARANCE_DEFAULTS, normalizeAppearance, type AppearancePrefs } from '@vandrel/shared'
import type { SavedAppearance, TeamAvatar } from '@vandrel/shared/wire/profile'
import { serverTable } from '../core/server'
import { together } from '../core/session'
import type { Subject } from '../core/subject'
import { isAdminRole } from '../core/tenants'
import { readInput } from '../http/input'
import { forbidden, invalid, notHere } from '../http/refusal'
import { colleaguesOf, isKnownTo } from '../people/colleagues'
import { addDemoProfiles } from './demoProfiles'
import {
  changeProfile,
  describeProfile,
  forgetHabits,
  forgetLearned,
  profileOf,
  profiles,
  readChanges,
} from './profiles'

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

/**
 * Counts the characters of the data URL. Base64 needs 4 characters for 3 bytes, so this allows a
 * picture of roughly 750,000 bytes.
 */
const AVATAR_MAX_CHARACTERS = 1_000_000

const appearances = serverTable<Appearance>('appearances')
const avatars = serverTable<Avatar>('avatars')

export default {
  guestsMayWrite: ['/profile'],
  openDuringSetup: ['/profile', '/team/avatars'],

  routes(api, server) {
    api.get('/profile', async (c) => c.json(await describeProfile(c.var.session)))

    api.put('/profile', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      // The stored profile goes into readChanges because the privacy switches are merged with it.
      changeProfile(session, readChanges(input, profileOf(session)))
      return c.json(await describeProfile(session))
    })

    api.delete('/profile', (c) => {
      const { session } = c.var
      together(session, () => {
        // Has to run before the row is removed: forgetHabits writes the profile back with empty
        // habits, and afterwards that would create a new row.
        forgetHabits(session)
        profiles(session).remove(session.account.id)
        // False limits this to what the person taught; the corrections of others stay.
        forgetLearned(session, false)
      })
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
      // The sent values win over the saved ones, and normalizeAppearance sees the merged result.
      // With nothing saved yet, the spread of undefined adds nothing.
      const prefs = normalizeAppearance({ ...appearances(server).get(id)?.prefs, ...values })
      const saved = appearances(server).put({ id, prefs, updatedAt: new Date().toISOString() })
      return c.json({ prefs: saved.prefs, updatedAt: saved.updatedAt } satisfies SavedAppearance)
    })

    api.put('/profile/avatar', async (c) => {
      const dataUrl = (await readInput(c)).text('dataUrl', { label: 'Das Foto', max: AVATAR_MAX_CHARACTERS })
      // Takes PNG, JPEG and WebP as base64 from start to end of the text. Other types, such as
      // SVG, and links to a picture are refused.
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

    api.delete('/profile/learned', (c) => {
      const { session } = c.var
      const ofAll = c.req.query('all') === 'true'
      // Forgetting for the whole firm is for admin roles. The check comes first, so a refused
      // request hasn't cleared any habits either.
      if (ofAll && !isAdminRole(session.role)) throw forbidden()
      // Clears the caller's own habits and counts, even when all=true is sent as well. The number
      // in the answer covers learned places alone.
      if (c.req.query('usage') === 'true') forgetHabits(session)
      return c.json({ deleted: together(session, () => forgetLearned(session, ofAll)) })
    })

    api.post('/profile/style', () => {
      // The route exists so that the app gets an explanation it can show. Deleting a style still
      // works, as that needs no language model.
      throw notHere(
        'Der Server auf diesem Rechner hat kein Sprachmodell, das Deinen Schreibstil lernen könnte.',
      )
    })
    api.delete('/profile/style', (c) => {
      changeProfile(c.var.session, { style: null })
      return c.body(null, 204)
    })

    api.get('/team/avatars', (c) => {
      // Narrowed to colleagues the caller may know. Those without a photo give an empty list in
      // flatMap and so disappear from the answer.
      const photos = colleaguesOf(c.var.session)
        .filter(isKnownTo(c.var.session))
        .flatMap(({ account }) => avatars(server).get(account.id) ?? [])
      return c.json({ items: photos.map(({ id, dataUrl }): TeamAvatar => ({ userId: id, dataUrl })) })
    })
  },

  addDemo: addDemoProfiles,
} satisfies Subject
