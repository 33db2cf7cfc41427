/*
 * Runs one onboarding from start to close against a test server, as owner, as member and through
 * the upload link. The steps build on each other: the link has to be used before closing, as
 * closing ends it.
 */
import { addDays, todayIso } from '@vandrel/shared'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
beforeAll(async () => {
  server = await startTestServer()
  owner = await archiveOf(server, 'owner')
})
afterAll(() => server.stop())

it('prepares a closed folder, a checklist and a link that ends with the onboarding', async () => {
  const member = await archiveOf(server, 'member')
  // Five days is less than most of the checklist's lead times, so the tasks due 14, 10 and 7 days
  // ahead must be moved to today.
  const startDate = addDays(todayIso(), 5)
  const body = { personName: 'Nele Amsel', startDate, email: null, uploadLink: true }
  expect((await member.call('POST', '/onboardings', body)).status).toBe(403)
  const { onboarding, tasks, uploadPath } = (await owner.call('POST', '/onboardings', body)).body
  // The member is refused the start of an onboarding and also doesn't see the folder the owner's
  // call created.
  expect(await member.folder('Nele Amsel')).toBeUndefined()
  for (const { dueDate } of tasks) expect(dueDate >= todayIso() && dueDate < startDate).toBe(true)

  const file = new FormData()
  file.append('file', new File(['Steuer-ID 12 345'], 'steuer.txt', { type: 'text/plain' }))
  // The upload goes through the server directly, with the link's path instead of the owner's or
  // member's archive.
  expect((await server.call('POST', `${uploadPath}/upload`, file)).status).toBe(201)
  expect((await owner.table('Nele Amsel')).items).toHaveLength(1)

  const [task] = (await owner.get('/tasks')).filter(({ title }: { title: string }) =>
    title.startsWith('Nele Amsel'),
  )
  // Exactly one task is done, so the closed onboarding must report 1 and not the full number.
  await owner.call('POST', `/tasks/${task.id}/action`, { actionId: 'done' })
  const closed = (await owner.call('POST', `/onboardings/${onboarding.id}/close`, {})).body
  expect(closed).toMatchObject({ tasksDone: 1, tasksTotal: tasks.length, closedAt: expect.any(String) })
  expect((await server.call('GET', uploadPath)).status).toBe(404)
})
