import { afterEach, beforeEach, expect, it, vi } from 'vitest'

const load = () => import('./sharedFiles')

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
  let receive: (share: unknown) => void = () => {}
  vi.stubGlobal('Capacitor', {
    isNativePlatform: () => true,
    convertFileSrc: (path: string) => `shell://${path}`,
  })
  vi.stubGlobal('fetch', async (address: string) => {
    if (address.includes('lost')) throw new TypeError('no such file')
    return new Response(address)
  })
  vi.doMock('@capgo/capacitor-share-target', () => ({
    CapacitorShareTarget: {
      addListener: async (_name: string, hear: typeof receive) => {
        receive = hear
        return { remove: async () => {} }
      },
    },
  }))
  const { onShareIntent, readSharedFiles } = await load()
  const called = vi.fn()
  onShareIntent(called)
  await vi.waitFor(() => {
    receive({
      title: 'Scan',
      texts: ['eins', 'zwei'],
      files: [
        { uri: '/lost.pdf', name: 'lost.pdf', mimeType: 'application/pdf' },
        { uri: '/a.pdf', name: 'a.pdf', mimeType: 'application/pdf' },
      ],
    })
    expect(called).toHaveBeenCalled()
  })

  const share = await readSharedFiles()
  expect(share).toMatchObject({ title: 'Scan', text: 'eins\nzwei', url: '' })
  expect(share.files.map((file) => file.name)).toEqual(['a.pdf'])
  await share.clear()
  expect((await readSharedFiles()).title).toBe('')
})
