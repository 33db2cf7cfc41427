/*
 * Checks that an invoice counts as sent only if its sending time differs from the one that was
 * shown. The API is mocked, and its list changes between the questions.
 */
import { expect, it, vi } from 'vitest'
import { connectorsApi } from '@/api/tables/connectorsApi'
import { usePeppolPapers } from './usePeppolPapers'

it('knows an invoice that a colleague has sent since it was shown', async () => {
  const invoice = { invoiceId: 'i1', number: 'RE-7', title: 'Krone', finalizedAt: '2027-01-04', sentAt: null }
  const listed = vi.spyOn(connectorsApi, 'peppolCandidates').mockResolvedValue({ items: [invoice] })
  vi.spyOn(connectorsApi, 'peppolMessages').mockResolvedValue({ items: [] })
  const { wasSentSince, candidates } = usePeppolPapers()
  expect(await wasSentSince(invoice)).toBe(false)

  const sent = { ...invoice, sentAt: '2027-01-05T09:00:00Z' }
  listed.mockResolvedValue({ items: [sent] })
  expect(await wasSentSince(invoice)).toBe(true)
  expect(candidates.value).toEqual([sent])
  // The shown invoice already carries the same `sentAt` as the list, so nothing is new.
  expect(await wasSentSince(sent)).toBe(false) // sent once more on purpose
})
