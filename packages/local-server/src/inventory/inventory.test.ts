/*
 * Tests the inventory through its HTTP routes: handing out and returning, scanning, deadlines, the
 * export for a past day, and what guests and colleagues may see. All tests share one server with
 * demo data, so each makes items with names of its own and filters for them, or relies on a demo
 * item that it names. Dates are mostly counted from today, because deadlines and the export depend
 * on the current day.
 */
import { unzipSync, strFromU8 } from 'fflate'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { addDays, todayIso } from '@vandrel/shared'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { startTestServer, type TestServer } from '../testing/startTestServer'

/**
 * Stands for a drawn signature, which comes as an image in a data URL; a typed one is plain text.
 */
const PIXEL =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
/**
 * Taken once, so that all tests count from the same day.
 */
const today = todayIso()

let server: TestServer
let owner: Awaited<ReturnType<TestServer['callerFor']>>
beforeAll(async () => {
  server = await startTestServer()
  owner = await server.callerFor('owner')
})
afterAll(() => server.stop())

const create = async (draft: object) => (await owner('POST', '/inventory', draft)).body
/**
 * Gives the whole response instead of parsed JSON, for tests that need its headers or bytes.
 */
const file = async (path: string) =>
  fetch(`${server.url}/api${path}`, { headers: { Authorization: `Bearer ${await server.tokenOf('owner')}` } })

it('remembers who had an item and how it came back', async () => {
  const item = await create({ name: 'Stichsäge' })
  const { people } = (await owner('GET', '/inventory/holders')).body
  const jonas = people.find(({ name }: { name: string }) => name === 'Jonas Brand')
  const handOut = {
    holder: { kind: 'user', id: jonas.id },
    onDate: addDays(today, -3),
    signature: PIXEL,
    signerName: 'Emma Roth',
    note: 'mit Koffer',
  }
  await owner('POST', `/inventory/${item.id}/hand`, handOut)
  const site = { kind: 'site', label: 'Baustelle Nord' }
  // The item is still with Jonas, so this is recorded as a handover and not as a second hand-out.
  await owner('POST', `/inventory/${item.id}/hand`, {
    holder: site,
    onDate: addDays(today, -1),
    signature: 'Jonas',
  })
  const back = { onDate: today, condition: 'worn', signature: null, note: null }
  const { body } = await owner('POST', `/inventory/${item.id}/return`, back)

  expect(body).toMatchObject({ holder: null, holderSince: null, condition: 'worn' })
  const check = { checkKind: 'UVV', checkedOn: '2026-12-29', result: 'Kabel beschädigt' }
  await owner('POST', `/inventory/${item.id}/checks`, check) // the answer got lost
  // The same check sent twice must leave only one line in the notes.
  const checked = await owner('POST', `/inventory/${item.id}/checks`, check)
  expect(checked.body.notes).toBe('UVV 29.12.2026: Kabel beschädigt')
  // The newest stands first, and the return names the holder who gave the item back. The signer's
  // name is joined to the note of the hand-out, as she is not the holder.
  expect(
    body.moves.map(({ kind, holder, note, hasSignature }: Record<string, { label: string } | null>) => [
      kind,
      holder?.label,
      note,
      hasSignature,
    ]),
  ).toEqual([
    ['back', 'Baustelle Nord', null, false],
    ['created', undefined, null, false],
    ['handover', 'Baustelle Nord', null, true],
    ['out', 'Jonas Brand', 'mit Koffer · unterschrieben von Emma Roth', true],
  ])
  // Skips the return and the creation, which have no signature. The handover was signed with a
  // typed name, the hand-out with an image.
  const [, , typed, drawn] = body.moves
  const typeOf = async (move: { id: string }) =>
    (await file(`/inventory/${item.id}/moves/${move.id}/signature`)).headers.get('Content-Type')
  // An image is served as it is, a typed name as a PDF.
  expect([await typeOf(drawn), await typeOf(typed)]).toEqual(['image/png', 'application/pdf'])
  // Nobody holds the item any more, so there is nothing to return.
  expect((await owner('POST', `/inventory/${item.id}/return`, back)).status).toBe(409)
})

it('finds an item by what a label or a person gives', async () => {
  const { id, number, qrToken } = await create({ name: 'Tacker' })
  // The last code is the number as someone might type it: "INV-0012" becomes "inv12", in lower
  // case and without dash or zeros.
  const codes = [
    `https://buero.example/inventar/s/${qrToken}`,
    qrToken,
    number,
    `inv${Number(number.slice(4))}`,
  ]
  for (const code of codes) {
    // The first code is a whole URL, whose slashes would otherwise split the path.
    const { body } = await owner('GET', `/inventory/scan/${encodeURIComponent(code)}`)
    // The code is compared along with the id so that a failure shows which one was not found.
    expect([code, body.id]).toEqual([code, id])
  }
  expect((await owner('GET', '/inventory/scan/INV-9999')).status).toBe(404)
  const stranger = await server.openFirm('Konkurrenz GmbH', 'chef@konkurrenz.example')
  // A code from one firm finds nothing in another, and the answer is the same as for an unknown
  // one.
  expect((await server.call('GET', `/inventory/scan/${qrToken}`, undefined, stranger)).status).toBe(404)
})

it('keeps a deadline for each check, warranty and leasing, and drops them with the item', async () => {
  const item = await create({ name: 'Kompressor', warrantyUntil: addDays(today, 40) })
  const check = { checkKind: 'UVV', checkedOn: today, nextDue: null, result: 'ohne Mängel' }
  const { body } = await owner('POST', `/inventory/${item.id}/checks`, check)
  // Without a date for the next check, it falls due 365 days after this one.
  expect(body.nextDue).toBe(addDays(today, 365))
  // The same kind again, now with its own date: it must replace the first deadline, not add a
  // second.
  await owner('POST', `/inventory/${item.id}/checks`, { ...check, nextDue: addDays(today, 90) })

  // The titles begin with the kind and a colon, so the split leaves "UVV" or "Garantie endet".
  const titles = async () =>
    (await owner('GET', '/deadlines')).body
      .filter(({ title }: { title: string }) => title.includes('Kompressor'))
      .map(({ title, dueDate }: Record<string, string>) => [title?.split(':')[0], dueDate])
  expect(await titles()).toEqual([
    ['Garantie endet', addDays(today, 40)],
    ['UVV', addDays(today, 90)],
  ])
  const retired = await owner('PATCH', `/inventory/${item.id}`, { status: 'retired' })
  expect(retired.body).toMatchObject({ status: 'retired', nextDue: null })
  expect(await titles()).toEqual([])
  const handOut = { holder: { kind: 'site', label: 'Hof' }, onDate: today }
  // A retired item can't be handed out.
  expect((await owner('POST', `/inventory/${item.id}/hand`, handOut)).status).toBe(409)
})

it('reminds of the next check once one is ticked off, and of that one again if the tick is taken back', async () => {
  const { id } = await create({ name: 'Hubwagen' })
  // From 185 days ago to 5 days ago is a span of 180 days, which the next round is expected to
  // keep.
  const halfYearly = { checkedOn: addDays(today, -185), nextDue: addDays(today, -5) }
  await owner('POST', `/inventory/${id}/checks`, { checkKind: 'UVV', result: null, ...halfYearly })
  const due = async () =>
    (await owner('GET', '/deadlines')).body.filter(({ title }: Deadline) => title.includes('Hubwagen'))
  const [late]: Deadline[] = await due()
  // Always changes the first deadline, even after a new one has taken its place, and expects a
  // single one to be left that agrees with the item's own date.
  const dayAfter = async (status: Deadline['status']) => {
    await owner('PATCH', `/deadlines/${late!.id}`, { status })
    const days = (await due()).map(({ dueDate }: Deadline) => dueDate)
    expect(days).toEqual([(await owner('GET', `/inventory/${id}`)).body.nextDue])
    return days[0]
  }
  // Counted from today, when it was ticked off, and not from the missed day: today + 180.
  expect(await dayAfter('done')).toBe(addDays(today, 180))
  expect(await dayAfter('done')).toBe(addDays(today, 180)) // pressed again after a lost answer
  // Taking the tick back restores the old date, 5 days ago, and the follow-up is gone.
  expect(await dayAfter('open')).toBe(late!.dueDate)
})

it('lists for a past day who had what then', async () => {
  const item = await create({ name: 'Messgerät Süd', purchaseDate: today })
  // Entered today but bought yesterday: the day of purchase decides from when it is listed.
  await create({ name: 'Erst heute eingetragen', purchaseDate: addDays(today, -1) })
  await create({ name: 'Leiter von früher' })
  const sheetOn = async (day: string) => {
    const bytes = new Uint8Array(await (await file(`/inventory/export?date=${day}`)).arrayBuffer())
    // An XLSX file is a ZIP, and the rows are in the XML of its first sheet.
    return strFromU8(unzipSync(bytes)['xl/worksheets/sheet1.xml']!)
  }
  await owner('POST', `/inventory/${item.id}/hand`, {
    holder: { kind: 'site', label: 'Rohbau' },
    onDate: today,
  })
  // The s flag lets the dot match line breaks too, so the name and the holder may be on different
  // lines.
  expect(await sheetOn(today)).toMatch(/Messgerät Süd.*Ort Rohbau/s)
  expect(await sheetOn(addDays(today, -1))).not.toContain('Messgerät Süd')
  // The cordless drill set comes from the demo data, where it was handed out nine days ago.
  expect(await sheetOn(addDays(today, -1))).toMatch(/Akkuschrauber.*Jonas Brand.*Erst heute eingetragen/s)
  expect(await sheetOn(addDays(today, -2))).not.toContain('Erst heute eingetragen')
  // Without a day of purchase an item is listed for earlier days as well.
  expect(await sheetOn(addDays(today, -2))).toContain('Leiter von früher')
})

it('names no project that is hidden from a colleague, and is not for guests', async () => {
  const [guest, member] = [await server.callerFor('guest'), await server.callerFor('member')]
  const { id: folderId } = (await owner('GET', '/folders')).body.find(
    ({ name }: { name: string }) => name === 'Küche Hofer',
  )
  // From here on only admins see the project, which holds the demo's circular saw.
  await owner('PUT', `/folders/${folderId}/rights`, { mode: 'admins' })
  const held = async (by: typeof guest) => (await by('GET', '/inventory?q=Hofer')).body.items.length
  // The search matches the holder's name, so a hit would tell the member that the project exists.
  expect([await held(owner), await held(member)]).toEqual([1, 0])

  // The list answers guests with nothing in it, while a single item is not found and the calls
  // below are forbidden.
  expect((await guest('GET', '/inventory')).body).toMatchObject({ items: [], canEdit: false })
  const [{ id }] = (await owner('GET', '/inventory')).body.items
  expect((await guest('GET', `/inventory/${id}`)).status).toBe(404)
  const calls = [
    ['POST', '/inventory'],
    ['PATCH', `/inventory/${id}`],
    ...['hand', 'return', 'checks', 'documents'].map((what) => ['POST', `/inventory/${id}/${what}`]),
    ['GET', '/inventory/holders'],
  ] as const
  // Each path is compared along with its status, so a failure names the call. A GET gets no body,
  // since fetch would refuse it.
  for (const [method, path] of calls)
    expect([path, (await guest(method!, path!, method === 'GET' ? undefined : {})).status]).toEqual([
      path,
      403,
    ])
})
