import { createRouter, createWebHistory, START_LOCATION } from 'vue-router'
import { api } from '@/api/tables/api'
import { loadAllIcons } from '@/design/icons/iconTable'
import { isLoadFailure } from '@/platform/failures'
import { useProfileStore } from '@/stores/account/profile'
import { useAuthStore } from '@/stores/auth'
import { closeConfirm } from '@/stores/confirm'
import { toastError } from '@/stores/toasts'
import { setPageTitle } from './pageTitle'
import { reloadOnce } from './reloadOnce'
import { pathAfterSignIn, routes, startPathRedirect } from './routes'
import { settingsPath } from './settingsPages'

export { areaRoutes, baseRoutes, routes, safeRedirect } from './routes'

/** Where an unfinished sign-in setup is completed; until then it is the only screen. */
export const SETUP_PATH = settingsPath('konto')

export const router = createRouter({
  history: createWebHistory('/'),
  routes,
  scrollBehavior(to, from, savedPosition) {
    if (savedPosition) return savedPosition
    if (to.path === from.path || (to.meta.chat && from.meta.chat)) return false
    return { top: 0 }
  },
})

// A question of the screen that one leaves would stand over the next one. A new conversation only gets its address.
router.beforeEach((to, from) => {
  const isSameScreen = to.path === from.path || (from.path === '/' && to.name === 'chat-c')
  if (!isSameScreen) closeConfirm()
})

router.beforeEach(async (to, from) => {
  const auth = useAuthStore()
  if (!auth.ready) await auth.init()

  if (to.meta.public) {
    return to.name === 'login' && auth.isAuthenticated
      ? pathAfterSignIn(to.query.redirect, auth.user?.id)
      : true
  }
  if (!auth.isAuthenticated) {
    return { name: 'login', query: to.fullPath === '/' ? {} : { redirect: to.fullPath } }
  }
  // It may have been completed on another device.
  if (to.path !== SETUP_PATH && !(await auth.completeSetup())) return SETUP_PATH

  const isFirst = from === START_LOCATION || from.name === 'login'
  if (isFirst && to.path === '/') {
    const profile = useProfileStore()
    await profile.init()
    return startPathRedirect(to, isFirst, profile.startPath) ?? true
  }
  return true
})

// All icons arrive together with the screen, so that none pops in later. The sign-in brings its own.
router.beforeEach((to) => {
  if (to.name !== 'login') void loadAllIcons()
})
router.beforeResolve((to) => (to.name === 'login' ? undefined : loadAllIcons()))

// A navigation that led nowhere, such as to the page already shown, leaves the screen its own title.
router.afterEach((to, _from, failure) => {
  if (!failure) setPageTitle(to.meta.title)
})

router.onError(async (error, to, from) => {
  if (from !== START_LOCATION && isLoadFailure(error)) {
    // Without a connection no newer version can come, and the browser's error page would take the app's place.
    const failure = await api.health().then(
      () => null,
      (unreached: unknown) => unreached,
    )
    if (router.currentRoute.value !== from) return // on a slow line, the user has gone elsewhere meanwhile
    if (failure) return toastError(failure)
  }
  reloadOnce(error, to.fullPath)
})
