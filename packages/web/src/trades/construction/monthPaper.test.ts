/*
 * Checks when a saved day leads to an offer to renew its month's paper, and which month the export
 * form files. The first test calls the functions directly with stubbed lists and versions; the
 * second mounts the form and changes the clock and the shown day beneath it.
 */
import { mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { api } from '@/api/tables/api'
import { bauApi } from '@/api/tables/bauApi'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { useToast } from '@/stores/toasts'
import { documentSummary } from '@/testing/documents'
import { blankDay } from './diary/diaryDraft'
import MonthExport from './MonthExport.vue'
import { fileMonth, offerToRenewPaper } from './monthPaper'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const paper = documentSummary('paper', {
  title: 'Bautagebuch März',
  source: 'editor',
  documentDate: '2026-03-31',
  createdAt: '2026-03-10T16:00:00Z',
})
const file = { fileName: 'maerz.pdf', sizeBytes: 1 }
/**
 * The current version counts, written on 20 March, not the paper's own date of 10 March. By the
 * latter, a day saved on the 19th would wrongly seem to be missing.
 */
const versions = {
  current: 2,
  locked: null,
  items: [
    { ...file, versionNo: 2, createdAt: '2026-03-20T16:00:00Z', current: true },
    { ...file, versionNo: 1, createdAt: paper.createdAt, current: false },
  ],
}

// Measured against 20 March: the 15th saved on the 22nd is missing, saved on the 19th it is in.
// The 21st lies after the export, so it is left alone while today is still in March, but offered
// on 2 April.
it.each([
  ['of before the last export', '2026-03-15', '2026-03-22', true],
  ['that the paper holds already', '2026-03-15', '2026-03-19', false],
  ['since the last export, while the month goes on', '2026-03-21', '2026-03-22', false],
  ['since the last export, when the month is over', '2026-03-21', '2026-04-02', true],
])(
  'offers to renew the month’s paper for a day %s, until that is done',
  async (_case, date, savedOn, isOffered) => {
    vi.useFakeTimers({ now: new Date(`${savedOn}T09:00:00Z`) })
    vi.spyOn(api.documents, 'list').mockResolvedValue({
      items: [paper],
      nextCursor: null,
      total: 1,
      totalCapped: false,
    })
    vi.spyOn(docRecordApi, 'loadVersions').mockResolvedValue(versions)
    vi.spyOn(bauApi, 'exportMonth').mockResolvedValue({ document: paper, entries: 3 })
    const offers = () => useToast().toasts.filter(({ action }) => action)

    await offerToRenewPaper({ ...blankDay('site', date), updatedAt: new Date().toISOString() })
    expect(offers()).toHaveLength(isOffered ? 1 : 0)
    // Filing finds the open offer by the document's title, so the stub has to return the same
    // paper for it to be dismissed.
    await fileMonth('site', '2026-03')
    expect(offers()).toEqual([])
  },
)

it('files the month of the day that is shown, also when the next has begun meanwhile', async () => {
  // Only `Date` is faked, so real timers keep running for the waiting below.
  vi.useFakeTimers({ now: new Date('2026-12-31T21:00:00Z'), toFake: ['Date'] })
  const exportMonth = vi.spyOn(bauApi, 'exportMonth').mockResolvedValue({ document: paper, entries: 9 })
  const screen = mount(MonthExport, {
    props: { caseId: 'site', day: '2026-12-31', keepDay: () => Promise.resolve(true) },
  })
  async function expectFiled(month: string) {
    await screen.get('form').trigger('submit')
    await vi.waitFor(() => expect(exportMonth).toHaveBeenLastCalledWith('site', month))
  }

  // The clock passes into January while the shown day stays in December: the month has to follow
  // the day, not today.
  vi.setSystemTime(new Date('2027-01-01T05:00:00Z'))
  document.dispatchEvent(new Event('visibilitychange'))
  await expectFiled('2026-12')
  await screen.setProps({ day: '2027-01-04' })
  await expectFiled('2027-01')
  await screen.setProps({ day: '2026-12-30' })
  await expectFiled('2026-12')
})
