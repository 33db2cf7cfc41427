import type { Reauthentication } from '@vandrel/shared/wire/session'
import { openDB, type DBSchema, type IDBPDatabase } from 'idb'
import { isApiError, isUnreached } from '@/api/errors'
import { inList } from '@/api/post'
import { appLoginApi } from '@/api/tables/appLoginApi'
import { hasIndexedDb } from '@/offline/deviceDatabase'
import { bytesToBase64Url } from '@/platform/base64Url'
import { ignoring, isStorageFailure } from '@/platform/failures'
import { hasWebCrypto } from '@/platform/sha256'

/** The key with which this device approves sign-ins of its user. The private half never leaves the device. */
export interface DeviceKeyRecord {
  userId: string
  /** Under which the server knows the public half. */
  deviceId: string
  privateKey: CryptoKey
  createdAt: string
}

export interface DevicePublicKey {
  kty: 'EC'
  crv: 'P-256'
  x: string
  y: string
}

interface DeviceSchema extends DBSchema {
  keys: { key: string; value: DeviceKeyRecord }
}

const CURVE = { name: 'ECDSA', namedCurve: 'P-256' } as const
const SIGNATURE = { name: 'ECDSA', hash: 'SHA-256' } as const

export const deviceKeySupported = () => hasIndexedDb() && hasWebCrypto()

async function withDatabase<T>(work: (database: IDBPDatabase<DeviceSchema>) => Promise<T>): Promise<T> {
  try {
    const database = await openDB<DeviceSchema>('zandro-device', 1, {
      upgrade: (created) => void created.createObjectStore('keys', { keyPath: 'userId' }),
    })
    return await work(database).finally(() => database.close())
  } catch (error) {
    throw error ?? new DOMException('IndexedDB geht nicht', 'UnknownError') // some browsers fail without a reason
  }
}

/** Null also when the device can't keep keys. */
export async function loadDeviceKey(userId: string): Promise<DeviceKeyRecord | null> {
  if (!deviceKeySupported()) return null
  const record = await withDatabase((database) => database.get('keys', userId)).catch(
    ignoring(isStorageFailure),
  )
  return record ?? null
}

export async function forgetDeviceKey(userId: string): Promise<void> {
  if (!deviceKeySupported()) return
  await withDatabase((database) => database.delete('keys', userId)).catch(ignoring(isStorageFailure))
}

/** Makes a key pair; `register` takes the public half to the server and gives the device's id. */
export async function createDeviceKey(
  userId: string,
  register: (publicKey: DevicePublicKey) => Promise<string>,
): Promise<DeviceKeyRecord> {
  const { publicKey, privateKey } = await crypto.subtle.generateKey(CURVE, false, ['sign', 'verify'])
  const { x, y } = await crypto.subtle.exportKey('jwk', publicKey)
  if (!x || !y) throw new Error('Schlüssel konnte nicht erzeugt werden.')

  const deviceId = await register({ kty: 'EC', crv: 'P-256', x, y })
  const record: DeviceKeyRecord = { userId, deviceId, privateKey, createdAt: new Date().toISOString() }
  await withDatabase((database) => database.put('keys', record))
  return record
}

/**
 * How the user proves to be there: six digits are a code, where codes are possible. A password counts as typed, as at
 * the sign-in: blanks may belong to it. Null when nothing was typed.
 */
export function readProof(typed: string, mayBeCode = true): Reauthentication | null {
  const digits = typed.replace(/\s/g, '')
  if (!digits) return null
  return mayBeCode && /^\d{6}$/.test(digits) ? { code: digits } : { password: typed }
}

/** Makes this device a login key of the user, who proves to be there with the password or a code. */
export async function pairThisDevice(
  userId: string,
  proof: Reauthentication,
  name = deviceLabel(),
): Promise<DeviceKeyRecord> {
  const { ticket } = await appLoginApi.reauth(proof)
  const { items: known } = await appLoginApi.devices()
  const unheard = inList(() => appLoginApi.devices(), { name }, known)
  let deviceId: string | undefined
  try {
    return await createDeviceKey(userId, async (publicKey) => {
      const device = await appLoginApi
        .pair({ name, publicKey, reauth: ticket })
        .catch(async (failure: unknown) => {
          const made = isUnreached(failure) && (await unheard.find(0))
          if (!made) throw failure
          return made // its answer got lost, but its key is here
        })
      return (deviceId = device.id)
    })
  } catch (error) {
    // The server would wait for approvals that nobody can sign.
    if (deviceId) await appLoginApi.removeDevice(deviceId).catch(ignoring(isApiError))
    throw error
  }
}

/** The key, unless it is missing in the server's list of devices: then it is forgotten here, too. */
export async function currentDeviceKey(
  userId: string,
  knownDeviceIds?: readonly string[],
): Promise<DeviceKeyRecord | null> {
  const record = await loadDeviceKey(userId)
  if (!record || !knownDeviceIds || knownDeviceIds.includes(record.deviceId)) return record
  await forgetDeviceKey(userId)
  return null
}

/** What the device signs to approve a sign-in; `self` stands for a sign-in on the device itself. */
export const loginApprovalText = (requestId: string, number: string | number | 'self') =>
  `zandro-login:${requestId}:${number}`

export async function signWithDeviceKey({ privateKey }: DeviceKeyRecord, text: string): Promise<string> {
  return bytesToBase64Url(await crypto.subtle.sign(SIGNATURE, privateKey, new TextEncoder().encode(text)))
}

/** A name by which users know the device again, such as "iPhone · Safari". */
export function deviceLabel(agent = globalThis.navigator?.userAgent ?? ''): string {
  const system =
    ['iPhone', 'iPad', 'Android', 'Windows', 'Mac'].find((name) => agent.includes(name)) ?? 'Gerät'
  const browsers: [string, RegExp][] = [
    ['Edge', /Edg/],
    ['Firefox', /Firefox|FxiOS/],
    ['Chrome', /Chrome|CriOS/],
    ['Safari', /Safari/],
  ]
  const browser = browsers.find(([, sign]) => sign.test(agent))?.[0]
  return browser ? `${system} · ${browser}` : system
}

/** The code of a sign-in from a scanned text or address; null when it holds none. */
export function parseClaimCode(text: string): string | null {
  const code = text.slice(text.lastIndexOf('#') + 1).trim()
  return /^[\w-]{16,64}$/.test(code) ? code : null
}
