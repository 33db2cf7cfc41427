import type { FoundMentions } from '@vandrel/shared/wire/mentions'
import { expect, it } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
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
  const hints = groups.map(({ items }: FoundMentions) => items.map(({ hint }) => hint).sort())
  expect(hints).toEqual([
    ['Formular · Nagel', 'Formular · Pohl'],
    [expect.stringMatching(/Nagel$/), expect.stringMatching(/Pohl$/)],
  ])
  await server.stop()
})
