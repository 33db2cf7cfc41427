/*
 * Checks the offline search together with the index it reads, the stored vocabulary and what a
 * document may leave on the device. The index is held in module memory and mirrored to
 * `localStorage`, so the tests load both modules anew before each case and use `index` rather than
 * a static import. What survives a `reload()` in the middle of a test must have come from storage.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { documentIndexItem } from './documentIndexItem'
import { loadOfflineVocab, saveOfflineVocab } from './vocabulary'

const INDEX_KEY = 'zandro.offline-index.v1'
type Index = typeof import('./searchIndex') & typeof import('./searchOffline')
let index: Index

/** A fresh page: the device's storage stays, the memory doesn't. */
async function reload() {
  // Without this the import would return the same module, with its entries still in memory.
  vi.resetModules()
  index = { ...(await import('./searchIndex')), ...(await import('./searchOffline')) }
}

beforeEach(async () => {
  localStorage.clear()
  await reload()
})

const note = (id: string, title: string, text = '') => ({ kind: 'note', id, title, text })
const found = (query: string, vocabulary?: string[]) =>
  index.searchOffline(query, vocabulary).map(({ entry }) => entry.id)

describe('the search without network', () => {
  it('finds words in any spelling, whole words and titles first', () => {
    index.rememberOffline(
      [note('text', 'Wartung', 'Prüfbericht'), note('start', 'Pruefberichte'), note('typo', 'Prüfbreicht')],
      9e12,
    )
    index.rememberOffline([note('title', 'Prüfbericht Heizung Mai')], 1)
    // The title word scores 2 × 3 = 6, the title that begins with the term 2 × 2 = 4, the word in
    // the text 3, the typo in a title 2 × 1 = 2. The late time of the others adds only 9e12 / 1e15
    // = 0.009, so it can't lift them past `title`.
    expect(found('prüfbericht')).toEqual(['title', 'start', 'text', 'typo'])
    expect(found('Prüfbericht Heizung')).toEqual(['title'])
    // Terms under two letters are dropped, and a query without terms scores 0 instead of matching
    // everything.
    expect(found('a b')).toEqual([])
  })

  it('prefers what was seen last among equals', () => {
    index.rememberOffline([note('old', 'Angebot')], 1000)
    index.rememberOffline([note('new', 'Angebot')], 2000)
    // Both score 6, so only the tiny share of `seenAt` separates them.
    expect(found('angebot')).toEqual(['new', 'old'])
  })

  it('corrects the query by the words of the firm', () => {
    index.rememberOffline([note('a', 'Schmitz Sanitär')])
    expect(found('Schnitz', ['Schmitz'])).toEqual(['a'])
  })

  it('finds a word as it was written, too, when the firm has a similar one', () => {
    index.rememberOffline([note('a', 'Kontoauszug Mai')])
    // The query is scored as typed and as corrected, and the better reading counts: `konto` begins
    // the stored word, `kontor` doesn't.
    expect(found('Konto', ['Kontor'])).toEqual(['a'])
  })
})

describe('the index', () => {
  it('keeps one entry for a thing, cleaned, with what its screen added', async () => {
    index.rememberOffline([{ ...note('a', 'Alt'), to: '/notizen/a' }], 1)
    // The same kind and id replace the first entry. Tags vanish, the entity becomes a space, and
    // runs of spaces shrink to one.
    index.rememberOffline([{ ...note('a', '<b>Holz</b> &amp;  Bau'), to: '/notizen/a' }], 2)
    await reload()
    expect(index.searchOffline('holz').map(({ entry }) => entry)).toEqual([
      { kind: 'note', id: 'a', title: 'Holz Bau', text: '', to: '/notizen/a', seenAt: 2 },
    ])
  })

  it('drops what was seen longest ago beyond 400', () => {
    index.rememberOffline([note('first', 'Notiz')], 1)
    // With `first` that makes 401 entries; sorted by `seenAt`, it comes last and is cut off. The
    // searches pass a limit of 1000 because the default of 30 would hide the count.
    index.rememberOffline(
      Array.from({ length: 400 }, (_, at) => note(`n${at}`, 'Notiz')),
      2,
    )
    expect(index.searchOffline('notiz', [], 1000)).toHaveLength(400)
    expect(index.searchOffline('notiz', [], 1000).some(({ entry }) => entry.id === 'first')).toBe(false)
  })

  it.each(['no JSON', '{"a":1}', '[null, {"id":"x"}]'])('reads %s as empty', async (stored) => {
    localStorage.setItem(INDEX_KEY, stored)
    await reload()
    expect(found('notiz')).toEqual([])
  })

  it('finds what a list has shown, and keeps what it knows better from elsewhere', () => {
    index.rememberOffline([note('opened', 'Angebot', 'Treppe'), note('renamed', 'Scan 12', 'Treppe')])
    // `opened` has an unchanged title, so its richer text stays. `renamed` has a new title and is
    // overwritten, losing `Treppe`; `listed` is new and is added.
    index.rememberListed([
      note('opened', 'Angebot', 'Brandner'),
      note('renamed', 'Angebot Mai', 'Brandner'),
      note('listed', 'Rechnung', 'Brandner'),
    ])
    expect([found('treppe'), found('brandner').sort()]).toEqual([['opened'], ['listed', 'renamed']])
  })

  it('finds nothing of another firm or the private space, which another tab shows', async () => {
    // Imported here because `reload()` gave the index a new copy of the session module; a static
    // import would set the owner in another copy.
    const { setSessionOwner } = await import('@/api/session')
    const workIn = (tenantId: string) => setSessionOwner({ userId: 'anna', tenantId })
    workIn('private')
    index.rememberOffline([note('finding', 'Befund')])
    workIn('firm')
    index.rememberOffline([note('contract', 'Befund der Heizung')])
    // Both entries lie in one index and are told apart when read, so the private one is still
    // there on the way back.
    expect([found('befund'), index.rememberedIds('note')]).toEqual([['contract'], ['contract']])
    workIn('private')
    expect(found('befund')).toEqual(['finding'])
  })

  it('works for this page when the storage is full, and is gone after the logout', () => {
    // The write fails, but the entries were put in memory first, so this page goes on finding
    // them.
    const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('', 'QuotaExceededError')
    })
    index.rememberOffline([note('a', 'Notiz')])
    expect(found('notiz')).toEqual(['a'])
    full.mockRestore()

    // The vocabulary is saved so that the empty storage below proves that clearing the index
    // removes it too.
    saveOfflineVocab(['Schmitz'])
    index.clearOfflineIndex()
    expect(found('notiz')).toEqual([])
    expect(localStorage).toHaveLength(0)
  })
})

it('keeps 500 words of the firm', () => {
  saveOfflineVocab(Array.from({ length: 501 }, (_, at) => `Wort ${at}`))
  expect(loadOfflineVocab()).toHaveLength(500)
  // Elements that aren't strings are dropped one by one; the rest of the list stays usable.
  localStorage.setItem('zandro.offline-vocab.v1', '["a", 1, null]')
  expect(loadOfflineVocab()).toEqual(['a'])
})

// The sick note loses its text by `docType`, the two letters by `dataClass`. Title, date and path
// stay in each case, and the null among the parts leaves no empty separator.
it.each([
  ['an invoice', { docType: 'rechnung' }, 'Holz Meier · Dachlatten'],
  ['a sick note', { docType: 'krankmeldung' }, ''],
  ['a personnel letter', { docType: 'brief', dataClass: 'personnel' as const }, ''],
  ['a health letter', { docType: 'brief', dataClass: 'health' as const }, ''],
])('keeps of %s no more than the device may hold', (_case, kind, text) => {
  const document = { id: 'd1', title: 'Titel', documentDate: '2026-05-04', ...kind }
  expect(documentIndexItem(document, ['Holz Meier', null, 'Dachlatten'])).toEqual({
    kind: 'document',
    id: 'd1',
    title: 'Titel',
    text,
    date: '2026-05-04',
    to: '/dokument/d1',
  })
})
