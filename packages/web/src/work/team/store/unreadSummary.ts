import type { UnreadSummary } from '@vandrel/shared/wire/team'
import { computed, ref, shallowRef } from 'vue'
import { isApiError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { teamApi } from '@/api/tables/teamApi'
import { ignoring } from '@/platform/failures'

/* Small, since the frame shows the badge on every screen: the team's store with its socket loads with its screen. */

const NOTHING: UnreadSummary = { unreadTotal: 0, mentioned: false }

const summary = shallowRef<UnreadSummary | null>(null)

/** What the store counts itself, once it knows the channels. */
export const countedUnread = shallowRef<UnreadSummary | null>(null)

/** The store keeps the count fresh by itself. */
export const isTeamStarted = ref(false)

export const teamUnread = computed(() => countedUnread.value ?? summary.value ?? NOTHING)

export async function refreshUnread() {
  const answer = await teamApi.unread().catch(ignoring(isApiError))
  if (answer) summary.value = answer
}

export function forgetUnread() {
  summary.value = countedUnread.value = null
}

onSessionEnd(forgetUnread)
