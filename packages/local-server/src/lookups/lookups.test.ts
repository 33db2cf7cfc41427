/*
 * Runs the import of suppliers and cost centres through the HTTP routes of a test server: preview,
 * confirm, then search. The tests share one server and its demo data, and what one confirms stays
 * in the lists for those after it. Numbers 70001 to 70006 are demo suppliers, so lines that bear
 * them meet a known entry.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { LookupEntry, LookupImportPreview } from '@vandrel/shared/wire/lookups'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let call: Awaited<ReturnType<TestServer['callerFor']>>
beforeAll(async () => {
  server = await startTestServer()
  call = await server.callerFor('admin')
})
afterAll(() => server.stop())

/**
 * Without a mapping the server guesses the columns from the header.
 */
const preview = async (list: string, lines: string[], mapping?: object): Promise<LookupImportPreview> =>
  (await call('POST', `/lookups/${list}/import/preview`, { csv: lines.join('\r\n'), mapping })).body
const confirm = ({ importId }: LookupImportPreview) => call('POST', `/lookups/imports/${importId}/confirm`)
const find = async (list: string, q: string): Promise<LookupEntry[]> =>
  (await call('GET', `/lookups/${list}/entries?q=${encodeURIComponent(q)}`)).body.items

it('judges each line against what the firm knows, and takes over only what was confirmed', async () => {
  const shown = await preview('lieferanten', [
    '\uFEFF"Konto-Nr.";Firmenname;"USt-IdNr.";IBAN;"E-Mail; Büro"',
    '70100;"Möbelhaus ""Süd""\r\nGmbH";;DE89 3704 0044 0532 0130 00;',
    '',
    '70001;Brandner Holzhandel GmbH;;;',
    '70002;Beschlagzentrum Vogt GmbH;;DE89370400440532013000;',
    '70003;Lackwerk Süd AG;;;',
    '70101;Falsch GmbH;DE123456789;;',
    '70100;Möbelhaus "Süd" GmbH;;;',
  ])
  // The semicolon in the quoted "E-Mail; Büro" splits nothing, so there are five columns and not
  // six.
  expect(shown.columns).toHaveLength(5)
  expect(shown.mapping).toEqual({ creditorNo: 0, name: 1, vatId: 2, iban: 3, email: 4 })
  // 70100 is new, 70001 unchanged, 70002 a conflict through its second IBAN, 70003 changed and
  // 70101 invalid. The last line repeats 70100.
  expect(shown.counts).toEqual({ new: 1, changed: 1, unchanged: 1, conflict: 1, invalid: 1, duplicates: 1 })
  // Lines count as in the file: the break inside the quotes stretches 70100 over 2 and 3, and the
  // blank line is 4. So 70002 stands at 6 and 70101 at 8.
  expect(shown.problems).toMatchObject(
    [
      { line: 6, state: 'conflict', values: { name: 'Beschlagzentrum Vogt GmbH' }, note: /andere IBAN/ },
      { line: 8, state: 'invalid', note: 'Diese USt-IdNr. ist nicht gültig.' },
    ].map(({ note, ...row }) => ({ ...row, note: expect.stringMatching(note) })),
  )
  // The preview alone has stored no entry.
  expect(await find('lieferanten', 'möbel')).toEqual([])

  // Updated are 70002, whose conflict is stored too, and 70003. Skipped are the invalid line and
  // the repeat; the unchanged 70001 is in none of the figures.
  expect((await confirm(shown)).body).toEqual({ created: 1, updated: 2, skipped: 2 })
  // The search ignores blanks and also looks through suspicious keys, so both holders of the
  // account turn up.
  expect(await find('lieferanten', 'DE89 3704 0044')).toMatchObject([
    { code: '70002', keys: expect.arrayContaining([expect.objectContaining({ status: 'suspicious' })]) },
    { code: '70100', keys: [{ kind: 'iban', status: 'proposed' }] },
  ])
  expect((await confirm(shown)).body).toEqual({ created: 1, updated: 2, skipped: 2 }) // the answer got lost
})

it('tells suppliers apart that share an account, and knows one again by its VAT id', async () => {
  // 70200 bears the account of 70001 and still becomes an entry of its own, since accounts aren't
  // used to find one. 70201 has the VAT id of 70001, so its number and name join that supplier as
  // proposals.
  const shown = await preview('lieferanten', [
    'Nummer;Name;USt-IdNr.;IBAN',
    '70200;Brandner Logistik GmbH;;DE61600000000004711000',
    '70201;Brandner Holz;DE281000000;',
  ])
  expect(shown.counts).toMatchObject({ new: 1, changed: 1, conflict: 0 })
  await confirm(shown)
  expect(await find('lieferanten', 'Brandner')).toMatchObject([
    {
      label: 'Brandner Holzhandel GmbH',
      code: '70001',
      keys: expect.arrayContaining([
        { kind: 'creditor_no', value: '70201', status: 'proposed' },
        { kind: 'alias', value: 'Brandner Holz', status: 'proposed' },
      ]),
    },
    { label: 'Brandner Logistik GmbH', code: '70200' },
  ])
})

it('never takes another firm’s account for that of a supplier it knows', async () => {
  const shown = await preview('lieferanten', [
    'Nummer;Name;USt-IdNr.;IBAN',
    '70006;Spedition Nord GmbH;;DE89370400440532013000', // a number given anew, or a mixed-up column
    '70005;Lackwerk Süd AG;DE282462429;', // the number of one and the VAT id of another
    ';Müller GmbH;DE123456788;DE89370400440532013000',
    ';Müller GmbH;DE281731217;', // known by its VAT id
    '70301;Müller GmbH;;DE67600000220004711754', // joins the first, which has no number yet
    '70302;Müller GmbH;;',
    ';Müller GmbH;;DE61600000000004711000',
  ])
  // The fifth line gives the first Müller GmbH the number 70301. The sixth bears 70302, finds no
  // namesake without a number and is new. The last has neither number nor VAT id, so several
  // namesakes remain.
  expect(shown.sample.map(({ state, note }) => [state, note?.slice(0, 26)])).toEqual([
    ['conflict', 'Diese Kreditor-Nr. gehört '],
    ['invalid', 'Die Kreditor-Nr. gehört zu'],
    ['new', undefined],
    ['changed', undefined],
    ['conflict', 'Für „Müller GmbH“ kenne ic'],
    ['new', undefined],
    ['invalid', 'Mehrere Lieferanten heißen'],
  ])
  await confirm(shown)
  expect(await find('lieferanten', 'Spedition')).toMatchObject([
    {
      label: expect.stringContaining('Huber'),
      keys: expect.arrayContaining([
        { kind: 'iban', value: 'DE89370400440532013000', status: 'suspicious' },
        { kind: 'alias', value: 'Spedition Nord GmbH', status: 'suspicious' },
      ]),
    },
  ])
})

it('takes neither a discount for the number of a supplier nor that number for their name', async () => {
  // "Skonto" contains "konto", but the pattern refuses it after an s. "Lieferantennr" would also
  // fit the name, but is already taken by then.
  const shown = await preview('lieferanten', ['Skonto;Lieferantennr;Name', '2;70200;Holz Müller'])
  expect(shown.mapping).toEqual({ creditorNo: 1, name: 2 })
})

it('reads the columns that the user has chosen', async () => {
  const lines = ['Halle,KST', 'Halle 3,4711', 'Halle 4,4712']
  // KST is recognised as the number, but nothing in "Halle" tells of a name, so both rows lack
  // their required name.
  expect((await preview('kostenstellen', lines)).counts).toMatchObject({ new: 0, invalid: 2 })
  // readMapping goes through the list's own keys, so other is never read.
  const shown = await preview('kostenstellen', lines, { code: 1, name: 0, other: 7 })
  expect(shown).toMatchObject({ mapping: { code: 1, name: 0 }, counts: { new: 2 } })
  await confirm(shown)
  expect(await find('kostenstellen', '471')).toMatchObject([{ label: 'Halle 3' }, { label: 'Halle 4' }])
})

it('gives the number of a cost centre to no other one', async () => {
  const add = (name: string) => call('POST', '/lookups/kostenstellen/entries', { code: '8150', name })
  const { body } = await add('Lackiererei')
  // The same number with the same name returns the present entry; only another name is refused.
  expect((await add('Lackiererei')).body).toEqual(body) // once more after a lost answer
  expect((await add('Messebau')).status).toBe(409)
  expect(await find('kostenstellen', '8150')).toMatchObject([{ label: 'Lackiererei' }])
})

it('is changed by administrators only, and refuses what is no table', async () => {
  const asMember = await server.callerFor('member')
  expect((await asMember('POST', '/lookups/lieferanten/import/preview', { csv: 'Name' })).status).toBe(403)
  expect((await asMember('GET', '/lookups')).body.items).toMatchObject([{ key: 'lieferanten' }, {}])
  expect((await call('POST', '/lookups/lieferanten/import/preview', { csv: ' \n' })).status).toBe(422)
  // Every plain object inherits a constructor, so this is only 404 because listNamed asks for own
  // keys.
  expect((await call('GET', '/lookups/constructor/entries')).status).toBe(404)
})
