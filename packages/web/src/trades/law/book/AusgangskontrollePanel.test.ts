/*
 * Exercises the panel of the daily outgoing control against a stubbed `kanzleiApi`: what it says
 * of open deadlines it can't list, and what becomes of a typed remark. `openPanel` mounts each
 * panel with a new store and router, so a remark that shows up in a second panel was kept outside
 * of both. Tests that type one therefore end with it emptied or recorded, or it could turn up in
 * the next test.
 */
import type { LegalDeadlineItem, OutgoingCheckDay } from '@vandrel/shared/wire/law'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { ApiError } from '@/api/errors'
import { kanzleiApi } from '@/api/tables/kanzleiApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { lateAnswer } from '@/testing/lateAnswer'
import AusgangskontrollePanel from './AusgangskontrollePanel.vue'

const day = (open: number): OutgoingCheckDay => ({
  ...{ day: '2026-12-28', dueAfter: '16:30', open, items: [], checks: [] },
})

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

async function openPanel() {
  setActivePinia(createPinia())
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })
  const panel = mount(AusgangskontrollePanel, {
    global: { plugins: [iconPlugin, router] },
  })
  await flushPromises()
  return panel
}

it('says where the deadlines are that are still open, but not listed', async () => {
  // 'unproven' is a deadline marked 'erledigt' without any kind of proof.
  const state = (status: 'open' | 'done' | 'unproven') =>
    ({
      deadline: { id: status, title: '', dueDate: '2026-12-28', status },
      legal: status === 'unproven' ? { state: 'erledigt', proofKind: null } : null,
      needs: [],
    }) as unknown as LegalDeadlineItem
  const load = vi.spyOn(kanzleiApi, 'ausgangskontrolle')
  // `open` counts the whole office, the items only what this user sees. One open with only a done
  // one listed leaves 1 unseen; three open with one of them listed leave 2. An unproven deadline
  // still counts as open, so 1 less 1 leaves nothing to tell.
  for (const [open, items, told] of [
    [1, ['done'], 'Sie steht in einer Akte, die Du nicht siehst.'],
    [3, ['open'], '2 davon stehen in Akten, die Du nicht siehst.'],
    [1, ['open'], undefined],
    [1, ['unproven'], undefined],
  ] as const) {
    load.mockResolvedValue({ ...day(open), items: items.map(state) })
    const panel = await openPanel()
    if (told) expect(panel.text()).toContain(told)
    else expect(panel.text()).not.toContain('nicht siehst')
    panel.unmount()
  }
})

it('keeps the remark while its writer looks at the deadlines', async () => {
  vi.spyOn(kanzleiApi, 'ausgangskontrolle').mockResolvedValue(day(1))
  const left = await openPanel()
  await left.get('textarea').setValue('Geht heute Abend raus')
  left.unmount()
  const panel = await openPanel()
  await vi.waitFor(() => expect(panel.get('textarea').element.value).toBe('Geht heute Abend raus'))
  // Emptying the field also drops the kept remark, so none is left over for later tests.
  await panel.get('textarea').setValue('')
  panel.unmount()
})

it('keeps a remark that is written over midnight, and records it for its day', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-28T23:58:00') })
  // Answers for whichever day is asked, so the panel would show the 29th if it asked for it.
  vi.spyOn(kanzleiApi, 'ausgangskontrolle').mockImplementation((asked) =>
    Promise.resolve({ ...day(1), day: asked }),
  )
  const record = vi.spyOn(kanzleiApi, 'ausgangskontrolleFesthalten').mockResolvedValue(day(1))
  const panel = await openPanel()
  await panel.get('textarea').setValue('Ging um 23:57 raus')
  // Midnight passes with the remark unsent. The event and the refresh are both occasions on which
  // the panel might go over to the new day, and it must not.
  vi.setSystemTime(new Date('2026-12-29T00:01:00'))
  document.dispatchEvent(new Event('visibilitychange'))
  await panel.vm.refresh()
  expect(panel.get('form').text()).toContain('Ausgangskontrolle für Mo, 28.12.2026 bestätigen')
  await panel.get('form').trigger('submit')
  await flushPromises()
  expect(record.mock.calls[0]?.[0]).toEqual({ day: '2026-12-28', note: 'Ging um 23:57 raus' })
  // With the remark recorded, nothing holds the panel to the 28th any more, and the next refresh
  // takes it to today.
  await panel.vm.refresh()
  expect(panel.get('form').text()).toContain('Ausgangskontrolle für heute bestätigen')
  panel.unmount()
})

it('sends the same again after a lost answer, though a colleague has finished the last deadline meanwhile', async () => {
  // One deadline is open at first, none from the second load on; the form has to stay usable all
  // the same.
  vi.spyOn(kanzleiApi, 'ausgangskontrolle').mockResolvedValueOnce(day(1)).mockResolvedValue(day(0))
  const record = vi
    .spyOn(kanzleiApi, 'ausgangskontrolleFesthalten')
    .mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung'))
    .mockResolvedValue(day(0))
  const panel = await openPanel()
  await panel.get('textarea').setValue('Geht heute Abend raus')
  // The first press loses its answer and the second repeats the remark unchanged. That one
  // succeeds and clears the field, so the third sends an empty note.
  for (const _press of [1, 2, 3]) {
    await panel.get('form').trigger('submit')
    await flushPromises()
  }
  const notes = record.mock.calls.map(([{ note }]) => note)
  expect(notes).toEqual(['Geht heute Abend raus', 'Geht heute Abend raus', ''])
})

it('does not bring back a remark that was recorded after its writer had gone over to the deadlines', async () => {
  vi.spyOn(kanzleiApi, 'ausgangskontrolle').mockResolvedValue(day(1))
  const recorded = lateAnswer<OutgoingCheckDay>()
  vi.spyOn(kanzleiApi, 'ausgangskontrolleFesthalten').mockReturnValue(recorded.promise)
  const left = await openPanel()
  await left.get('textarea').setValue('Geht heute Abend raus')
  await left.get('form').trigger('submit')
  // The panel is gone before the answer arrives, so dropping the kept remark can't depend on its
  // still being mounted.
  left.unmount()
  recorded.give(day(1))
  await flushPromises()
  const panel = await openPanel()
  // The field is empty at first in either case, so `waitFor` would pass at once; a fixed wait
  // gives an unwanted draft the time to appear.
  await new Promise((later) => setTimeout(later, 50)) // a draft comes from the device
  expect(panel.get('textarea').element.value).toBe('')
  panel.unmount()
})
