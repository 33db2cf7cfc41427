/*
 * Drives workflows end to end over the routes of one test server, with an owner and an admin as
 * the people involved. A typical case creates a workflow, gives it a dry run, switches it on,
 * uploads an invoice and then reads the runs, tasks, tags or notifications that follow. The cases
 * share the server and its data, and several leave a workflow switched on or a zone behind. New
 * cases therefore need a sender of their own, or have to pick their results by document or
 * workflow id.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { addDays, todayIso, type WorkflowDefinition, type WorkflowStep } from '@vandrel/shared'
import type { Task } from '@vandrel/shared/wire/tasks'
import type { WorkflowRun } from '@vandrel/shared/wire/workflows'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { sampleInvoice } from '../testing/sampleInvoice'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
let admin: Archive

// Both archives are made from the started server, so the order of these three lines matters.
beforeAll(async () => {
  server = await startTestServer()
  owner = await archiveOf(server, 'owner')
  admin = await archiveOf(server, 'admin')
})
afterAll(() => server.stop())

/**
 * Counts on across the cases, so two uploads with the same sender and sum still differ in invoice
 * number and file name.
 */
let count = 0
/** An e-invoice leaves nothing to ask, so it is filed as soon as it is read. */
function uploadInvoice(gross: string, { from = 'Glas Mayr' } = {}) {
  count += 1
  // With a string as its pattern, replace swaps the first match and no other. If the sample came
  // to name the sender or the sum earlier in the text, that mention would be changed instead of
  // the intended one.
  const xml = sampleInvoice.replace('R-17', `R-${count}`).replace('Glas Mayr', from).replace('119.00', gross)
  return owner.upload(new File([xml], `r${count}.xml`, { type: 'application/xml' }))
}

/**
 * The two approvals split at 500, so one of them applies and the other is skipped: 900 asks Büro,
 * while 500 itself falls to Team. The condition is written in lower case and the cases upload from
 * "Probe GmbH", so they rely on contains ignoring case.
 */
const invoices: WorkflowDefinition = {
  trigger: { event: 'document.filed', docType: 'rechnung' },
  conditions: [{ field: 'sender', op: 'contains', value: 'probe' }],
  steps: [
    {
      kind: 'approval',
      label: 'Büro',
      role: 'admin',
      when: [{ field: 'amountGross', op: 'gt', value: 500 }],
    },
    {
      kind: 'approval',
      label: 'Team',
      role: 'member',
      when: [{ field: 'amountGross', op: 'lte', value: 500 }],
    },
    { kind: 'export', label: 'An DATEV', target: 'datev' },
    { kind: 'tag', tag: 'geprüft' },
  ],
}

/**
 * Gives the workflow the name Probe, which the notification and task texts expected further down
 * contain. What comes back is the bare id; the workflow still needs its dry run and switchOn
 * before it can start.
 */
async function newWorkflow(definition: WorkflowDefinition): Promise<string> {
  const { body } = await owner.call('POST', '/workflows', { name: 'Probe', definition })
  return body.id
}

/**
 * Hands back the whole response, so a case can check the status and code of a refusal as well as
 * the body.
 */
const switchOn = (id: string) => owner.call('PATCH', `/workflows/${id}`, { enabled: true })
const runsOf = (id: string): Promise<WorkflowRun[]> => owner.get(`/workflows/${id}/runs`)

it('switches a workflow on only after a dry run of its present definition', async () => {
  const id = await newWorkflow(invoices)
  const refused = { status: 409, body: { error: { code: 'dry_run_required' } } }
  expect(await switchOn(id)).toMatchObject(refused)

  expect((await owner.call('POST', `/workflows/${id}/test`, {})).status).toBe(200)
  // Without its first step the definition is no longer the one that was tested, so the earlier dry
  // run stops counting and the switch is refused again.
  const changed = { ...invoices, steps: invoices.steps.slice(1) }
  await owner.call('PATCH', `/workflows/${id}`, { definition: changed })
  expect(await switchOn(id)).toMatchObject(refused)

  await owner.call('POST', `/workflows/${id}/test`, {})
  expect((await switchOn(id)).body).toMatchObject({ enabled: true })
  // By now the workflow is on and would also start for the "Probe" invoices of later cases.
  await owner.call('DELETE', `/workflows/${id}`)
})

// The first entry of each row just fills the %s in the name of the case. In the second definition
// the reminder is due only if no payment comes within 14 days, so a server that skipped the wait
// would write it at once.
it.each<[string, WorkflowDefinition]>([
  ['it would never start', { trigger: { event: 'schedule' }, steps: [] }],
  [
    'would go on at once where it has to wait',
    {
      trigger: { event: 'document.received', docType: 'rechnung' },
      steps: [
        { kind: 'wait', label: 'Warten', untilEvent: 'document.paid', timeoutDays: 14, onEvent: 'stop' },
        { kind: 'task', label: 'Mahnung schreiben', taskKind: 'custom' },
      ],
    },
  ],
])('refuses to switch on what %s', async (_reason, definition) => {
  const id = await newWorkflow(definition)
  // Without this dry run the switch would already be refused with 409 dry_run_required, and the
  // 501 meant here would not show.
  await owner.call('POST', `/workflows/${id}/test`, {})
  const refused = { status: 501, body: { error: { code: 'not_here' } } }
  expect(await switchOn(id)).toMatchObject(refused)

  // Nor does it get into one that is on.
  await owner.call('PATCH', `/workflows/${id}`, { definition: invoices })
  // The definition was just replaced by one that can run, so it needs its own dry run before the
  // switch can succeed.
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  // Changes the definition alone and leaves enabled out. The check therefore has to run on edits
  // of an active workflow too, not just at the moment of switching on.
  expect(await owner.call('PATCH', `/workflows/${id}`, { definition })).toMatchObject(refused)
  await owner.call('DELETE', `/workflows/${id}`)
})

it('runs step by step, and waits for the approval of the one who is asked', async () => {
  const id = await newWorkflow(invoices)
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  // This sender does not contain "probe", so the invoice must not start a run. The empty list of
  // others below proves it.
  await uploadInvoice('900.00', { from: 'Fremd GmbH' })
  const document = await uploadInvoice('900.00', { from: 'Probe GmbH' })

  const [run, ...others] = await runsOf(id)
  expect([run, others]).toMatchObject([{ status: 'waiting', documentId: document.id }, []])
  const isOurs = (task: Task) => task.document?.id === document.id && task.kind === 'approve'
  // The Büro step asks the role admin at 900, so the owner gets no approval task for this document
  // although the workflow is the owner's.
  expect((await owner.get('/tasks')).filter(isOurs)).toEqual([])
  const [task] = (await admin.get('/tasks')).filter(isOurs)
  // Reads the count afresh from the admin's list on every call, so the same helper shows it before
  // and after a decision.
  const needsYou = async () =>
    (await admin.get('/automations')).items.find((item: { id: string }) => item.id === id).needsYou
  expect(await needsYou()).toBe(1)

  // Approving carries the run on to its end within this request; the checks below read the result
  // without waiting.
  await admin.call('POST', `/tasks/${task.id}/action`, { actionId: 'approve' })
  expect(await needsYou()).toBe(0)
  // toMatchObject compares the length of arrays, so there have to be four entries, one for each
  // step. At 900 the first approval is done and the second is skipped, since 900 is not at most
  // 500; the export is skipped as well, and the run still goes on to the tag.
  expect(await owner.get(`/workflows/${id}/runs/${run!.id}`)).toMatchObject({
    status: 'done',
    entries: [
      { status: 'done', text: expect.stringContaining('Freigabe Büro: freigegeben von') },
      { status: 'skipped', text: 'Freigabe Team: nicht nötig' },
      { status: 'skipped' },
      { status: 'done', text: 'Schlagwort „geprüft“ gesetzt' },
    ],
  })
  expect((await owner.get(`/documents/${document.id}`)).tags).toContain('geprüft')

  const twice = await uploadInvoice('901.00', { from: 'Probe GmbH' })
  expect(await needsYou()).toBe(1)
  // Voids the document while its run still waits for the admin. The run has to end and withdraw
  // the question, and the steps after the approval must not be carried out.
  await owner.call('POST', `/documents/${twice.id}/void`, { reason: 'doppelt' })
  expect(await needsYou()).toBe(0)
  // Runs come newest first, so the first one belongs to the second upload.
  const [ended] = await runsOf(id)
  expect(ended).toMatchObject({ documentId: twice.id, status: 'done', result: 'zurückgezogen' })
  expect((await owner.get(`/documents/${twice.id}`)).tags).not.toContain('geprüft')
})

it('also asks whoever is needed for a sum that was corrected while somebody else was asked', async () => {
  const { id } = await uploadInvoice('1190.00') // above 5000 it is the owner's
  // 1190 asks the admin. 11900 lies above 5000, so the owner is asked in addition, and the admin's
  // open task stays.
  await owner.call('PATCH', `/documents/${id}/fields`, { amount: 11900 })
  // Approves as the given person and returns the tags the document has afterwards. If that person
  // has no open approval, reading task.id throws and the case fails.
  const approve = async (person: Archive) => {
    const isOurs = (one: Task) => one.document?.id === id && one.kind === 'approve'
    const task = (await person.get('/tasks')).find(isOurs)
    await person.call('POST', `/tasks/${task.id}/action`, { actionId: 'approve' })
    return (await owner.get(`/documents/${id}`)).tags
  }
  // One approval of two is not enough for the tag; it appears once the owner has approved as well.
  expect(await approve(admin)).toEqual([])
  expect(await approve(owner)).toEqual(['freigegeben'])
})

it('asks for a bill’s approval once its sum is corrected, or the pause has ended in which it came', async () => {
  // Looks at the owner's tasks alone, so false does not rule out that the admin is asked.
  const isAsked = async (id: string) =>
    (await owner.get('/tasks')).some((one: Task) => one.document?.id === id && one.kind === 'approve')
  const misread = await uploadInvoice('714.00')
  expect(await isAsked(misread.id)).toBe(false)
  // 714 is below the 5000 from which the owner is needed, and 7140 is above it. The correction
  // alone has to raise the question, without a new upload.
  await owner.call('PATCH', `/documents/${misread.id}/fields`, { amount: 7140 })
  expect(await isAsked(misread.id)).toBe(true)

  await owner.call('POST', '/automations/pause', {})
  // 7141 would be put to the owner at once if the automations were not paused.
  const missed = await uploadInvoice('7141.00')
  expect(await isAsked(missed.id)).toBe(false)
  // Resuming catches up on the bill that came during the pause, so its approval turns up without
  // the paper being touched again.
  await owner.call('POST', '/automations/resume', {})
  expect(await isAsked(missed.id)).toBe(true)
})

it('asks again for a bill that comes corrected after its refusal, or asks for more than was approved', async () => {
  // Does two jobs: it decides the open approval if there is one, and returns whether there was
  // one. A result of false therefore means that the owner is not being asked.
  const decide = async (id: string, actionId: string) => {
    const task = (await owner.get('/tasks')).find(
      (one: Task) => one.document?.id === id && one.kind === 'approve',
    )
    if (task) await owner.call('POST', `/tasks/${task.id}/action`, { actionId })
    return !!task
  }
  // Uploads a new version of the same document with another sum, waits until it is read and
  // returns the tags it then has. The document's id stands in as invoice number.
  const correct = async (id: string, gross: string) => {
    const form = new FormData()
    const xml = sampleInvoice.replace('R-17', id).replace('119.00', gross)
    form.append('file', new File([xml], 'neu.xml', { type: 'application/xml' }))
    await owner.call('POST', `/documents/${id}/versions`, form)
    return (await owner.whenRead(id)).tags
  }
  const refused = await uploadInvoice('7142.00')
  await decide(refused.id, 'reject')
  // The sum stays at 7142, so the question comes back because of the earlier refusal and not
  // because of a higher amount.
  await correct(refused.id, '7142.00')
  expect(await decide(refused.id, 'approve')).toBe(true)

  const approved = await uploadInvoice('7143.00')
  await decide(approved.id, 'approve')
  // 6000 still lies above 5000, but it is less than the 7143 already approved, so the approval
  // covers it: the tag stays and nobody is asked again.
  expect(await correct(approved.id, '6000.00')).toEqual(['freigegeben'])
  expect(await decide(approved.id, 'approve')).toBe(false)
  // 8330 is more than the approved 7143, so the tag goes and the owner has to decide anew.
  expect(await correct(approved.id, '8330.00')).toEqual([])
  expect(await decide(approved.id, 'approve')).toBe(true)
  // The approval now reaches to 8330. A correction by hand to 9000 goes beyond it just as a new
  // version would.
  await owner.call('PATCH', `/documents/${approved.id}/fields`, { amount: 9000 })
  expect(await decide(approved.id, 'approve')).toBe(true)
})

it('asks two people for two approvals, also where the first stands in for the second', async () => {
  const people = await owner.get('/forms/people')
  // Throws if nobody has that name, so the case depends on both people being in the sample data.
  const idOf = (name: string) => people.find((one: { name: string }) => one.name === name).id
  // With as const the kind keeps its literal type; as a plain string it would not fit the union of
  // workflow steps.
  const approval = { kind: 'approval', role: 'admin' } as const
  const id = await newWorkflow({
    trigger: invoices.trigger,
    conditions: [{ field: 'sender', op: 'contains', value: 'zu zweit' }],
    steps: [
      { ...approval, label: 'Büro', assigneeId: idOf('Leyla Demir') },
      { ...approval, label: 'Werkstatt', assigneeId: idOf('Henrik Vogel') }, // on leave, with Leyla as his stand-in
    ],
  })
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  const { id: documentId } = await uploadInvoice('90.00', { from: 'Zu zweit GmbH' })
  const asked = async () => (await admin.get('/tasks')).filter((one: Task) => one.document?.id === documentId)
  const [first] = await asked()
  await admin.call('POST', `/tasks/${first.id}/action`, { actionId: 'approve' })
  // Having approved for herself, Leyla must not give the second approval too. The run stays
  // waiting, because two steps call for two different people.
  expect(await asked()).toEqual([])
  expect(await runsOf(id)).toMatchObject([{ status: 'waiting' }])
})

it('tells whoever is asked by another workflow that the bill was refused', async () => {
  // Both workflows match the same invoice. At 900 the first asks the admin through Büro, and the
  // second asks the owner.
  const ids = [
    await newWorkflow(invoices),
    await newWorkflow({ ...invoices, steps: [{ kind: 'approval', label: 'Chefin', role: 'owner' }] }),
  ]
  for (const id of ids) {
    await owner.call('POST', `/workflows/${id}/test`, {})
    await switchOn(id)
  }
  const { id: documentId } = await uploadInvoice('900.00', { from: 'Probe GmbH' })
  const taskOf = async (person: Archive) =>
    (await person.get('/tasks')).find((one: Task) => one.document?.id === documentId)
  const remark = 'Eine andere Freigabe wurde abgelehnt'
  // Checked before the refusal as well, so that the remark found afterwards must come from it.
  expect((await taskOf(owner)).detail).not.toContain(remark)
  await admin.call('POST', `/tasks/${(await taskOf(admin)).id}/action`, { actionId: 'reject' })
  // The owner's own question stays open after the admin's refusal; its detail gains the remark.
  expect((await taskOf(owner)).detail).toContain(remark)
  for (const id of ids) await owner.call('DELETE', `/workflows/${id}`)
})

it('tells who handed a paper in that it was refused', async () => {
  const id = await newWorkflow(invoices)
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  // The upload goes through the owner's archive, which makes the owner the one to be told.
  const { title } = await uploadInvoice('900.00', { from: 'Probe GmbH' })
  const task = (await admin.get('/tasks')).find((one: Task) => one.title === `${title} freigeben`)
  await admin.call('POST', `/tasks/${task.id}/action`, { actionId: 'reject' })
  // Notifications come newest first, so the refusal just made is expected at the top.
  const [heard] = (await owner.get('/notifications')).items
  expect(heard).toMatchObject({ title: 'Leyla Demir hat abgelehnt', body: title })
  await owner.call('DELETE', `/workflows/${id}`)
})

it('tells who handed a paper in that its workflow came to nothing', async () => {
  const project = (await owner.call('POST', '/cases', { name: 'Küche Ahrens' })).body
  const id = await newWorkflow({
    trigger: invoices.trigger,
    steps: [{ kind: 'move_to_case', caseName: 'Küche Ahrens' }],
  })
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  // Renamed only after the switch, so the workflow goes on while its step still looks for "Küche
  // Ahrens". The new name merely begins with that text and must not count as a match.
  await owner.call('PATCH', `/cases/${project.id}`, { name: 'Küche Ahrens-Wolf' })
  const { title } = await uploadInvoice('90.00')
  const heard = (await owner.get('/notifications')).items
  const why = 'Ablauf „Probe“: Ein Projekt „Küche Ahrens“ gibt es nicht'
  expect(heard).toContainEqual(expect.objectContaining({ title: why, body: title }))
  await owner.call('DELETE', `/workflows/${id}`)
})

it('has nobody approve what the firm has billed itself', async () => {
  // A workflow made from a template needs its dry run like any other before it can be switched on.
  const { id } = (await owner.call('POST', '/automations/templates/grosse-rechnungen', {})).body
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  // The sender here is the firm itself. Both invoices have the same sum, so the sender alone
  // decides that just the second one starts a run.
  await uploadInvoice('9000.00', { from: 'Tischlerei Kessler' })
  const received = await uploadInvoice('9000.00')
  expect((await runsOf(id)).map(({ documentId }) => documentId)).toEqual([received.id])
  await owner.call('DELETE', `/workflows/${id}`)
})

it('asks the owner in place of a colleague whose access has ended', async () => {
  const { userId } = (await owner.get('/members')).items.find(
    ({ role }: { role: string }) => role === 'guest',
  )
  // The date lies in the past, so the access is already over when the bill arrives.
  await owner.call('PUT', `/people/${userId}/access-until`, { until: '2020-01-01' })
  const id = await newWorkflow({
    trigger: invoices.trigger,
    conditions: [{ field: 'sender', op: 'contains', value: 'früher' }],
    steps: [{ kind: 'approval', label: 'Büro', role: 'owner', assigneeId: userId }],
  })
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  const document = await uploadInvoice('90.00', { from: 'Früher GmbH' })
  const asked = (await owner.get('/tasks')).filter((task: Task) => task.document?.id === document.id)
  // Checks that an approval is among the owner's tasks for this paper and leaves room for tasks of
  // another kind.
  expect(asked.map(({ kind }: Task) => kind)).toContain('approve')
})

it.each(['assigneeId', 'groupId'])('asks nobody by %s who may not see the paper', async (key) => {
  const idOf = async (archive: Archive) => (await archive.get('/auth/me')).user.id
  const [adminId, ownerId] = await Promise.all([idOf(admin), idOf(owner)])
  // The group is made in both rows although one alone uses it; the key in its name keeps the two
  // groups apart.
  const group = (await owner.call('POST', '/groups', { name: `Einkauf ${key}`, userIds: [adminId] })).body
  const asked = { [key]: key === 'groupId' ? group.id : adminId }
  const rights = `/folders/${(await owner.folder('Rechnungen')).id}/rights`
  // Remembers the groups that have rights to the folder, so that the last line can give them back.
  const { groups } = await owner.get(rights)
  // From here on the owner alone may see the folder, which shuts out the admin, whether asked by
  // id or through the group.
  await owner.call('PUT', rights, { mode: 'people', people: [ownerId] })
  const id = await newWorkflow({
    trigger: invoices.trigger,
    conditions: [{ field: 'sender', op: 'contains', value: 'geheim' }],
    steps: [{ kind: 'approval', label: 'Büro', role: 'admin', ...asked }],
  })
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  const document = await uploadInvoice('90.00', { from: 'Geheim GmbH' })
  const found = (await owner.get('/tasks')).filter((task: Task) => task.document?.id === document.id)
  // The step names the admin and the role admin, yet the one approval lands with the owner, who
  // can see the paper.
  expect(found).toMatchObject([{ kind: 'approve' }])
  await owner.call('DELETE', `/workflows/${id}`)
  // Later cases use the same invoice folder, so the groups get their rights back.
  await owner.call('PUT', rights, { mode: 'people', groups: groups.map((one: { id: string }) => one.id) })
})

it('asks the stand-in of whoever is away', async () => {
  const idOf = async (archive: Archive) => (await archive.get('/auth/me')).user.id
  const [assigneeId, standInId] = await Promise.all([idOf(admin), idOf(owner)])
  // The owner is to stand in for the admin. This alone redirects nothing; the absence entered
  // below is what makes the admin count as away.
  await owner.call('PUT', `/people/${assigneeId}/stand-in`, { standInId })
  const today = todayIso()
  // The leave starts today and is approved at once, so it is in force when the invoice arrives. It
  // runs to today plus 7 days.
  const leave = {
    kind: 'vacation',
    start: today,
    end: addDays(today, 7),
    userId: assigneeId,
    approveNow: true,
  }
  const { absence } = (await owner.call('POST', '/absences', leave)).body
  const id = await newWorkflow({
    trigger: invoices.trigger,
    conditions: [{ field: 'sender', op: 'contains', value: 'urlaub' }],
    steps: [{ kind: 'approval', label: 'Büro', role: 'admin', assigneeId }],
  })
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  const document = await uploadInvoice('90.00', { from: 'Urlaub GmbH' })
  const asked = (await owner.get('/tasks')).filter((task: Task) => task.document?.id === document.id)
  expect(asked).toMatchObject([{ kind: 'approve' }])
  await owner.call('POST', `/absences/${absence.id}/cancel`, {})
})

it('reads a paper to its end although a step of its workflow fails', async () => {
  // A tag step without its tag, which the type forbids; the cast lets it through so that the step
  // fails when it is run.
  const broken = { kind: 'tag' } as WorkflowStep
  const conditions = [{ field: 'sender', op: 'contains', value: 'panne' }] as const
  const id = await newWorkflow({ ...invoices, conditions, steps: [broken, { kind: 'tag', tag: 'danach' }] })
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  // Swallows one console.error, the one expected from the broken step. A second one would still be
  // printed.
  vi.spyOn(console, 'error').mockReturnValueOnce()
  const document = await uploadInvoice('50.00', { from: 'Panne GmbH' })
  // The tag "danach" comes from the step after the broken one, so a failure neither stops the
  // later steps nor keeps the paper from being filed.
  expect(document).toMatchObject({ status: 'filed', tags: ['danach'] })
  // The run still ends as an error, with the text for the failed step as its result.
  expect(await runsOf(id)).toMatchObject([
    { status: 'error', result: 'Dieser Schritt lässt sich nicht ausführen.' },
  ])
})

it('keeps what it wants checked when a value of the paper is corrected', async () => {
  const steps: WorkflowDefinition['steps'] = [{ kind: 'task', label: 'Ware prüfen', taskKind: 'review' }]
  const id = await newWorkflow({ ...invoices, steps })
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  const document = await uploadInvoice('300.00', { from: 'Probe GmbH' })
  // Correcting a value must not sweep away the task that the workflow has set for this document.
  await owner.call('PATCH', `/documents/${document.id}/fields`, { amount: 310 })
  const detail = `${document.title} · Ablauf „Probe“`
  const wanted = expect.objectContaining({ title: 'Ware prüfen', detail })
  expect((await owner.get(`/documents/${document.id}`)).tasks).toContainEqual(wanted)
  await owner.call('DELETE', `/workflows/${id}`)
})

it('starts the workflow that a filing zone names, but nothing while all is paused', async () => {
  const id = await newWorkflow({
    trigger: { event: 'form.submitted' },
    steps: [{ kind: 'tag', tag: 'Zone' }],
  })
  const definition = {
    trigger: { event: 'document.received', docType: 'brief' },
    steps: [{ kind: 'tag', tag: 'Zone' }],
  }
  await owner.call('PATCH', `/workflows/${id}`, { definition })
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  // The zone's rule applies to invoices, while the workflow's own trigger waits for a "brief". A
  // run can therefore come from the rule alone.
  const rules = [{ if: { docTypes: ['rechnung'] }, then: { workflowId: id } }]
  const zone = (await owner.call('POST', '/dropzones', { name: 'Probe', rules })).body
  const drop = (number: string) => {
    const xml = sampleInvoice.replace('R-17', number)
    return owner.upload(new File([xml], 'r.xml', { type: 'application/xml' }), `/dropzones/${zone.id}/upload`)
  }

  expect((await admin.call('POST', '/automations/pause', {})).body).toMatchObject({ paused: true })
  expect((await drop('Z-1')).tags).not.toContain('Zone')
  await admin.call('POST', '/automations/resume', {})
  expect((await drop('Z-2')).tags).toContain('Zone')
  // One run for two uploads: the paper dropped during the pause is not caught up on after
  // resuming, unlike the approval of a large bill.
  expect(await runsOf(id)).toHaveLength(1)
})

it('asks once where a filing zone and its workflow want the same approval, and says so', async () => {
  const id = await newWorkflow({
    trigger: { event: 'document.received', docType: 'brief' },
    steps: [
      { kind: 'approval', label: 'Chefin', role: 'owner', when: [] },
      { kind: 'tag', tag: 'frei' },
    ],
  })
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  // The rule asks for the owner's approval and also names a workflow whose first step asks the
  // owner too, so the same question arises twice for one paper.
  const rules = [{ if: { text: 'Leim' }, then: { approval: { role: 'owner' }, workflowId: id } }]
  const zone = (await owner.call('POST', '/dropzones', { name: 'Doppelt', rules })).body
  const paper = await owner.upload('Angebot für Leim', `/dropzones/${zone.id}/upload`)
  const asked = paper.tasks.filter(({ kind }) => kind === 'approve')
  expect(asked).toHaveLength(1)
  const { items } = await owner.get('/notifications')
  // The notification carries the title of the task as its body, so counting these shows that the
  // owner was told once.
  expect(items.filter(({ body }: { body: string }) => body === asked[0]!.title)).toHaveLength(1)

  // The single decision has to serve the workflow as well; otherwise its run would keep waiting
  // and never set "frei".
  await owner.call('POST', `/tasks/${asked[0]!.id}/action`, { actionId: 'approve' })
  expect((await owner.get(`/documents/${paper.id}`)).tags).toContain('frei')
})

it('asks again for a paper of a filing zone that comes corrected after its refusal', async () => {
  const rules = [{ if: { text: 'Lack' }, then: { approval: { role: 'owner' } } }]
  const zone = (await owner.call('POST', '/dropzones', { name: 'Chefin', rules })).body
  const { id } = await owner.upload('Angebot für Lack', `/dropzones/${zone.id}/upload`)
  const asked = async () =>
    (await owner.get('/tasks')).find((one: Task) => one.document?.id === id && one.kind === 'approve')
  await owner.call('POST', `/tasks/${(await asked()).id}/action`, { actionId: 'reject' })
  const form = new FormData()
  form.append('file', new File(['Angebot für Lack, 5 % Nachlass'], 'neu.txt', { type: 'text/plain' }))
  await owner.call('POST', `/documents/${id}/versions`, form)
  await owner.whenRead(id)
  // The first approval was closed by the refusal, and find returns undefined when none is open.
  // What is found here must therefore be a new one.
  expect(await asked()).toBeDefined()
})

it('only tells of a matching workflow where nothing shall start by itself', async () => {
  // This is not set back, so a case added below would run with the autostart still turned off.
  await owner.call('PUT', '/chat/workflow-autostart', { optedOut: true })
  const id = await newWorkflow({
    trigger: { event: 'document.received' },
    steps: [{ kind: 'tag', tag: 'x' }],
  })
  await owner.call('POST', `/workflows/${id}/test`, {})
  await switchOn(id)
  await uploadInvoice('20.00')
  // The trigger matches, yet no run may exist; a notification naming the workflow takes its place.
  expect(await runsOf(id)).toEqual([])
  const { items } = await owner.get('/notifications')
  expect(items[0]).toMatchObject({ kind: 'workflow', title: 'Der Ablauf „Probe“ würde passen' })
})
