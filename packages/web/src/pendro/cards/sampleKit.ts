import type { Card } from '@vandrel/shared'

// Browser tests read the samples too, so this file and they import nothing of the app.

/** One kind of card in one state. */
export interface CardSample<Shown extends Card = Card> {
  card: Shown
  flags?: { busy?: boolean; compact?: boolean; expanded?: boolean }
  /** The state of the screen around the card. */
  host?: { isBusy?: boolean; canWrite?: boolean }
  /** What the server says, by method and path: `GET /api/cases/kueche`. A key with a query holds only for that. */
  answers?: SampleAnswers
}

export type CardSamples<Shown extends Card = Card> = Record<string, CardSample<Shown>>
export type SampleAnswers = Record<string, unknown>

/** As an answer: the server takes its time for ever. */
export const NO_ANSWER = Symbol('no answer')

/** As an answer: the server says no. */
export class Refusal {
  status: number
  message: string
  /** What is wrong, by field. */
  fields?: Record<string, string>

  constructor(status: number, message: string, fields?: Record<string, string>) {
    this.status = status
    this.message = message
    this.fields = fields
  }
}

export const SERVER_TROUBLE = new Refusal(
  500,
  'Der Server hat gerade ein Problem. Versuch es gleich nochmal.',
)

/** What the samples say to a request, in the shape of HTTP; nothing when they don't know it. */
export function sampleResponse(answers: SampleAnswers, method: string, url: string) {
  const { pathname, search } = new URL(url, 'http://samples')
  const answer =
    answers[`${method} ${pathname}${decodeURIComponent(search)}`] ?? answers[`${method} ${pathname}`]
  if (answer === undefined || answer === NO_ANSWER) return answer
  if (!(answer instanceof Refusal)) return { status: 200, body: JSON.stringify(answer) }
  const { message, fields } = answer
  const error = fields
    ? { code: 'validation_error', message, details: { fields } }
    : { code: 'refused', message }
  return { status: answer.status, body: JSON.stringify({ error }) }
}

/** Stands in for `fetch`. What the samples don't know is not found. */
export const sampleFetch =
  (answers: SampleAnswers) =>
  (url: RequestInfo | URL, request?: RequestInit): Promise<Response> => {
    const response = sampleResponse(answers, request?.method ?? 'GET', String(url))
    if (response === NO_ANSWER) return new Promise(() => {})
    const { status, body } = response ?? { status: 404, body: '{}' }
    return Promise.resolve(new Response(body, { status, headers: { 'content-type': 'application/json' } }))
  }
