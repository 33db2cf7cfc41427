/*
 * Checks the list cache through `localStorage`: a list returns only to the user and tenant it was
 * saved for, and lists are removed by name, as the main group or altogether. Storage is emptied
 * and the session signed out before each test, so an entry belongs to whatever owner the test sets
 * last. Raw JSON is written where an entry must have a shape that `saveCache` does not produce.
 */
import { beforeEach, expect, it } from 'vitest'
import { setSessionOwner } from '@/api/session'
import { clearAllCaches, clearMainCaches, dropCache, loadCache, mainCachesSize, saveCache } from './listCache'

beforeEach(() => {
  localStorage.clear()
  setSessionOwner(null)
})

it('gives a list back to the user who saved it, and to nobody else', async () => {
  await saveCache('today', 'anna', [])
  expect(await loadCache('today', 'anna')).toEqual({ data: [], savedAt: expect.any(Number) })
  expect(await loadCache('today', 'ben')).toBeNull()
  expect(await loadCache('today', undefined)).toBeNull()
})

it('keeps the lists of the private space out of the firm, also those that name no firm', async () => {
  setSessionOwner({ userId: 'anna', tenantId: 'private' })
  await saveCache('today', 'anna', ['Arzttermin'])
  setSessionOwner({ userId: 'anna', tenantId: 'firm' })
  expect(await loadCache('today', 'anna')).toBeNull()

  // The user id matches here, but the entry has no `tenantId` while a firm is signed in, so the
  // user alone must not open it.
  localStorage.setItem('zandro.cache.today', '{"userId":"anna","savedAt":1,"data":[]}')
  expect(await loadCache('today', 'anna')).toBeNull()
})

it('saves nothing without a user, and takes an entry without data for none', async () => {
  await saveCache('today', null, [1])
  expect(localStorage.length).toBe(0)
  // The user matches again, so the null `data` decides; an empty array, as in the first test,
  // still counts as a list.
  localStorage.setItem('zandro.cache.today', '{"userId":"anna","tenantId":null,"savedAt":1,"data":null}')
  expect(await loadCache('today', 'anna')).toBeNull()
})

it('clears by name, the main lists, or all', async () => {
  const names = ['today', 'cases', 'team']
  const save = () => Promise.all(names.map((name) => saveCache(name, 'anna', [name])))
  const left = () => names.filter((name) => localStorage.getItem(`zandro.cache.${name}`))
  localStorage.setItem('zandro.token', 'abc')

  await save()
  // A name without an entry adds 0, and the size covers the whole stored JSON, not just `data`.
  expect(await mainCachesSize(['today', 'missing'])).toBe(localStorage.getItem('zandro.cache.today')?.length)
  await dropCache('today', 'team')
  expect(left()).toEqual(['cases'])

  // `team` is not among `MAIN_CACHE_KEYS`, so it outlives this step and goes only with the removal
  // by prefix below. The token lies outside that prefix.
  await save()
  await clearMainCaches()
  expect(left()).toEqual(['team'])

  await save()
  await clearAllCaches()
  expect(left()).toEqual([])
  expect(localStorage.getItem('zandro.token')).toBe('abc')
})
