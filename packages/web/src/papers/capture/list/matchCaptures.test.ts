/*
 * Checks the pairing by client id first, then by order in time, with clock times given in minutes.
 */
import { expect, it } from 'vitest'
import { matchCapturesToDocuments } from './matchCaptures'

const MINUTE = 60_000
const capture = (clientId: string, minute: number) => ({ clientId, createdAt: minute * MINUTE })
const answer = (id: string, minute: number, clientId?: string) => ({
  clientId,
  document: { id, docType: 'rechnung', mime: '', createdAt: new Date(minute * MINUTE).toISOString() },
})

it('goes by the client id, but gives no document away twice', () => {
  const captures = [capture('a', 10), capture('b', 10), capture('c', 10)]
  // `a` is served first and takes `one`, so `b` goes without; `taken` was claimed before.
  const uploads = [answer('one', 11, 'b'), answer('one', 11, 'a'), answer('taken', 11, 'c')]
  expect([...matchCapturesToDocuments(captures, uploads, ['taken'])]).toEqual([['a', 'one']])
})

it('pairs the others in order with the answers that can be theirs', () => {
  const captures = [capture('last', 13), capture('second', 12), capture('first', 10)]
  // The earliest capture is at 10, so answers from 8 on count. `foreign` names another file, and
  // `last` finds none left.
  const uploads = [answer('two', 13), answer('foreign', 12, 'x'), answer('one', 8), answer('too old', 7)]
  expect(Object.fromEntries(matchCapturesToDocuments(captures, uploads))).toEqual({
    first: 'one',
    second: 'two',
  })
})
