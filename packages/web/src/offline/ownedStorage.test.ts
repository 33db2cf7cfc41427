/*
 * Checks that entries of several owners share one storage key without touching each other, and
 * that unusable content reads as null.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { setSessionOwner } from '@/api/session'
import { ownedStorage } from './ownedStorage'

const draft = ownedStorage('draft', (stored) => (typeof stored === 'string' ? stored : null))
const annaInFirm = { userId: 'anna', tenantId: 'firm' }

afterEach(() => vi.unstubAllGlobals())

it.each([
  { userId: 'ben', tenantId: 'firm' },
  { userId: 'anna', tenantId: 'private' },
])('keeps a value from %j, who leaves it alone', (other) => {
  setSessionOwner(annaInFirm)
  expect(draft.write('hers')).toBe(true)

  setSessionOwner(other)
  expect(draft.read()).toBeNull()
  // Both calls rewrite the whole array, so they must carry Anna's entry along.
  draft.write('theirs')
  draft.remove()
  expect([draft.read(), draft.read(annaInFirm)]).toEqual([null, 'hers'])
})

// Broken JSON, no array, and an array whose null is filtered out while `parse` refuses the 5.
it.each(['{', '5', '[null,{"userId":"anna","tenantId":"firm","value":5}]'])('reads %s as nothing', (text) => {
  localStorage.setItem('draft', text)
  expect(draft.read(annaInFirm)).toBeNull()
})

it('says when it could not write', () => {
  expect(draft.write('of nobody', null)).toBe(false)
  vi.stubGlobal('localStorage', undefined)
  expect(draft.write('hers', annaInFirm)).toBe(false)
})
