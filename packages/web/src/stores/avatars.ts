import { defineStore } from 'pinia'
import { shallowRef, watch } from 'vue'
import { currentToken } from '@/api/client'
import { profileApi } from '@/api/tables/profileApi'
import { currentSession } from '@/api/session'
import { useAuthStore } from './auth'

const FRESH_MS = 10 * 60 * 1000

/** Photos of the firm's members. */
export const useAvatarsStore = defineStore('avatars', () => {
  const auth = useAuthStore()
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
    const session = currentSession()
    try {
      const { items } = await profileApi.teamAvatars()
      if (session !== currentSession()) return
      photos.value = new Map(items.map(({ userId, dataUrl }) => [userId, dataUrl]))
      loadedAt = Date.now()
    } catch {
      // The initials stay; whoever next asks for a photo tries again.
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

  // Another firm, another team.
  watch(() => [auth.user?.id, auth.tenant?.id].join(), reset, { flush: 'sync' })

  return { photos, load, photoOf, setOwn, reset }
})
