import { computed } from 'vue'
import { useRouter } from 'vue-router'
import { isRoutable } from '@/router/isRoutable'
import { NAV_VIEWS, visibleViews } from '@/router/navViews'
import { useAppliedPacks } from '@/stores/account/appliedPacks'
import { useSpacesStore } from '@/stores/account/spaces'
import { useAuthStore } from '@/stores/auth'

/** The views that this user sees, in menu order. */
export function useVisibleViews() {
  const router = useRouter()
  const auth = useAuthStore()
  const packs = useAppliedPacks()
  const spaces = useSpacesStore()
  if (auth.isAdmin) void spaces.load()
  return computed(() =>
    visibleViews(
      (path) => isRoutable(router, path),
      NAV_VIEWS,
      packs.value,
      auth.isAdmin && !spaces.inPersonal, // nobody else is there to be looked after
      !auth.canWrite,
    ),
  )
}
