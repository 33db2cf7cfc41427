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

export function errorBody({ code, message, details }: Pick<Refusal, 'code' | 'message' | 'details'>) {
  return { error: { code, message, details } }
}
