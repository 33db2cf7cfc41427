/*
 * Mounts the sign-in panel on fake timers with `appLoginApi` mocked, so that polls happen only
 * when a test moves the clock. `start` gives the same code each time, and each test decides what
 * `poll` answers. `pass` then steps through the polls, and the tests read the panel's text, its
 * `done` events and the call counts.
 */
import type { LoginPollResult } from '@vandrel/shared/wire/session'
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { appLoginApi } from '@/api/tables/appLoginApi'
import QrLoginPanel from './QrLoginPanel.vue'

const expired: LoginPollResult = { status: 'expired', message: 'Der Code ist abgelaufen.' }

beforeEach(() => {
  vi.useFakeTimers()
  // The expiry is worked out at each call from the faked clock, so a renewed code has its full 90
  // seconds again.
  vi.spyOn(appLoginApi, 'start').mockImplementation(async () => ({
    id: 'q1',
    browserToken: 'b1',
    qrText: 'https://firma.example/qr#abcdefghijklmnop',
    expiresAt: new Date(Date.now() + 90_000).toISOString(),
  }))
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/**
 * One round is 2 seconds; flushing inside the loop lets an answer settle before the clock moves
 * on.
 */
async function pass(polls: number) {
  for (let poll = 0; poll < polls; poll++) {
    await vi.advanceTimersByTimeAsync(2_000)
    await flushPromises()
  }
}

it('renews an unseen code five times, then says why it ended', async () => {
  vi.spyOn(appLoginApi, 'poll').mockResolvedValue(expired)
  const panel = mount(QrLoginPanel)
  await flushPromises()

  await pass(5)
  // The first code and five renewals make six.
  expect(appLoginApi.start).toHaveBeenCalledTimes(6)
  expect(panel.text()).toContain('Noch 90 s gültig')

  await pass(1)
  expect(panel.get('[role=alert]').text()).toBe('Der Code ist abgelaufen.')
  // Three more rounds must leave the count at six polls.
  await pass(3)
  expect(appLoginApi.poll).toHaveBeenCalledTimes(6)
})

it('shows the number to compare, and hands the session over once', async () => {
  const session = { token: 't', user: {}, tenant: {} } as LoginPollResult
  vi.spyOn(appLoginApi, 'poll')
    .mockResolvedValueOnce({ status: 'scanned', number: 42 })
    .mockResolvedValue(session)
  const panel = mount(QrLoginPanel)
  await flushPromises()

  await pass(1)
  expect(panel.text()).toContain('42')
  await pass(3)
  expect(panel.emitted('done')).toEqual([[session]])
})

it('asks no more once it is closed', async () => {
  vi.spyOn(appLoginApi, 'poll').mockResolvedValue({ status: 'pending' })
  const panel = mount(QrLoginPanel)
  await flushPromises()
  panel.unmount()
  await pass(2)
  expect(appLoginApi.poll).not.toHaveBeenCalled()
})
