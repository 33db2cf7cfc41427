/*
 * Checks the workflows store and the automations store where answers arrive late, fail or belong
 * to a session that has ended. The api calls are spied on, and lateAnswer holds a response back
 * until the test gives it, which fixes the order in which list and patch come in. Every test
 * starts with a fresh Pinia, so no store state carries over.
 */
import type { AutomationItem } from '@vandrel/shared/wire/automations'
import type { Workflow } from '@vandrel/shared/wire/workflows'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { beginNextSession } from '@/api/session'
import { api } from '@/api/tables/api'
import { automationsApi } from '@/api/tables/automationsApi'
import { schedulesApi } from '@/api/tables/schedulesApi'
import { lateAnswer } from '@/testing/lateAnswer'
import { useAutomationsStore } from './automations'
import { useWorkflowsStore } from './workflows'

const noNetwork = new ApiError(0, 'network', 'Keine Verbindung.')

const workflow = (id: string, more: Partial<Workflow> = {}): Workflow => ({
  id,
  name: id,
  description: '',
  definition: { trigger: { event: 'document.filed' }, steps: [] },
  enabled: false,
  runs: 0,
  lastRunAt: null,
  ...more,
})

const item = (more: Partial<AutomationItem>): AutomationItem => ({
  id: 'a',
  source: 'workflow',
  name: 'a',
  enabled: true,
  triggerKind: 'event',
  triggerText: '',
  needsYou: 0,
  light: 'ok',
  lastRunAt: null,
  nextRunAt: null,
  runs30: 0,
  ...more,
})
const overview = (...items: AutomationItem[]) => ({ items, paused: false, pausedReason: null })

beforeEach(() => setActivePinia(createPinia()))
afterEach(() => vi.restoreAllMocks())

/**
 * The list is mocked for this one load only; a test that loads again has to set its own answer.
 */
async function loadedWorkflows(...items: Workflow[]) {
  vi.spyOn(api.workflows, 'list').mockResolvedValueOnce(items)
  const store = useWorkflowsStore()
  await store.load()
  return store
}

it('puts a refused switch back, and keeps the list when a load fails', async () => {
  const store = await loadedWorkflows(workflow('a'), workflow('b'))
  vi.spyOn(api.workflows, 'patch').mockRejectedValue(noNetwork)
  // Not awaited yet, so that the next line sees the switch moved before the refusal arrives.
  const switching = store.setEnabled('a', true)
  expect(store.items[0]!.enabled).toBe(true)
  await expect(switching).rejects.toBe(noNetwork)
  expect(store.items[0]!.enabled).toBe(false)

  vi.spyOn(api.workflows, 'list').mockRejectedValue(noNetwork)
  await store.load(true)
  expect([store.items.length, store.error]).toEqual([2, 'Keine Verbindung.'])
})

it('lists a new draft first, off, with a description that the server takes', async () => {
  const store = await loadedWorkflows(workflow('a'))
  const create = vi.spyOn(api.workflows, 'create').mockResolvedValue(workflow('new'))
  await store.createDraft('Neu', 'x'.repeat(1200), workflow('').definition)
  expect(store.items.map(({ id }) => id)).toEqual(['new', 'a'])
  // The text of 1200 characters is cut to 999 plus the ellipsis, which makes exactly the 1000 of
  // DESCRIPTION_MAX.
  expect(create.mock.lastCall![0]).toMatchObject({
    enabled: false,
    description: `${'x'.repeat(999)}…`,
  })
})

it('asks once more when something was saved while the list was on its way', async () => {
  const store = await loadedWorkflows(workflow('a'))
  const old = lateAnswer<Workflow[]>()
  // The first answer is held back and will be old by the time it comes; the second, set below, is
  // what the repeated request gets.
  const list = vi.spyOn(api.workflows, 'list').mockReturnValueOnce(old.promise)
  const changed = workflow('a', { name: 'Neuer Name' })
  list.mockResolvedValueOnce([changed])
  vi.spyOn(api.workflows, 'patch').mockResolvedValue(changed)

  const loading = store.load(true)
  // Saving finishes while the list is still on its way and outdates it, so the old name given next
  // must not be shown.
  await store.update('a', { name: 'Neuer Name' })
  old.give([workflow('a')])
  await loading
  expect(store.items[0]!.name).toBe('Neuer Name')
})

// Here the list answers before the patch does. The switch must outdate the list when it is moved,
// not only once it is saved, or the old list would turn it off again.
it('leaves a switch as it was put while the list was on its way', async () => {
  const store = await loadedWorkflows(workflow('a'))
  const [old, saved] = [lateAnswer<Workflow[]>(), lateAnswer<Workflow>()]
  const on = workflow('a', { enabled: true })
  vi.spyOn(api.workflows, 'list').mockReturnValueOnce(old.promise).mockResolvedValueOnce([on])
  vi.spyOn(api.workflows, 'patch').mockReturnValue(saved.promise)

  const loading = store.load(true)
  const switching = store.setEnabled('a', true)
  old.give([workflow('a')])
  await loading
  saved.give(on)
  await switching
  expect(store.items[0]!.enabled).toBe(true)
})

it('switches a workflow and a job of the same id apart, with their lights', async () => {
  // Both entries have the id 'a' and differ only in source, so a lookup by id alone would switch
  // the wrong one.
  const items = [item({ light: 'error' }), item({ source: 'schedule', enabled: false, light: 'off' })]
  vi.spyOn(automationsApi, 'overview').mockResolvedValueOnce(overview(...items))
  const store = useAutomationsStore()
  await store.load()
  const lights = () => store.items.map(({ light }) => light)

  const patch = vi.spyOn(schedulesApi, 'patch').mockRejectedValue(noNetwork)
  const refused = store.setEnabled(store.items[1]!, true)
  // The job's light goes from 'off' to 'ok' at once, while the workflow with the same id keeps its
  // 'error'.
  expect(lights()).toEqual(['error', 'ok'])
  await expect(refused).rejects.toBe(noNetwork)
  // The refusal restores the light together with the switch, and the patch went to the table of
  // jobs.
  expect([lights(), patch.mock.lastCall]).toEqual([
    ['error', 'off'],
    ['a', { enabled: true }],
  ])

  vi.spyOn(api.workflows, 'patch').mockResolvedValue(workflow('a'))
  // The reload after each successful switch fails, so the lights checked below are the ones the
  // store worked out itself.
  vi.spyOn(automationsApi, 'overview').mockRejectedValue(noNetwork)
  const switchedOn = store.setEnabled(store.items[0]!, true)
  // Switching on does not hide an error.
  expect(lights()).toEqual(['error', 'off'])
  await switchedOn
  await store.setEnabled(store.items[0]!, false)
  // Switching off does replace the error with 'off'.
  expect(lights()).toEqual(['off', 'off'])
})

it('empties both for the next user', async () => {
  const workflows = await loadedWorkflows(workflow('a'))
  const automations = useAutomationsStore()
  vi.spyOn(automationsApi, 'overview').mockResolvedValue({ ...overview(item({})), paused: true })
  vi.spyOn(automationsApi, 'templates').mockResolvedValue([{ id: 't', name: 't', description: '' }])
  await Promise.all([automations.load(), automations.loadTemplates()])
  // The stores are checked right after this call with nothing awaited, so they have to be emptied
  // synchronously.
  beginNextSession()
  expect([workflows.items, workflows.loaded]).toEqual([[], false])
  expect([automations.items, automations.templates, automations.paused, automations.loaded]).toEqual([
    [],
    [],
    false,
    false,
  ])
})
