/*
 * Checks the search at three levels: parseQuery with a fixed day and fixed names, markSnippet on
 * plain strings, and the /search route of a running test server. The first two need no server. The
 * route tests share one that is started once, and several of them upload, file or trash papers in
 * it, so whatever a test adds is still there for the next.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import type { DocumentSearchResponse } from '@vandrel/shared/wire/search'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'
import { markSnippet } from './markSnippet'
import { parseQuery } from './parseQuery'

/**
 * The expected dates are counted from this Wednesday. Its week runs from 12 to 18 January, so
 * „fällig diese Woche“ gives 18 - 14 = 4 days, and „im Februar fällig“ reaches 28 February, 17 +
 * 28 = 45 days ahead. A changed day would shift most of the relative rows.
 */
const KNOWN = {
  today: '2026-01-14',
  partyNames: ['Stadtwerke Nord GmbH', 'C++ (Süd) AG'],
  caseNames: ['Küche Hofer'],
}

// A row names only the fields that its query should fill. Dates without a year depend on their
// wording: „12.3.“ is the past March, while „bis 31.1.“ stays in the current January. A currency
// sign decides between year and amount, so „ab 2025 €“ is a minimum of 2025 but „seit 2024“ a
// date. „am letzten Mittwoch“, asked on a Wednesday, goes back a full week to 7 January. Due dates
// in the past give negative days: 31.12.2024 lies 14 + 365 = 379 days back.
it.each([
  ['Rechnungen von stadtwerke über 1.500 €', { docType: 'rechnung', party: 'Stadtwerke', minAmount: 1500 }],
  ['von C++ (Süd) bis 99,50 Euro', { party: 'C++ (Süd)', maxAmount: 99.5 }],
  [
    'Eiche Projekt Küche Hofer 2025',
    { caseName: 'Küche Hofer', from: '2025-01-01', to: '2025-12-31', text: 'Eiche' },
  ],
  ['Verträgen im März', { docType: 'vertrag', from: '2025-03-01', to: '2025-03-31' }],
  ['letzten Monat', { from: '2025-12-01', to: '2025-12-31' }],
  ['letztes Quartal', { from: '2025-10-01', to: '2025-12-31' }],
  ['diese Woche', { from: '2026-01-12', to: '2026-01-18' }],
  ...[
    ['Lieferschein vom Montag', '2026-01-12'],
    ['Lieferschein am letzten Mittwoch', '2026-01-07'],
    ['Lieferschein von gestern', '2026-01-13'],
  ].map(([query, day]): [string, object] => [
    query!,
    { docType: 'lieferschein', from: day, to: day, orCameThen: true },
  ]),
  ['Rechnung von Sonntag', { docType: 'rechnung', text: 'Sonntag' }],
  ['vom 1.2.2025 bis 15.02.25', { from: '2025-02-01', to: '2025-02-15' }],
  ['bis 31.1.', { to: '2026-01-31' }],
  ['bis 31.12.', { to: '2025-12-31' }],
  ['vom 1.1. bis 31.12.', { from: '2026-01-01', to: '2026-12-31' }],
  ['seit 2024', { from: '2024-01-01' }],
  ['aus dem Jahr 2025', { from: '2025-01-01', to: '2025-12-31' }],
  ['ab 2025 €', { minAmount: 2025 }],
  ['zwischen 100 und 500 Euro', { minAmount: 100, maxAmount: 500 }],
  ['von 100 bis 1.500 €', { minAmount: 100, maxAmount: 1500 }],
  ['Rechnung vom 12.03.2025', { docType: 'rechnung', from: '2025-03-12', to: '2025-03-12' }],
  ['12.3.', { from: '2025-03-12', to: '2025-03-12' }],
  ['5. Januar', { from: '2026-01-05', to: '2026-01-05' }],
  ['Okt 2025', { from: '2025-10-01', to: '2025-10-31' }],
  ['Q3 2025', { from: '2025-07-01', to: '2025-09-30' }],
  ['im 4. Quartal', { from: '2025-10-01', to: '2025-12-31' }],
  ['11/2025', { from: '2025-11-01', to: '2025-11-30' }],
  ['offene', { docType: 'rechnung', unpaid: true }],
  [
    'überfällige Rechnungen',
    { docType: 'rechnung', unpaid: true, deadlineKinds: ['payment'], dueWithinDays: -1 },
  ],
  ...[
    ['fällig diese Woche', 4],
    ['unbezahlte Rechnungen fällig bis 5.2.', 22],
    ['im Februar fällig', 45],
    ['fällig im Dezember', -14],
    ['Rechnungen fällig bis 31.12.2024', -379],
  ].map(([query, dueWithinDays]): [string, object] => [
    String(query),
    { docType: 'rechnung', unpaid: true, deadlineKinds: ['payment'], dueWithinDays },
  ]),
  ['letzte Rechnung von Stadtwerke', { docType: 'rechnung', party: 'Stadtwerke' }],
  ['Stromrechnung', { docType: 'rechnung', text: 'Strom' }],
  ['Nebenkostenabrechnung', { text: 'Nebenkostenabrechnung' }],
  [
    'mit Rechnungsnummer: 40-1187',
    {
      fields: [
        { key: 'invoice_number', label: 'Rechnungsnummer', phrase: 'Rechnungsnummer', value: '40-1187' },
      ],
    },
  ],
  ['Rechnung 2093', { docType: 'rechnung', text: '2093' }],
  ['Holz von Unbekannt 2025-03', { text: 'Holz Unbekannt 2025-03' }],
])('understands „%s“', (query, expected) => {
  // The row is spread last, so its own text replaces the empty one; a row without text thus
  // demands that no word is left over. toEqual ignores keys that are undefined, so parseQuery may
  // leave such keys in its result.
  expect(parseQuery(query, KNOWN)).toEqual({ text: '', ...expected })
})

it('marks the matches of a snippet and escapes the rest', () => {
  // The term is folded but the mark has to wrap the spelling of the paper, so mueller marks
  // Müller. A match inside a word marks all of it, as holz does with Massivholz.
  expect(markSnippet('<b>Müller & Söhne</b> liefern Massivholz', ['mueller', 'holz'])).toBe(
    '&lt;b&gt;<mark>Müller</mark> &amp; Söhne&lt;/b&gt; liefern <mark>Massivholz</mark>',
  )
})

it('marks an amount as one value', () => {
  // The blank inside the term keeps both numbers together. Split into 1615 and 19, it would also
  // mark the 19 after Pos.
  expect(markSnippet('Brutto 1.615,19 €, Pos. 19', ['1615 19'])).toBe(
    'Brutto <mark>1.615,19</mark> €, Pos. 19',
  )
})

describe('in the demo firm', () => {
  let server: TestServer
  let owner: Archive
  // Papers stay on this server after their test, so a new test needs words of its own, as
  // Herbstwald and Sommerwiese are; a shared word would break the exact lists of ids.
  beforeAll(async () => {
    server = await startTestServer()
    owner = await archiveOf(server, 'owner')
  })
  afterAll(() => server.stop())

  // Only q is encoded here. What comes in more is appended as it is and has to begin with an
  // ampersand.
  const search = (q: string, more = ''): Promise<DocumentSearchResponse> =>
    owner.get(`/search?q=${encodeURIComponent(q)}${more}`)

  it('applies what it understood, and the request’s filters on top', async () => {
    const amounts = async (more?: string) =>
      (await search('Rechnungen von Brandner über 1.700 €', more)).items.map(
        ({ document }) => document.amountGross,
      )
    // The order counts here too, so this also pins the ranking of the two papers.
    expect(await amounts()).toEqual([2870.04, 1821.65])
    // Both bounds hold at once: 1.700 comes from the sentence, and maxAmount=2000 from the request
    // then drops 2870.04.
    expect(await amounts('&maxAmount=2000')).toEqual([1821.65])
    expect(await search('x', '&from=gestern')).toMatchObject({ error: { details: [{ path: 'from' }] } })
  })

  it.each(['Lieferscheine Halle 3', 'Verträge mit Kündigungsfrist', 'offene', 'Stromrechnung'])(
    'finds „%s“',
    async (query) => {
      expect((await search(query)).total).toBeGreaterThan(0)
    },
  )

  it.each(['1615,19', '1.615,19', '1.615,19 €'])('takes „%s“ for one value', async (query) => {
    const { items } = await search(query)
    // Both lists are sorted, which leaves the ranking of these three open.
    expect(items.map(({ document }) => document.title).sort()).toEqual(
      ['Brandner 40-1187', 'Brandner, Angebot 8841', 'Bestellung 20418 bei Brandner'].sort(),
    )
  })

  it('finds a paper by the year that it is about, where none of that year is meant', async () => {
    // Counted from the clock, so the year stays in the future whenever the test runs. Read as a
    // date range it should find nothing, and only then is the query tried again with the year as a
    // plain word.
    const year = new Date().getFullYear() + 1
    const { id } = await owner.upload(`Beitrag zur Hundehaftpflicht\nVersicherungsjahr ${year}`)
    expect((await search(`Hundehaftpflicht ${year}`)).items.map(({ document }) => document.id)).toEqual([id])
    // This is the current year, which has to remain a date range; parsed shows that by its from.
    expect((await search(`Hundehaftpflicht ${year - 1}`)).parsed).toHaveProperty('from')
  })

  it('takes „G-118“ for one number, not for a letter with which half of all words begin', async () => {
    const titles = (await search('G-118')).items.map(({ document }) => document.title)
    expect(titles).toEqual(['Glas Mayr, Gutschrift Vitrine'])
  })

  it('looks in the open project of a customer, not in the closed one with the same name', async () => {
    // Each call creates another project named Maier. The first is archived before the second
    // exists, and the paper goes into the second, so a lookup that took the archived one would
    // miss it.
    const openProject = async () => (await owner.call('POST', '/cases', { name: 'Maier' })).body.id
    await owner.call('PATCH', `/cases/${await openProject()}`, { status: 'archived' })
    const { id } = await owner.upload('Laborbericht Herbstwald')
    await owner.call('PATCH', `/documents/${id}`, { caseId: await openProject() })
    expect((await search('Herbstwald Projekt Maier')).items.map(({ document }) => document.id)).toEqual([id])
  })

  it('finds the papers of a project by its number', async () => {
    const { id: caseId } = (await owner.call('POST', '/cases', { name: 'Weidner', number: '204/26' })).body
    const { id } = await owner.upload('Klageerwiderung')
    await owner.call('PATCH', `/documents/${id}`, { caseId })
    // The number stands only in the project, not in the uploaded text, so the paper can be found
    // only through its project.
    expect((await search('204/26')).items[0]?.document.id).toBe(id)
  })

  it('finds what lies in the trash only by asking for it, and only for those who may take it back', async () => {
    const { id } = await owner.upload('Laborbericht Sommerwiese')
    const member = await archiveOf(server, 'member')
    // Shows that the member could see the paper before it was trashed; without this, the final 0
    // would prove nothing about the trash.
    expect((await member.get(`/documents/${id}`)).id).toBe(id)
    await owner.call('POST', '/documents/trash-many', { ids: [id], confirm: true })
    expect((await search('Sommerwiese')).total).toBe(0)
    for (const query of ['Papierkorb', 'Sommerwiese im Papierkorb']) {
      // Picked by id, because a search for the trash may also list papers that other tests put
      // there.
      const found = (await search(query)).items.find(({ document }) => document.id === id)
      expect(found?.document).toMatchObject({ status: 'filed', chips: [{ label: 'Im Papierkorb' }] })
    }
    expect((await member.get('/search?q=Papierkorb')).total).toBe(0)
  })

  it('names the page of a hit, and the spelling that it used', async () => {
    // The query lacks one s, a single edit from the word in the paper. The snippet must mark the
    // mended word, as the typed one occurs nowhere.
    const { items, spelledAs } = await search('Gerichtstand')
    expect(spelledAs).toEqual({ query: 'Gerichtsstand' })
    expect(items[0]).toMatchObject({
      page: 2,
      snippet: expect.stringContaining('<mark>Gerichtsstand</mark>'),
    })
    // Terms with digits are not respelled, so an unknown number gives no hit instead of a similar
    // one.
    expect((await search('77121')).total).toBe(0)
  })
})
