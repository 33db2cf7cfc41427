/*
 * Runs the composable without a component against a stubbed API. The tests make sure that neither
 * a report nor a selection is carried over from one person to the next.
 */
import type { PrivacyReport, PrivacySubject } from '@vandrel/shared/wire/privacy'
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { privacyApi } from '@/api/tables/privacyApi'
import { usePrivacyRequest } from './usePrivacyRequest'

const contact = (id: string): PrivacySubject => ({ id, kind: 'party', name: `Kontakt ${id}` })
const reportOn = (id: string): PrivacyReport => ({
  documents: [{ id: `Brief an ${id}`, title: '', inTrash: false, via: [] }],
  deadlines: 0,
  tasks: 0,
})

it('takes the report away, shown or still on its way, once somebody else is chosen', async () => {
  // Will hold the `resolve` of the second report, so that the test decides when that answer
  // arrives.
  let answerLate = (_report: PrivacyReport) => {}
  vi.spyOn(privacyApi, 'report')
    .mockResolvedValueOnce(reportOn('A'))
    .mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)))

  const request = usePrivacyRequest()
  request.toggle(contact('A'))
  // The watcher on the query runs only now. Were `show` called before it, the watcher would cancel
  // the report that had just been asked for.
  await nextTick()
  await request.show()
  // With a contact chosen, the typed text is no part of the query, so the report stays.
  request.search.value = 'Kontakt B'
  await nextTick()
  expect(request.documents.value).toEqual(reportOn('A').documents)

  const late = request.show()
  request.toggle(contact('A'))
  request.toggle(contact('B'))
  await nextTick()
  expect(request.report.value).toBeNull()
  answerLate(reportOn('A'))
  await late
  expect(request.report.value).toBeNull()
})

it('leaves whoever was answered out of the next request, and nobody before that', async () => {
  vi.spyOn(privacyApi, 'search').mockResolvedValue({ items: [contact('B')] })
  vi.spyOn(privacyApi, 'export').mockResolvedValue({ blob: new Blob(), fileName: 'Auskunft.zip' })
  const request = usePrivacyRequest()
  request.toggle(contact('A'))
  request.search.value = 'Kontakt'
  await request.find()
  expect(request.person.value).toBe('Kontakt A') // one person may have two contacts
  await request.download()
  // The download has marked A as answered, so this search empties the selection, and B is then
  // chosen alone instead of being joined to A.
  await request.find()
  request.toggle(contact('B'))
  expect(request.person.value).toBe('Kontakt B')
})
