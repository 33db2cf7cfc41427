/*
 * Reads and changes the signed-in user's profile, appearance, learned habits, writing style and
 * picture, and lists the team's pictures. Each call stands alone and keeps nothing here, so a
 * caller holding an older profile must replace it with the answer or read it again.
 */
import type { AppearancePrefs } from '@vandrel/shared'
import type { ProfileChange, SavedAppearance, ServerProfile, TeamAvatar } from '@vandrel/shared/wire/profile'
import { apiRequest } from '../client'
import { post } from '../post'

/** The signed-in user's own profile, which follows them to every device. */
export const profileApi = {
  get: (signal?: AbortSignal) => apiRequest<ServerProfile>('GET', '/api/profile', { signal }),
  update: (body: ProfileChange) => apiRequest<ServerProfile>('PUT', '/api/profile', { body }),
  reset: () => apiRequest('DELETE', '/api/profile'),

  appearance: (signal?: AbortSignal) =>
    apiRequest<SavedAppearance>('GET', '/api/profile/appearance', { signal }),
  // Takes just the preferences that changed, though the method is PUT.
  updateAppearance: (patch: Partial<AppearancePrefs>) =>
    apiRequest<SavedAppearance>('PUT', '/api/profile/appearance', { body: patch }),

  // Has no answer type, so the caller must check what it gets.
  onboarding: (signal?: AbortSignal) => apiRequest('GET', '/api/profile/onboarding', { signal }),

  // False and undefined both become null, so only a true flag is sent as a value: `{ usage: true
  // }` gives `all: null` and `usage: true`. Without an argument neither is set.
  forgetLearned: ({ all, usage }: { all?: boolean; usage?: boolean } = {}) =>
    apiRequest<{ deleted: number }>('DELETE', '/api/profile/learned', {
      query: { all: all || null, usage: usage || null },
    }),
  learnStyle: () => post<{ text: string }>('/api/profile/style', undefined, 'same'),
  forgetStyle: () => apiRequest('DELETE', '/api/profile/style'),

  setAvatar: (dataUrl: string) => apiRequest('PUT', '/api/profile/avatar', { body: { dataUrl } }),
  removeAvatar: () => apiRequest('DELETE', '/api/profile/avatar'),
  teamAvatars: (signal?: AbortSignal) =>
    apiRequest<{ items: TeamAvatar[] }>('GET', '/api/team/avatars', { signal }),
}
