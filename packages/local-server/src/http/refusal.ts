import type { ContentfulStatusCode } from 'hono/utils/http-status'

/** An answer other than success; it becomes the error body that the client reads. */
export class Refusal extends Error {
  constructor(
    readonly status: ContentfulStatusCode,
    readonly code: string | undefined,
    message: string,
    readonly details?: unknown,
  ) {
    super(message)
    this.name = 'Refusal'
  }
}

export const notFound = (message = 'Das wurde nicht gefunden.') => new Refusal(404, 'not_found', message)

export const forbidden = (message = 'Dafür fehlt Dir die Berechtigung.') =>
  new Refusal(403, 'forbidden', message)

export const sessionOver = () =>
  new Refusal(401, 'unauthorized', 'Deine Sitzung ist abgelaufen. Bitte melde Dich neu an.')

export const invalid = (path: string, message: string) =>
  new Refusal(422, 'validation_error', message, [{ path, message }])

/** For what needs a language model, an outside service or expert rules: this server makes nothing up. */
export const notHere = (message: string) => new Refusal(501, 'not_here', message)

/** The handler of a route that only a language model could answer. */
export function needsAi(): never {
  throw notHere('Dafür braucht der Server eine KI. Auf diesem Rechner ist keine eingerichtet.')
}

export function errorBody({ code, message, details }: Pick<Refusal, 'code' | 'message' | 'details'>) {
  return { error: { code, message, details } }
}
