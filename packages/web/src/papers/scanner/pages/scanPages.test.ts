/*
 * Drives whole scan sessions, from adding pages to handing on files, with decoding and encoding
 * replaced by small functions. A photo holds its name as text, so an untouched page reads as that
 * name and a processed one as its size. The tests about stored pages share one memory store
 * between sessions, which then act as a later visit, another window or another user.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { fakeLocks } from '@/testing/fakeLocks'
import { drawPicture } from '@/testing/pictures'
import { FULL_FRAME_QUAD } from '../image/quad'
import { inlineImageProcessor } from '../worker/imageProcessor'
import { memoryDraftStore, type DraftStore } from './draftStore'
import { scanPages, type ScanOptions, type ScanSession } from './scanPages'

const photo = (name = 'photo') => new Blob([name], { type: 'image/jpeg' })
/**
 * The bright sheet covers x 10 to 50 and y 10 to 70; its corner pixels lie 40 and 60 apart, which
 * gives the page "40x60".
 */
const sheetOnDesk = drawPicture(60, 80, (x, y) => (x >= 10 && x < 51 && y >= 10 && y < 71 ? 230 : 60))

/** A finished page is a text that tells its size. */
const openSession = (options: ScanOptions = {}) =>
  scanPages({
    processor: inlineImageProcessor(),
    drafts: null,
    canProcess: true,
    // Any image decodes to the same sheet, and anything else fails, as a PDF would.
    decode: async ({ type }) =>
      type.startsWith('image/') ? sheetOnDesk : Promise.reject(new Error('no picture')),
    encode: async ({ width, height }) => photo(`${width}x${height}`),
    ...options,
  })
const contents = async (session: ScanSession) =>
  Promise.all((await session.files()).map((file) => file.text()))

/**
 * Without processing, pages keep their names as content. They are added one after the other so
 * that their order is certain.
 */
async function sessionWith(names: string[], drafts: DraftStore, ownerId: string, tenantId?: string) {
  const session = openSession({ drafts, ownerId, tenantId, canProcess: false })
  for (const name of names) await session.add({ original: photo(name) })
  return session
}

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('cuts the sheet out of a picture, hands on a PDF as it is, and names both after one moment', async () => {
  // Fakes just the date, so that real timers keep running while the file names become predictable.
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 14, 5), toFake: ['Date'] })
  const session = openSession()
  const scan = await session.add({ original: photo() })
  const pdf = await session.add({ original: new Blob(['%PDF'], { type: 'application/pdf' }) })

  expect(scan).toMatchObject({ width: 60, height: 80, autoQuad: true, enhance: true })
  expect(pdf).toMatchObject({ quad: null, enhance: false })
  expect(await contents(session)).toEqual(['40x60', '%PDF'])
  expect((await session.files()).map(({ name }) => name)).toEqual([
    'Scan-20260305-1405-1.jpg',
    'Scan-20260305-1405-2.pdf',
  ])
})

it('takes thirty pages, also when more come at once', async () => {
  const session = openSession()
  // All 31 calls start before the first has finished, so the limit has to hold for pages still on
  // their way.
  const added = await Promise.all(Array.from({ length: 31 }, () => session.add({ original: photo() })))
  expect(added.at(-1)).toBeNull()
  expect(session.pages.value).toHaveLength(30)
})

it('never shows a rendering that a later decision has overtaken', async () => {
  // Collects the encoders' resolvers, so the test decides when each rendering ends.
  const finish: (() => void)[] = []
  const session = openSession({
    encode: ({ width, height }) =>
      new Promise((resolve) => finish.push(() => resolve(photo(`${width}x${height}`)))),
  })
  const page = (await session.add({ original: photo() }))!
  await flushPromises()
  // A Vue proxy can't be cloned by structuredClone; the check further down makes sure that the
  // session keeps a plain quad.
  session.crop(page.id, reactive(FULL_FRAME_QUAD))
  // Three turns to the left from 0 end at rotation 1.
  for (let turn = 0; turn < 3; turn++) session.rotate(page.id, -1)

  // Ends the rendering begun before the crop and the turns; its result must be dropped.
  finish[0]!()
  await flushPromises()
  expect(page).toMatchObject({ result: null, rotation: 1, autoQuad: false })
  expect(() => structuredClone(page.quad)).not.toThrow()
  finish[1]!()
  // The full 60 × 80 picture after an odd number of quarter turns.
  expect(await contents(session)).toEqual(['80x60'])
})

it('hands on a page as it is when it is not finished after five seconds', async () => {
  vi.useFakeTimers()
  const session = openSession({ encode: () => new Promise(() => {}) })
  await session.add({ original: photo('untouched') })
  // Must be asked for before the clock moves on, or the five seconds would pass with nobody
  // waiting.
  const sent = contents(session)
  await vi.advanceTimersByTimeAsync(5000)
  expect(await sent).toEqual(['untouched'])
})

it('brings pages back once, in the order they were left in', async () => {
  const drafts = memoryDraftStore()
  const first = await sessionWith(['a', 'b', 'c', 'd'], drafts, 'anna')
  // a b c d becomes a b d c; without the first two and with e added, d c e is left.
  first.move(3, 2)
  for (const { id } of first.pages.value.slice(0, 2)) first.remove(id)
  await first.add({ original: photo('e') })
  first.dispose()

  const second = await sessionWith([], drafts, 'anna')
  // The second call finds nothing new, so a page can't show up twice.
  expect([await second.restore(), await second.restore()]).toEqual([3, 0])
  expect(await contents(second)).toEqual(['d', 'c', 'e'])
})

it('leaves the pages that are open in another window to that', async () => {
  vi.stubGlobal('navigator', { locks: fakeLocks() })
  const drafts = memoryDraftStore()
  const openWindow = async () => {
    // A fresh import gives each window its own module state, while the locks and the drafts stay
    // shared.
    vi.resetModules()
    const { scanPages } = await import('./scanPages')
    return scanPages({ processor: inlineImageProcessor(), drafts, canProcess: false })
  }
  const [one, other] = [await openWindow(), await openWindow()]
  await one.add({ original: photo() })
  expect(await other.restore()).toBe(0)
  one.dispose()
  // Gives the release of the lock time to go through before the other window tries again.
  await flushPromises()
  expect(await other.restore()).toBe(1)
})

it('leaves private pages out of the firm’s papers', async () => {
  const drafts = memoryDraftStore()
  // Saved without a tenant, as older records are, so it shows up at work too.
  await sessionWith(['from an older version'], drafts, 'anna')
  await sessionWith(['private'], drafts, 'anna', 'private')
  const atWork = await sessionWith([], drafts, 'anna', 'firm')
  await atWork.restore()
  expect(await contents(atWork)).toEqual(['from an older version'])
  const atHome = await sessionWith([], drafts, 'anna', 'private')
  await atHome.restore()
  expect(await contents(atHome)).toContain('private')
})

it('neither shows the pages of someone else nor clears any but its own', async () => {
  const drafts = memoryDraftStore()
  await sessionWith(['hers'], drafts, 'anna')
  const his = await sessionWith(['his'], drafts, 'ben')
  expect(await his.restore()).toBe(0)

  // Same owner but another session: clear must go by the pages the session holds, not by the
  // owner.
  await sessionWith(['in his other window'], drafts, 'ben')
  await his.clear()
  const left = [...(await drafts.all('anna')), ...(await drafts.all('ben'))]
  expect(await Promise.all(left.map(({ original }) => original.text()))).toEqual([
    'hers',
    'in his other window',
  ])
})
