/*
 * Mounts the list of runs against a mocked API and reads the text it shows. `show` answers the
 * request for the list, and each test decides how `automationsApi.run` answers for the steps of a
 * single run. The tests cover what depends on timing: repeated presses, an answer that comes too
 * late, and news about a run that is already open.
 */
import type { WorkflowRun, WorkflowRunDetail } from '@vandrel/shared/wire/workflows'
import { flushPromises, mount, RouterLinkStub } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { noteNews } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { automationsApi } from '@/api/tables/automationsApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { lateAnswer } from '@/testing/lateAnswer'
import RunList from './RunList.vue'

const noNetwork = new ApiError(0, 'network', 'Keine Verbindung.')
const run = (id: string, more: Partial<WorkflowRun> = {}): WorkflowRun => ({
  id,
  status: 'done',
  trigger: `Rechnung ${id}`,
  result: 'freigegeben',
  createdAt: '2026-03-12T08:02:00',
  ...more,
})

// The spies sit on the shared `automationsApi` object and would otherwise carry over into the next
// test.
afterEach(() => vi.restoreAllMocks())

async function show(...runs: WorkflowRun[]) {
  // Has to be in place before mounting, or the list would ask the real API.
  vi.spyOn(automationsApi, 'runs').mockResolvedValue(runs)
  const list = mount(RunList, {
    props: { workflowId: 'w' },
    global: { plugins: [iconPlugin], directives: { press: {} }, stubs: { RouterLink: RouterLinkStub } },
  })
  await flushPromises()
  // Presses the first button that contains the name, then waits until the answer is rendered.
  const open = async (name: string) => {
    await list
      .findAll('button')
      .find((button) => button.text().includes(name))!
      .trigger('click')
    await flushPromises()
  }
  return { list, open }
}

it('asks for the steps of a run once, and again only after a failure', async () => {
  const ask = vi.spyOn(automationsApi, 'run').mockRejectedValueOnce(noNetwork)
  ask.mockResolvedValue({ ...run('a'), entries: [] })
  // The time can't be read, so nothing may follow the last dot of the line.
  const { list, open } = await show(run('a', { createdAt: 'neulich' }))
  expect(list.text()).toMatch(/Erledigt · freigegeben ·$/)
  await open('Rechnung a')
  expect(list.get('[role="alert"]').text()).toBe('Keine Verbindung.')
  // With the press that failed, these make five presses but only two requests: the second answer
  // is kept.
  for (let press = 0; press < 4; press++) await open('Rechnung a')
  expect(ask).toHaveBeenCalledTimes(2)
  expect(list.text()).toContain('Keine Schritte ausgeführt.')
  expect(list.text()).not.toContain('Dokument öffnen')
})

it('shows a late answer only in the run that it belongs to', async () => {
  const late = lateAnswer<WorkflowRunDetail>()
  // Both have the same title, so the second quote would be lost if sources were told apart by
  // title alone.
  const sources = ['eins', 'zwei'].map((quote) => ({ title: 'Brandner', quote }))
  vi.spyOn(automationsApi, 'run')
    .mockReturnValueOnce(late.promise)
    .mockResolvedValueOnce({
      ...run('b'),
      entries: [{ status: 'done', text: 'Betrag gelesen', sources }],
    })
  const { list, open } = await show(run('a'), run('b', { documentId: 'd/1' }))
  await open('Rechnung a')
  await open('Rechnung b')
  // Run `b` is open by now, and the failure belongs to `a`.
  late.refuse(noNetwork)
  await flushPromises()
  expect(list.text()).not.toContain('Keine Verbindung.')
  expect(list.text()).toContain('Quelle: Brandner – „zwei“')
  // The slash of the id is encoded so that it stays within one segment of the path.
  expect(list.getComponent(RouterLinkStub).props('to')).toBe('/dokument/d%2F1')
})

it('shows in an open run what has been decided meanwhile', async () => {
  const steps = vi.spyOn(automationsApi, 'run')
  const say = (text: string) => steps.mockResolvedValue({ ...run('a'), entries: [{ status: 'done', text }] })
  say('wartet auf Leyla')
  const { list, open } = await show(run('a', { status: 'waiting' }))
  await open('Rechnung a')
  expect(list.text()).toContain('wartet auf Leyla')
  // Both answers, for the steps and for the list, are exchanged before the news arrives, since the
  // news makes the list ask again.
  say('freigegeben von Leyla')
  vi.mocked(automationsApi.runs).mockResolvedValue([run('a')])
  noteNews()
  // `noteNews` gives nothing to wait for, so the text is polled.
  await vi.waitFor(() => expect(list.text()).toContain('freigegeben von Leyla'))
})
