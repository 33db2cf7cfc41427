/*
 * Runs the forms of the packs and of a demo firm through the HTTP interface of a real test server
 * and checks what a submission leaves behind: a paper in a folder and project, tasks, deadlines
 * and notifications. Many tests share one demo firm, whose data grows from test to test, so they
 * pick out their own paper by its id, compare counts with an earlier reading, and undo rights,
 * absences and public links that would change later results. Tests that need another trade or an
 * untouched list of deadlines open a firm of their own.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, it } from 'vitest'
import {
  addDays,
  addMonths,
  CHILD_SICK_NOTE_FORM,
  DAMAGE_REPORT_FORM,
  emptyFormValues,
  formatIsoDate,
  normalizeFormValues,
  todayIso,
  validateForm,
  type PackId,
  type FormField,
  type FormTemplate,
  type FormValues,
} from '@vandrel/shared'
import { PACKS } from '@vandrel/shared/packs'
import type { Fact, HistoryEntry } from '@vandrel/shared/wire/documents'
import type { Folder } from '@vandrel/shared/wire/folders'
import type { FormRecord } from '@vandrel/shared/wire/forms'
import type { DocumentReview } from '@vandrel/shared/wire/people'
import type { Deadline, Task } from '@vandrel/shared/wire/tasks'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

/**
 * One server and two signed-in archives serve the whole run. What a test files stays there for the
 * tests after it, so their order matters wherever a count is absolute.
 */
let server: TestServer
let owner: Archive
let member: Archive
beforeAll(async () => {
  server = await startTestServer()
  ;[owner, member] = await Promise.all([archiveOf(server, 'owner'), archiveOf(server, 'member')])
})
afterAll(() => server.stop())

/**
 * Stands in wherever a photo or a signature is asked for. The type it declares, PNG, is accepted,
 * unlike the HEIC that a later test sends.
 */
const DOT =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

/** What a person would enter, each in the shape that its field gives. */
function answerTo(field: FormField): unknown {
  switch (field.type) {
    case 'checkbox':
      return true
    case 'number':
      // Numbers and amounts are text with a German comma, as typed. validateForm gets them in this
      // shape, before normalizeFormValues has run.
      return '2,5'
    case 'money':
      return '1.250,00'
    case 'date':
      // Several tests expect this day as the paper's documentDate. ownDay passes over days still
      // to come, so the date has to lie in the past.
      return '2026-03-02'
    case 'daterange':
      return { from: '2026-03-02', to: '2026-03-06' }
    case 'select':
      // The last option, or undefined where a field lists none. A test that depends on a certain
      // choice sets it itself.
      return field.options?.at(-1)
    case 'photo':
    case 'signature':
      return DOT
    case 'rows':
      // A table gets a single row, whose cells are answered by the same function, column by
      // column.
      return [Object.fromEntries((field.columns ?? []).map((column) => [column.key, answerTo(column)]))]
    default:
      // The label makes the text recognizable in a paper: a field labelled “Ort” is answered with
      // “Ort steht hier”.
      return `${field.label} steht hier`
  }
}

/**
 * The answers are spread after the empty values and so replace them. Tests spread their own values
 * after these again, so the last one given wins.
 */
const answersTo = (schema: FormTemplate): FormValues => ({
  ...emptyFormValues(schema),
  ...Object.fromEntries(schema.fields.map((field) => [field.key, answerTo(field)])),
})

/**
 * Adds a form to the demo firm and returns it without looking at the status; a refusal would show
 * up later, when the id is used. Copies of pack forms made this way stay in the list.
 */
const create = async (schema: FormTemplate): Promise<FormRecord> =>
  (await owner.call('POST', '/forms', { name: schema.title, description: '', schema })).body

it.each(Object.values(PACKS).map(({ id, forms }) => [id, forms] as const))(
  'files every form of the pack %s once it is filled in',
  async (_id, packForms) => {
    // Without this, a pack with an empty list of forms would pass, as the loop would check
    // nothing.
    expect(packForms.length).toBeGreaterThan(0)
    for (const schema of packForms) {
      const values = answersTo(schema)
      // The title stands on both sides so that a failure names the form, which the loop would
      // otherwise hide. An empty object means that no field has an error.
      expect([schema.title, validateForm(schema, values)]).toEqual([schema.title, {}])
      const { id } = await create(schema)
      const { status, body } = await owner.call('POST', `/forms/${id}/submissions`, {
        data: normalizeFormValues(schema, values),
      })
      expect([schema.title, status, body.document?.docType]).toEqual([
        schema.title,
        201,
        schema.fileTo.docType,
      ])
    }
  },
)

// The last prompt fits no form of the library: undefined as title stands for the answer 501
// without a schema.
it.each([
  ['Spesenabrechnung mit Belegfoto', 'Reisekosten / Spesen'],
  ['Krankmeldung mit Zeitraum', 'Krankmeldung'],
  ['Irgendetwas Neues bitte', undefined],
])('drafts a form from “%s” by its library', async (prompt, title) => {
  const { status, body } = await owner.call('POST', '/forms/generate', { prompt })
  expect([status, body.schema?.title]).toEqual([title ? 200 : 501, title])
})

it('files a form that says neither its kind nor its place', async () => {
  // Takes fileTo out of the schema, which is where a form says the kind of its paper. The fields
  // stay the same, so answers made from the full form still fit.
  const { fileTo: _fileTo, ...schema } = DAMAGE_REPORT_FORM
  const { id } = await create(schema as FormTemplate)
  const data = answersTo(DAMAGE_REPORT_FORM)
  expect((await owner.call('POST', `/forms/${id}/submissions`, { data })).status).toBe(201)
})

/**
 * Fetches the list anew at each call, so that `submissions` is the present count. The first form
 * with the name is taken, and other tests may have added copies with the same name.
 */
async function demoForm(name: string): Promise<FormRecord> {
  return (await owner.get('/forms')).find((form: FormRecord) => form.name === name)
}

it('files a leave request once, where only the office looks, and asks for its approval', async () => {
  const { id, submissions } = await demoForm('Urlaubsantrag')
  // The 99 days are wrong on purpose: the server has to count for itself. From 21 December to 8
  // January there are 15 weekdays; 25 December, 1 January and 6 January are holidays on weekdays
  // in Baden-Württemberg, which leaves the 12 expected below.
  const body = {
    data: { mitarbeiter: 'Jonas Brand', zeitraum: { from: '2026-12-21', to: '2027-01-08' }, arbeitstage: 99 },
    clientId: randomUUID(),
  }
  // Two requests with one clientId arrive together and a third follows once they are answered.
  // This covers both a race and a late repetition; all three have to name the same document.
  const answers = await Promise.all([1, 2].map(() => member.call('POST', `/forms/${id}/submissions`, body)))
  answers.push(await member.call('POST', `/forms/${id}/submissions`, body))
  const ids = new Set(answers.map((answer) => answer.body.document.id))
  expect(ids.size).toBe(1)
  expect((await demoForm('Urlaubsantrag')).submissions).toBe(submissions + 1)

  const paper = await owner.get(`/documents/${[...ids][0]}`)
  expect(paper.textPreview).toContain('12 Arbeitstage (Feiertage Baden-Württemberg)')
  expect(paper.folder.path?.join() ?? paper.folder.name).toMatch(/Personal|Anträge/)
  // The task is compared with the one that the first answer returned, so the sender and the office
  // see the same request.
  expect(paper.tasks).toMatchObject([{ kind: 'approve', title: answers[0]!.body.task.title }])
})

it('files a leave request in the same place when its form was made from a sentence', async () => {
  const { schema } = (await owner.call('POST', '/forms/generate', { prompt: 'Urlaubsantrag mit Vertretung' }))
    .body
  const { id } = (await owner.call('POST', '/forms', { name: schema.title, schema })).body
  // No clientId is sent here, nor in most tests below, so it has to be optional.
  const data = { mitarbeiter: 'Jonas Brand', zeitraum: { from: '2027-05-03', to: '2027-05-04' } }
  const { document } = (await member.call('POST', `/forms/${id}/submissions`, { data })).body
  expect((await owner.get(`/documents/${document.id}`)).folder.name).toMatch(/Personal|Anträge/)
  // The firm is shared, so the drafted form is taken out of its list again.
  await owner.call('DELETE', `/forms/${id}`)
})

it('asks for the approval only who may see the paper', async () => {
  const { id } = await owner.folder('Personal')
  // The owner is the only person left who may open the folder, so the request has to reach them
  // and not the admin.
  const chosen = [(await owner.get('/auth/me')).user.id]
  await owner.call('PUT', `/folders/${id}/rights`, { mode: 'people', people: chosen })
  const data = { mitarbeiter: 'Jonas Brand', zeitraum: { from: '2027-04-01', to: '2027-04-02' } }
  const path = `/forms/${(await demoForm('Urlaubsantrag')).id}/submissions`
  const { document } = (await member.call('POST', path, { data })).body
  const asked = (await owner.get('/tasks')).filter((task: Task) => task.document?.id === document.id)
  expect(asked).toMatchObject([{ kind: 'approve' }])
  // Later tests look for the approval of a leave request among the admin's tasks, which needs the
  // folder open to them again.
  await owner.call('PUT', `/folders/${id}/rights`, { mode: 'inherit' })
})

it('asks somebody who is here for the approval', async () => {
  const admin = await archiveOf(server, 'admin')
  // An absence from today on with no known end, so the admin counts as away while the order comes
  // in.
  const report = { kind: 'sick', start: todayIso(), expectedEnd: null }
  const { absence } = (await admin.call('POST', '/absences/sick', report)).body
  // SOON is declared further down. That works because the callback runs after the whole module has
  // been evaluated; using it in a table above its declaration would throw.
  const data = { project: 'Neubau', besteller: 'Jonas Brand', positionen: '2 Platten', wunschtermin: SOON }
  const path = `/forms/${(await demoForm('Materialbestellung')).id}/submissions`
  const { document } = (await member.call('POST', path, { data })).body
  const isAsked = (task: Task) => task.document?.id === document.id
  // Both halves are needed: the admin isn't asked, yet the paper still has one approval, so the
  // request went to somebody else and didn't get lost.
  expect((await admin.get('/tasks')).some(isAsked)).toBe(false)
  expect((await owner.get(`/documents/${document.id}`)).tasks).toMatchObject([{ kind: 'approve' }])
  // The admin has to be back for the later tests in which they approve leave and orders.
  await admin.call('POST', `/absences/${absence.id}/cancel`, {})
})

it('tells the office of an accident, for which no approval is asked', async () => {
  const { id } = await demoForm('Unfallmeldung')
  const where = { unfall_datum: '2026-03-02', ort: 'Neubau' }
  const data = { ...where, verletzte_person: 'Emma Roth', hergang: 'Leiter', verletzung: 'Handgelenk' }
  const { document } = (await member.call('POST', `/forms/${id}/submissions`, { data })).body
  // Looks for the entry anywhere in the list, as other tests add notifications to the same
  // account.
  expect((await owner.get('/notifications')).items).toContainEqual(
    expect.objectContaining({ title: 'Unfallmeldung von Jonas Brand', href: `/dokument/${document.id}` }),
  )
})

/**
 * Taken straight from their packs, as these trades differ from the demo firm's. The `!` holds as
 * long as the packs keep these titles.
 */
const electricalCheck = PACKS.elektro.forms.find(({ title }) => title === 'Prüfprotokoll Elektro')!
const temperatureLog = PACKS.apotheke.forms.find(({ title }) => title === 'Temperaturprotokoll')!

// `told` lists who hears of it besides the owner, who sends the form. The store room at 18 to 31
// degrees is reported though no deviation is ticked, while 18 to 22 degrees in the “Offizin”
// isn't, so the measured numbers count as well. The first answer of each row is also the text by
// which its notification is found.
it.each<[schema: FormTemplate, answers: FormValues, told: string[]]>([
  [CHILD_SICK_NOTE_FORM, { gruppe: 'Igel' }, ['admin', 'member']],
  [DAMAGE_REPORT_FORM, { dringlichkeit: 'Notfall (sofort)' }, ['admin']],
  [DAMAGE_REPORT_FORM, { dringlichkeit: 'Normal' }, []],
  [electricalCheck, { ergebnis: 'Mängel – offen' }, ['admin']],
  [electricalCheck, { ergebnis: 'Mängel – behoben' }, []],
  [temperatureLog, { bereich: 'Arzneimittelkühlschrank', abweichung: true }, ['admin']],
  [temperatureLog, { bereich: 'Lager', abweichung: false, t_min: 18, t_max: 31 }, ['admin']],
  [temperatureLog, { bereich: 'Offizin', abweichung: false, t_min: 18, t_max: 22 }, []],
])(
  'tells all of a sick child, and the office of urgent damage, a failed check or a warm fridge (%#)',
  async (schema, answers, told) => {
    const { id } = await create(schema)
    // The link starts with `/f`, and the interface has the same form under `/public/forms`. A link
    // `/f/abc` thus becomes `/public/forms/abc`; the slice takes away the first two characters.
    const { link } = (await owner.call('POST', `/forms/${id}/public`, { enabled: true })).body
    const data = normalizeFormValues(schema, { ...answersTo(schema), ...answers })
    // The same answers go in once signed in and once over the public link, since both ways have to
    // raise the same alarm.
    const ways = [
      owner.call('POST', `/forms/${id}/submissions`, { data }),
      server.call('POST', `/public/forms${link.slice('/f'.length)}/submissions`, { data }),
    ]
    expect((await Promise.all(ways)).map(({ status }) => status)).toEqual([201, 201])
    // A submission over the link has no account behind it, so its title names the web form instead
    // of a person.
    const titles = [`${schema.title} von Miriam Kessler`, `${schema.title} (Web-Formular)`]
    for (const person of ['admin', 'member', 'guest'] as const) {
      const { items } = await (await archiveOf(server, person)).get('/notifications')
      // Takes the value of the row's first key, for example “Igel”. Changing the order of the keys
      // in the table changes which notifications are found.
      const [news] = Object.values(answers)
      const heard = items.filter(({ body }: { body?: string }) => body?.includes(String(news)))
      const wanted = told.includes(person) ? titles : []
      // Both submissions were sent at once, so either may be notified first. Sorting the titles
      // takes that order out of the comparison. The guest is in the loop to show that a customer's
      // account hears nothing.
      expect([person, heard.map(({ title }: { title: string }) => title).sort()]).toEqual([
        person,
        wanted.sort(),
      ])
    }
  },
)

it('tells the office of leave and sickness on paper, and that neither stands in the calendar yet', async () => {
  // The member hands in a paper about somebody else, whose name then has to appear in the
  // approver's task while the notification names the sender.
  const handIn = async (name: string) => {
    const data = { mitarbeiter: 'Bogdan Ionescu', zeitraum: { from: '2027-02-01', to: '2027-02-02' } }
    const path = `/forms/${(await demoForm(name)).id}/submissions`
    return (await member.call('POST', path, { data })).body.document.id
  }
  const sickNote = await handIn('Krankmeldung')
  const guest = await archiveOf(server, 'guest')
  const forms: FormRecord[] = await guest.get('/forms')
  // A sick note was handed in just before, but the guest's count stays at zero: even the number
  // would give something away.
  expect(forms.find(({ name }) => name === 'Krankmeldung')!.submissions).toBe(0)
  expect((await owner.get('/notifications')).items).toContainEqual(
    expect.objectContaining({
      title: 'Krankmeldung von Jonas Brand',
      body: 'Zählt erst mit dem Eintrag im Team-Kalender',
      href: `/dokument/${sickNote}`,
    }),
  )
  const request = await handIn('Urlaubsantrag')
  const admin = await archiveOf(server, 'admin')
  const task = (await admin.get('/tasks')).find(({ document }: Task) => document?.id === request)
  // The detail joins the person, the period and the warning that the calendar is still to be
  // filled in. The approver reads this before deciding.
  expect(task.detail).toBe(
    'Bogdan Ionescu · 01.02.2027 – 02.02.2027 · Zählt erst mit dem Eintrag im Team-Kalender',
  )
  await admin.call('POST', `/tasks/${task.id}/action`, { actionId: 'approve' })
  // The member's latest entry comes first. The warning has to reach them with the approval too, or
  // they would take the leave as entered.
  expect((await member.get('/notifications')).items[0]).toMatchObject({
    title: 'Leyla Demir hat freigegeben',
    body: expect.stringContaining('Zählt erst mit dem Eintrag im Team-Kalender'),
  })
})

it('shows the author of a form what they handed in and its state, and nothing that the office did with it', async () => {
  const { id: formId } = await demoForm('Urlaubsantrag')
  const data = { mitarbeiter: 'Jonas Brand', zeitraum: { from: '2027-03-01', to: '2027-03-05' } }
  const { document } = (await member.call('POST', `/forms/${formId}/submissions`, { data })).body
  const path = `/documents/${document.id}`

  const scan = new FormData()
  // Whatever the office adds from here on contains the word “Vertraulich”. The last line of the
  // test searches for it in what the member can read.
  scan.append('file', new File(['Vertraulich: Abmahnung'], 'vermerk.txt', { type: 'text/plain' }))
  // A note, a new version and a new title. Each has to succeed, for otherwise the word would be
  // missing at the end for the wrong reason.
  for (const [method, to, body] of [
    ['POST', `${path}/notes`, { body: 'Vertraulich: hat keinen Anspruch' }],
    ['POST', `${path}/versions`, scan],
    ['PATCH', path, { title: 'Vertraulich: abgelehnt' }],
  ] as const)
    expect([to, (await owner.call(method, to, body)).status < 300]).toEqual([to, true])
  const manager = await archiveOf(server, 'admin')
  // Reads the tasks anew for each decision, because the second request is another task than the
  // first, which is closed by then.
  const decide = async (actionId: string) => {
    const tasks: Task[] = await manager.get('/tasks')
    const { id } = tasks.find((task) => task.document?.id === document.id && task.kind === 'approve')!
    await manager.call('POST', `/tasks/${id}/action`, { actionId })
  }
  await decide('approve')
  // The first request was approved above; this one is made by the owner so that a refusal can
  // follow.
  expect((await owner.call('POST', `${path}/request-approval`, {})).status).toBe(201)
  await decide('reject')

  const seen = await member.get(path)
  // The member still sees the title under which the form was filed, not the one the office gave
  // it, and no folder, deadlines or links.
  expect(seen).toMatchObject({ title: 'Urlaubsantrag', folder: null, deadlines: [], links: [] })
  expect(seen.textPreview).toContain('Jonas Brand')
  // Two decisions and the submission are the whole history for the author. The note, the version
  // and the renaming leave no entry there.
  expect(seen.history.map(({ label }: HistoryEntry) => label)).toEqual([
    'Formular eingereicht',
    'Freigegeben',
    'Freigabe abgelehnt',
  ])
  // Fetched directly, as the raw contents are needed. The office's newer version is a text file;
  // an answer that starts with `%PDF-` is therefore not that version.
  const file = await fetch(`${server.url}/api${path}/file`, {
    headers: { Authorization: `Bearer ${await server.tokenOf('member')}` },
  })
  expect((await file.text()).slice(0, 5)).toBe('%PDF-')
  expect((await member.get('/notifications')).items[0].href).toBe(`/dokument/${document.id}`)
  const { items: reviews } = await member.get(`${path}/reviews`)
  // The first request was replaced by one for the new version; a third was the owner's.
  expect(reviews.map(({ status }: DocumentReview) => status)).toEqual(['approved', 'cancelled'])

  // Whatever would show or change the office's side is refused with 403, which differs from the
  // 200 that the paper itself gives the same person.
  for (const [method, to] of [
    ...['notes', 'versions', 'protection', 'stamps'].map((what) => ['GET', `${path}/${what}`]),
    ['PATCH', path],
    ['POST', `${path}/trash`],
  ] as const) {
    const { status } = await member.call(method!, to!, method === 'GET' ? undefined : {})
    expect([to, status]).toEqual([to, 403])
  }
  // Covers the search as well: a hit for the word would reveal that the office has written it.
  expect(JSON.stringify([seen, await member.get('/documents?q=Vertraulich')])).not.toContain('Vertraulich')
})

it('takes no upload for a form’s paper, whatever it says', async () => {
  const upload = new FormData()
  // The sender claims a source that is reserved for submitted forms. The answer has to say
  // `upload`, or a hand-made file could pass for a form.
  upload.append('source', 'form')
  upload.append('file', new File(['Ich bin ein Antrag'], 'antrag.txt', { type: 'text/plain' }))
  const { document } = (await member.call('POST', '/documents', upload)).body
  expect(document.source).toBe('upload')
})

it('files a measurement in the project that it names, where it is billed', async () => {
  const { id } = await demoForm('Aufmaß')
  const data = { project: 'Praxis Lindner', measure_date: '2026-03-02', positions: '2,5 m Wandpaneel' }
  const { body } = await member.call('POST', `/forms/${id}/submissions`, { data })
  const [project] = (await owner.get('/cases')).filter(({ name }: { name: string }) => name === data.project)
  const { sources } = await owner.get(`/bau/projects/${project.id}/aufmass`)
  // Being filed in the project isn't enough: the paper has to turn up among the sources from which
  // the measurements are billed.
  expect(sources).toContainEqual(expect.objectContaining({ id: body.document.id }))
})

it('files a form in the open project of a customer, not in the closed one with the same name', async () => {
  // Makes two projects with one name, the first archived before the second is opened. The form
  // then writes the name in lower case, so it has to match regardless of case and still pass over
  // the archived one.
  const open = async () => (await owner.call('POST', '/cases', { name: 'Maier' })).body.id
  const closed = await open()
  await owner.call('PATCH', `/cases/${closed}`, { status: 'archived' })
  const current = await open()
  const { id } = await demoForm('Stundenzettel')
  const data = { projekt: 'maier', datum: '2026-03-02', mitarbeiter: 'Jonas Brand', taetigkeit: 'Türen' }
  const { body } = await member.call('POST', `/forms/${id}/submissions`, { data })
  expect((await owner.get(`/documents/${body.document.id}`)).case.id).toBe(current)
})

it('finds the project by what people call it on site, and asks where it may be none or several', async () => {
  const { id } = await demoForm('Aufmaß')
  // Returns the name of the project and the kinds of tasks on the paper. A paper with a project
  // has no question; one without gets a `review`.
  const filed = async (project: string) => {
    const data = { project, measure_date: '2026-03-02', positions: '2,5 m Wandpaneel' }
    const { document } = (await member.call('POST', `/forms/${id}/submissions`, { data })).body
    const paper = await owner.get(`/documents/${document.id}`)
    return [paper.case?.name, paper.tasks.map(({ kind }: Task) => kind)]
  }
  // “Lindner” is the last word of the project's name, and each word said occurs in that name, so
  // projectMeant takes it as a short form.
  expect(await filed('Lindner')).toEqual(['Praxis Lindner', []])
  // Here the whole name is said and more besides; the extra word does no harm.
  expect(await filed('Praxis Lindner, Empfang')).toEqual(['Praxis Lindner', []])
  expect(await filed('Petersen')).toEqual([undefined, ['review']])
  // Both project names are contained in full, so two projects fit and neither is taken.
  expect(await filed('Praxis Lindner und Küche Hofer')).toEqual([undefined, ['review']])
  // The first word alone doesn't count as a short form, because the last word of “Praxis Lindner”
  // is missing.
  expect(await filed('Praxis')).toEqual([undefined, ['review']])
  // wordsIn joins a street with its number, so this project is one word ending in 3. What was said
  // gives a word ending in 12 and a loose 3 for the floor, which don't match it.
  await owner.call('POST', '/cases', { name: 'Hofstraße 3' })
  expect(await filed('hofstr. 12, 3. OG')).toEqual([undefined, ['review']])
  // Now the street with number 12 exists, and its single word is among those said. The floor is an
  // extra word and is ignored.
  await owner.call('POST', '/cases', { name: 'Hofstraße 12' })
  expect(await filed('hofstr. 12, 3. OG')).toEqual(['Hofstraße 12', []])
})

it('asks for the project of a measurement until it has one', async () => {
  const { id } = await demoForm('Aufmaß')
  const [project] = await owner.get('/cases')
  // No project is called “Neubau” at this point, so the paper starts without one and the question
  // is raised.
  const data = { project: 'Neubau', measure_date: '2026-03-02', positions: '2,5 m Wandpaneel' }
  const folders: { id: string; caseId: string }[] = await owner.get('/folders')
  const folder = folders.find(({ caseId }) => caseId === project.id)!
  // Three ways to give a paper its project: directly, by its field, or by moving it into the
  // project's folder. The parameter `id` is the document's and hides the form's id from outside.
  for (const answer of [
    (id: string) => owner.call('PATCH', `/documents/${id}`, { caseId: project.id }),
    (id: string) => owner.call('PATCH', `/documents/${id}/fields`, { project: project.name }),
    (id: string) => owner.call('POST', `/folders/${folder.id}/documents`, { documentIds: [id] }),
  ]) {
    // A new paper for each way, since the question is gone for good once it has been answered.
    const { document } = (await member.call('POST', `/forms/${id}/submissions`, { data })).body
    const paper = `/documents/${document.id}`
    // Gives the detail of each open task followed by the labels of its buttons, so that a button
    // too many fails the comparison, too.
    const questions = async () =>
      (await owner.get(paper)).tasks
        .filter(({ status }: Task) => status === 'open')
        .map(({ detail, actions }: Task) => [detail, ...actions.map((action) => action.label)])
    // Renaming a paper is no answer to the question, which has to be still open afterwards.
    await owner.call('PATCH', paper, { title: 'Aufmaß Neubau' })
    // No “Passt so”: with one tap nobody would bill it.
    expect(await questions()).toEqual([
      [expect.stringContaining('Zu welchem Projekt'), 'Ansehen', 'Weglassen'],
    ])
    expect((await answer(document.id)).status).toBe(200)
    expect(await questions()).toEqual([])
  }
})

it('asks the office for the project of a measurement from the web, where nobody can choose one', async () => {
  const { id } = await demoForm('Aufmaß')
  const isAsked = ({ detail }: Task) => detail?.includes('Zu welchem Projekt')
  // Earlier tests leave such questions open, so the test compares with the number before and
  // expects exactly one more.
  const before = (await owner.get('/tasks')).filter(isAsked).length
  const { link } = (await owner.call('POST', `/forms/${id}/public`, { enabled: true })).body
  // The same word finds the project when a member hands the form in. Over the web it has to raise
  // the question all the same.
  const data = { project: 'Lindner', measure_date: '2026-03-02', positions: '2,5 m Wandpaneel' }
  await server.call('POST', `/public/forms${link.slice('/f'.length)}/submissions`, { data })
  expect((await owner.get('/tasks')).filter(isAsked)).toHaveLength(before + 1)
  await owner.call('POST', `/forms/${id}/public`, { enabled: false })
})

it('names the fields that it refuses, and files nothing', async () => {
  const { id, submissions } = await demoForm('Mängelanzeige')
  // Two things are wrong at once: `defect` is missing and the photo has a type that isn't taken.
  // Both have to be named in one answer.
  const refused = await owner.call('POST', `/forms/${id}/submissions`, {
    data: { project: 'Küche', fotos: 'data:image/heic;base64,AAAA' },
  })
  expect(refused.status).toBe(422)
  expect(refused.body.error).toMatchObject({
    code: 'validation_error',
    details: { fields: { defect: 'Bitte ausfüllen.', fotos: expect.stringContaining('JPEG') } },
  })
  // The refused form must not be counted, which the next test relies on with its absolute number.
  expect((await demoForm('Mängelanzeige')).submissions).toBe(submissions)
})

it('takes a published form from strangers, without photos and without robots, until the link ends', async () => {
  const { id } = await demoForm('Mängelanzeige')
  // A member may fill the form in but not publish it; the owner's call after it succeeds.
  expect((await member.call('POST', `/forms/${id}/public`, { enabled: true })).status).toBe(403)
  const { link } = (await owner.call('POST', `/forms/${id}/public`, { enabled: true })).body
  const path = `/public/forms${link.slice('/f'.length)}`
  const info = (await server.call('GET', path)).body
  expect(info).toMatchObject({ title: 'Mängelanzeige', tenantName: 'Tischlerei Kessler' })
  // The schema for strangers has its photo fields taken out, so the public page has none to show.
  expect(info.schema.fields.map(({ type }: FormField) => type)).not.toContain('photo')

  const data = { project: 'Küche', defect: 'Tür klemmt', reported_date: '2026-03-02' }
  // The clientId is the same in each call, so repeated sending has to lead back to the first
  // submission.
  const send = (more: object) =>
    server.call('POST', `${path}/submissions`, { data: { ...data, ...more }, clientId: 'a' })
  // People don't see a field called `website`, and the schema above doesn't ask for one; an answer
  // in it marks a robot and is refused.
  expect((await send({ website: 'http://kauf.example' })).status).toBe(422)
  // The second call is a repetition and is answered with 201 like the first. The count of one
  // below shows that nothing more was filed, and that the robot's attempt wasn't either.
  expect([await send({}), await send({})]).toMatchObject([{ status: 201 }, { status: 201 }])
  expect((await demoForm('Mängelanzeige')).submissions).toBe(1)

  await owner.call('POST', `/forms/${id}/public`, { enabled: false })
  // Reading and sending are both cut off, with the same answer as for a link that doesn't exist.
  expect([(await server.call('GET', path)).status, (await send({})).status]).toEqual([404, 404])
})

it('tells the stand-in, too, of what comes over the web while its publisher is ill', async () => {
  const { id } = await demoForm('Mängelanzeige')
  // `standInFor` is the owner's id, the person to be replaced; the admin, whose id follows,
  // replaces them.
  const [admin, standInFor] = [await archiveOf(server, 'admin'), (await owner.get('/auth/me')).user.id]
  const standInId = (await admin.get('/auth/me')).user.id
  await owner.call('PUT', `/people/${standInFor}/stand-in`, { standInId })
  const report = { kind: 'sick', start: todayIso(), expectedEnd: null }
  const { absence } = (await owner.call('POST', '/absences/sick', report)).body
  const { link } = (await owner.call('POST', `/forms/${id}/public`, { enabled: true })).body
  const data = { project: 'Küche', defect: 'Tür fällt', reported_date: '2026-03-02' }
  await server.call('POST', `/public/forms${link.slice('/f'.length)}/submissions`, { data })
  // The owner published the link and is told in spite of being ill; the admin hears of it in
  // addition. Both look at their latest notification, so nothing may be sent in between.
  for (const told of [owner, admin])
    expect((await told.get('/notifications')).items[0]).toMatchObject({ body: 'Mängelanzeige' })
  // Ends the link and the illness, as later tests need the owner present.
  await owner.call('POST', `/forms/${id}/public`, { enabled: false })
  await owner.call('POST', `/absences/${absence.id}/cancel`, {})
})

const SITE = 'Praxis Lindner'
/**
 * Nine days ahead, so that noteReminders takes it as still to come. Fixed dates in the answers are
 * past and leave no reminder there.
 */
const SOON = addDays(todayIso(), 9)
const SIGNED = { unterschrift_ag: DOT, unterschrift_an: DOT }
// The last column lists the deadlines expected. The defect notice keeps a fixed day that may be
// long past, and its deadline has to exist nevertheless.
it.each<[string, FormValues, string[]]>([
  [
    'Stundenzettel',
    { projekt: SITE, datum: '2026-03-02', mitarbeiter: 'Jonas Brand', taetigkeit: 'Türen' },
    [],
  ],
  [
    'Abnahmeprotokoll',
    {
      ...{ subject: SITE, acceptance_date: '2026-03-02', ergebnis: 'abgenommen mit Vorbehalt', ...SIGNED },
      maengel: [{ mangel: 'Sockelleiste lose', frist: SOON }],
    },
    [SOON],
  ],
  [
    'Mängelanzeige',
    { project: SITE, reported_date: '2026-03-02', defect: 'Riss', fix_by: '2026-03-09' },
    ['2026-03-09'],
  ],
])('files a %s in its project, under its own day, with its deadline', async (name, data, days) => {
  const { id } = await demoForm(name)
  const { body } = await member.call('POST', `/forms/${id}/submissions`, { data })
  const paper = await owner.get(`/documents/${body.document.id}`)
  expect(paper).toMatchObject({ case: { name: SITE }, documentDate: '2026-03-02' })
  // toMatchObject compares the length of arrays, so an empty list here means that the paper must
  // have no deadline at all.
  expect(paper.deadlines).toMatchObject(days.map((dueDate) => ({ dueDate })))
  // Only the defect notice has a `defect`, so for the other two this compares with an empty text
  // and holds in any case.
  expect(paper.deadlines.map(({ title }: { title: string }) => title).join()).toContain(
    String(data.defect ?? ''),
  )
})

it('files what a driver has delivered in the order that it names', async () => {
  const token = await server.openFirm('Probe', 'driver@spedition.example', 'spedition')
  const call = async (method: string, path: string, body?: unknown) =>
    (await server.call(method, path, body, token)).body
  // The project has both a name and a number. The driver writes the number, in lower case, and the
  // paper has to land under the name.
  await call('POST', '/cases', { name: 'Möbel Kraft', number: 'A-4711', kind: 'project' })
  const { id } = (await call('GET', '/forms')).find((form: FormRecord) => form.name === 'Ablieferbestätigung')
  const data = {
    auftrag: 'a-4711',
    ablieferung_datum: '2026-03-02',
    empfaenger: 'Lager',
    unterschrift_empfaenger: DOT,
  }
  const { document } = await call('POST', `/forms/${id}/submissions`, { data })
  expect(document.case?.name).toBe('Möbel Kraft')
})

// The last value is the title of the reminder that the form has to leave; without it, no deadline
// may appear. Each row has a pack of its own, which also keeps the addresses of the firms apart.
it.each<[pack: PackId, form: string, folder: string, answers: FormValues, reminder?: string]>([
  ['bau', 'Nachtrag / Mehrleistung', 'Nachträge', { project: 'HN-AB 12' }],
  ['kfz', 'Mehrkosten-Freigabe', 'Aufträge & Kostenvoranschläge', { kennzeichen: 'HN-AB 12' }],
  ['zeitarbeit', 'Einsatzbeleg (Stunden beim Kunden)', 'Einsatzbelege & Stunden', {}],
  [
    'praxis',
    'Gerätewartung',
    'Geräte & Wartung',
    { geraet: 'Autoklav', next_date: SOON },
    'Nächste Prüfung: Autoklav',
  ],
  [
    'gebaeudereinigung',
    'Begehungsprotokoll',
    'Leistungsnachweise & Begehungen',
    { objekt: 'HN-AB 12', next_date: SOON },
    'Nächste Begehung: HN-AB 12',
  ],
  [
    'privat',
    'Garantie erfassen',
    'Garantie & Kaufbelege',
    { gegenstand: 'Säge', garantie_bis: SOON },
    'Garantie bis: Säge',
  ],
])(
  'files the form of %s, „%s“, where it is looked for, and reminds of what it names',
  async (pack, name, folder, answers, reminder) => {
    const token = await server.openFirm('Probe', `forms@${pack}.example`, pack)
    const call = async (method: string, path: string, body?: unknown) =>
      (await server.call(method, path, body, token)).body
    const { projects, forms } = PACKS[pack]
    const [kind] = projects?.caseKinds ?? []
    // Some packs have no kinds of project. For these no project is made, `kind` is undefined, and
    // the paper is expected to have none.
    if (kind) await call('POST', '/cases', { name: 'HN-AB 12', kind })
    const { id } = (await call('GET', '/forms')).find((form: FormRecord) => form.name === name)
    const schema = forms.find(({ title }) => title === name)!
    // Dates that the row doesn't set are 2 March 2026. That gives the expected documentDate and
    // leaves SOON as the one day to be reminded of.
    const data = normalizeFormValues(schema, { ...answersTo(schema), ...answers })
    const { document } = await call('POST', `/forms/${id}/submissions`, { data })
    const paper = await call('GET', `/documents/${document.id}`)
    expect([paper.folder.name, paper.case?.name, paper.documentDate]).toEqual([
      folder,
      kind && 'HN-AB 12',
      '2026-03-02',
    ])
    expect(paper.deadlines).toMatchObject(reminder ? [{ title: reminder, dueDate: SOON }] : [])

    // The day stands on the paper as a fact. Correcting it by a week has to move the existing
    // deadline; a list with two entries would fail.
    const named = paper.facts.find(({ valueDate }: Fact) => valueDate === SOON)
    if (!reminder) return
    const corrected = addDays(SOON, 7)
    await call('PATCH', `/facts/${named.id}`, { valueText: formatIsoDate(corrected) })
    const { deadlines } = await call('GET', `/documents/${document.id}`)
    expect(deadlines).toMatchObject([{ title: reminder, dueDate: corrected }])
  },
)

// An empty title means that no task is expected. “Keine Schmerzmittel mehr” is something to do,
// though it begins like “Keine offenen Aufgaben.”, which isn't. A plain “Keine” as handover is
// left out of the detail, and a remark on a delivery without complaint raises no task.
it.each<[pack: PackId, form: string, answers: FormValues, title: string, detail: string]>([
  [
    'pflege',
    'Schichtübergabe Pflege',
    { klient: 'KLI-0002', offen: 'Keine Schmerzmittel mehr' },
    'Für die nächste Schicht: KLI-0002',
    'Keine Schmerzmittel mehr · Jonas',
  ],
  ['pflege', 'Schichtübergabe Pflege', { klient: 'KLI-0002', offen: 'Keine offenen Aufgaben.' }, '', ''],
  [
    'sicherheitsdienst',
    'Schichtbericht',
    { objekt: 'Lager Nord', vorfall: 'Vorfall', vorfall_text: 'Zaun offen', uebergabe: 'Keine' },
    'Klären: Lager Nord',
    'Vorfall · Zaun offen · Jonas',
  ],
  [
    'sicherheitsdienst',
    'Schichtbericht',
    { objekt: 'Lager Nord', vorfall: 'Vorfall', vorfall_text: 'Zaun offen', uebergabe: 'Tor 3 prüfen' },
    'Klären: Lager Nord',
    'Vorfall · Zaun offen · Tor 3 prüfen · Jonas',
  ],
  [
    'gebaeudereinigung',
    'Begehungsprotokoll',
    { objekt: 'Rathaus', bereiche: [{ note: 'mangelhaft' }] },
    'Klären: Rathaus',
    'mangelhaft',
  ],
  [
    'kfz',
    'Mehrkosten-Freigabe',
    { kunde: 'Familie Reinders', zusatz: 'Schweller schweißen', zustimmung: 'Abgelehnt' },
    'Klären: Familie Reinders',
    'Abgelehnt · Schweller schweißen · Jonas',
  ],
  [
    'spedition',
    'Ablieferbestätigung',
    { auftrag: 'A-4711', ohne_beanstandung: false, bemerkung: '2 Paletten gebrochen' },
    'Klären: A-4711',
    'Vorbehalt · 2 Paletten gebrochen',
  ],
  ['spedition', 'Ablieferbestätigung', { ohne_beanstandung: true, bemerkung: 'Tor 3' }, '', ''],
  [
    'apotheke',
    'Chargenrückruf bearbeiten',
    { artikel: 'Ibu 400', erledigt: false },
    'Charge aussondern: Ibu 400',
    'Jonas',
  ],
  ['apotheke', 'Chargenrückruf bearbeiten', { artikel: 'Ibu 400', erledigt: true }, '', ''],
])(
  'leaves on Heute what %s, „%s“, asks others to do, if anything (%#)',
  async (pack, name, answers, title, detail) => {
    // Several rows use the same pack, so a random part keeps the address of each firm's owner
    // unique.
    const token = await server.openFirm('Probe', `${randomUUID()}@${pack}.example`, pack)
    const call = async (method: string, path: string, body?: unknown) =>
      (await server.call(method, path, body, token)).body
    const { id, schema } = (await call('GET', '/forms')).find((form: FormRecord) => form.name === name)
    // `mitarbeiter` comes last and replaces the generated answer; the details in the table that
    // end in “Jonas” depend on it.
    const data = normalizeFormValues(schema, { ...answersTo(schema), ...answers, mitarbeiter: 'Jonas' })
    const { document } = await call('POST', `/forms/${id}/submissions`, { data })
    // The list for the day may hold other tasks of a new firm, so it is narrowed to this paper.
    const { needsYou } = await call('GET', '/today')
    expect(needsYou.filter((task: Task) => task.document?.id === document.id)).toMatchObject(
      title ? [{ title, detail }] : [],
    )
  },
)

it('leaves an order to whoever has approved it, and to nobody if it is refused', async () => {
  const admin = await archiveOf(server, 'admin')
  const { id } = await demoForm('Materialbestellung')
  // Files an order, lets the admin decide and returns four lists of titles: the open tasks of
  // admin, owner and member, then the firm's deadlines for this paper.
  const tasksAfter = async (actionId: string) => {
    const data = { project: 'Neubau', besteller: 'Jonas Brand', positionen: '2 Platten', wunschtermin: SOON }
    const { document } = (await member.call('POST', `/forms/${id}/submissions`, { data })).body
    const open = async ({ get }: Archive): Promise<Task[]> =>
      (await get('/tasks')).filter((task: Task) => task.document?.id === document.id)
    // The rest has to be empty: the admin gets exactly one task before deciding, and nothing to
    // order yet.
    const [request, ...others] = await open(admin)
    expect([request, others]).toMatchObject([
      { kind: 'approve', detail: 'Freigabe Bauleitung · 2 Platten · Jonas Brand' },
      [],
    ])
    await admin.call('POST', `/tasks/${request!.id}/action`, { actionId })
    const left = await Promise.all([admin, owner, member].map(open))
    const days = (await owner.get('/deadlines')).filter((one: Deadline) => one.document?.id === document.id)
    return [...left, days].map((all) => all.map(({ title }: { title: string }) => title))
  }
  const delivery = 'Gewünschter Liefertermin: Neubau'
  // Once approved, the ordering falls to the admin who decided, not to the owner as well, and the
  // delivery day stays as a deadline.
  expect(await tasksAfter('approve')).toEqual([['Bestellen: Neubau'], [], [], [delivery]])
  // A refusal takes the delivery day away together with the task, since nothing will be delivered.
  expect(await tasksAfter('reject')).toEqual([[], [], [], []])
})

it('leaves the work that a form asks for to the firm, not to a customer who reads its project’s papers', async () => {
  const guest = await archiveOf(server, 'guest')
  const project = await owner.folder('Küche Hofer')
  const people = await Promise.all([owner, guest].map(async ({ get }) => (await get('/auth/me')).user.id))
  // From here on the owner and the guest are the ones who may open the folder, so the guest could
  // be picked if reading rights alone decided.
  await owner.call('PUT', `/folders/${project.id}/rights`, { mode: 'people', people })
  const { id } = await create(DAMAGE_REPORT_FORM)
  const data = { ...answersTo(DAMAGE_REPORT_FORM), project: project.name }
  const { document } = (await owner.call('POST', `/forms/${id}/submissions`, { data })).body
  // Proves the premise: the guest really can read the paper. Without this, having no task would
  // say nothing.
  expect((await guest.call('GET', `/documents/${document.id}`)).status).toBe(200)
  const asked = async ({ get }: Archive) =>
    (await get('/tasks')).filter((task: Task) => task.document?.id === document.id).length
  expect(await Promise.all([owner, guest].map(asked))).toEqual([1, 0])
  await owner.call('PUT', `/folders/${project.id}/rights`, { mode: 'inherit' })
})

it('reminds of the points of a meeting until the next one, and of that', async () => {
  const schema = PACKS.architektur.forms.find(({ title }) => title === 'Baubesprechungsprotokoll')!
  const { id } = await create(schema)
  // Both protocols are filed in this project. settleLast closes the points of a meeting only if
  // the earlier paper has the same caseId.
  const [{ id: caseId }] = await owner.get('/cases')
  // `bis` is the day of the single point, `next_date` that of the next meeting. The calls have to
  // be awaited one after the other, as the second paper settles what the first one asked for.
  const hold = async (meeting_date: string, bis: string, next_date: string) => {
    const punkte = [{ thema: 'Geländer', wer: 'Jonas', bis }]
    const data = { project: 'Villa', participants: 'Alle', meeting_date, punkte, next_date }
    expect((await owner.call('POST', `/forms/${id}/submissions`, { caseId, data })).status).toBe(201)
  }
  await hold(addDays(todayIso(), -7), SOON, todayIso())
  // Settles both deadlines of the first protocol. Its point is closed because a new meeting took
  // place in the same project. Its next meeting was due today: 7 days have passed since the first
  // paper and 0 remain, and 7 > 0.
  await hold(todayIso(), addDays(SOON, 1), SOON)
  const open = (await owner.get('/deadlines')).filter(({ title }: { title: string }) =>
    /Geländer|Besprechung/.test(title),
  )
  // What is left comes from the second protocol, the sooner day first. The point belongs to the
  // colleague named under `wer`; the meeting stays with the sender.
  expect(open).toMatchObject([
    { title: 'Nächste Besprechung: Villa', dueDate: SOON, owner: { name: 'Miriam Kessler' } },
    {
      title: 'Baubesprechungsprotokoll: Geländer, Jonas',
      dueDate: addDays(SOON, 1),
      owner: { name: 'Jonas Brand' },
    },
  ])
  expect((await member.get('/notifications')).items).toContainEqual(
    expect.objectContaining({ title: 'Miriam Kessler gibt Dir eine Frist' }),
  )
})

it('reminds of the day on which a guard’s pass ends, and of the next course and check', async () => {
  const token = await server.openFirm('Wache', 'guard@sicherheit.example', 'sicherheitsdienst')
  const call = async (method: string, path: string, body?: unknown) =>
    (await server.call(method, path, body, token)).body
  const { id, schema } = (await call('GET', '/forms')).find(
    (form: FormRecord) => form.name === 'Nachweise Wachperson',
  )
  // Both proofs are dated today, so their own days lead nowhere; PROOFS adds 23 months to the
  // course and 57 to the check.
  const course = todayIso()
  const proofs = { erste_hilfe_am: course, zuverlaessigkeit_am: course }
  const pass = { mitarbeiter: 'Jonas Brand', bewacher_id: '4711', dienstausweis_bis: SOON, ...proofs }
  await call('POST', `/forms/${id}/submissions`, {
    data: normalizeFormValues(schema, { ...answersTo(schema), ...pass }),
  })
  // The pass ends on a day that is taken as it stands, with no months added. Three entries are
  // expected and no more, so the fixed dates in the other answers must not be reminded of.
  expect(await call('GET', '/deadlines')).toMatchObject([
    { title: 'Dienstausweis gültig bis: 4711, Jonas Brand', dueDate: SOON },
    { title: 'Erste-Hilfe-Fortbildung fällig: 4711, Jonas Brand', dueDate: addMonths(course, 23) },
    { title: 'Prüfung der Zuverlässigkeit fällig: 4711, Jonas Brand', dueDate: addMonths(course, 57) },
  ])
})

it('files a garage’s order at the car that bears the plate', async () => {
  const token = await server.openFirm('Werkstatt', 'garage@kfz.example', 'kfz')
  const call = async (method: string, path: string, body?: unknown) =>
    (await server.call(method, path, body, token)).body
  const [kind] = PACKS.kfz.projects!.caseKinds
  // A project named like the customer is there to mislead: the order names this customer, too, but
  // the plate has to win.
  await call('POST', '/cases', { name: 'Emre Yildiz', kind })
  const { id: caseId } = await call('POST', '/cases', { name: 'Passat', kind })
  await call('PATCH', `/cases/${caseId}`, { meta: { details: { kennzeichen: 'HN-AB 77' } } })
  const { id } = (await call('GET', '/forms')).find((form: FormRecord) => form.name === 'Werkstattauftrag')
  const schema = PACKS.kfz.forms.find(({ title }) => title === 'Werkstattauftrag')!
  // Written otherwise than in the project: `plate` drops spaces and hyphens and ignores case, so
  // both become `hnab77`. projectOf asks carOf before it looks for names, which is why the
  // customer's project isn't taken.
  const answers = { kunde: 'Emre Yildiz', kennzeichen: 'hn ab77' }
  const data = normalizeFormValues(schema, { ...answersTo(schema), ...answers })
  const { document } = await call('POST', `/forms/${id}/submissions`, { data })
  expect(await call('GET', `/documents/${document.id}`)).toMatchObject({ case: { id: caseId } })
})

it('is done with the last check once the same thing has had the next one of its kind', async () => {
  const token = await server.openFirm('Wartung', 'upkeep@elektro.example', 'elektro')
  const call = async (method: string, path: string, body?: unknown) =>
    (await server.call(method, path, body, token)).body
  const forms: FormRecord[] = await call('GET', '/forms')
  // Each answer can be overridden by the caller. The project is the same throughout, so the titles
  // of the deadlines differ just by the thing and the kind of work.
  const note = (name: string, answers: FormValues) => {
    const { id, schema } = forms.find((form) => form.name === name)!
    const data = normalizeFormValues(schema, { ...answersTo(schema), project: 'Familie Huber', ...answers })
    return call('POST', `/forms/${id}/submissions`, { data })
  }
  // Unless told otherwise, the next service is a year after SOON and so falls outside the list
  // that is checked at the end.
  const serviced = (anlage: string, wartungsdatum: string, naechste_wartung = addDays(SOON, 365)) =>
    note('Wartungsprotokoll', { anlage, wartungsdatum, naechste_wartung })
  const checked = (pruefart: string, pruefdatum: string) =>
    note('Prüfprotokoll Elektro', { anlage: 'Keller', pruefart, pruefdatum, naechste_pruefung: SOON })

  // The two days are 365 days apart, and from the later one to SOON it is 314. As 365 > 314, more
  // than half of the time is over and a paper of the later day settles one of the former.
  const [former, latest] = [addDays(todayIso(), -670), addDays(todayIso(), -305)]
  await serviced('Wärmepumpe', former, SOON)
  for (const day of [former, addDays(former, 1)]) await serviced('Lüftung', day, SOON) // two of one name
  // Two units share this name, filed one day apart. The second didn't settle the first, as 1 day
  // is less than the 678 left. This later paper settles just one of them, so one stays open.
  await serviced('Lüftung', latest)
  await serviced('Wärmepumpe', latest)
  const started = {
    anlage_art: 'Wallbox',
    seriennummer: '4711',
    ibn_datum: former,
    naechste_wartung: SOON,
  }
  await note('Inbetriebnahmeprotokoll', started)
  // The service names the thing under `anlage`, the start-up under `anlage_art`. The titles still
  // agree, and a serial number on one paper alone doesn't tell them apart, so the first service is
  // settled.
  await serviced('Wallbox', latest)
  for (const ibn_datum of [former, latest])
    // two heat pumps, and the plates of neither could be read
    await note('Inbetriebnahmeprotokoll', {
      ...{ anlage_art: 'Wärmepumpe', seriennummer: '', ibn_datum },
      naechste_wartung: SOON,
    })
  // The same place and the same title, but another `pruefart`: neither check settles the other,
  // and both remain in the list.
  await checked('E-Check', former)
  await checked('Geräteprüfung (DIN VDE 0701-0702)', latest)
  await serviced('Aufzug', former, SOON)
  await serviced('Aufzug', latest, '') // a repair: its service is still to come
  // Compares the titles alone, for the deadlines share the day SOON. A title that appears twice
  // stands for two deadlines left open.
  const open = (await call('GET', '/deadlines')).filter(({ dueDate }: Deadline) => dueDate === SOON)
  expect(open.map(({ title }: Deadline) => title).toSorted()).toEqual([
    'Nächste Prüfung: Familie Huber, Keller',
    'Nächste Prüfung: Familie Huber, Keller',
    'Nächste Wartung: Familie Huber, Aufzug',
    'Nächste Wartung: Familie Huber, Lüftung',
    'Nächste Wartung: Familie Huber, Wärmepumpe',
    'Nächste Wartung: Familie Huber, Wärmepumpe',
  ])
})

it('files a protocol where all find it, or in its project where only some may see that', async () => {
  const token = await server.openFirm('Probe', 'geschlossen@elektro.example', 'elektro')
  const call = async (method: string, path: string, body?: unknown) =>
    (await server.call(method, path, body, token)).body
  const { id: caseId } = await call('POST', '/cases', { name: 'Villa am See' })
  const forms: FormRecord[] = await call('GET', '/forms')
  // Hands the form in, with or without a project, and returns the name of the folder in which the
  // paper ended up.
  const filed = async (title: string, of: object) => {
    const { id, schema } = forms.find(({ name }) => name === title)!
    const data = normalizeFormValues(schema, answersTo(schema))
    const { document } = await call('POST', `/forms/${id}/submissions`, { data, ...of })
    return (await call('GET', `/documents/${document.id}`)).folder.name
  }
  expect(await filed('Prüfprotokoll Elektro', { caseId })).toBe('Prüfungen & Wartung')
  expect(await filed('Regiebericht', {})).toBe('Eingang') // where it waits for its project
  const folder = (await call('GET', '/folders')).find((one: Folder) => one.name === 'Villa am See')
  await call('PUT', `/folders/${folder.id}/rights`, { mode: 'admins' })
  // The same call as the first one gives another folder now that the project is closed to others:
  // the paper stays within the project instead of going where the whole firm would find it.
  expect(await filed('Prüfprotokoll Elektro', { caseId })).toBe('Inbetriebnahme & Prüfungen')
})

it('takes a form of the firm’s own that only bears the name of one with consequences', async () => {
  const [project] = await owner.get('/cases')
  // A single text field, so the days, signatures and rows that the pack's form of the same name
  // asks for are all absent. Filing has to cope with that and answer 201.
  const fields: FormField[] = [{ key: 'subject', label: 'Leistung', type: 'text' }]
  for (const title of ['Abnahmeprotokoll', 'Geräte- und Fahrzeugprüfung']) {
    const { body: form } = await owner.call('POST', '/forms', { name: title, schema: { title, fields } })
    const sent = { caseId: project.id, data: { subject: 'Türen' } }
    expect((await owner.call('POST', `/forms/${form.id}/submissions`, sent)).status).toBe(201)
  }
})
