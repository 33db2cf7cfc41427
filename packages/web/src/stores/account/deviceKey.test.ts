/*
 * Drives the pairing of a device against a mocked login API, while keys, signatures and the
 * database calls run for real on Web Crypto and fake-indexeddb. Every test starts with an empty
 * device list, because pairing reads that list before it registers a key. The database is not
 * emptied in between, so each test that pairs or stores a key uses a user id of its own.
 */
import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { appLoginApi } from '@/api/tables/appLoginApi'
import { base64UrlToBytes } from '@/platform/base64Url'
import * as keys from './deviceKey'

const CODE = 'abc_DEF-0123456789ab'

const listOf = (...ids: string[]) => ({
  items: ids.map((id) => ({ id, name: 'Handy', createdAt: '2026-12-28T09:00:00Z', lastUsedAt: null })),
  appLoginRequired: false,
  canRequire: false,
})

beforeEach(() => void vi.spyOn(appLoginApi, 'devices').mockResolvedValue(listOf()))
afterEach(() => vi.restoreAllMocks())

// Fifteen characters are one too few and 65 one too many. With two `#` only the text after the
// last one counts, and a blank is cut off at the ends but not forgiven inside.
it.each([
  [`https://vandrel.example/qr#${CODE}`, CODE],
  [` ${CODE} `, CODE],
  [`https://vandrel.example/#alt#${CODE}`, CODE],
  ['abcdefghijklmno', null],
  ['abcdefgh ijklmnopqrst', null],
  ['a'.repeat(65), null],
])('reads the code in %j', (text, code) => {
  expect(keys.parseClaimCode(text)).toBe(code)
})

// Agents name several systems and browsers at once: the iPad's also says Mac, and Edge's also says
// Chrome and Safari. So the order in which `deviceLabel` tries them decides.
it.each([
  ['Mozilla/5.0 (iPad; CPU OS 17_0 like Mac OS X) Version/17.0 Mobile Safari/604.1', 'iPad · Safari'],
  ['Mozilla/5.0 (Windows NT 10.0) Chrome/120.0 Safari/537.36 Edg/120.0', 'Windows · Edge'],
  ['Mozilla/5.0 (Linux; Android 14; Pixel 8) Chrome/120.0 Mobile Safari/537.36', 'Android · Chrome'],
  ['', 'Gerät'],
])('names the device of %j', (agent, label) => {
  expect(keys.deviceLabel(agent)).toBe(label)
})

it('pairs this device, whose signature the server can check', async () => {
  vi.spyOn(appLoginApi, 'reauth').mockResolvedValue({ ticket: 'proof' })
  const pair = vi
    .spyOn(appLoginApi, 'pair')
    .mockResolvedValueOnce({ id: 'old' })
    .mockResolvedValueOnce({ id: 'new' })
  await keys.pairThisDevice('anna', { password: 'geheim' }, 'Handy')
  await keys.pairThisDevice('anna', { password: 'geheim' }, 'Handy')

  // Records are stored under the user id, so the second pairing has replaced the first instead of
  // standing beside it.
  const record = (await keys.loadDeviceKey('anna'))!
  expect(record.deviceId).toBe('new')
  expect(record.privateKey.extractable).toBe(false)

  const { publicKey, ...sent } = pair.mock.lastCall![0]
  expect(sent).toEqual({ name: 'Handy', reauth: 'proof' })
  // An exported JWK also carries fields such as `ext` and `key_ops`; only these four may go to the
  // server.
  expect(Object.keys(publicKey).sort()).toEqual(['crv', 'kty', 'x', 'y'])

  const text = keys.loginApprovalText('r1', 42)
  expect(text).toBe('zandro-login:r1:42')
  const verifier = await crypto.subtle.importKey(
    'jwk',
    publicKey,
    { name: 'ECDSA', namedCurve: 'P-256' },
    false,
    ['verify'],
  )
  const signature = base64UrlToBytes(await keys.signWithDeviceKey(record, text))
  // Web Crypto gives an ECDSA signature as r and s in a row, 32 bytes each for P-256.
  expect(signature).toHaveLength(64)
  const bytes = new TextEncoder().encode(text)
  expect(await crypto.subtle.verify({ name: 'ECDSA', hash: 'SHA-256' }, verifier, signature, bytes)).toBe(
    true,
  )
})

it('forgets a key that the server no longer knows', async () => {
  await keys.createDeviceKey('ben', async () => 'phone')
  expect(await keys.currentDeviceKey('ben')).not.toBeNull()
  expect(await keys.currentDeviceKey('ben', ['phone'])).not.toBeNull()
  // An empty list is an answer, too: it knows no device, so the key goes. Without a list, as in
  // the first call, nothing is compared.
  expect(await keys.currentDeviceKey('ben', [])).toBeNull()
  expect(await keys.loadDeviceKey('ben')).toBeNull()
})

it('takes the device back from the server when its key cannot be kept', async () => {
  vi.spyOn(appLoginApi, 'reauth').mockResolvedValue({ ticket: 'proof' })
  vi.spyOn(appLoginApi, 'pair').mockResolvedValue({ id: 'lost' })
  const remove = vi.spyOn(appLoginApi, 'removeDevice').mockResolvedValue(undefined)
  // Storage is first touched after `pair` has given the id, so the failure comes when the server
  // already knows the device.
  vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  await expect(keys.pairThisDevice('carla', { code: '123456' })).rejects.toThrow('full')
  expect(remove).toHaveBeenCalledExactlyOnceWith('lost')
})

it('holds the key of a device whose answer got lost: nobody else could approve with it', async () => {
  vi.spyOn(appLoginApi, 'reauth').mockResolvedValue({ ticket: 'proof' })
  vi.spyOn(appLoginApi, 'pair').mockRejectedValue(new ApiError(0, 'network', 'Keine Verbindung'))
  // The first answer is the list before pairing, the second the one after the failure. Only `new`
  // has been added, so it must be this device.
  vi.mocked(appLoginApi.devices)
    .mockResolvedValueOnce(listOf('old'))
    .mockResolvedValueOnce(listOf('old', 'new'))
  expect(await keys.pairThisDevice('dora', { password: 'geheim' }, 'Handy')).toMatchObject({
    deviceId: 'new',
  })

  // Now both were there before pairing, so neither can be the one just made, and the failure comes
  // through.
  vi.mocked(appLoginApi.devices).mockResolvedValue(listOf('old', 'new'))
  await expect(keys.pairThisDevice('dora', { password: 'geheim' }, 'Handy')).rejects.toThrow(
    'Keine Verbindung',
  )
})
