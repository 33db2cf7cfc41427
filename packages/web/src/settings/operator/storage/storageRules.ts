/*
 * Turns what an operator types about a storage location into labels, error texts and the request
 * that creates it. A form starts from bucketFormDefaults, gets a suggested id and name from the
 * chosen place, is checked by validateBucketForm and then becomes the body of the request. The
 * form keeps the raw text, so checking and sending each trim it themselves.
 */
import { CREDENTIAL_REF_PATTERN, STORAGE_ID_PATTERN, type Tone } from '@vandrel/shared'
import type { BucketStatus, NewBucket, StoragePool, StoragePreset } from '@vandrel/shared/wire/storagePool'
import { readFigure } from '@/platform/typedFigures'

export const BUCKET_STATUS_LABELS: Readonly<Record<BucketStatus, string>> = {
  active: 'aktiv',
  readonly: 'nur lesen',
  draining: 'wird geleert',
  retired: 'stillgelegt',
}

const STATUS_TONES: Readonly<Record<BucketStatus, Tone>> = {
  active: 'yellow',
  readonly: 'gray',
  draining: 'violet',
  retired: 'gray',
}
/**
 * A status outside the table, which the type rules out but an answer could still carry, shows
 * gray.
 */
export const bucketStatusTone = (status: BucketStatus): Tone => STATUS_TONES[status] ?? 'gray'

const MIB = 1024 ** 2
const GIB = 1024 ** 3

/** "909 MB", rounded up; "1,5 GB" */
export function formatStorageSize(bytes: number): string {
  // Exactly 1024³ bytes give "1 GB", one byte less gives "1.024 MB". Rounding up means that a
  // single byte already shows as "1 MB" and only an empty store as "0 MB".
  return bytes >= GIB
    ? `${(bytes / GIB).toLocaleString('de-DE', { maximumFractionDigits: 1 })} GB`
    : `${Math.ceil(bytes / MIB).toLocaleString('de-DE')} MB`
}

export interface BucketForm {
  /** Id of the preset. */
  preset: string
  id: string
  name: string
  /** Code of one of the preset's locations. */
  location: string
  bucket: string
  endpoint: string
  region: string
  credentialRef: string
  weight: number
}

export const bucketFormDefaults = (preset?: StoragePreset): BucketForm => ({
  preset: preset?.id ?? 'hetzner',
  id: '',
  name: '',
  location: preset?.locations[0]?.code ?? '',
  bucket: '',
  endpoint: '',
  region: preset?.defaultRegion ?? '',
  credentialRef: '',
  weight: 100,
})

/** The provider's short name. */
const firstWord = (label: string) => label.split(' ', 1)[0] ?? ''

/**
 * Sets the order of the choices. A preset that the server doesn't send is skipped, and one that it
 * sends but this list lacks is not offered.
 */
const OFFERED = ['contabo', 'hetzner', 'local', 'custom']
const SHORT_LABELS = new Map([
  ['custom', 'Anderer'],
  ['local', 'Lokal'],
])

export const presetOptions = (presets: readonly StoragePreset[]) =>
  OFFERED.flatMap((id) => {
    const preset = presets.find((one) => one.id === id)
    return preset ? { value: id, label: SHORT_LABELS.get(id) ?? firstWord(preset.label) } : []
  })

/** Id and name that follow from where the files will lie. */
export function deriveBucketIdentity(preset: StoragePreset, code: string): Pick<BucketForm, 'id' | 'name'> {
  // An unknown code finds no place; the name is then the provider's first word alone.
  const location = preset.locations.find((one) => one.code === code)
  const id = [preset.id === 'custom' ? 's3' : preset.id, code].filter(Boolean).join('-')
  return {
    id: id
      .toLowerCase()
      .replace(/[^a-z0-9-]/g, '-')
      .slice(0, 40),
    name: [firstWord(preset.label), location?.label].filter(Boolean).join(' '),
  }
}

/**
 * The hint, the check and the request all use this spelling, so they can't disagree about the same
 * input.
 */
const credentialName = (typed: string) => typed.trim().toUpperCase()

/** How to give the server the access keys; null when it has them, or needs none. */
export function credentialSetupHint(
  typed: string,
  { credentialRefs }: Pick<StoragePool, 'credentialRefs'>,
): string | null {
  const name = credentialName(typed)
  // A name that is listed but not ready still gets the hint.
  if (name && credentialRefs.some(({ ref, ready }) => ready && ref === name)) return null
  return name === 'S3'
    ? 'In server/.env S3_ACCESS_KEY_ID und S3_SECRET_ACCESS_KEY eintragen, Server neu starten.'
    : `In server/.env STORAGE_CRED_${name || '<REF>'}_ACCESS_KEY_ID und _SECRET_ACCESS_KEY eintragen, Server neu starten.`
}

export type BucketErrors = Partial<Record<'id' | 'name' | 'bucket' | 'credentialRef' | 'endpoint', string>>

/**
 * An empty result means that the form may be sent. The weight is not checked here, and providers
 * other than 's3' need just an id and a name.
 */
export function validateBucketForm(form: BucketForm, provider: StoragePreset['provider']): BucketErrors {
  const errors: BucketErrors = {}
  if (!STORAGE_ID_PATTERN.test(form.id.trim())) errors.id = 'Nur a–z, 0–9 und Bindestrich (2–40 Zeichen).'
  if (!form.name.trim()) errors.name = 'Bitte einen Namen eintragen.'
  if (provider !== 's3') return errors

  // One leading letter or digit plus 2 to 62 more characters: 3 to 63 in all.
  if (!/^[a-z0-9][a-z0-9.-]{2,62}$/.test(form.bucket.trim()))
    errors.bucket = 'Bucket-Name: Kleinbuchstaben, Ziffern, Punkt, Bindestrich.'
  if (!CREDENTIAL_REF_PATTERN.test(credentialName(form.credentialRef)))
    errors.credentialRef = 'Name des Zugangs: GROSSBUCHSTABEN, Ziffern, Unterstrich.'
  // Other presets skip this check because bucketCreateBody sends no endpoint for them.
  if (form.preset === 'custom' && !form.endpoint.trim().startsWith('https://'))
    errors.endpoint = 'Endpunkt mit https:// eintragen.'
  return errors
}

/** Only what was filled in, and only what the provider knows. */
export function bucketCreateBody(form: BucketForm, preset?: StoragePreset): NewBucket {
  const body: NewBucket = { id: form.id.trim(), name: form.name.trim(), preset: form.preset }
  // 100 is the form's default and stays unsaid; 0 differs from it and is sent.
  if (form.weight !== 100) body.weight = form.weight
  if (preset?.provider === 'local') return body
  const isCustom = form.preset === 'custom'
  // Fields that don't apply become '' here and fall out in the filter below, together with those
  // left blank.
  const details = {
    bucket: form.bucket.trim(),
    credentialRef: credentialName(form.credentialRef),
    location: preset && preset.locations.length > 0 ? form.location : '',
    endpoint: isCustom ? form.endpoint.trim() : '',
    region: isCustom ? form.region.trim() : '',
  }
  return { ...body, ...Object.fromEntries(Object.entries(details).filter(([, value]) => value)) }
}

/** The weight as typed: a whole number from 0 to 1000. */
export const readWeight = (text: string) => Math.min(1000, Math.max(0, Math.round(readFigure(text) || 0)))
