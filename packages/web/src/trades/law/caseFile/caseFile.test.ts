/*
 * Mounts the law tab of a case with a mocked API and checks what it says about deadlines, the
 * conflict check and the mandate. showTab waits until the first answers have arrived, so a test
 * sets its own answers before calling it and changes them afterwards to play a later state of the
 * server. Several tests check what stays on screen when an answer comes late, fails or belongs to
 * the former case.
 */
import type { ConflictCheck, DeadlineBookList, LawCaseFile, LawFirmSettings } from '@vandrel/shared/wire/law'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { kanzleiApi } from '@/api/tables/kanzleiApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { useConfirm } from '@/stores/confirm'
import { lateAnswer } from '@/testing/lateAnswer'
import { legalItemOf } from '@/testing/legalDeadlines'
import KanzleiTab from '../KanzleiTab.vue'

/**
 * The client's name is also the party's id, so a single word tells in the text whose file is
 * shown.
 */
const fileOf = (client: string, details: Partial<LawCaseFile> = {}): LawCaseFile => ({
  parties: [{ id: client, name: client, role: 'mandant' }],
  conflictCheck: null,
  mandateEndedOn: null,
  retentionUntil: null,
  ...details,
})
/**
 * Both items are closed, so by default the tab has no open deadline to show.
 */
const LIST: DeadlineBookList = {
  items: [legalItemOf({ state: 'erledigt' }), legalItemOf({ state: 'gestrichen' })],
  counts: { notfristHeute: 0, vorfristHeute: 0, ueberfaellig: 0, ungeprueft: 0 },
  today: '2026-03-12',
  fourEyes: true,
}
const SETTINGS: LawFirmSettings = {
  fourEyes: true,
  vorfristDays: 7,
  outgoingCheckTime: '16:30',
  lawyerIds: [],
  canEdit: true,
  isLawyer: true,
}

beforeEach(() => {
  setActivePinia(createPinia())
  vi.spyOn(kanzleiApi, 'fristen').mockResolvedValue(LIST)
  vi.spyOn(kanzleiApi, 'settings').mockResolvedValue(SETTINGS)
})
afterEach(() => vi.restoreAllMocks())

async function showTab(canWrite = true) {
  const stubs = { RouterLink: { template: '<a><slot /></a>' } }
  const tab = mount(KanzleiTab, {
    props: { caseId: 'a', canWrite },
    attachTo: document.body,
    global: { plugins: [iconPlugin], stubs },
  })
  onTestFinished(() => tab.unmount())
  await flushPromises()
  return tab
}

it('counts what is done or struck out', async () => {
  vi.spyOn(kanzleiApi, 'akte').mockResolvedValue(fileOf('Weidner'))
  const tab = await showTab()
  expect(tab.text()).toContain('Keine offenen Fristen in dieser Akte.')
  expect(tab.text()).toContain('2 erledigt oder gestrichen – im Fristenbuch unter „Erledigt“.')
})

it('shows no conflict check to a guest, who may be the client: it tells of others', async () => {
  const conflictCheck: ConflictCheck = {
    ...{ id: 'c', names: [], verdict: 'review', decision: 'cleared', hits: [], decidedBy: null },
    ...{ reason: 'Nagel hat zugestimmt', createdAt: '2026-03-12', canDecide: false, usable: false },
  }
  vi.spyOn(kanzleiApi, 'akte').mockResolvedValue(fileOf('Weidner', { conflictCheck }))
  // Both tabs get the same answer with the reason in it; canWrite alone decides whether it is
  // shown.
  expect((await showTab()).text()).toContain('Nagel hat zugestimmt')
  expect((await showTab(false)).text()).not.toMatch(/Kollisionsprüfung|Nagel/)
})

it('lists no plain deadline, but tells of it, also before the mandate ends', async () => {
  vi.spyOn(kanzleiApi, 'akte').mockResolvedValue(fileOf('Krautter'))
  // An item without a legal part is a plain deadline, which the tab mentions but doesn't list.
  vi.mocked(kanzleiApi.fristen).mockResolvedValue({ ...LIST, items: [legalItemOf(null)] })
  const ask = vi.spyOn(useConfirm(), 'confirm').mockResolvedValue(false)
  const tab = await showTab()
  expect(tab.find('.deadline').exists()).toBe(false)
  expect(tab.text()).toContain('Im Reiter „Fristen“ stehen noch offene Fristen')
  expect(tab.text()).not.toContain('Keine offenen Fristen')
  await tab.find('form').trigger('submit')
  await flushPromises()
  expect(ask.mock.lastCall?.[0].text).toContain('Noch offene Fristen: „Berufung begründen“')
})

it('says on the next morning, also without network, that a deadline ends today', async () => {
  // Months count from 0, so this is 12 April 2026, 18:00, the evening before the deadline ends on
  // the 13th. Faking Date alone leaves the timers running, which flushPromises relies on.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 3, 12, 18) })
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(kanzleiApi, 'akte').mockResolvedValue(fileOf('Weidner'))
  const list = { ...LIST, items: [legalItemOf()], today: '2026-04-12' }
  vi.spyOn(kanzleiApi, 'fristen')
    .mockResolvedValueOnce(list)
    .mockRejectedValue(new ApiError(0, 'network', 'Keine Verbindung'))
  const tab = await showTab()
  const due = () => tab.get('.deadline__when').text()
  expect(due()).toContain('morgen')
  // The second fetch fails, so 'heute' can't come from the server: it has to be reckoned from the
  // last answer's day and the clock.
  vi.setSystemTime(new Date(2026, 3, 13, 8))
  document.dispatchEvent(new Event('visibilitychange'))
  await flushPromises()
  expect(due()).toContain('heute')
})

it('shows nothing of the case before, whatever arrives late or was begun there', async () => {
  const former = lateAnswer<LawCaseFile>()
  // The first call answers for case a, the second for case b after the switch.
  vi.spyOn(kanzleiApi, 'akte').mockResolvedValueOnce(fileOf('Weidner')).mockResolvedValueOnce(fileOf('Nagel'))
  const end = vi.spyOn(kanzleiApi, 'mandatsende').mockReturnValue(former.promise)
  vi.spyOn(useConfirm(), 'confirm').mockResolvedValue(true)
  const tab = await showTab()
  const button = (name: string) => tab.findAll('button').find((one) => one.text() === name)
  await button('Beteiligten hinzufügen')!.trigger('click')
  // Ending the mandate hangs on former, so it is still under way when the case changes.
  await tab.find('form').trigger('submit')
  await flushPromises()
  expect(end).toHaveBeenCalledOnce()

  await tab.setProps({ caseId: 'b' })
  await flushPromises()
  former.give(fileOf('Weidner', { mandateEndedOn: '2026-03-12', retentionUntil: '2032-12-31' }))
  await flushPromises()
  expect(tab.text()).toContain('Nagel')
  // These are the three traces of the first case: its client, its ended mandate and the party form
  // opened there.
  expect(tab.text()).not.toMatch(/Weidner|Mandat beendet am 12|frische Kollisionsprüfung/)
})

it('shows and names a deadline that a colleague has entered while the file is in view', async () => {
  // Faking setInterval alone lets the test skip a minute while promises still settle.
  vi.useFakeTimers({ toFake: ['setInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(kanzleiApi, 'akte').mockResolvedValue(fileOf('Weidner'))
  const ask = vi.spyOn(useConfirm(), 'confirm').mockResolvedValue(false)
  const tab = await showTab()
  const entered = legalItemOf({ state: 'eingetragen' })
  vi.mocked(kanzleiApi.fristen).mockResolvedValue({ ...LIST, items: [entered] })
  // The question before the end of the mandate names the new deadline although the tab still shows
  // the old list, so the list must be fetched anew for it.
  await tab.find('form').trigger('submit')
  await flushPromises()
  expect(ask.mock.lastCall?.[0].text).toContain(entered.deadline.title)

  expect(tab.text()).toContain('Keine offenen Fristen')
  // A minute in view is enough for the tab to fetch the list by itself.
  vi.advanceTimersByTime(60_000)
  await flushPromises()
  expect(tab.text()).not.toContain('Keine offenen Fristen')
})

it('says in one sentence that the pack is missing, and offers another try after any other failure', async () => {
  // The first failure offers a retry, and the retry then meets the 404 that stands for the missing
  // pack.
  const load = vi
    .spyOn(kanzleiApi, 'akte')
    .mockRejectedValueOnce(new ApiError(500, 'http_500', 'Auf dem Server ist etwas schiefgelaufen.'))
    .mockRejectedValueOnce(new ApiError(404, 'not_found', 'Das wurde nicht gefunden.'))
  const tab = await showTab()
  expect(tab.text()).toMatch(/schiefgelaufen.*Nochmal/)
  await tab.find('button').trigger('click')
  await flushPromises()
  expect(load).toHaveBeenCalledTimes(2)
  // toBe compares the whole text, so no retry button may remain.
  expect(tab.text()).toBe(
    'Das Paket „Anwaltskanzlei“ ist noch nicht eingerichtet (Einstellungen → Branchen-Pakete).',
  )
})

it('looks again when the app comes back, and says when what it shows may be old', async () => {
  const load = vi.spyOn(kanzleiApi, 'akte').mockResolvedValue(fileOf('Weidner'))
  const tab = await showTab()
  const visibility = vi.spyOn(document, 'visibilityState', 'get')
  const comeBack = () => {
    for (const state of ['hidden', 'visible'] as const) {
      visibility.mockReturnValue(state)
      document.dispatchEvent(new Event('visibilitychange'))
    }
    return flushPromises()
  }
  load.mockResolvedValue(fileOf('Nagel'))
  await comeBack()
  expect(tab.text()).toContain('Nagel')

  load.mockRejectedValue(new ApiError(0, 'network', 'Keine Verbindung.'))
  await comeBack()
  // The last file stays on screen under the notice when the refresh fails.
  expect(tab.text()).toMatch(/Konnte nicht aktualisieren.*Nagel/)
})
