/*
 * Runs the composable with a faked router push, upload and server call, and looks at what reaches
 * the chat. The cases follow a run from the uploads through the filled prompt to the pending
 * action, then break the line at different points. What is stashed is read back with
 * `takePendingAction`, while `error`, `status` and the returned boolean show how a run ended.
 */
import type { ActionInput } from '@vandrel/shared'
import type { ActionDetail } from '@vandrel/shared/wire/actions'
import { afterEach, expect, it, vi } from 'vitest'
import { actionsApi } from '@/api/tables/actionsApi'
import { api } from '@/api/tables/api'
import { takePendingAction } from '@/stores/chat/pendingAction'
import { actionOf } from '@/testing/actions'
import { noNetwork } from '@/testing/failures'
import { mountAt } from '@/testing/mountAt'
import { useActionRun } from './useActionRun'

afterEach(() => vi.restoreAllMocks())

const photo = (key: string, multiple?: boolean): ActionInput => ({
  kind: 'photo',
  key,
  label: key,
  required: false,
  multiple,
})
const text: ActionInput = { kind: 'text', key: 'text', label: 'Text', required: false }
const action: ActionDetail = {
  ...actionOf('a', { inputs: [photo('eins'), text, photo('viele', true), photo('keins')] }),
  prompt: '',
  basedOn: null,
}
const file = (name: string) => new File(['x'], name)
/**
 * One single photo, one text with blanks around it, one input for several photos and one left
 * empty: together they cover each form in which a value is sent.
 */
const values = { eins: [file('1')], text: ' hallo ', viele: [file('2')], keins: [] }

async function scene() {
  const { state, router } = await mountAt('aktion', '', useActionRun)
  vi.spyOn(router, 'push').mockResolvedValue()
  const statuses: (string | null)[] = []
  // The status is noted while an upload is under way, since it is null again once the run is over.
  // The id comes from the file name, so the results can be traced to their files.
  const upload = vi.spyOn(api.documents, 'upload').mockImplementation(async (sent) => {
    statuses.push(state.status.value)
    return { document: { id: `id-${(sent as File).name}` } } as never
  })
  const result = { prompt: 'Los', conversationHint: { actionId: 'a' } }
  const run = vi.spyOn(actionsApi, 'run').mockResolvedValue(result)
  return { state, router, statuses, upload, run }
}

it('uploads one file after the other and hands the filled request to the chat', async () => {
  const { state, router, statuses, run } = await scene()
  // The second call comes before the first is awaited. `busy` is set before anything asynchronous
  // happens, so the second gives up at once with false.
  const [first, second] = [state.run(action, values), state.run(action, values)]
  expect([await first, await second]).toEqual([true, false])
  expect(statuses).toEqual(['Lade hoch … 1 von 2', 'Lade hoch … 2 von 2'])
  // An input for several photos sends a list even for one file, a single one sends the bare id,
  // and the empty one is left out.
  expect(run).toHaveBeenCalledExactlyOnceWith('a', { eins: 'id-1', text: 'hallo', viele: ['id-2'] })
  expect(router.push).toHaveBeenCalledWith({ path: '/', query: { q: 'Los', aktion: 'a' } })
  expect(takePendingAction('a')).toMatchObject({ prompt: 'Los' })
})

it('uploads a sick note as confidential, and photos into the project that was chosen', async () => {
  const { state, upload } = await scene()
  // The fields of an upload are chosen from the prompt as the device fills it, so the words about
  // being sick already count before the server has answered.
  const sick = { ...action, inputs: [photo('au')], prompt: 'Ich bin krank.[[ Leg {au} ab.]]' }
  await state.run(sick, { au: [file('1')] })
  const inputs: ActionInput[] = [photo('foto'), { ...text, kind: 'project', key: 'projekt' }]
  const values = { foto: [file('2')], projekt: '17' }
  await state.run({ ...action, inputs, prompt: 'Leg {foto} ab.' }, values, { projekt: 'Küche Hofer' })
  expect(upload.mock.calls.map(([, fields]) => fields)).toMatchObject([
    { source: 'camera', confidential: 'sick' },
    { source: 'camera', caseId: '17' },
  ])
})

it('leaves to the chat’s outbox what works offline, as the device fills it', async () => {
  const { state, run } = await scene()
  run.mockRejectedValue(noNetwork())
  const inputs: ActionInput[] = [{ ...text, kind: 'project' }]
  // The prompt shows the name of the project, while the context keeps its id 17.
  const offline = { ...action, inputs, prompt: 'Bericht für {text}', offline: true }
  expect(await state.run(offline, { text: '17' }, { text: 'Küche Hofer' })).toBe(true)
  expect(takePendingAction('a')).toMatchObject({
    prompt: 'Bericht für Küche Hofer',
    hint: { context: { caseId: '17' } },
  })
  // The same failure without `offline` ends the run instead of falling back to the device.
  expect(await state.run({ ...offline, offline: false }, { text: '17' })).toBe(false)
})

it('leaves to the chat the photos that no longer arrived, beside those that did', async () => {
  const { state, upload, run } = await scene()
  // The first photo arrives and the second doesn't. Only the second may be left in `files`, as the
  // first is already named by its id and would otherwise be sent twice.
  upload.mockResolvedValueOnce({ document: { id: 'id-1' } } as never).mockRejectedValue(noNetwork())
  expect(await state.run({ ...action, offline: true }, values)).toBe(true)
  expect(run).not.toHaveBeenCalled()
  expect(takePendingAction('a')).toMatchObject({ files: values.viele, hint: { attachments: ['id-1'] } })
})

it('asks for a shorter text instead of asking about its beginning', async () => {
  const { state, run, router } = await scene()
  const text = 'Satz. '.repeat(500)
  // The text has 3000 characters, of which the answer holds 1900: its beginning is found in the
  // prompt, but not the whole.
  run.mockResolvedValue({ prompt: `Kürze: ${text.slice(0, 1900)}…`, conversationHint: { actionId: 'a' } })
  expect(await state.run(action, { text })).toBe(false)
  expect(state.error.value).toMatch(/^Bitte kürzer/)
  expect(router.push).not.toHaveBeenCalled()
})

it('starts nothing when a file could not be uploaded', async () => {
  const { state, upload, run } = await scene()
  upload.mockRejectedValue(noNetwork())
  expect(await state.run(action, values)).toBe(false)
  expect(run).not.toHaveBeenCalled()
  // Both are reset after a failure too, so that the form can be sent again.
  expect(state).toMatchObject({ busy: { value: false }, status: { value: null } })
  expect(state.error.value).toMatch(/./)
})
