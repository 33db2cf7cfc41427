/*
 * Checks the workflow draft against a server that is a single variable: the spied calls read and
 * write `saved`, so a test can change it as a colleague would. openDraft gives a draft that the
 * server doesn't hold yet; the first test() or activate() creates it there. Late answers let a
 * test act while a save or a generation is still under way.
 */
import type { WorkflowDefinition, WorkflowStep } from '@vandrel/shared'
import type { Workflow, WorkflowDraft } from '@vandrel/shared/wire/workflows'
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { CHANGED_MEANWHILE } from '@/stores/automation/workflows'
import { useToast } from '@/stores/toasts'
import { lateAnswer } from '@/testing/lateAnswer'
import { refinePrompt, useWorkflowDraft } from './useWorkflowDraft'

const noNetwork = new ApiError(0, 'network', 'Keine Verbindung.')
const SENTENCE = 'Rechnungen über 5.000 € gehen erst an mich'

const tag = (name: string): WorkflowStep => ({ kind: 'tag', tag: name })
const definition = (...steps: WorkflowStep[]): WorkflowDefinition => ({
  trigger: { event: 'document.filed' },
  steps,
})
const answer = (...steps: WorkflowStep[]): WorkflowDraft => ({
  name: 'Freigabe',
  explanation: 'So.',
  definition: definition(...steps),
})

/** What the server holds of the workflow. */
let saved: Workflow
const toasts = () => useToast().toasts.map(({ text }) => text)

beforeEach(() => {
  setActivePinia(createPinia())
  saved = {
    id: 'w',
    name: '',
    description: '',
    definition: definition(),
    enabled: false,
    runs: 0,
    lastRunAt: null,
  }
  vi.spyOn(api.workflows, 'create').mockImplementation(async (body) => (saved = { ...saved, ...body }))
  vi.spyOn(api.workflows, 'patch').mockImplementation(async (_id, body) => (saved = { ...saved, ...body }))
  // A copy, as an answer over the network would be: the draft has to compare by content to see
  // that nothing has changed.
  vi.spyOn(api.workflows, 'get').mockImplementation(async () => structuredClone(saved))
  vi.spyOn(api.workflows, 'test').mockResolvedValue({ checked: 0, matched: 0, results: [] })
  vi.spyOn(api.workflows, 'generate').mockResolvedValue(answer(tag('a')))
})
afterEach(() => {
  vi.restoreAllMocks()
  for (const { id } of [...useToast().toasts]) useToast().dismiss(id)
})

async function openDraft() {
  const section = useWorkflowDraft()
  section.request.value = SENTENCE
  await section.generate()
  return section
}

it('creates the draft once, whatever is pressed before the first save has answered', async () => {
  const { test, activate, draft } = await openDraft()
  // A blank name is replaced by the default on creation and then counts as saved, so activate has
  // no name to send.
  draft.value!.name = ' '
  // Both start before the create has answered. The second save waits for the first, finds the
  // savedId and creates nothing.
  await Promise.all([test(), activate()])
  expect(api.workflows.create).toHaveBeenCalledOnce()
  expect(saved).toMatchObject({ name: 'Neuer Ablauf', enabled: true })
  expect(draft.value).toBeNull()
})

it.each([
  ['offers a sentence again that was left', false, SENTENCE],
  ['builds nothing twice that stands in the list', true, ''],
])('%s', async (_case, isTried, offered) => {
  const [left, later] = [effectScope(), effectScope()]
  const { test } = await left.run(openDraft)!
  // The save is still under way when the scope stops, so clearing the kept sentence falls to the
  // keepNow call that follows the save.
  const trying = isTried && test()
  left.stop()
  await trying
  const { request } = later.run(useWorkflowDraft)!
  await flushPromises()
  expect(request.value).toBe(offered)
  later.stop()
})

it('switches on what is shown, also after a refused save', async () => {
  const { test, activate, refine, change, saveStep, draft } = await openDraft()
  await test()
  vi.mocked(api.workflows.generate).mockResolvedValueOnce(answer(tag('b')))
  vi.mocked(api.workflows.patch).mockRejectedValueOnce(noNetwork)
  change.value = 'b statt a'
  await refine()
  // The text of the change stays because refine clears it only after the save has gone through.
  expect([change.value, toasts()]).toEqual(['b statt a', ['Keine Verbindung.']])
  expect(draft.value!.definition.steps).toEqual([tag('b')])

  vi.mocked(api.workflows.patch).mockRejectedValueOnce(noNetwork)
  // saveStep isn't wrapped in useAction, so its caller gets the error itself.
  await expect(saveStep(0, tag('c'))).rejects.toBe(noNetwork)
  // The server still holds step a. The definition on screen differs from savedDefinition, so
  // activate sends c before it enables the workflow.
  await activate()
  expect(saved).toMatchObject({ enabled: true, definition: definition(tag('c')) })
})

it('shows no dry run of a step that was changed while the draft was being saved', async () => {
  const { test, saveStep, draft } = await openDraft()
  const created = lateAnswer<Workflow>()
  vi.mocked(api.workflows.create).mockReturnValueOnce(created.promise)
  const testing = test()
  // The save starts in a promise callback, so the step may change only after create has been
  // called with the old definition.
  await vi.waitFor(() => expect(api.workflows.create).toHaveBeenCalled())
  await saveStep(0, tag('b'))
  created.give(saved)
  await testing
  expect(draft.value!.test).toBeNull()
  await test()
  expect([saved.definition, draft.value!.test]).toEqual([definition(tag('b')), expect.anything()])
})

it('takes over a step that was changed where the saved draft stands in the list', async () => {
  const { test, follow, activate, draft } = await openDraft()
  await test()
  saved = { ...saved, definition: definition(tag('b')) }
  // follow sets definition and savedDefinition to the same object, so activate has nothing to send
  // but the switch.
  follow(saved)
  expect(draft.value).toMatchObject({ definition: saved.definition, test: null })
  await activate()
  expect(saved).toMatchObject({ enabled: true, definition: definition(tag('b')) })
})

it('keeps what a colleague has changed in the saved draft, and switches it on only once it was shown', async () => {
  vi.mocked(api.workflows.generate).mockResolvedValueOnce(answer(tag('a'), tag('b')))
  const { test, saveStep, refine, change, activate, draft } = await openDraft()
  const colleagueSaves = (...steps: WorkflowStep[]) =>
    (saved = { ...saved, definition: definition(...steps) })
  await test()
  colleagueSaves(tag('hers'), tag('b'))
  // The colleague changed step 0 and this draft step 1, so both fit together: own [a, mine] and
  // her [hers, b] become [hers, mine].
  await saveStep(1, tag('mine'))
  expect(saved.definition.steps).toEqual([tag('hers'), tag('mine')])
  expect(draft.value!.definition).toEqual(saved.definition)

  colleagueSaves(tag('hers'), tag('hers, too'))
  // Both sides changed step 1, so nothing is merged: her version replaces the one on screen, and
  // the save fails.
  await expect(saveStep(1, tag('mine again'))).rejects.toThrow(CHANGED_MEANWHILE)
  expect(draft.value!.definition).toEqual(saved.definition)

  colleagueSaves(tag('new'), tag('hers, too'))
  change.value = 'nur ein Schritt'
  // The rebuilt answer has one step where the saved draft has two. That can't be merged place by
  // place, so nothing is sent.
  await refine()
  expect([saved.definition.steps, change.value]).toEqual([[tag('new'), tag('hers, too')], 'nur ein Schritt'])

  colleagueSaves(tag('newest'), tag('hers, too'))
  // Nothing was changed here, yet the server holds something that was never shown. The first press
  // only brings it on screen, the second enables it.
  await activate()
  expect([saved.enabled, draft.value!.definition]).toEqual([false, saved.definition])
  await activate()
  expect([saved.enabled, draft.value]).toEqual([true, null])
})

it('drops the answers for a draft that is gone', async () => {
  const { activate, refine, change, discard, generate, draft } = await openDraft()
  const created = lateAnswer<Workflow>()
  vi.mocked(api.workflows.create).mockReturnValueOnce(created.promise)
  const activating = activate()
  const rebuilt = lateAnswer<WorkflowDraft>()
  vi.mocked(api.workflows.generate).mockReturnValueOnce(rebuilt.promise)
  change.value = 'anders'
  const refining = refine()
  // Both answers are still due. Each action then finds that its target is no longer the open
  // draft, and stops before it patches anything.
  discard()
  rebuilt.give(answer(tag('b')))
  created.give(saved)
  await Promise.all([activating, refining])
  expect(api.workflows.patch).not.toHaveBeenCalled()

  // discard keeps the request, so the same sentence can be generated again.
  await generate()
  expect(draft.value!.definition.steps).toEqual([tag('a')])
})

it('shows no error for a cancelled generation, and none is sent for a few letters', async () => {
  const { request, generate, cancel, error, canGenerate, draft } = useWorkflowDraft()
  // Trimmed, this has 7 characters, one fewer than the minimum.
  request.value = ' sieben. '
  expect(canGenerate.value).toBe(false)
  request.value = SENTENCE
  vi.mocked(api.workflows.generate).mockImplementationOnce(
    (_body, signal) =>
      new Promise((_, reject) => signal!.addEventListener('abort', () => reject(signal!.reason))),
  )
  const generating = generate()
  cancel()
  await generating
  expect([error.value, draft.value]).toEqual([null, null])

  vi.mocked(api.workflows.generate).mockRejectedValueOnce(noNetwork)
  await generate()
  expect(error.value).toBe('Keine Verbindung.')
})

it('keeps a refinement within the limit, with the latest change in it', () => {
  // The change is clipped to 1000 characters including its "…". With the 11 characters in front of
  // it, 2000 - 1011 = 989 remain for the sentence: 988 letters and another "…".
  const prompt = refinePrompt('a'.repeat(2000), 'b'.repeat(1500))
  expect(prompt).toHaveLength(2000)
  expect(prompt).toBe(`${'a'.repeat(988)}…\nÄnderung: ${'b'.repeat(999)}…`)
  expect(refinePrompt('Satz', ' kürzer ')).toBe('Satz\nÄnderung: kürzer')
})
