/*
 * Runs the mention search against a started test server and checks the hint that comes with each
 * hit. One case gives two projects a folder and a document of the same name; the other compares
 * what an owner and a guest are told about a person who is away. Each case has a server of its own
 * and stops it at the end.
 */
import type { FoundMentions } from '@vandrel/shared/wire/mentions'
import { expect, it } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer } from '../testing/startTestServer'

it('tells papers and folders of the same name apart by their projects', async () => {
  const server = await startTestServer()
  const owner = await archiveOf(server, 'owner')
  for (const name of ['Nagel', 'Pohl']) {
    const { id: caseId } = (await owner.call('POST', '/cases', { name, kind: 'project' })).body
    const parent = (await owner.get('/folders')).find((one: { caseId: string }) => one.caseId === caseId)
    await owner.call('POST', '/folders', { name: 'Vollmachten', parentId: parent.id })
    const { id } = await owner.upload(`Vollmacht für ${name}`)
    await owner.call('PATCH', `/documents/${id}`, { title: 'Vollmacht', caseId, docType: 'formular' })
  }
  const { groups } = await owner.get('/mentions?q=Vollmacht&kinds=document,folder')
  // Hits are sorted within their group, so only the order of the groups counts here: documents
  // before folders, as in `kinds`.
  const hints = groups.map(({ items }: FoundMentions) => items.map(({ hint }) => hint).sort())
  expect(hints).toEqual([
    ['Formular · Nagel', 'Formular · Pohl'],
    [expect.stringMatching(/Nagel$/), expect.stringMatching(/Pohl$/)],
  ])
  await server.stop()
})

it('says at the name who is on leave, but not to guests', async () => {
  const server = await startTestServer()
  const [owner, guest] = await Promise.all([archiveOf(server, 'owner'), archiveOf(server, 'guest')])
  const [away] = (await owner.get('/absences/today')).items
  // Groups without hits are left out of the answer, hence the `?.`: undefined stands for no hit as
  // well as for a hit without a hint.
  const hintFor = async (caller: Archive) =>
    (await caller.get(`/mentions?q=${encodeURIComponent(away.name)}&kinds=person`)).groups[0]?.items[0].hint
  expect(await hintFor(owner)).toContain(away.label)
  expect(await hintFor(guest)).toBeUndefined()
  await server.stop()
})
