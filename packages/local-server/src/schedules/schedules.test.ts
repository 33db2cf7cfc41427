/*
 * Plays one job through against a running test server: planned by a member, orphaned when that
 * member is deleted, switched off at its next due time, then taken over by the owner. The clock is
 * moved past the due time and the server restarted to make the job come due.
 */
import { addDays, todayIso } from '@vandrel/shared'
import { expect, it, onTestFinished, vi } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
import { startTestServer } from '../testing/startTestServer'

it('switches a job off whose planner has left, and lets somebody else take it over', async () => {
  const server = await startTestServer()
  onTestFinished(async () => {
    vi.useRealTimers()
    await server.stop()
  })
  const [owner, member] = await Promise.all([archiveOf(server, 'owner'), archiveOf(server, 'member')])
  const cadence = { kind: 'daily', time: '08:00' }
  const job = {
    name: 'Morgens',
    prompt: 'Was braucht mich heute?',
    cadence,
    inputs: {},
    enabled: true,
    readAloud: false,
  }
  const { id } = (await member.call('POST', '/schedules', job)).body
  await owner.call('DELETE', `/members/${(await member.get('/auth/me')).user.id}`)

  // Faking Date alone leaves real timers running, which the server and the waiting below need.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${addDays(todayIso(), 1)}T08:05`) })
  await server.restart()
  const lastError = expect.stringContaining('nicht mehr da')
  expect(await owner.get(`/schedules/${id}`)).toMatchObject({ enabled: false, nextRunAt: null, lastError })

  await owner.call('PATCH', `/schedules/${id}`, { enabled: true })
  // todayIso already reads the faked clock, so this lands one day later still, after the new
  // nextRunAt.
  vi.setSystemTime(new Date(`${addDays(todayIso(), 1)}T08:05`))
  await server.restart()
  // The run goes on in the background after the restart, so its notification has to be waited for.
  await vi.waitFor(async () =>
    expect((await owner.get('/notifications')).items[0]).toMatchObject({ title: 'Morgens' }),
  )
  expect(await owner.get(`/schedules/${id}`)).toMatchObject({ enabled: true, lastStatus: 'ok' })
})
