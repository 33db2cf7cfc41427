/*
 * Checks how documents join the context of a question, how its parts are shown as chips, and how
 * removing them one by one ends in no context.
 */
import { expect, it } from 'vitest'
import { contextChips, removeFromContext } from './contextChips'
import { addToContext } from './questionContext'

it('keeps the ten newest documents, each once', () => {
  const context = { documentIds: [...'abcdefghij'], folderId: 'f' }
  // The eleventh document pushes out "a", the oldest. Below, "b" is already there and only moves
  // to the end.
  expect(addToContext(context, { kind: 'document', id: 'k' })).toEqual({
    documentIds: [...'bcdefghijk'],
    folderId: 'f',
  })
  expect(addToContext(context, { kind: 'document', id: 'b' }).documentIds).toEqual([...'acdefghijb'])
})

it('names what it knows, and leaves no context once the last chip is gone', () => {
  const context = { documentIds: ['d'], folderId: 'f', caseId: 'c' }
  const chips = contextChips(context, new Map([['project:c', { label: 'Küche Hofer' }]]))
  expect(chips.map(({ label }) => label)).toEqual(['Geöffnetes Dokument', 'Küche Hofer', 'Ordner'])
  // The strict comparison also fails on a `documentIds` key that is left behind as undefined.
  expect(removeFromContext(context, chips[0]!)).toStrictEqual({ folderId: 'f', caseId: 'c' })
  expect(removeFromContext(context, { kind: 'project', id: 'other' })).toEqual(context)
  expect(chips.reduce<ReturnType<typeof removeFromContext>>(removeFromContext, context)).toBeNull()
})
