import { firstNameOf } from '@vandrel/shared'
import type {
  AuthSession,
  FirstPasswordChallenge,
  LoginChallenge,
  SessionTenant,
  SessionUser,
} from '@vandrel/shared/wire/session'
import { defineStore } from 'pinia'
import { computed, ref, watch } from 'vue'
import { accountsApi } from '@/api/tables/accountsApi'
import { api } from '@/api/tables/api'
import { appLoginApi } from '@/api/tables/appLoginApi'
import { onTokenRefreshed, setToken, signalUnauthorized } from '@/api/client'
import { isApiError } from '@/api/errors'
import { peopleApi } from '@/api/tables/peopleApi'
import { beginNextSession, dropPendingAnswers, setSessionOwner, watchSession } from '@/api/session'
import { forgetUserData } from '@/offline/forgetUserData'
import { reportUnless } from '@/platform/failures'
import { isAdminRole } from '@/platform/format'
import { dropWorkerLists } from '@/platform/workerLists'
import { getStoredJson, getStoredText, removeStored, setStoredJson, setStoredText } from '@/platform/storage'
import { runBeforeLogout } from './account/beforeLogout'
import { lockPins } from './chat/keptPins'

export { addBeforeLogout } from './account/beforeLogout'

const TOKEN_KEY = 'zandro.token'
const SESSION_KEY = 'zandro.session'

interface Account {
  user: SessionUser
  tenant: SessionTenant
}

type StoredSession = Partial<Account>

/** Tells a finished sign-in from a challenge that asks for more. */
export const isSession = <Answer extends object>(answer: Answer): answer is Answer & AuthSession =>
  'token' in answer

function forgetUser() {
  forgetUserData()
  dropWorkerLists()
}

export const useAuthStore = defineStore('auth', () => {
  const token = ref<string | null>(null)
  const user = ref<SessionUser | null>(null)
  const tenant = ref<SessionTenant | null>(null)
  const ready = ref(false)
  const loggingIn = ref(false)
  const mustSetup2fa = ref(false)
  const mustPairDevice = ref(false)

  const isAuthenticated = computed(() => !!token.value)
  const firstName = computed(() => firstNameOf(user.value?.name ?? ''))
  const canWrite = computed(() => user.value?.role !== 'guest')
  const isAdmin = computed(() => isAdminRole(user.value?.role))
  const isDeveloper = computed(() => user.value?.developer === true)
  const setupPending = computed(() => mustSetup2fa.value || mustPairDevice.value)

  let isLeaving = false
  let restoring: Promise<void> | undefined

  watch(
    [() => user.value?.id, () => tenant.value?.id],
    ([userId, tenantId = null]) => setSessionOwner(userId ? { userId, tenantId } : null),
    { flush: 'sync', immediate: true },
  )

  // The client has adopted the new token itself.
  onTokenRefreshed((fresh) => {
    if (!token.value) return
    token.value = fresh
    void keepRefreshed(fresh)
  })

  /** Another tab may have signed out, or somebody else in, since: then the device keeps what that tab has stored. */
  async function keepRefreshed(fresh: string) {
    const stored = await getStoredJson<StoredSession>(SESSION_KEY)
    const isOurs = stored?.user?.id === user.value?.id && stored?.tenant?.id === tenant.value?.id
    if (isOurs && token.value === fresh) await setStoredText(TOKEN_KEY, fresh)
  }

  /** Whose session the device keeps: another tab may have signed out, or somebody else in. */
  const keptUserId = async () => (await getStoredJson<StoredSession>(SESSION_KEY))?.user?.id

  /**
   * Whether the session that this device keeps is the one that shows here, and not that of another tab. Who signs out
   * leaves all their tabs. A refusal is meant for one: in another firm, the same user may go on.
   */
  async function keepsSession(isRefused: boolean) {
    const [leaving, refused] = [user.value?.id, token.value]
    const [keptToken, kept] = await Promise.all([getStoredText(TOKEN_KEY), keptUserId()])
    if (isRefused) return keptToken === refused
    return kept ? kept === leaving : !!keptToken
  }

  // Nothing of a user may go on showing here who has left in another tab, or whose session was refused there.
  addEventListener('storage', async ({ key, oldValue, newValue }) => {
    const isRefused = key === TOKEN_KEY && !newValue && oldValue === token.value
    const hasLeft = key === SESSION_KEY && user.value && user.value.id !== (await keptUserId())
    if (isRefused || hasLeft) signalUnauthorized()
  })

  /** Takes over the session that began in another tab; false when there is none. */
  async function joinOtherTab(): Promise<boolean> {
    if (token.value || !(await keptUserId()) || token.value) return false
    setSetupFlags({}) // they may still be those of whoever was signed in here before
    await restore()
    return isAuthenticated.value
  }

  const isSignedInAs = (account: Account) =>
    user.value?.id === account.user.id && tenant.value?.id === account.tenant.id

  function show(account: Account) {
    user.value = account.user
    tenant.value = account.tenant
  }

  /** Changes over to a session at once. Where it goes on as the same user and tenant, late work stays valid. */
  function adopt(session: AuthSession) {
    const isSameAccount = isSignedInAs(session)
    if (!isSameAccount || isLeaving) beginNextSession()
    if (!isSameAccount) forgetUser()
    if (user.value?.id !== session.user.id) setSetupFlags({})
    isLeaving = false
    token.value = session.token
    setToken(session.token)
    show(session)
  }

  function setSetupFlags(session: Pick<AuthSession, 'mustSetup2fa' | 'mustPairDevice'>) {
    mustSetup2fa.value = session.mustSetup2fa === true
    mustPairDevice.value = session.mustPairDevice === true
  }

  async function persist() {
    const isSameSession = watchSession()
    // The account first: a tab that waits at the sign-in enters with it as soon as it hears of the token.
    if (user.value && tenant.value)
      await setStoredJson(SESSION_KEY, { user: user.value, tenant: tenant.value })
    if (!isSameSession() || !token.value) return
    if (await setStoredText(TOKEN_KEY, token.value)) return
    await removeStored(TOKEN_KEY) // the next start must not bring back an earlier session
  }

  async function restore() {
    const storedToken = await getStoredText(TOKEN_KEY)
    if (storedToken) {
      const stored = await getStoredJson<StoredSession>(SESSION_KEY)
      token.value = storedToken
      setToken(storedToken)
      user.value = stored?.user ?? null
      tenant.value = stored?.tenant ?? null
    }
    ready.value = true
  }

  /** Restores the session of the last visit, once. */
  const init = () => (restoring ??= restore())

  /** Takes over how the server sees user and tenant. Never fails. */
  async function refreshMe() {
    if (!token.value) return
    try {
      const me = await api.auth.me()
      if (!me?.user?.id || !me.tenant?.id) return // a hotel's network answers with a page of its own
      if (user.value && tenant.value && !isSignedInAs(me)) {
        beginNextSession() // the stored account was not the token's
        forgetUser()
      } else if (canWrite.value && me.user.role === 'guest') {
        forgetUser() // of what the device keeps, guests may see next to nothing
      }
      show(me)
      // The device may keep the session of another tab by now, which works in another space.
      if ((await getStoredText(TOKEN_KEY)) === token.value) await persist()
    } catch (error) {
      reportUnless(error, isApiError) // an ended session is the client's matter; the rest can wait for the next start
    }
  }

  async function setSession(session: AuthSession) {
    adopt(session)
    await persist()
  }

  /** The end of every way to sign in. An invitation or the demo may find somebody else signed in, who leaves first. */
  async function finishLogin(session: AuthSession) {
    if (user.value && user.value.id !== session.user.id) await logout()
    adopt(session)
    setSetupFlags(session)
    await persist()
  }

  async function whileLoggingIn<T>(work: () => Promise<T>): Promise<T> {
    loggingIn.value = true
    try {
      return await work()
    } finally {
      loggingIn.value = false
    }
  }

  /** Signs in and gives null, or gives the challenge that asks for more. */
  const login = (name: string, password: string): Promise<LoginChallenge | FirstPasswordChallenge | null> =>
    whileLoggingIn(async () => {
      const answer = await api.auth.login({ email: name.trim(), password })
      if ('needsTotp' in answer || 'mustSetPassword' in answer) return answer
      await finishLogin(answer)
      return null
    })

  const setFirstPassword = (
    { ticket, loginName }: FirstPasswordChallenge,
    password: string,
  ): Promise<LoginChallenge | null> =>
    whileLoggingIn(async () => {
      const answer = await accountsApi.setFirstPassword({ ticket, password }, loginName)
      if ('needsTotp' in answer) return answer
      await finishLogin(answer)
      return null
    })

  /** The code may be typed in groups. */
  const loginWithCode = (ticket: string, code: string) =>
    whileLoggingIn(async () => finishLogin(await peopleApi.loginSecondStep(ticket, code.replace(/\s/g, ''))))

  /** The server lets this user do nothing before the setup is complete; after a reload only it knows what is missing. */
  function markSetupRequired() {
    if (setupPending.value) return
    mustPairDevice.value = true
    void completeSetup()
  }

  /** Asks the server whether the setup is complete; true when nothing is pending any more. */
  async function completeSetup(): Promise<boolean> {
    if (!setupPending.value) return true
    try {
      await finishLogin(await appLoginApi.setupComplete())
      return !setupPending.value
    } catch (error) {
      reportUnless(error, isApiError)
      if (isApiError(error) && error.status === 409) {
        mustSetup2fa.value = error.code === 'setup_incomplete' && error.message.includes('Zwei-Schritt')
        mustPairDevice.value = !mustSetup2fa.value
      }
      return false
    }
  }

  async function logout({ isRefused = false } = {}) {
    dropPendingAnswers()
    // Asked before the hooks run: meanwhile the same user may sign in again in the tab that has signed out.
    const isKeptHere = keepsSession(isRefused)
    if (token.value) {
      const isStillLeaving = watchSession()
      isLeaving = true
      await runBeforeLogout()
      if (!isStillLeaving()) return // a new sign-in came, or another logout was quicker
      isLeaving = false
    }
    beginNextSession()
    const leaving = user.value?.id
    token.value = null
    user.value = null
    tenant.value = null
    setToken(null)
    forgetUser()
    if (!(await isKeptHere)) return // whoever has signed in in another tab stays so
    await Promise.all([
      removeStored(TOKEN_KEY),
      !isRefused && removeStored(SESSION_KEY), // without it, their tabs in other firms would end, too
      lockPins(leaving),
    ])
  }

  return {
    token,
    user,
    tenant,
    ready,
    loggingIn,
    mustSetup2fa,
    mustPairDevice,
    isAuthenticated,
    firstName,
    canWrite,
    isAdmin,
    isDeveloper,
    setupPending,
    init,
    joinOtherTab,
    refreshMe,
    setSession,
    finishLogin,
    login,
    setFirstPassword,
    loginWithCode,
    markSetupRequired,
    completeSetup,
    logout,
  }
})
