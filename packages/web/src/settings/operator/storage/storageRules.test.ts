/*
 * Pins the storage rules by example: how sizes and weights are written and read, which id and name
 * a location gets, what the form refuses and which fields are sent. The helper supplies a provider
 * with one place, and the tests override what they need.
 */
import type { StoragePreset } from '@vandrel/shared/wire/storagePool'
import { expect, it } from 'vitest'
import {
  bucketCreateBody,
  bucketFormDefaults,
  credentialSetupHint,
  deriveBucketIdentity,
  formatStorageSize,
  readWeight,
  validateBucketForm,
} from './storageRules'

const preset = (values: Partial<StoragePreset>): StoragePreset => ({
  id: 'hetzner',
  label: 'Hetzner Object Storage',
  provider: 's3',
  locations: [{ code: 'FSN1.a', label: 'Falkenstein', country: 'DE' }],
  defaultRegion: '',
  notes: [],
  ...values,
})
const custom = preset({ id: 'custom', label: 'Anderer S3', locations: [] })

// 953,000,000 / 1,048,576 is about 908.9 and goes up to 909; the last row is exactly 1.5 × 1024³.
it.each([
  [0, '0 MB'],
  [953_000_000, '909 MB'],
  [1_610_612_736, '1,5 GB'],
])('writes %d bytes as %s', (bytes, text) => expect(formatStorageSize(bytes)).toBe(text))

// The point groups thousands in '1.000' but marks decimals in '12.6', which is then rounded to 13.
it.each([
  ['abc', 0],
  ['2500', 1000],
  ['12.6', 13],
  ['1.000', 1000],
  ['-4', 0],
])('reads the weight %s', (text, weight) => expect(readWeight(text)).toBe(weight))

it('names a new location after its provider and place', () => {
  expect(deriveBucketIdentity(preset({}), 'FSN1.a')).toEqual({
    id: 'hetzner-fsn1-a',
    name: 'Hetzner Falkenstein',
  })
  // An empty code is left out before joining, so no hyphen trails.
  expect(deriveBucketIdentity(custom, '').id).toBe('s3')
})

it('refuses an unsafe endpoint, and sends only what the provider knows', () => {
  const form = {
    ...bucketFormDefaults(custom),
    id: ' s3-neu ',
    name: 'Neu',
    bucket: 'akten-01',
    credentialRef: ' nas_keller ',
    endpoint: 'http://nas.example',
  }
  expect(validateBucketForm(form, 's3')).toEqual({ endpoint: 'Endpunkt mit https:// eintragen.' })
  expect(bucketCreateBody(form, custom)).toEqual({
    id: 's3-neu',
    name: 'Neu',
    preset: 'custom',
    bucket: 'akten-01',
    credentialRef: 'NAS_KELLER',
    endpoint: 'http://nas.example',
  })
  // The form still holds bucket, credential and endpoint; a local preset drops them all.
  expect(bucketCreateBody({ ...form, preset: 'local' }, preset({ id: 'local', provider: 'local' }))).toEqual({
    id: 's3-neu',
    name: 'Neu',
    preset: 'local',
  })
})

it('says which keys the server lacks', () => {
  const pool = { credentialRefs: [{ ref: 'HETZNER', ready: true }] }
  expect(credentialSetupHint(' hetzner ', pool)).toBeNull()
  expect(credentialSetupHint('', pool)).toContain('STORAGE_CRED_<REF>_ACCESS_KEY_ID')
  expect(credentialSetupHint('s3', pool)).toContain('S3_SECRET_ACCESS_KEY')
})
