/*
 * Keeps sign-in requests in memory while a browser waits for a paired phone. A request opens as
 * pending, gets its user from the password step or from the scan, and is then approved or denied.
 * The phone proves itself by signing the request id together with the chosen number. The browser
 * proves itself with its own token and learns the outcome by polling.
 */
import { randomBytes, randomInt, randomUUID, webcrypto } from 'node:crypto'
import type { AppLoginRequest } from '@vandrel/shared/wire/session'
import { perServer } from '../core/server'
import { forbidden, notFound, Refusal } from '../http/refusal'
import type { Device } from './devices'

const LIFETIME_MS = 2 * 60_000

interface SignInRequest {
  id: string
  browserToken: string
  /** The code that a phone scans; a request after a password has none. */
  claimCode: string | null
  /**
   * Null until a phone claims the QR code; after a password it is known from the start.
   */
  userId: string | null
  /**
   * One of the three `choices`. The computer shows it, and the phone must pick it.
   */
  number: number
  choices: number[]
  state: 'pending' | 'approved' | 'denied'
  requester: AppLoginRequest['requester']
  expiresAt: number
}

/**
 * Sign-ins that wait for a paired phone. They live for two minutes, so memory is the right place:
 * after a restart the browser simply asks again.
 */
export const phoneApprovals = perServer(() => {
  const requests = new Map<string, SignInRequest>()

  function open(userId: string | null, userAgent: string | undefined, claimCode: string | null) {
    // Old requests are swept when a new one opens, with one lifetime of grace: opened at 12:00, a
    // request expires at 12:02 and may go after 12:04.
    for (const [id, request] of requests)
      if (request.expiresAt + LIFETIME_MS < Date.now()) requests.delete(id)
    const choices = new Set<number>()
    // The set drops repeats, so the loop runs until there are three different numbers from 10 to
    // 99.
    while (choices.size < 3) choices.add(randomInt(10, 100))
    const request: SignInRequest = {
      id: randomUUID(),
      browserToken: randomBytes(24).toString('base64url'),
      claimCode,
      userId,
      number: [...choices][randomInt(3)]!,
      choices: [...choices],
      state: 'pending',
      requester: { ...describeAgent(userAgent), place: 'In Deinem Netzwerk', at: new Date().toISOString() },
      expiresAt: Date.now() + LIFETIME_MS,
    }
    requests.set(request.id, request)
    return request
  }

  const isOpen = (request: SignInRequest) => request.state === 'pending' && request.expiresAt > Date.now()

  // Unknown, expired, already decided and belonging to someone else all give the same answer, so
  // the phone can't tell them apart.
  function waitingFor(userId: string, id: string): SignInRequest {
    const request = requests.get(id)
    if (!request || request.userId !== userId || !isOpen(request)) {
      throw notFound('Diese Anfrage ist abgelaufen. Bitte melde Dich am Computer noch einmal an.')
    }
    return request
  }

  // The right number is left out on purpose of the check: the person has to read it from the
  // computer.
  const forPhone = ({ id, requester, choices }: SignInRequest): AppLoginRequest => ({
    id,
    requester,
    newPlace: false,
    newDevice: false,
    choices,
  })

  return {
    /** After a right password: the number that the user must pick on the phone. */
    askPhone(userId: string, userAgent: string | undefined) {
      const { id, browserToken, number } = open(userId, userAgent, null)
      return { id, browserToken, number }
    },

    startQr(origin: string, userAgent: string | undefined) {
      // The code goes behind the `#` of the address, a part that browsers don't send to the
      // server.
      const claimCode = randomBytes(18).toString('base64url')
      const { id, browserToken, expiresAt } = open(null, userAgent, claimCode)
      return {
        id,
        browserToken,
        qrText: `${origin}/qr#${claimCode}`,
        expiresAt: new Date(expiresAt).toISOString(),
      }
    },

    claim(code: string, userId: string) {
      // Requests after a password hold null here, so no scanned text can match them.
      const request = [...requests.values()].find((one) => one.claimCode === code)
      // The same person may scan twice; once claimed, the request is closed to others.
      if (!request || !isOpen(request) || (request.userId && request.userId !== userId)) {
        throw notFound('Dieser Code ist abgelaufen. Bitte scanne den neuen.')
      }
      request.userId = userId
      return forPhone(request)
    },

    waiting(userId: string) {
      return [...requests.values()].filter((one) => one.userId === userId && isOpen(one)).map(forPhone)
    },

    async approve(userId: string, id: string, device: Device, number: unknown, signature: string) {
      const request = waitingFor(userId, id)
      // The signature covers id and number, such as `zandro-login:<id>:42`. It is checked before
      // the number, so an unsigned wrong guess leaves the request pending.
      if (!(await signatureHolds(device, `zandro-login:${id}:${String(number)}`, signature))) {
        throw forbidden('Die Bestätigung passt nicht zu Deinem gekoppelten Handy.')
      }
      if (Number(number) !== request.number) {
        // One wrong number ends the request, so the three choices can't be tried in turn.
        request.state = 'denied'
        throw new Refusal(
          409,
          'wrong_number',
          'Das ist nicht die Zahl am Computer. Bitte melde Dich dort neu an.',
        )
      }
      request.state = 'approved'
    },

    /** The device that signs in is itself the paired one. */
    async approveHere(userId: string, id: string, browserToken: string, device: Device, signature: string) {
      const request = waitingFor(userId, id)
      if (request.browserToken !== browserToken) throw forbidden()
      // `self` stands in the signed text where the number would be, so this signature can't
      // approve a request from another screen.
      if (!(await signatureHolds(device, `zandro-login:${id}:self`, signature))) {
        throw forbidden('Die Bestätigung passt nicht zu diesem Gerät.')
      }
      // The caller signs in directly, so the request goes instead of becoming approved; a later
      // poll finds it expired.
      requests.delete(id)
    },

    deny(userId: string, id: string) {
      waitingFor(userId, id).state = 'denied'
    },

    /** What the waiting browser learns; an approved request signs in exactly once. */
    poll(id: string, browserToken: string) {
      const request = requests.get(id)
      // A wrong token gets the same answer as an unknown id.
      if (!request || request.browserToken !== browserToken) return expired
      if (request.state === 'denied') {
        return { status: 'denied', message: 'Die Anmeldung wurde am Handy abgelehnt.' } as const
      }
      // This comes before the expiry test, so an approval in the last second still counts when the
      // browser asks shortly after.
      if (request.state === 'approved') {
        requests.delete(id)
        return { status: 'approved', userId: request.userId! } as const
      }
      if (request.expiresAt <= Date.now()) return expired
      // Only a claimed QR request gets here. The browser now learns the number to show; after a
      // password it had it from `askPhone`.
      if (request.claimCode && request.userId) return { status: 'scanned', number: request.number } as const
      return { status: 'pending' } as const
    },
  }
})

const expired = {
  status: 'expired',
  message: 'Der Code ist abgelaufen. Bitte versuche es noch einmal.',
} as const

async function signatureHolds({ publicKey }: Device, text: string, signature: string): Promise<boolean> {
  // One object serves both calls: importing reads the curve, verifying reads the hash. Web Crypto
  // expects the signature as the two raw values joined, not in DER form.
  const algorithm = { name: 'ECDSA', namedCurve: 'P-256', hash: 'SHA-256' }
  const key = await webcrypto.subtle.importKey('jwk', publicKey, algorithm, false, ['verify'])
  return webcrypto.subtle.verify(algorithm, key, Buffer.from(signature, 'base64url'), Buffer.from(text))
}

const firstMatch = (text: string, names: [pattern: RegExp, name: string][], otherwise: string) =>
  names.find(([pattern]) => pattern.test(text))?.[1] ?? otherwise

/**
 * The order of the patterns matters, since the first match wins. Edge also names Chrome and
 * Safari, an iPhone also says `Mac OS X`, and Android also says `Linux`. Without a header the
 * result is `Gerät` and `Browser`.
 */
function describeAgent(userAgent = '') {
  return {
    os: firstMatch(
      userAgent,
      [
        [/iPhone/, 'iPhone'],
        [/iPad/, 'iPad'],
        [/Android/, 'Android'],
        [/Windows/, 'Windows'],
        [/Mac/, 'Mac'],
        [/Linux/, 'Linux'],
      ],
      'Gerät',
    ),
    browser: firstMatch(
      userAgent,
      [
        [/Edg/, 'Edge'],
        [/Firefox|FxiOS/, 'Firefox'],
        [/Chrome|CriOS/, 'Chrome'],
        [/Safari/, 'Safari'],
      ],
      'Browser',
    ),
  }
}
