/*
 * Checks through the HTTP interface that each workflow shipped in a pack can be switched on and
 * does its first step. Every case creates the workflow, builds a form that files a paper of the
 * right type, and submits it once with answers that fit and, if there are conditions, once with
 * answers that don't. Then there must be exactly one run, with one task. All cases share one
 * server and one owner, so each removes its workflow at the end.
 */
import { docTypeById, type FormTemplate, type WorkflowCondition } from '@vandrel/shared'
import { PACKS } from '@vandrel/shared/packs'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
beforeAll(async () => {
  server = await startTestServer()
  owner = await archiveOf(server, 'owner')
})
afterAll(() => server.stop())

/** An answer for which the condition holds, and one for which it doesn't. */
const answersTo = ({ op, value }: WorkflowCondition, options: readonly string[] = ['Sonstiges']) =>
  op === 'gt'
    ? [String(Number(value) + 1), String(value)]
    : [String(value), options.find((option) => option !== value)]

const workflows = Object.values(PACKS).flatMap((pack) =>
  pack.workflows.map((workflow) => [pack.id, workflow.name, workflow, pack.forms] as const),
)

it.each(workflows)('runs the workflow of the pack %s: %s', async (_pack, name, { definition }, forms) => {
  const { id } = (await owner.call('POST', '/workflows', { name, definition })).body
  // The dry run has to come first, or switching on is refused with 409.
  await owner.call('POST', `/workflows/${id}/test`, {})
  expect((await owner.call('PATCH', `/workflows/${id}`, { enabled: true })).status).toBe(200)

  // The fields of the conditions come from the paper's type, or from a form of the pack.
  const { conditions = [], trigger } = definition
  const typeFields = docTypeById(trigger.docType!).fields
  const fields = conditions.map(({ field }) => {
    // The condition and the paper's field name the gross amount differently; the other keys are
    // the same in both.
    const wanted = field === 'amountGross' ? 'total_gross' : field
    const known: { key: string; options?: readonly string[] } | undefined = [
      ...typeFields,
      ...forms.flatMap((form) => form.fields),
    ].find(({ key }) => key === wanted)
    return { ...known!, required: true }
  })
  const schema = {
    title: `Probe ${id}`,
    fields: [{ key: 'bemerkung', label: 'Bemerkung', type: 'text' }, ...fields],
    fileTo: { docType: trigger.docType },
  } as unknown as FormTemplate
  const form = (await owner.call('POST', '/forms', { name: schema.title, description: '', schema })).body
  // 0 picks the answers that fulfil the conditions, 1 those that don't. For gt 1000 these are 1001
  // and 1000, so the second tests the limit itself.
  const submit = async (which: 0 | 1) => {
    const answers = conditions.map((condition, at) => [
      fields[at]!.key,
      answersTo(condition, fields[at]!.options)[which],
    ])
    const data = { bemerkung: 'da', ...Object.fromEntries(answers) }
    const { status, body } = await owner.call('POST', `/forms/${form.id}/submissions`, { data })
    // Compared as a pair, so that a failure shows the server's error beside the status.
    expect([status, body.error]).toEqual([201, undefined])
    return body.document.id
  }
  const fitting = await submit(0)
  // Without conditions a second paper would fit as well, and its run would break the check for a
  // single one.
  if (conditions.length > 0) await submit(1)

  const [step] = definition.steps
  const [run, ...others] = await owner.get(`/workflows/${id}/runs`)
  expect(others).toEqual([])
  expect(run).toMatchObject({ documentId: fitting, status: step!.kind === 'approval' ? 'waiting' : 'done' })
  const { tasks } = await owner.get(`/documents/${fitting}`)
  // Tasks made by a run end their detail with the workflow's name, which separates them from
  // others on the same paper.
  const made = tasks.filter(({ detail }: { detail: string }) => detail.endsWith(`Ablauf „${name}“`))
  expect(made).toMatchObject([{ kind: step!.kind === 'approval' ? 'approve' : 'custom' }])
  // Left on, it would also start for the papers of later cases and add tasks to them.
  await owner.call('DELETE', `/workflows/${id}`)
})
