import { isRecord } from '@vandrel/shared'
import { isStorageFailure, reportUnless } from '@/platform/failures'
import { isProxyFailure } from '@/platform/proxyFailure'

/** What a user reads when a request fails and the server sent no German sentence of its own. */
export const API_MESSAGES = {
  network: 'Keine Verbindung zum Server. Prüfe Dein Netz und versuche es noch einmal.',
  timeout: 'Der Server antwortet gerade nicht. Versuche es gleich noch einmal.',
  aborted: 'Abgebrochen.',
  unauthorized: 'Deine Sitzung ist abgelaufen. Bitte melde Dich neu an.',
  badLogin: 'E-Mail oder Passwort stimmt nicht.',
  forbidden: 'Dafür fehlt Dir die Berechtigung.',
  notFound: 'Das wurde nicht gefunden.',
  conflict: 'Das wurde zwischenzeitlich geändert. Lade neu und versuche es noch einmal.',
  tooLarge: 'Die Datei ist zu groß (höchstens 50 MB).',
  unreadable:
    'Die Datei lässt sich nicht mehr lesen. Lade sie auf dieses Gerät und wähle sie noch einmal aus.',
  unsupportedType: 'Dieses Dateiformat wird nicht unterstützt.',
  invalid: 'Die Eingabe ist nicht vollständig oder ungültig.',
  tooMany: 'Zu viele Anfragen. Warte einen Moment und versuche es erneut.',
  notImplemented: 'Diese Funktion ist auf dem Server nicht eingerichtet.',
  server: 'Auf dem Server ist etwas schiefgelaufen. Versuche es gleich noch einmal.',
  unavailable: 'Der Server ist gerade nicht erreichbar. Versuche es gleich noch einmal.',
  unknown: 'Das hat nicht geklappt. Versuche es noch einmal.',
} as const

const STATUS_MESSAGES = new Map<number, string>([
  [0, API_MESSAGES.network],
  [400, API_MESSAGES.invalid],
  [401, API_MESSAGES.unauthorized],
  [403, API_MESSAGES.forbidden],
  [404, API_MESSAGES.notFound],
  [409, API_MESSAGES.conflict],
  [413, API_MESSAGES.tooLarge],
  [415, API_MESSAGES.unsupportedType],
  [422, API_MESSAGES.invalid],
  [429, API_MESSAGES.tooMany],
  [501, API_MESSAGES.notImplemented],
  [502, API_MESSAGES.unavailable],
  [503, API_MESSAGES.unavailable],
  [504, API_MESSAGES.unavailable],
])

const messageForStatus = (status: number) =>
  STATUS_MESSAGES.get(status) ?? (status >= 500 ? API_MESSAGES.server : API_MESSAGES.unknown)

/** The error body of the server. */
export interface ErrorEnvelope {
  error: { code?: string; message?: string; details?: unknown }
}

/** The one way in which a call to the server fails. Its message is German and meant for the user. */
export class ApiError extends Error {
  override readonly name = 'ApiError'
  /** Looks for what a call without an answer has made all the same. */
  findMade?: () => Promise<unknown>

  constructor(
    /** HTTP status; 0 when no answer came. */
    readonly status: number,
    /** The server's code, else `http_` and the status; `network`, `timeout` or `aborted` without an answer. */
    readonly code: string,
    message: string,
    /** What the server added, for example the paths of refused fields. */
    readonly details?: unknown,
  ) {
    super(message)
  }

  /** No answer came, a time-out included. */
  get isNetwork() {
    return this.status === 0 && this.code !== 'aborted'
  }

  get isAborted() {
    return this.code === 'aborted'
  }
}

const GERMAN_LETTER = /[äöüß]/i
const GERMAN_WORD = new RegExp(
  `\\b(?:${[
    'nicht|bitte|oder|und|der|die|das|ist|sind|kein|keine|fehlt|fehler|zu|ein|eine|dem|den|wurde|konnte|kann',
    'für|von|mit|dokument|datei|passwort|anmeldung|gefunden|ungültig|erforderlich|zugriff|sitzung',
  ].join('|')})\\b`,
  'i',
)

/** Whether a text reads as German, so that users may see it as it is. */
export const isGermanText = (text: string) => GERMAN_LETTER.test(text) || GERMAN_WORD.test(text)

export function apiErrorFrom(status: number, body: unknown): ApiError {
  const { code, message, details } = errorIn(body)
  const text = typeof message === 'string' ? message.trim() : ''
  return new ApiError(
    status,
    typeof code === 'string' ? code : `http_${status}`,
    text && isGermanText(text) ? text : messageForStatus(status),
    details,
  )
}

/** A success that is not the server's: a hotel's network or a wrongly set up proxy answers with a page of its own. */
export const unusableAnswer = () => new ApiError(502, 'unusable_answer', API_MESSAGES.unavailable)

const errorIn = (body: unknown) => (isRecord(body) && isRecord(body.error) ? body.error : {})

/** The German sentence for any failure. */
export function errorMessage(failure: unknown): string {
  if (failure instanceof ApiError) return failure.message
  if (isPlatformAbort(failure)) return API_MESSAGES.aborted
  if (isTransportFailure(failure)) return API_MESSAGES.network
  if (failure instanceof Error && isGermanText(failure.message)) return failure.message
  return API_MESSAGES.unknown
}

/** The server refused, gave no answer, or the call was aborted: what every call has to expect. */
export const isApiError = (failure: unknown): failure is ApiError => failure instanceof ApiError

/**
 * The same while the user is signed in: for what is asked to say more about a change. Once they are gone, it must not be
 * told at all, or the next one would read it.
 */
export const isApiErrorInSession = (failure: unknown): boolean =>
  isApiError(failure) && failure.status !== 401

/** Deleted, or hidden from the user. A 404 without the server's own code may be a proxy's, and says nothing about it. */
export const isRecordGone = (failure: unknown): boolean =>
  isApiError(failure) && failure.status === 404 && failure.code !== 'http_404'

/** The user may not see it, or no longer. A proxy's 403 says nothing about that. */
export const isHiddenFromUser = (failure: unknown): boolean =>
  isApiError(failure) && failure.status === 403 && !['http_403', 'setup_required'].includes(failure.code)

/** Empty, too large, deleted since, of a kind that isn't taken: other files may still arrive. */
export const isAboutFile = (failure: unknown): boolean =>
  isApiError(failure) && [400, 413, 415, 422].includes(failure.status)

/** The calls behind a trade's screens answer 404 while the firm has not set up the trade's pack. */
export const isPackNotSetUp = (failure: unknown): boolean => isApiError(failure) && failure.status === 404

/** A failure for which `errorMessage` has words of its own. Any other is a bug. */
export const isKnownFailure = (failure: unknown): boolean =>
  isApiError(failure) || errorMessage(failure) !== API_MESSAGES.unknown

/** For a `catch` that shows the sentence itself: a bug of ours reaches the app's error handler all the same. */
export function explainFailure(failure: unknown): string {
  reportUnless(failure, isKnownFailure, isStorageFailure)
  return errorMessage(failure)
}

/** An aborted request is no failure: screens stay silent. */
export const isAbortError = (failure: unknown): boolean =>
  failure instanceof ApiError ? failure.isAborted : isPlatformAbort(failure)

/** No answer came, for whatever reason: what the device has kept may stand in. */
export const isNetworkFailure = (failure: unknown): boolean =>
  isTransportFailure(failure) || (failure instanceof ApiError && failure.status === 0)

/**
 * Our server gave no answer: the device's own state stands in, and what was typed may wait. A guest network's page is
 * no answer either, nor is what a proxy says while the server restarts; an aborted call says nothing about the line.
 */
export const isUnreached = (failure: unknown): boolean =>
  isApiError(failure) &&
  (failure.isNetwork ||
    failure.code === 'unusable_answer' ||
    (isProxyFailure(failure.status) && failure.code === `http_${failure.status}`))

/** Until the user has set up a second factor the server takes nothing, and then all that waits. */
export const isSetupDemanded = (failure: unknown): boolean =>
  isApiError(failure) && failure.code === 'setup_required'

const isPlatformAbort = (failure: unknown) =>
  typeof failure === 'object' && failure !== null && 'name' in failure && failure.name === 'AbortError'

// Browsers report a broken connection as a TypeError, as they do a mistake in our code: only the words differ.
const TRANSPORT_WORDS =
  /^(failed to fetch|fetch failed|load failed|network ?error|error in body stream|terminated)|connection (was|appears)/i

const isTransportFailure = (failure: unknown) =>
  failure instanceof TypeError && TRANSPORT_WORDS.test(failure.message)
