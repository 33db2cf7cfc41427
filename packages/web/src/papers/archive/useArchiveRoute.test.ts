/*
 * Mounts the archive's address state at a given query and checks it both ways: what it reads out
 * of the address, and which query each write leaves behind. The typing tests switch to fake timers
 * only after mounting and step the clock by hand, so the wait before a search runs can be measured
 * exactly.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { mountAt } from '@/testing/mountAt'
import { useArchiveRoute } from './useArchiveRoute'

const FOLDER = '0b9d6c1e-7a52-4c0e-9d0a-3f5c2b1a4e77'

const open = (query: string, isDesktop = true) =>
  mountAt('ablage', query, () => useArchiveRoute(ref(isDesktop)))

afterEach(() => void vi.useRealTimers())

it('falls back to the defaults for what the address gets wrong', async () => {
  // The first of a repeated key counts, so "rechnungen" is taken and refused as no UUID, though a
  // valid id follows. The sort key is one character over the limit of 60, "ASC" is not "asc", and
  // a doubled sel is no string.
  const { state } = await open(
    `folder=rechnungen&folder=${FOLDER}&sort=${'x'.repeat(61)}&dir=ASC&sel=a&sel=b`,
  )

  expect(state.folderId.value).toBeNull()
  expect(state.sortState.value).toEqual({ key: '@date', dir: 'desc' })
  expect(state.selectedId.value).toBeNull()
})

it('opens no panel on a phone, but keeps it in the address', async () => {
  const { state, query } = await open('sel=a', false)
  await state.setFilters({ ...state.filters.value, type: 'rechnung' })

  expect(state.selectedId.value).toBeNull()
  expect(query()).toEqual({ sel: 'a', type: 'rechnung' })
})

it('keeps the place over a change of filters, and starts afresh in another folder', async () => {
  const { state, query, router } = await open(`folder=${FOLDER}&sort=@amount&dir=asc&sel=a&stray=1&min=5`)

  // Patching keeps keys it doesn't know, such as stray. Setting filters builds the query anew from
  // the kept keys and the filters, which is why stray is gone below.
  await state.patchQuery({ dir: null })
  expect(query()).toEqual({ folder: FOLDER, sort: '@amount', sel: 'a', stray: '1', min: '5' })

  await state.setFilters({ ...state.filters.value, min: null, status: 'needs_review' })
  const filtered = { folder: FOLDER, sort: '@amount', sel: 'a', status: 'needs_review' }
  expect(query()).toEqual(filtered)

  await state.goToFolder(null)
  expect(query()).toEqual({})

  // Both earlier writes replaced the entry in the history and only the change of folder pushed
  // one, so a single step back lands on the filtered query.
  router.back()
  await flushPromises()
  expect(query()).toEqual(filtered)
})

it('searches once the typing rests, and leaves the field as it was typed', async () => {
  const { state, query } = await open('')
  vi.useFakeTimers()

  state.qInput.value = ' rech'
  // Each keystroke starts the wait of 250 ms again: 400 ms have passed by the first check, but
  // only 200 since the last input.
  await vi.advanceTimersByTimeAsync(200)
  state.qInput.value = ' rechnung '
  await vi.advanceTimersByTimeAsync(200)
  expect(query()).toEqual({})

  await vi.advanceTimersByTimeAsync(50)
  expect(query()).toEqual({ q: 'rechnung' })
  expect(state.qInput.value).toBe(' rechnung ')
})

it('carries no half-typed search into another folder', async () => {
  const { state, query } = await open('')
  vi.useFakeTimers()

  state.qInput.value = 'holz'
  await state.goToFolder(FOLDER)
  await vi.advanceTimersByTimeAsync(1000)

  expect(query()).toEqual({ folder: FOLDER })
  expect(state.qInput.value).toBe('')
})
