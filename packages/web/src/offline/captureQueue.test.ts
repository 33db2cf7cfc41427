// @vitest-environment node
import 'fake-indexeddb/auto'
import { forceCloseDatabase, IDBFactory } from 'fake-indexeddb'
import { openDB } from 'idb'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { openQueueStore } from './captureQueue'
import { databaseQueueStore } from './databaseQueueStore'
import { encryptedQueueStore } from './encryptedQueueStore'
import { memoryFallbackStore, memoryQueueStore } from './memoryQueueStore'
import { buildQueuedCapture, type QueuedCaptureWithData } from './queuedCapture'
import { unsavedChangesStore } from './unsavedChangesStore'
import { queueKeyLoader, QueueIntegrityError } from './vault'

/**
 * 21 characters but 24 bytes in UTF-8, because ü takes two and € three. The expected size is
 * therefore measured on a Blob and not on the string.
 */
const TEXT = 'Quittung über 12,40 €'

/**
 * `more` is laid over the finished record and so does not pass through `buildQueuedCapture`. The
 * fixed `now` comes back as `createdAt` and `nextTryAt`.
 */
const capture = (clientId: string, more: Partial<QueuedCaptureWithData> = {}) =>
  buildQueuedCapture({
    clientId,
    ownerId: 'mia',
    blob: new Blob([TEXT], { type: 'text/plain' }),
    fileName: `${clientId}.txt`,
    fields: { source: 'camera' },
    now: 1000,
  }).then((record) => ({ ...record, ...more }))

/**
 * Lets undefined through, because `decode(undefined)` gives an empty string and a missing capture
 * would then look like an empty one.
 */
const textOf = (bytes?: ArrayBuffer) => bytes && new TextDecoder().decode(bytes)

/** What really lies in the database. */
async function stored(clientId: string) {
  // Without an `upgrade` callback no stores are created here, so a queue must have opened the
  // database before.
  const database = await openDB('zandro-offline', 2)
  const [record, bytes] = await Promise.all([
    database.get('captures', clientId),
    database.get('blobs', clientId),
  ])
  database.close()
  return { record, bytes: bytes as ArrayBuffer | undefined }
}

/**
 * `captures` finds its key in the record and refuses a separate one; `blobs` has no key path and
 * needs `key`.
 */
async function changeStored(store: 'captures' | 'blobs', value: unknown, key?: string) {
  const database = await openDB('zandro-offline', 2)
  await database.put(store, value, key)
  database.close()
}

beforeEach(() => {
  // Stores connect on first use, so every queue made in a test finds this empty factory. Spies on
  // `indexedDB.open` sit on the old object and vanish with it.
  globalThis.indexedDB = new IDBFactory()
})

describe('a stored capture', () => {
  it('is locked on the device and comes back as it was', async () => {
    const queue = openQueueStore()
    await queue.add(await capture('a', { tenantId: 'firm' }))

    // A second queue has its own connection and key loader, so the text can't come from anything
    // the first one remembers.
    expect(textOf(await openQueueStore().getData('a'))).toBe(TEXT)
    const { record, bytes } = await stored('a')
    expect(textOf(bytes)).not.toContain('Quittung')
    // The whole record is compared, so bytes left in it under `data` would fail here too.
    expect(record).toEqual({
      clientId: 'a',
      ownerId: 'mia',
      fileName: 'a.txt',
      mime: 'text/plain',
      size: new Blob([TEXT]).size,
      fields: { source: 'camera' },
      status: 'pending',
      attempts: 0,
      lastError: null,
      nextTryAt: 1000,
      createdAt: 1000,
      tenantId: 'firm',
      sha256: expect.stringMatching(/^[0-9a-f]{64}$/),
      enc: true,
    })
  })

  it('is kept in the clear while the device has no key, beside locked ones', async () => {
    // A key that can't be loaded must not cost the user a new file: it is stored unlocked, without
    // the `enc` mark.
    const withoutKey = encryptedQueueStore(databaseQueueStore(), () => Promise.reject(new Error('no vault')))
    await withoutKey.add(await capture('plain'))
    const queue = openQueueStore()
    await queue.add(await capture('locked'))

    expect((await stored('plain')).record).not.toHaveProperty('enc')
    expect(
      await Promise.all(['plain', 'locked', 'gone'].map((id) => queue.getData(id).then(textOf))),
    ).toEqual([TEXT, TEXT, undefined])
  })

  it('takes the reactive fields of a form', async () => {
    // IndexedDB clones what it stores, and cloning a Proxy throws. `reactive` wraps nested objects
    // as well, so a shallow copy would still hold a proxy in `geo`.
    const fields = reactive({ source: 'camera', geo: { lat: 51, lng: 9 } })
    const record = await buildQueuedCapture({ ...(await capture('a')), blob: new Blob([TEXT]), fields })
    const queue = openQueueStore()
    await queue.add(record)
    expect((await queue.get('a'))?.fields).toEqual({ source: 'camera', geo: { lat: 51, lng: 9 } })
  })

  it('stays gone when somebody still changes its record', async () => {
    // An upload may still hold the record of a file that was discarded meanwhile. Both kinds of
    // store have to ignore its update.
    for (const queue of [openQueueStore(), memoryQueueStore()]) {
      const record = await capture('a')
      await queue.add(record)
      await queue.delete('a')
      await queue.update(record)
      expect([await queue.all(), await queue.getData('a')]).toEqual([[], undefined])
    }
  })
})

describe('a damaged capture', () => {
  it('is recognised by a changed byte, another checksum and a replaced key', async () => {
    const queue = openQueueStore()
    for (const id of ['byte', 'sum', 'key']) await queue.add(await capture(id))

    const { bytes } = await stored('byte')
    // Flips the lowest bit of the last byte, so that 0x41 would become 0x40 while the length stays
    // the same. This is a copy and has to be written back.
    new Uint8Array(bytes!)[bytes!.byteLength - 1]! ^= 1
    await changeStored('blobs', bytes, 'byte')
    // Here the bytes stay intact and only the record changes. The checksum still has the usual 64
    // hex digits, so its form gives nothing away.
    await changeStored('captures', { ...(await stored('sum')).record, sha256: '0'.repeat(64) })
    await expect(queue.getData('byte')).rejects.toThrow(QueueIntegrityError)
    await expect(queue.getData('sum')).rejects.toThrow('Bitte neu aufnehmen')

    const vault = await openDB('zandro-vault', 1)
    await vault.clear('keys')
    vault.close()
    // Starts from the emptied vault with a key loader of its own. The old capture is lost with its
    // key, but new ones must still be stored and read.
    const afterwards = openQueueStore()
    await expect(afterwards.getData('key')).rejects.toThrow(QueueIntegrityError)
    await afterwards.add(await capture('new'))
    expect(textOf(await afterwards.getData('new'))).toBe(TEXT)
  })

  it('is not what a vault looks like that can not be opened for a moment', async () => {
    await openQueueStore().add(await capture('a'))
    // The loader fails as it does for a device without a key, but this capture is already locked.
    // The failure has to come through as it is: a `QueueIntegrityError` would ask for a new photo
    // of a file that is still readable later.
    const queue = encryptedQueueStore(databaseQueueStore(), () => Promise.reject(new Error('busy')))
    await expect(queue.getData('a')).rejects.toThrow('busy')
  })
})

it('gives two windows that start together the same key', async () => {
  const [one, other] = [openQueueStore(), openQueueStore()]
  // The first `add` is already running while the second capture is being built, so both queues
  // look for a key in a vault that may still be empty. With two keys, reading crosswise below
  // would fail.
  await Promise.all([one.add(await capture('a')), other.add(await capture('b'))])
  for (const queue of [one, other, openQueueStore()])
    expect([textOf(await queue.getData('a')), textOf(await queue.getData('b'))]).toEqual([TEXT, TEXT])
})

it('asks for the key again after a failure', async () => {
  const loadKey = queueKeyLoader()
  // Only the first call throws; the next one reaches the real database. A loader that held on to
  // its failed promise would fail the second time as well.
  const open = vi.spyOn(indexedDB, 'open').mockImplementationOnce(() => {
    throw new Error('not now')
  })
  await expect(loadKey()).rejects.toThrow('not now')
  expect((await loadKey()).extractable).toBe(false)
  open.mockRestore()
})

it('moves the bytes of a first-version database out of the records', async () => {
  // Version 1 has no `blobs` store, and `capture` returns records with their bytes in `data`,
  // which is the old layout. `color` stands for a member that today's records don't know.
  const old = await openDB('zandro-offline', 1, {
    upgrade: (database) => void database.createObjectStore('captures', { keyPath: 'clientId' }),
  })
  for (const id of ['a', 'b']) await old.put('captures', { ...(await capture(id)), color: 'from long ago' })
  // Left open, this connection would block the upgrade to version 2.
  old.close()

  const queue = openQueueStore()
  expect((await queue.all()).map(({ clientId }) => clientId)).toEqual(['a', 'b'])
  expect(textOf(await queue.getData('b'))).toBe(TEXT)
  // Read from the database itself, because `all` and `get` pass records through `queueRecordMeta`
  // and could hide what is left over.
  const { record } = await stored('a')
  expect(record).not.toHaveProperty('data')
  expect(record).not.toHaveProperty('color')
})

it('opens the database again after the browser has cut the connection', async () => {
  const open = vi.spyOn(indexedDB, 'open')
  const queue = databaseQueueStore()
  await queue.add(await capture('a'))
  // The spy lets calls through and keeps the open request, whose `result` is the raw connection.
  // Closing it by force fires the `close` event that makes `sharedConnection` forget it.
  forceCloseDatabase(open.mock.results[0]!.value.result)
  // Until that event arrives, calls still meet the dead connection and fail, hence the retries.
  await vi.waitFor(async () => expect(await queue.all()).toHaveLength(1))
})

it('opens the database with the next file when it could not be opened for a moment', async () => {
  const queue = databaseQueueStore()
  const open = vi.spyOn(indexedDB, 'open').mockImplementationOnce(() => {
    throw new DOMException('Connection lost', 'UnknownError')
  })
  await expect(queue.add(await capture('a'))).rejects.toThrow('Connection lost')
  await queue.add(await capture('b'))
  // Only `b` is there: the failed `add` reported its error and left nothing behind.
  expect(await queue.all()).toHaveLength(1)
  open.mockRestore()
})

describe('on a device that refuses to write', () => {
  const full = () => Promise.reject(new DOMException('full', 'QuotaExceededError'))

  it('keeps a new capture in memory and tries the device again with the next', async () => {
    const device = memoryQueueStore()
    const onDegraded = vi.fn()
    // Just the first `add` is refused, so `first` goes to memory and `second` to the device.
    const queue = memoryFallbackStore(
      { ...device, add: vi.fn(device.add).mockImplementationOnce(full) },
      onDegraded,
    )
    for (const id of ['first', 'second']) await queue.add(await capture(id))

    expect(onDegraded).toHaveBeenCalledTimes(1)
    expect((await device.all()).map(({ clientId }) => clientId)).toEqual(['second'])
    // What the device holds comes first and what is in memory after it, not in the order of
    // adding.
    expect((await queue.all()).map(({ clientId }) => clientId)).toEqual(['second', 'first'])
    expect(textOf(await queue.getData('first'))).toBe(TEXT)
    await queue.delete('first')
    expect(await queue.get('first')).toBeUndefined()
  })

  it('holds on to changes until the app closes', async () => {
    const device = memoryQueueStore()
    // Adding works, but every later change is refused, so the changes can live only in the
    // wrapper.
    const queue = unsavedChangesStore({ ...device, update: full, delete: full })
    for (const id of ['sent', 'refused']) await queue.add(await capture(id))
    await queue.delete('sent')
    await queue.update({ ...(await capture('refused')), status: 'failed' })

    expect((await queue.all()).map(({ clientId, status }) => [clientId, status])).toEqual([
      ['refused', 'failed'],
    ])
    expect([await queue.get('sent'), await queue.getData('sent')]).toEqual([undefined, undefined])
    // The device still has both records, so the results above come from the changes laid over
    // them.
    expect(await device.all()).toHaveLength(2)
  })
})
