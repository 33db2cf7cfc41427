/*
 * Checks both ways by which a share reaches the app: the cache that the service worker fills, and
 * the events of the phone shell. Modules are reset before each test and loaded inside it, because
 * the waiting share lives in a module variable and the stubs must be there first. What was read
 * stays in place until `clear` is called on it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'

const load = () => import('./sharedFiles')

/**
 * The returned map is the cache's own store, so a test can see what is left after clearing.
 */
function cacheOf(entries: Record<string, Response>) {
  const kept = new Map(Object.entries(entries))
  const cache = {
    match: async (path: string) => kept.get(path),
    keys: async () => [...kept.keys()],
    delete: async (path: string) => kept.delete(path),
  }
  vi.stubGlobal('caches', { open: async () => cache })
  return kept
}

beforeEach(() => vi.resetModules())
afterEach(() => vi.unstubAllGlobals())

it('reads the share that the service worker has kept, without the files that are missing', async () => {
  const file = (name?: string) =>
    new Response('x', {
      headers: { 'Content-Type': 'application/pdf', ...(name && { 'X-File-Name': name }) },
    })
  // Three files are announced but number 1 is missing. It is skipped without renumbering, so the
  // nameless entry at index 2 becomes "Datei-3".
  const kept = cacheOf({
    '/__shared__/meta': Response.json({ count: 3, title: 'Belege', url: 'https://example.org' }),
    '/__shared__/file/0': file('M%C3%BCller%20AG.pdf'),
    '/__shared__/file/2': file(),
  })
  const { readSharedFiles } = await load()
  const share = await readSharedFiles()

  expect(share.files.map(({ name, type }) => [name, type])).toEqual([
    ['Müller AG.pdf', 'application/pdf'],
    ['Datei-3', 'application/pdf'],
  ])
  expect(share).toMatchObject({ title: 'Belege', text: '', url: 'https://example.org' })

  await share.clear()
  expect(kept.size).toBe(0)
})

it('takes an unreadable share for none, and leaves it where it is', async () => {
  // The cut-off JSON makes the reader fall back to an empty share, whose `clear` leaves the entry
  // alone.
  const kept = cacheOf({ '/__shared__/meta': new Response('{"count":') })
  const { readSharedFiles } = await load()
  const unread = await readSharedFiles()
  await unread.clear()
  expect([unread.files, kept.size]).toEqual([[], 1])

  vi.stubGlobal('caches', undefined)
  const share = await readSharedFiles()
  expect(share.files).toEqual([])
  await share.clear()
})

it('hands over what the phone shell was given, until it is cleared', async () => {
  const told: Record<string, (event: unknown) => void> = {}
  const addListener = async (name: string, hear: (event: unknown) => void) => {
    told[name] = hear
    return { remove: async () => {} }
  }
  vi.stubGlobal('Capacitor', {
    isNativePlatform: () => true,
    convertFileSrc: (path: string) => `shell://${path}`,
  })
  vi.stubGlobal('fetch', async (address: string) => {
    if (address.includes('lost')) throw new TypeError('no such file')
    // The body repeats the address, so the test can read from a file where it was fetched.
    return new Response(address)
  })
  vi.doMock('@capgo/capacitor-share-target', () => ({ CapacitorShareTarget: { addListener } }))
  vi.doMock('@capacitor/app', () => ({ App: { addListener } }))
  const { onShareIntent, readSharedFiles } = await load()
  const called = vi.fn()
  onShareIntent(called)
  // Both plugins are imported on demand, so their listeners appear only after `onShareIntent` has
  // returned.
  await vi.waitFor(() => expect(Object.keys(told)).toHaveLength(2))
  told.shareReceived!({
    title: 'Scan',
    texts: ['eins', 'zwei'],
    files: [
      { uri: '/lost.pdf', name: 'lost.pdf', mimeType: 'application/pdf' },
      { uri: '/Akte/#12 100%.pdf', name: '#12 100%.pdf', mimeType: 'application/pdf' },
    ],
  })
  expect(called).toHaveBeenCalledOnce()

  const share = await readSharedFiles()
  expect(share).toMatchObject({ title: 'Scan', text: 'eins\nzwei', url: '' })
  expect(share.files.map((file) => file.name)).toEqual(['#12 100%.pdf'])
  // Each path segment is encoded on its own and the slashes stay; a bare "#" would cut the address
  // short.
  expect(await share.files[0]!.text()).toBe('shell:///Akte/%2312%20100%25.pdf')
  await share.clear()
  expect((await readSharedFiles()).title).toBe('')
  // Android had closed the app behind the camera.
  told.appRestoredResult!({ pluginId: 'Camera', success: false })
  // Without a path there is no photo, so the count stays at one.
  expect(called).toHaveBeenCalledOnce()
  told.appRestoredResult!({ pluginId: 'Camera', success: true, data: { path: 'file:///photo.jpg' } })
  expect(called).toHaveBeenCalledTimes(2)
  const [photo] = (await readSharedFiles()).files
  // This address doesn't start with a slash, so it goes to the shell unencoded.
  expect([photo!.type, await photo!.text()]).toEqual(['image/jpeg', 'shell://file:///photo.jpg'])
})
