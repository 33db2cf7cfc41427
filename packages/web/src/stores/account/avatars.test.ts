/*
 * Checks that the avatar store shares one request among all who ask, renews its photos after ten
 * minutes, and keeps nothing across a change of user. Fake timers let the photos age, and a token
 * is set before each test because the store asks nobody without one.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { setToken } from '@/api/client'
import { profileApi } from '@/api/tables/profileApi'
import { holdNextAnswer, sessionOf } from '@/testing/sessions'
import { noNetwork } from '@/testing/failures'
import { useAuthStore } from '../auth'
import { useAvatarsStore } from './avatars'

const fetchPhotos = vi.spyOn(profileApi, 'teamAvatars')
const photoOfMaria = { items: [{ userId: 'maria', dataUrl: 'data:image/png,m' }] }

beforeEach(() => {
  setActivePinia(createPinia())
  setToken('token')
  vi.useFakeTimers()
  fetchPhotos.mockReset().mockResolvedValue(photoOfMaria)
})

it('fetches the photos once for all who ask, and again after ten minutes', async () => {
  const avatars = useAvatarsStore()
  // Looking up a photo starts the load itself and gives undefined until the answer is there. The
  // explicit load below joins that request, hence a single call.
  expect(avatars.photoOf('maria')).toBeUndefined()
  expect(avatars.photoOf('maria')).toBeUndefined()
  await avatars.load()
  expect(avatars.photoOf('maria')).toBe('data:image/png,m')
  expect(fetchPhotos).toHaveBeenCalledTimes(1)

  vi.advanceTimersByTime(5 * 60_000)
  await avatars.load()
  expect(fetchPhotos).toHaveBeenCalledTimes(1)
  // The forced load asks although the photos are only five minutes old, which makes two calls; the
  // plain load ten minutes later makes three.
  await avatars.load(true)
  vi.advanceTimersByTime(10 * 60_000)
  await avatars.load()
  expect(fetchPhotos).toHaveBeenCalledTimes(3)
})

it('asks nobody without a session, and asks again after a failure', async () => {
  const avatars = useAvatarsStore()
  setToken(null)
  avatars.photoOf('maria')
  expect(fetchPhotos).not.toHaveBeenCalled()

  setToken('token')
  fetchPhotos.mockRejectedValueOnce(noNetwork())
  // The failed load resolves rather than throws, and the next lookup may ask again at once.
  await avatars.load()
  avatars.photoOf('maria')
  await avatars.load()
  expect(avatars.photoOf('maria')).toBe('data:image/png,m')
})

it('forgets the photos with the user and ignores what still comes for the former one', async () => {
  const auth = useAuthStore()
  const avatars = useAvatarsStore()
  const held = holdNextAnswer()
  fetchPhotos.mockReset()
  const late = avatars.load()
  // The first request must be on its way before the session changes, or it wouldn't count as the
  // former user's.
  await held.asked

  await auth.setSession(sessionOf('tom'))
  fetchPhotos.mockResolvedValueOnce({ items: [{ userId: 'tom', dataUrl: 'data:image/png,t' }] })
  const current = avatars.load()
  // The former user's photos arrive while the new user's load is running; only the entry for the
  // new one may remain.
  held.answer(photoOfMaria)
  await Promise.all([late, current])
  expect([...avatars.photos.keys()]).toEqual(['tom'])

  await auth.logout()
  expect(avatars.photos.size).toBe(0)
})
