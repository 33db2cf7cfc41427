import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let token: string
beforeAll(async () => {
  server = await startTestServer()
  token = await server.tokenOf('owner')
})
afterAll(() => server.stop())

const call = async (method: string, path: string, body?: unknown) =>
  (await server.call(method, path, body, token)).body
const countTasks = () => call('GET', '/tasks/count')

it('files a paper when its question is answered, and counts one task less', async () => {
  const before = await countTasks()
  const task = (await call('GET', '/tasks')).find(({ kind }: { kind: string }) => kind === 'review')
  expect((await call('POST', `/tasks/${task.id}/action`, { actionId: 'confirm' })).status).toBe('done')

  expect((await call('GET', `/documents/${task.document.id}`)).status).toBe('filed')
  expect(await countTasks()).toEqual({ open: before.open - 1, needsReview: before.needsReview - 1 })
  const late = await server.call('POST', `/tasks/${task.id}/action`, { actionId: 'confirm' }, token)
  expect(late.status).toBe(409)
})

it('lets an approval only be decided, never just ticked off', async () => {
  const { id } = await call('POST', '/tasks/request-approval', { title: 'Neue Säge', amount: 900 })
  const act = (actionId: string) => server.call('POST', `/tasks/${id}/action`, { actionId }, token)
  expect((await act('done')).status).toBe(422)
  expect((await act('reject')).body.status).toBe('rejected')
})

it('sorts and filters a folder by what its papers say, and keeps what was typed', async () => {
  const folders = (await call('GET', '/folders/tree')).items
  const invoices = folders.find(({ name }: { name: string }) => name === 'Eingangsrechnungen')
  const table = (query: Record<string, string>) =>
    call('GET', `/folders/${invoices.id}/table?${new URLSearchParams(query)}`)
  const amounts = async (query: Record<string, string>) =>
    (await table(query)).items.map(
      ({ values }: { values: { amount: { value: number } } }) => values.amount.value,
    )

  expect(await amounts({ sort: 'amount', dir: 'asc' })).toEqual([257.89, 292.5, 443.16, 1615.19])
  const filters = JSON.stringify([{ key: '@amount', op: 'gte', value: 400 }])
  expect(await amounts({ sort: 'amount', dir: 'desc', filters })).toEqual([1615.19, 443.16])

  const [{ document }] = (await table({ sort: 'amount', dir: 'desc' })).items
  await call('PATCH', `/documents/${document.id}/fields`, { paid: true, invoice_number: 'von Hand' })
  const [row] = (await table({ sort: 'amount', dir: 'desc' })).items
  expect(row.document.tags).toEqual(['bezahlt'])
  expect(row.values).toMatchObject({
    paid: { value: true, text: 'Ja' },
    invoice_number: { value: 'von Hand', source: 'user' },
  })
})

it('loses no paper with a deleted folder', async () => {
  const folder = await call('POST', '/folders', { name: 'Kurz da', color: 'teal' })
  const [{ id }] = (await call('GET', '/documents')).items
  await call('POST', `/folders/${folder.id}/documents`, { documentIds: [id] })
  expect((await call('GET', `/documents/${id}`)).folder.name).toBe('Kurz da')
  const gone = await call('DELETE', `/folders/${folder.id}`)
  expect(gone).toMatchObject({ movedDocuments: 1, movedTo: { name: 'Eingang' } })
  expect((await call('GET', `/documents/${id}`)).folder.name).toBe('Eingang')
})

it('refuses conditions that would close the archive for everyone', async () => {
  const status = async (path: string, body: object) =>
    (await server.call('POST', path, { name: 'Schlau', ...body }, token)).status
  const smart = (smartQuery: unknown) => status('/folders', { kind: 'smart', smartQuery })
  expect(await smart({ docTypes: 'rechnung' })).toBe(422)
  expect(await smart({ docTypes: [], text: '', unpaid: false })).toBe(422)
  expect(await smart({ docTypes: ['rechnung'], minAmount: null })).toBe(201)

  const zone = (rule: object) => status('/dropzones', { rules: [rule] })
  expect(await zone({ if: { sender: 5 }, then: { tags: ['neu'] } })).toBe(422)
  expect(await zone({ if: { sender: 'Ott' }, then: {} })).toBe(422)
  expect(await zone({ if: { sender: 'Ott' }, then: { workflowId: 'w' } })).toBe(201)

  const { items } = await call('GET', '/folders/tree')
  expect(items.find(({ name }: { name: string }) => name === 'Schlau').count).toBeGreaterThan(0)
})
