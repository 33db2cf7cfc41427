/*
 * Checks how the store carries a device code sign-in from the first code to its end: when it polls
 * again, which text it leaves, and what a reload or the next session does to it. The API is spied
 * on and the timers are fake, so the tests call pollOnce by hand and then move the clock to see
 * whether another poll follows.
 */
import type { MicrosoftIntegration, MicrosoftPoll } from '@vandrel/shared/wire/microsoft'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { beginNextSession } from '@/api/session'
import { integrationsApi } from '@/api/tables/integrationsApi'
import { useOutlookAccountStore } from './outlookAccount'

const integration: MicrosoftIntegration = {
  status: 'pending',
  configured: true,
  message: '',
  technicalHint: '',
  account: null,
  connectedAt: null,
  lastSyncAt: null,
  activeRules: 0,
  pending: null,
}
/**
 * Only a connected poll brings a connected account; a pending or declined one leaves it
 * disconnected.
 */
const answerOf = (status: MicrosoftPoll['status'], more: Partial<MicrosoftPoll> = {}): MicrosoftPoll => ({
  status,
  integration: { ...integration, status: status === 'connected' ? status : 'disconnected' },
  ...more,
})
/**
 * Compared by identity in the tables below, where it stands for a rejected poll.
 */
const offline = new ApiError(0, 'network', 'Keine Verbindung.')

const poll = vi.spyOn(integrationsApi, 'poll')
const status = vi.spyOn(integrationsApi, 'status')

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  // The code lives for 60 s, and a poll is due every 5 s unless the server says otherwise.
  vi.spyOn(integrationsApi, 'connect').mockResolvedValue({
    userCode: 'HOLZ',
    verificationUri: 'https://microsoft.example',
    expiresIn: 60,
    interval: 5,
    message: '',
  })
})
afterEach(() => {
  // Ends the sign-in still running, so that its next poll can't reach into another test.
  beginNextSession()
  vi.useRealTimers()
  poll.mockReset()
  status.mockReset()
})

async function signIn() {
  const outlook = useOutlookAccountStore()
  await outlook.startConnect()
  return outlook
}

// A retryAfter of 0 is raised to 1 s, none means the code's 5 s, and a failure doubles these to 10
// s. Polling by hand first stops the poll that startConnect planned, which would otherwise come
// after 5 s.
it.each([
  ['after the time the server asks for, but at least a second', answerOf('pending', { retryAfter: 0 }), 1],
  ['after the interval of the code', answerOf('pending'), 5],
  ['after twice the interval when the line is bad', offline, 10],
])('polls again %s', async (_case, answer, seconds) => {
  const outlook = await signIn()
  if (answer === offline) poll.mockRejectedValue(offline)
  else poll.mockResolvedValue(answer as MicrosoftPoll)
  expect(await outlook.pollOnce()).toBe('pending')
  await vi.advanceTimersByTimeAsync(seconds * 1_000 - 1)
  expect(poll).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(poll).toHaveBeenCalledTimes(2)
})

// At 61 s the code of 60 s is past: a pending answer then counts as expired, and its own message
// is passed over. A failure ends the sign-in only once the code is past; before that it would just
// poll again.
it.each([
  ['declined', answerOf('declined'), 0, 'Die Anmeldung wurde bei Microsoft abgelehnt.'],
  ['declined', answerOf('declined', { message: 'Gesperrt.' }), 0, 'Gesperrt.'],
  [
    'expired',
    answerOf('pending', { message: 'Wartet.' }),
    61,
    'Der Code ist abgelaufen. Hol Dir einen neuen.',
  ],
  ['error', offline, 61, 'Keine Verbindung.'],
  ['connected', answerOf('connected'), 0, null],
])('ends as %s, and asks no more', async (outcome, answer, later, text) => {
  const outlook = await signIn()
  if (answer === offline) poll.mockRejectedValue(offline)
  else poll.mockResolvedValue(answer as MicrosoftPoll)
  // Sets the clock without firing the planned poll, so the one below is the first.
  vi.setSystemTime(Date.now() + later * 1_000)
  expect(await outlook.pollOnce()).toBe(outcome)
  expect([outlook.code, outlook.connectError]).toEqual([null, text])
  await vi.advanceTimersByTimeAsync(60_000)
  expect(poll).toHaveBeenCalledTimes(1)
})

it('takes up a sign-in that the server still waits for, keeps the code that is shown, and leaves one given up', async () => {
  const pending = (userCode: string) => ({
    ...integration,
    pending: { userCode, verificationUri: '', expiresAt: new Date(Date.now() + 60_000).toISOString() },
  })
  const outlook = useOutlookAccountStore()
  status.mockResolvedValueOnce(integration)
  await outlook.load()
  expect(outlook.code).toBeNull()
  // The second answer names another code, but the user may be typing the first already.
  status.mockResolvedValueOnce(pending('ERSTER')).mockResolvedValueOnce(pending('ZWEITER'))
  await outlook.load()
  await outlook.load()
  expect(outlook.code?.userCode).toBe('ERSTER')

  outlook.cancelConnect()
  status.mockResolvedValueOnce(pending('ERSTER')) // the server goes on waiting
  await outlook.load()
  expect(outlook.code).toBeNull()
})

it('leaves the next person neither the account nor the running code', async () => {
  const outlook = await signIn()
  let answer = (_: MicrosoftPoll) => {}
  poll.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const late = outlook.pollOnce()
  // Clears the code while the poll is under way. The answer then finds another code than it was
  // asked for, and is dropped before it can set the account.
  beginNextSession()
  answer(answerOf('connected'))
  expect(await late).toBeNull()
  await vi.advanceTimersByTimeAsync(60_000)
  expect([outlook.account, outlook.code, poll.mock.calls.length]).toEqual([null, null, 1])
})
