import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { currentToken } from '@/api/client'
import { isApiError } from '@/api/errors'
import { profileApi } from '@/api/tables/profileApi'
import { onSessionEnd } from '@/api/session'
import { reportUnless } from '@/platform/failures'

const FRESH_MS = 10 * 60 * 1000

/** Photos of the firm's members. */
export const useAvatarsStore = defineStore('avatars', () => {
  /** User id to photo as a data URL; replaced whole, so that everything showing one follows. */
  const photos = shallowRef<ReadonlyMap<string, string>>(new Map())
  let loadedAt: number | undefined
  let running: Promise<void> | undefined

  /** All who ask while it runs share one load. A failed one changes nothing. */
  function load(force = false): Promise<void> {
    if (!currentToken()) return Promise.resolve()
    if (running) return running
    if (!force && loadedAt !== undefined && Date.now() - loadedAt < FRESH_MS) return Promise.resolve()
    const load = fetchPhotos().finally(() => {
      if (running === load) running = undefined
    })
    return (running = load)
  }

  async function fetchPhotos() {
    try {
      const { items } = await profileApi.teamAvatars()
      if (!Array.isArray(items)) return // something else than the server has answered
      photos.value = new Map(items.map(({ userId, dataUrl }) => [userId, dataUrl]))
      loadedAt = Date.now()
    } catch (error) {
      reportUnless(error, isApiError) // the initials stay; whoever next asks for a photo tries again.
    }
  }

  /** The photo known now; the first question for one fetches them all. */
  function photoOf(userId: string | null | undefined): string | undefined {
    if (!userId) return undefined
    if (loadedAt === undefined) void load()
    return photos.value.get(userId)
  }

  /** Shows the user's own new photo at once, or none. */
  function setOwn(userId: string, dataUrl: string | null | undefined) {
    const next = new Map(photos.value)
    if (dataUrl) next.set(userId, dataUrl)
    else next.delete(userId)
    photos.value = next
  }

  function reset() {
    photos.value = new Map()
    loadedAt = undefined
    running = undefined
  }
  onSessionEnd(reset)

  return { photos, load, photoOf, setOwn, reset }
})
