/*
 * Checks the helpers that label and sort projects, and how the cases store keeps its list, its
 * details and the device's copy in step when answers come late, fail or say that a project is
 * gone. Each test gets a fresh Pinia and spies on the API; answers are given in a chosen order
 * where the order matters.
 */
import type { CaseDetail, CaseRecord } from '@vandrel/shared/wire/cases'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { saveCache } from '@/offline/listCache'
import { sessionOf } from '@/testing/sessions'
import { useAuthStore } from './auth'
import { projectChoices, sortCases, useCasesStore } from './cases'

/**
 * The name serves as the id too, so details are looked up as details.Hofer.
 */
const record = (name: string, lastActivity: string | null = null): CaseRecord => ({
  id: name,
  name,
  kind: 'project',
  number: null,
  status: 'active',
  documentCount: 0,
  openDeadlines: 1,
  lastActivity,
})
const noAnswer = new ApiError(0, 'network', 'Keine Verbindung.')

beforeEach(() => void setActivePinia(createPinia()))
afterEach(() => {
  vi.restoreAllMocks()
  localStorage.clear()
})

// Only Weidner occurs twice, so only there does the number join the label; Zaun has its number in
// the description.
it('tells projects that share a name apart by their number, by which all are found', () => {
  const numbered = (name: string, number: string) => ({ ...record(name), number })
  const projects = [numbered('Weidner', '204/26'), numbered('Zaun', 'P-7'), numbered('Weidner', '310/26')]
  const choices = projectChoices(projects)
  expect(choices.map(({ label }) => label)).toEqual(['Weidner · 204/26', 'Zaun', 'Weidner · 310/26'])
  expect(choices.map(({ description }) => description)).toEqual([undefined, 'P-7', undefined])
})

// No activity counts as the empty string and so comes last. Between two such, German order puts Ö
// with O, before Z, where comparing character codes would put it after.
it('orders by the last activity, then as a German dictionary does', () => {
  const cases = [record('Zaun'), record('Öfen'), record('Alt', '2025-01-01'), record('Neu', '2026-01-01')]
  expect(sortCases(cases).map(({ name }) => name)).toEqual(['Neu', 'Alt', 'Öfen', 'Zaun'])
})

it('shows the list that the device kept when the server gives no answer', async () => {
  await useAuthStore().setSession(sessionOf('anna'))
  // Kept under the id of the user signed in above, by which the store looks for it.
  await saveCache('cases', 'anna', [record('Hofer')])
  vi.spyOn(api.cases, 'list').mockRejectedValue(noAnswer)
  const cases = useCasesStore()
  await cases.fetchList()

  // The kept list doesn't count as loaded, and the failure is told beside it.
  expect(cases).toMatchObject({
    list: [{ name: 'Hofer' }],
    fromCache: true,
    loaded: false,
    error: 'Keine Verbindung.',
  })
})

it('never shows an older state of a project over a newer one', async () => {
  const answers: ((detail: CaseDetail) => void)[] = []
  vi.spyOn(api.cases, 'get').mockImplementation(() => new Promise((resolve) => answers.push(resolve)))
  const cases = useCasesStore()
  // Nothing is held yet, so both calls ask at once, and their resolvers stand in answers in the
  // order of asking.
  const loads = [cases.fetchDetail('Hofer'), cases.fetchDetail('Hofer', { force: true })]
  const stateOf = (status: CaseDetail['status']) => ({ ...record('Hofer'), status }) as CaseDetail
  answers[1]!(stateOf('done'))
  await loads[1]
  // Load 1 answers after load 2 was shown, so its answer is dropped and its caller gets the newer
  // state.
  answers[0]!(stateOf('active'))
  expect(await loads[0]).toMatchObject({ status: 'done' })
  expect(cases.details.Hofer).toMatchObject({ status: 'done' })
})

it('no longer shows a project that the user may not see any more', async () => {
  vi.spyOn(api.cases, 'list').mockResolvedValue([record('Hofer'), record('Krone')])
  const get = vi.spyOn(api.cases, 'get').mockResolvedValue(record('Hofer') as CaseDetail)
  const cases = useCasesStore()
  await Promise.all([cases.fetchList(), cases.fetchDetail('Hofer')])
  get.mockRejectedValue(new ApiError(404, 'not_found', 'Dieses Projekt gibt es nicht.'))
  await cases.fetchDetail('Hofer', { force: true })
  expect(cases).toMatchObject({ list: [{ name: 'Krone' }] })
  expect(cases.details).toEqual({})
})

// A project missing from the list, but with its details held, is asked for once more instead of
// being dropped. No connection proves nothing, so the details stay; only the 404 removes them.
it('asks again for a project that is no longer listed, until the server has said that it is gone', async () => {
  const get = vi.spyOn(api.cases, 'get').mockResolvedValueOnce(record('Hofer') as CaseDetail)
  vi.spyOn(api.cases, 'list')
    .mockResolvedValueOnce([record('Hofer')])
    .mockResolvedValue([])
  const cases = useCasesStore()
  await cases.fetchDetail('Hofer')
  await cases.fetchList()

  get.mockRejectedValueOnce(noAnswer)
  // Forced, as the list just loaded is still fresh and wouldn't be asked for again.
  await cases.fetchList({ force: true })
  // The list doesn't wait for the details it asks for again, so the test has to.
  await vi.waitFor(() => expect(cases.detailError.Hofer).toBe('Keine Verbindung.'))
  get.mockRejectedValueOnce(new ApiError(404, 'not_found', 'Dieses Projekt gibt es nicht.'))
  // Hofer has left the list by now, but held details are compared with the answer too, so it is
  // asked for again.
  await cases.fetchList({ force: true })
  await vi.waitFor(() => expect(cases.details).toEqual({}))
})

it('counts a finished deadline at once, and again as open when that is refused', async () => {
  vi.spyOn(api.cases, 'list').mockResolvedValue([record('Hofer')])
  vi.spyOn(api.cases, 'get').mockResolvedValue({
    ...record('Hofer'),
    deadlines: [{ id: 'd', status: 'open' }],
  } as CaseDetail)
  vi.spyOn(api.deadlines, 'patch').mockRejectedValue(noAnswer)
  const cases = useCasesStore()
  await cases.fetchList()
  const detail = await cases.fetchDetail('Hofer')
  // Reads anew at each call, as the store changes the held records in place.
  const shown = () => [detail?.deadlines[0]?.status, cases.list[0]?.openDeadlines]

  // Not awaited, so that the state before the server's answer can be seen: open to done is a step
  // of -1, from 1 to 0. The refusal takes the step back and still reaches the caller.
  const finishing = cases.setDeadlineStatus('Hofer', 'd', 'done')
  expect(shown()).toEqual(['done', 0])
  await expect(finishing).rejects.toThrow()
  expect(shown()).toEqual(['open', 1])
})
