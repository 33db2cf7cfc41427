/*
 * Takes the auth store through restoring, signing in, refreshing and signing out, with stubbed
 * answers in place of the server. A session shows in the store, in the token of the API client and
 * in `localStorage`, and the tests check that these agree or, where another tab has its say, that
 * they rightly differ. Another tab is played by writing to the storage directly. Answers and hooks
 * that the test ends itself let a logout or a new sign-in fall into the middle of a running call.
 */
import type { AuthSession, UserRole } from '@vandrel/shared/wire/session'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { accountsApi } from '@/api/tables/accountsApi'
import { api } from '@/api/tables/api'
import { appLoginApi } from '@/api/tables/appLoginApi'
import { currentToken, refreshSessionToken } from '@/api/client'
import { ApiError } from '@/api/errors'
import { peopleApi } from '@/api/tables/peopleApi'
import { currentSession, onSessionEnd } from '@/api/session'
import { clearOfflineDocs } from '@/offline/documents'
import { clearOfflineIndex } from '@/offline/searchIndex'
import { holdNextAnswer } from '@/testing/sessions'
import { collectFaults } from '@/testing/failures'
import { addBeforeLogout, useAuthStore } from './auth'

// Replaced so that the tests can count how often the device's data is cleared.
vi.mock('@/offline/searchIndex', () => ({ clearOfflineIndex: vi.fn() }))
vi.mock('@/offline/documents', () => ({ clearOfflineDocs: vi.fn() }))

/**
 * The space before the name is there on purpose: `firstName` must still come out as `anna`. What
 * `more` brings replaces whole fields, so a `tenant` given there has to be complete.
 */
const sessionOf = (id: string, more: Partial<AuthSession> = {}): AuthSession => ({
  token: `token of ${id}`,
  user: { id, name: ` ${id} Muster`, email: `${id}@example.org`, role: 'member' },
  tenant: { id: 'firm', name: 'Muster GmbH', slug: 'muster' },
  ...more,
})

/** A promise that the test ends. */
function later<T>() {
  // The executor of a promise runs at once, so `resolve` is set before the function returns; the
  // `!` tells the type checker so.
  let resolve!: (value: T) => void
  const promise = new Promise<T>((settle) => (resolve = settle))
  return { promise, resolve }
}

beforeEach(() => {
  localStorage.clear()
  vi.restoreAllMocks()
  // These two mocks live as long as the module, so their counts are emptied for each test;
  // otherwise `toHaveBeenCalledOnce` would count the calls of earlier tests.
  vi.mocked(clearOfflineIndex).mockClear()
  vi.mocked(clearOfflineDocs).mockClear()
  setActivePinia(createPinia())
})

describe('restoring', () => {
  it('brings back the session of the last visit', async () => {
    await useAuthStore().setSession(sessionOf('anna'))
    // A new Pinia with the old storage is what a reload of the page amounts to.
    setActivePinia(createPinia())
    const auth = useAuthStore()
    // Two callers may start the store at the same time, and both must find it ready.
    await Promise.all([auth.init(), auth.init()])
    expect(auth).toMatchObject({ ready: true, isAuthenticated: true, firstName: 'anna' })
    expect(currentToken()).toBe('token of anna')
  })

  // No record, one that breaks off, and two that are valid JSON but no session. The token alone is
  // enough to be signed in; without a known role the user may write but is no admin.
  it.each([null, '{"user":', '[]', '5'])(
    'signs in without a user when the stored record is %j',
    async (record) => {
      localStorage.setItem('zandro.token', 'abc')
      if (record) localStorage.setItem('zandro.session', record)
      const auth = useAuthStore()
      await auth.init()
      expect(auth).toMatchObject({ isAuthenticated: true, firstName: '', canWrite: true, isAdmin: false })
    },
  )

  it('starts signed out with blocked storage', async () => {
    // Any use of the storage now throws, as it may in a browser that blocks it.
    vi.stubGlobal('localStorage', undefined)
    const auth = useAuthStore()
    await auth.init()
    // Given back before the next test, whose setup clears the storage.
    vi.unstubAllGlobals()
    expect(auth).toMatchObject({ ready: true, isAuthenticated: false })
  })
})

describe('signing in', () => {
  it('trims the name and never the password', async () => {
    const login = vi.spyOn(api.auth, 'login').mockResolvedValue(sessionOf('anna', { mustPairDevice: true }))
    const auth = useAuthStore()
    // Null means that the session has begun; a challenge would be returned instead.
    expect(await auth.login(' anna ', ' geheim ')).toBeNull()
    expect(login).toHaveBeenCalledWith({ email: 'anna', password: ' geheim ' })
    expect(auth).toMatchObject({ loggingIn: false, setupPending: true, mustPairDevice: true })
  })

  it('hands on a challenge and changes nothing', async () => {
    const challenge = { needsTotp: true, ticket: 't' } as const
    vi.spyOn(api.auth, 'login').mockResolvedValue(challenge)
    vi.spyOn(accountsApi, 'setFirstPassword').mockResolvedValue(challenge)
    const auth = useAuthStore()
    // `toBe` asks for the very same object: the caller needs the ticket in it for the next step.
    expect(await auth.login('anna', 'x')).toBe(challenge)
    const first = { mustSetPassword: true, ticket: 't', firstName: 'Anna', loginName: 'anna' } as const
    expect(await auth.setFirstPassword(first, 'y')).toBe(challenge)
    expect(auth.isAuthenticated).toBe(false)
  })

  it('takes a code that was typed in groups', async () => {
    const secondStep = vi.spyOn(peopleApi, 'loginSecondStep').mockResolvedValue(sessionOf('anna'))
    await useAuthStore().loginWithCode('t', '123 456 ')
    expect(secondStep).toHaveBeenCalledWith('t', '123456')
  })

  it('can be tried again after a failure', async () => {
    vi.spyOn(api.auth, 'login').mockRejectedValue(new ApiError(401, 'unauthorized', 'falsch'))
    const auth = useAuthStore()
    await expect(auth.login('anna', 'x')).rejects.toThrow('falsch')
    // Left at true, it would show a sign-in as still running after it has failed.
    expect(auth.loggingIn).toBe(false)
  })

  it('begins a new session for another user or firm only', async () => {
    const auth = useAuthStore()
    const numbers: number[] = []
    for (const session of [
      sessionOf('anna'),
      sessionOf('anna', { token: 'newer' }),
      sessionOf('anna', { tenant: { id: 'private', name: 'Privat', slug: 'anna' } }),
      sessionOf('ben'),
    ]) {
      await auth.setSession(session)
      numbers.push(currentSession())
    }
    const [first = 0] = numbers
    // Only the distance to the first number counts, wherever the counter stands when the test
    // begins. A new token keeps the number, the other firm adds one, and Ben adds another: n, n, n
    // + 1, n + 2.
    expect(numbers).toEqual([first, first, first + 1, first + 2])
  })

  it('clears what belonged to the former user, who never signed out', async () => {
    const auth = useAuthStore()
    await auth.finishLogin(sessionOf('anna', { mustSetup2fa: true }))
    // Clearing done during the sign-in itself must not count below.
    vi.mocked(clearOfflineIndex).mockClear()
    vi.mocked(clearOfflineDocs).mockClear()

    await auth.setSession(sessionOf('anna', { token: 'newer' }))
    expect(clearOfflineIndex).not.toHaveBeenCalled()
    // This session says nothing about the setup, yet for the same user the open step stays open.
    expect(auth.mustSetup2fa).toBe(true)

    await auth.setSession(sessionOf('ben'))
    expect(clearOfflineIndex).toHaveBeenCalledOnce()
    expect(clearOfflineDocs).toHaveBeenCalledOnce()
    expect(auth.setupPending).toBe(false)
  })
})

describe('a refreshed token', () => {
  // Each row gives what another tab does to the storage and which token must be stored in the end.
  // The open tab works on with `fresh` in all three; only the storage differs.
  it.each([
    ['is kept for the next start', () => {}, 'fresh'],
    ['never brings back a session that another tab has ended', () => localStorage.clear(), null],
    [
      'never takes the place of somebody who signed in in another tab',
      () => {
        localStorage.setItem('zandro.token', 'token of ben')
        localStorage.setItem('zandro.session', JSON.stringify(sessionOf('ben')))
      },
      'token of ben',
    ],
  ])('%s', async (_case, inAnotherTab, kept) => {
    const auth = useAuthStore()
    await auth.setSession(sessionOf('anna'))
    inAnotherTab()
    vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response('{"token":"fresh"}'))
    await refreshSessionToken()
    expect(auth.token).toBe('fresh')
    // The store may write after `refreshSessionToken` has ended. One turn of the timer lets that
    // happen; without it, the rows in which nothing may be written could pass too early.
    await new Promise((resolve) => setTimeout(resolve))
    expect(localStorage.getItem('zandro.token')).toBe(kept)
  })
})

describe('refreshMe', () => {
  it("takes over the server's view, but not that of an earlier session", async () => {
    const auth = useAuthStore()
    await auth.setSession(sessionOf('anna'))
    vi.spyOn(api.auth, 'me').mockResolvedValueOnce(
      sessionOf('anna', { tenant: { id: 'firm', name: 'Neu', slug: '' } }),
    )
    await auth.refreshMe()
    expect(auth.tenant?.name).toBe('Neu')
    expect(localStorage.getItem('zandro.session')).toContain('Neu')

    // The stubbed answer held for one call only, so this one goes through the real method and can
    // be held back.
    const slow = holdNextAnswer()
    const refreshing = auth.refreshMe()
    // The request has to be under way before the logout, or there would be no late answer to turn
    // away.
    await slow.asked
    await auth.logout()
    slow.answer(sessionOf('anna'))
    await refreshing
    expect(auth.user).toBeNull()
    expect(localStorage.getItem('zandro.session')).toBeNull()
  })

  it('leaves alone what another tab has stored, which works in another space', async () => {
    const auth = useAuthStore()
    await auth.setSession(sessionOf('anna'))
    // The stored token is no longer that of this tab, which marks the storage as belonging to the
    // other one. The record is not even JSON, so any rewriting would show.
    localStorage.setItem('zandro.token', 'of the private space')
    localStorage.setItem('zandro.session', 'private')
    vi.spyOn(api.auth, 'me').mockResolvedValueOnce(sessionOf('anna'))
    await auth.refreshMe()
    expect(localStorage.getItem('zandro.token')).toBe('of the private space')
    expect(localStorage.getItem('zandro.session')).toBe('private')
  })

  it('forgets what the device keeps of the firm once a colleague is only a guest', async () => {
    const auth = useAuthStore()
    const meAs = (role: UserRole) => ({ ...sessionOf('anna'), user: { ...sessionOf('anna').user, role } })
    await auth.setSession(meAs('member'))
    vi.mocked(clearOfflineDocs).mockClear()
    // The counts add up over the rounds: becoming an admin clears nothing, becoming a guest clears
    // once, and staying a guest does not clear again.
    for (const [role, times] of [
      ['admin', 0],
      ['guest', 1],
      ['guest', 1],
    ] as const) {
      vi.spyOn(api.auth, 'me').mockResolvedValueOnce(meAs(role))
      await auth.refreshMe()
      expect(clearOfflineDocs).toHaveBeenCalledTimes(times)
    }
  })

  it('keeps the user when something else than the server answers', async () => {
    const auth = useAuthStore()
    await auth.setSession(sessionOf('anna'))
    // A network with a sign-in page of its own may answer with HTML and a good status, so the call
    // does not fail and the content has to be checked.
    vi.spyOn(api.auth, 'me').mockResolvedValue('<html>WLAN-Anmeldung</html>' as never)
    await auth.refreshMe()
    expect(auth.user?.id).toBe('anna')
  })
})

it('runs every reset at once for another user, another firm and a logout, but not for a new token', async () => {
  const auth = useAuthStore()
  await auth.setSession(sessionOf('anna'))
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const reset = vi.fn()
  // Throws each time it is called. It is registered before the counted reset, which shows that one
  // failing reset does not hold up the next.
  onTestFinished(onSessionEnd(() => JSON.parse('a reset that fails')))
  onTestFinished(onSessionEnd(reset))

  // The calls are not awaited, on purpose: the resets must have run by the time `setSession`
  // returns its promise, so that no code in between sees data of the former session.
  void auth.setSession(sessionOf('anna', { token: 'new' }))
  expect(reset).toHaveBeenCalledTimes(0)
  vi.mocked(clearOfflineDocs).mockClear()
  // Same user, other firm: that alone ends the session.
  void auth.setSession(sessionOf('anna', { tenant: { id: 'private', name: '', slug: '' } }))
  expect(reset).toHaveBeenCalledTimes(1)
  expect(clearOfflineDocs).toHaveBeenCalledOnce()
  void auth.setSession(sessionOf('ben'))
  expect(reset).toHaveBeenCalledTimes(2)
  await auth.logout()
  expect(reset).toHaveBeenCalledTimes(3)
})

describe('completing the setup', () => {
  // Only the code `setup_incomplete` lets the message decide. In the last row the words fit but
  // the code does not, so the phone is what remains.
  it.each([
    ['setup_incomplete', 'Richte die Zwei-Schritt-Anmeldung ein.', true],
    ['setup_incomplete', 'Verbinde ein Handy.', false],
    ['conflict', 'Zwei-Schritt', false],
  ])('reads what is missing from %s: %s', async (code, message, needs2fa) => {
    const auth = useAuthStore()
    await auth.finishLogin(sessionOf('anna', { mustSetup2fa: true, mustPairDevice: true }))
    vi.spyOn(appLoginApi, 'setupComplete').mockRejectedValue(new ApiError(409, code, message))
    expect(await auth.completeSetup()).toBe(false)
    // Both steps were open before; afterwards exactly one is.
    expect([auth.mustSetup2fa, auth.mustPairDevice]).toEqual([needs2fa, !needs2fa])
  })

  it('ends with the answer of the server', async () => {
    const auth = useAuthStore()
    await auth.finishLogin(sessionOf('anna', { mustSetup2fa: true }))
    // A step is already known to be open, so this general notice must not add the phone to it.
    auth.markSetupRequired()
    expect(auth.mustPairDevice).toBe(false)
    vi.spyOn(appLoginApi, 'setupComplete').mockResolvedValue(sessionOf('anna', { token: 'full' }))
    expect(await auth.completeSetup()).toBe(true)
    expect(auth.token).toBe('full')
  })
})

describe('signing out', () => {
  it('runs the hooks while the session still holds, then clears this device', async () => {
    const auth = useAuthStore()
    await auth.setSession(sessionOf('anna'))
    const faults = collectFaults()
    const seen: unknown[] = []
    // The first hook notes the token, the second one fails: the logout has to report the fault and
    // go on.
    const releases = [
      addBeforeLogout(() => seen.push(currentToken())),
      addBeforeLogout(() => {
        throw new Error('broken hook')
      }),
    ]
    await auth.logout()
    releases.forEach((release) => release())

    // The token seen by the hook shows that it could still talk to the server for the user who is
    // leaving.
    expect([seen, faults]).toEqual([['token of anna'], [new Error('broken hook')]])
    expect([auth.token, auth.user, auth.tenant, currentToken()]).toEqual([null, null, null, null])
    expect(localStorage.length).toBe(0)
    expect(clearOfflineDocs).toHaveBeenCalled()
  })

  it('comes first when somebody else signs in, as by an invitation', async () => {
    const auth = useAuthStore()
    await auth.setSession(sessionOf('anna'))
    const seen: unknown[] = []
    onTestFinished(addBeforeLogout(() => seen.push(currentToken())))
    await auth.finishLogin(sessionOf('anna', { token: 'newer' }))
    await auth.finishLogin(sessionOf('ben'))
    // Only one entry: the newer token for Anna ran no hook, while Ben's sign-in ran it with Anna's
    // latest token still in force.
    expect([seen, auth.user?.id]).toEqual([['newer'], 'ben'])
    expect(localStorage.getItem('zandro.token')).toBe('token of ben')
  })

  it('leaves alone who has signed in in another tab', async () => {
    const auth = useAuthStore()
    await auth.setSession(sessionOf('anna'))
    // The storage now belongs to Ben, so the logout may empty this tab but not what is stored.
    localStorage.setItem('zandro.token', 'token of ben')
    localStorage.setItem('zandro.session', JSON.stringify(sessionOf('ben')))
    await auth.logout()
    expect([auth.user, localStorage.getItem('zandro.token')]).toEqual([null, 'token of ben'])
  })

  it('leaves alone who signs in again in the tab that has signed out', async () => {
    const auth = useAuthStore()
    await auth.setSession(sessionOf('anna'))
    const hook = later<void>()
    onTestFinished(addBeforeLogout(() => hook.promise))
    // The other tab has signed out, so this logout starts with an empty storage.
    localStorage.clear()
    const leaving = auth.logout()
    // Comes while the logout waits for its hook. It is the same user again, so the logout must not
    // take the stored session for the one it is ending.
    localStorage.setItem('zandro.token', 'newer')
    localStorage.setItem('zandro.session', JSON.stringify(sessionOf('anna')))
    hook.resolve()
    await leaving
    expect([auth.user, localStorage.getItem('zandro.token')]).toEqual([null, 'newer'])
  })

  it('waits no longer than three seconds for a hook', async () => {
    // Has to come before the logout, so that its time limit runs on the fake clock.
    vi.useFakeTimers()
    const auth = useAuthStore()
    await auth.setSession(sessionOf('anna'))
    // Never settles, so only the time limit can end the wait: after 2999 ms the session still
    // holds, one more millisecond ends it.
    const release = addBeforeLogout(() => new Promise(() => {}))
    const leaving = auth.logout()
    await vi.advanceTimersByTimeAsync(2999)
    expect(auth.isAuthenticated).toBe(true)
    await vi.advanceTimersByTimeAsync(1)
    await leaving
    expect(auth.isAuthenticated).toBe(false)
    // Left in place, this hook would make later logouts wait for the full time.
    release()
    vi.useRealTimers()
  })

  // With Ben the user has changed, with Anna only the token has. Comparing users would therefore
  // not be enough to spare the new session.
  it.each(['anna', 'ben'])('leaves a new sign-in of %s alone that came meanwhile', async (id) => {
    const auth = useAuthStore()
    await auth.setSession(sessionOf('anna'))
    const hook = later<void>()
    const release = addBeforeLogout(() => hook.promise)
    const leaving = auth.logout()
    // The sign-in is complete before the hook lets the old logout go on, which then finds a
    // session that it did not set out to end.
    await auth.finishLogin(sessionOf(id, { token: 'new' }))
    hook.resolve()
    await leaving
    release()
    expect([auth.token, auth.user?.id, localStorage.getItem('zandro.token')]).toEqual(['new', id, 'new'])
  })
})
