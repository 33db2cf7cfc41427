import type { PrivacyReport, PrivacySubject } from '@vandrel/shared/wire/privacy'
import { expect, it, vi } from 'vitest'
import { privacyApi } from '@/api/tables/privacyApi'
import { usePrivacyRequest } from './usePrivacyRequest'

const contact = (id: string): PrivacySubject => ({ id, kind: 'party', name: `Kontakt ${id}` })
const reportOn = (id: string): PrivacyReport => ({
  documents: [{ id: `Brief an ${id}`, title: '', inTrash: false, via: [] }],
  deadlines: 0,
  tasks: 0,
})

it('erases what was shown when it asked, though a search for somebody else was still running', async () => {
  let answerLate = (_report: PrivacyReport) => {}
  vi.spyOn(privacyApi, 'report')
    .mockResolvedValueOnce(reportOn('A'))
    .mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)))
    .mockResolvedValue(reportOn('A'))
  const erase = vi.spyOn(privacyApi, 'erase').mockResolvedValue({ results: [], reply: '' })

  const request = usePrivacyRequest()
  request.toggle(contact('A'))
  await request.show()
  request.toggle(contact('A'))
  request.toggle(contact('B'))
  const late = request.show()
  request.ask()
  answerLate(reportOn('B'))
  await late
  await request.erase()
  expect(erase).toHaveBeenCalledWith(
    expect.objectContaining({ partyIds: ['A'], documentIds: ['Brief an A'] }),
  )
})
