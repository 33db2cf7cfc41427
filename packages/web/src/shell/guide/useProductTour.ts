import type { ServerProfile } from '@vandrel/shared/wire/profile'
import { onMounted, onScopeDispose, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { isApiError } from '@/api/errors'
import { onSessionEnd, sessionOwner } from '@/api/session'
import { profileApi } from '@/api/tables/profileApi'
import { ignoring } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { useChatStore } from '@/stores/chat'
import { onTourEnded, PRODUCT_TOUR_ID, startTour, useGuide } from '@/stores/guide'

export const shouldStartProductTour = (profile: Pick<ServerProfile, 'onboardedAt' | 'tourDoneAt'> | null) =>
  Boolean(profile?.onboardedAt && !profile.tourDoneAt)

/** Shows the product tour once to whoever has just got to know Pendro, and notes its end for all their devices. */
export function useProductTour() {
  const route = useRoute()
  const router = useRouter()
  const guide = useGuide()
  const chat = useChatStore()
  const checks = latest()

  let started = false
  let checking = false
  let notOnboarded = true

  const mayStart = () =>
    !started &&
    !guide.tour &&
    sessionOwner() !== null &&
    route.meta.layout !== 'bare' &&
    route.query.embed !== '1'

  async function check() {
    if (checking || !mayStart()) return
    const run = checks.start()
    checking = true
    const profile = await profileApi
      .get(run.signal)
      .catch(ignoring(isApiError))
      .finally(() => run.isCurrent() && (checking = false))
    if (!profile || !run.isCurrent()) return
    notOnboarded = !profile.onboardedAt
    // Asked again: the user may have started a tour of their own while the answer was under way.
    if (!shouldStartProductTour(profile) || !mayStart()) return
    started = true
    startTour()
  }

  onMounted(() => router.isReady().then(check))
  watch(sessionOwner, check)
  // Getting to know Pendro happens in the chat.
  watch(
    () => chat.busy,
    (isBusy) => !isBusy && notOnboarded && check(),
  )

  onScopeDispose(
    onTourEnded((id) => {
      if (id !== PRODUCT_TOUR_ID) return
      started = true
      void profileApi.update({ tourDone: true }).catch(ignoring(isApiError))
    }),
  )
  onScopeDispose(
    onSessionEnd(() => {
      checks.cancel()
      started = checking = false
      notOnboarded = true
    }),
  )
}
