/*
 * Tries the action routes over HTTP as an owner, a member and a guest. All tests share one server
 * and what earlier ones created stays there, so they look for their own action by its id instead
 * of comparing whole lists.
 */
import type { ActionDetail, CustomActionPayload, LibraryAction } from '@vandrel/shared/wire/actions'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
let member: Archive
let guest: Archive
beforeAll(async () => {
  server = await startTestServer()
  ;[owner, member, guest] = await Promise.all([
    archiveOf(server, 'owner'),
    archiveOf(server, 'member'),
    archiveOf(server, 'guest'),
  ])
})
afterAll(() => server.stop())

/**
 * The key "menge" must match the placeholder in `prompt`; a test that replaces one has to replace
 * the other, unless it wants the refusal.
 */
const own: CustomActionPayload = {
  title: 'Leim bestellen',
  description: 'Bestellt nach',
  icon: 'truck',
  category: 'eigene',
  prompt: 'Bestell {menge} Eimer Leim',
  inputs: [{ kind: 'text', key: 'menge', label: 'Menge', required: true }],
  offline: false,
  schedulable: false,
  shared: false,
  basedOn: null,
}
const create = async (changes: object = {}): Promise<ActionDetail> =>
  (await owner.call('POST', '/actions', { ...own, ...changes })).body
/**
 * Gives undefined when the person's library doesn't contain the action.
 */
const listed = async ({ get }: Archive, id: string) =>
  (await get('/actions/library')).items.find((action: LibraryAction) => action.id === id)

it('shows an own action to nobody else until it is shared, and lets only its author change it', async () => {
  const { id } = await create()
  expect(await listed(owner, id)).toMatchObject({ custom: true, editable: true, shared: false })
  expect(await listed(member, id)).toBeUndefined()
  // Expects 404 rather than 403: an action that isn't shared must look as if it didn't exist. Once
  // it is shared, the same member gets 403 for trying to change it.
  for (const [method, path] of [
    ['GET', ''],
    ['PUT', ''],
    ['POST', '/run'],
    ['POST', '/favorite'],
  ] as const) {
    expect(
      (await member.call(method, `/actions/${id}${path}`, method === 'GET' ? undefined : {})).status,
    ).toBe(404)
  }

  await owner.call('PUT', `/actions/${id}`, { shared: true })
  expect(await member.get(`/actions/${id}`)).toMatchObject({ ...own, shared: true, editable: false })
  expect((await member.call('PUT', `/actions/${id}`, { shared: false })).status).toBe(403)
  expect((await member.call('DELETE', `/actions/${id}`)).status).toBe(403)
  expect((await owner.call('DELETE', `/actions/${id}`)).status).toBe(204)
  expect(await listed(owner, id)).toBeUndefined()
})

// Only the inputs are taken away, so {menge} in the request is left without one. The message
// arrives without the validator's prefix and with a full stop added.
it('refuses an own action whose request and inputs don’t fit together', async () => {
  const { error } = (await owner.call('POST', '/actions', { ...own, inputs: [] })).body
  expect(error.message).toBe('Platzhalter {menge} ohne Eingabe.')
})

it('keeps marks per person, suggests by use, and never what is hidden', async () => {
  const { id } = await create({ shared: true })
  // The member does all thirty runs, which is why the owner's count for the same action is still 0
  // below.
  for (let run = 0; run < 30; run++)
    await member.call('POST', `/actions/${id}/run`, { inputs: { menge: '2' } })
  const suggestions = async () => (await member.get('/actions')).items
  expect((await suggestions())[0]).toMatchObject({ id, uses: 30, reason: 'Nutzt Du oft' })
  expect(await listed(owner, id)).toMatchObject({ uses: 0 })

  await member.call('POST', `/actions/${id}/favorite`, { favorite: true })
  expect((await member.call('POST', `/actions/${id}/hidden`, { hidden: true })).body).toEqual({
    hidden: true,
  })
  // The favourite set just before is gone: hiding an action takes that mark away.
  expect(await listed(member, id)).toMatchObject({ favorite: false, hidden: true })
  expect(await suggestions()).not.toContainEqual(expect.objectContaining({ id }))
  // An empty body sets the mark, and a guest may set it too.
  expect((await guest.call('POST', '/actions/fristen-woche/favorite', {})).body).toEqual({ favorite: true })
})

it('hands uploaded photos to the chat, but none that the person can’t see', async () => {
  const { id: photo } = await owner.upload('Ein Foto')
  const { id } = await create({
    prompt: 'Beschreib {foto}',
    inputs: [{ kind: 'photo', key: 'foto', label: 'Foto', required: true, multiple: true }],
  })
  const run = async (foto: unknown) =>
    (await owner.call('POST', `/actions/${id}/run`, { inputs: { foto } })).body
  // "nobodys" is the id of no document and is dropped. One photo remains, hence the singular; two
  // would read "die angehängten Fotos".
  expect(await run([photo, 'nobodys'])).toMatchObject({
    prompt: 'Beschreib das angehängte Foto',
    conversationHint: { actionId: id, attachments: [photo] },
  })
})

// The run sends no period at all. `fillAction` uses a default only for required inputs, so the
// question mark follows directly after "bezahlt".
it('leaves an optional period empty that the person has emptied', async () => {
  const { prompt } = (
    await owner.call('POST', '/actions/preise-vergleichen/run', { inputs: { artikel: 'Holzleim' } })
  ).body
  expect(prompt).toMatch(/^Was haben wir für Holzleim bezahlt\?/)
})
