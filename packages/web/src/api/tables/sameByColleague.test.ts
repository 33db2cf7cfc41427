import { expect, it, vi } from 'vitest'
import { ablageApi } from './ablageApi'
import { automationsApi } from './automationsApi'

const column = { label: 'Lagerplatz', type: 'text', required: false }
const template = { id: 'dunning', name: 'Mahnungen sofort klären' }

it.each([
  [
    'the same column',
    () => ablageApi.folders.fields.create('f', column, []),
    { ...column, key: 'lagerplatz' },
    'theirs',
  ],
  [
    'the same workflow',
    () => automationsApi.fromTemplate(template as never),
    { name: template.name },
    'theirs',
  ],
  [
    'a column of another type',
    () => ablageApi.folders.fields.create('f', column, []),
    { ...column, type: 'date' },
    'new',
  ],
])('after a colleague has just made %s, takes the right one', async (_what, make, theirs, id) => {
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (_url, request) =>
    Response.json(request?.method === 'POST' ? { id: 'new' } : [{ ...theirs, id: 'theirs' }]),
  )
  expect(await make()).toMatchObject({ id })
})
