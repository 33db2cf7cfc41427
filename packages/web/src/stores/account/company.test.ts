/*
 * Checks that loads of the company store that overlap share one request and one answer, against a
 * mocked endpoint that honours its abort signal.
 */
import type { CompanyRecord } from '@vandrel/shared/wire/company'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { api } from '@/api/tables/api'
import { useCompanyStore } from './company'

it('gives all who ask at the same time the firm, so that no new invoice lacks its tax', async () => {
  setActivePinia(createPinia())
  const firm = { smallBusiness: true } as CompanyRecord
  const get = vi.spyOn(api.settings.company, 'get').mockImplementation(async (signal) => {
    await Promise.resolve()
    signal?.throwIfAborted()
    return firm
  })
  const company = useCompanyStore()
  expect(await Promise.all([company.load(), company.load()])).toEqual([firm, firm])
  await company.load()
  // The two overlapping loads made one request; the finished one was let go, so this load made the
  // second.
  expect(get).toHaveBeenCalledTimes(2)
})
