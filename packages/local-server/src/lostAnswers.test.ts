/*
 * Runs calls of the web client against a real local server and checks what a repeat does after the
 * first try failed. Two tables list the calls: one holds plain arguments, the other builds them
 * from what the server already has. `tablesOf` signs a demo person in, points the client at the
 * server and hands out a `fetch` that drops one answer. If the server did the work and only its
 * answer was lost, the repeat must not do it again, unless the content has changed since. If the
 * request never arrived, the repeat must not take something similar for its own. All tests share
 * one server, so later ones see what earlier ones made.
 */
import { addDays, todayIso } from '@vandrel/shared'
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest'
import { demoPassword, demoPeople } from './accounts/demoPeople'
import { sampleForm, sampleLetter } from './testing/sampleFiles'
import { startTestServer, type DemoCaller, type TestServer } from './testing/startTestServer'

/**
 * The client is loaded from its source folder next to this package, relative to this test and not
 * to the working directory.
 */
const API = new URL('../../web/src/api/', import.meta.url)
/**
 * The path is known only at run time; the marker keeps Vite from warning that it cannot analyse
 * the import. Importing the same address again gives the same module, so its state lasts from one
 * test to the next.
 */
const ofClient = (file: string) => import(/* @vite-ignore */ new URL(file, API).href)

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
// Has to run between tests: `tablesOf` keeps the `fetch` it finds as the real one, so a stub left
// over would be wrapped by the next and would go on dropping an answer.
afterEach(() => vi.unstubAllGlobals())
afterAll(() => server.stop())

/**
 * Worked out once when the module loads, so all rows agree on the day. On 2026-03-02 it is
 * 2026-04-11, and the vacation that ends six days later ends on 2026-04-17.
 */
const soon = addDays(todayIso(), 40)
/**
 * The fields that the `hvApi` and `landlordApi` rows have in common; each spreads them and adds
 * its own.
 */
const unit = {
  objekt: 'Ahornweg 3',
  einheit: 'EG',
  mieter: 'Ida Thal',
  email: null,
  flaeche: 61.5,
  personen: 2,
}
/** A single pixel. */
const PHOTO =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

/* eslint-disable @typescript-eslint/no-explicit-any -- answers as they are */
type Get = (path: string) => Promise<any>
/**
 * The body is typed as any object because `uploaded` passes a `FormData` and the others pass plain
 * data.
 */
type Make = (path: string, body: object) => Promise<any>
/* eslint-enable */

/** The arguments that follow the body tell what the screen knows. */
const calls: [table: string, call: string, person: DemoCaller, ...args: unknown[]][] = [
  ['todosApi', 'create', 'owner', { title: 'Leim kaufen' }],
  [
    'kanzleiApi',
    'ausgangskontrolleFesthalten',
    'lawyer',
    { day: todayIso(), note: 'Geht heute noch hinaus' },
    'Helene Brandt',
  ],
  [
    'accountsApi',
    'accountsApi.createAccount',
    'owner',
    { name: 'Anna Roth', loginName: 'kessler.anna.roth', role: 'member' },
  ],
  [
    'dmsApi',
    'createOnboarding',
    'owner',
    { personName: 'Nele Amsel', startDate: soon, email: null, uploadLink: true },
  ],
  ['notesApi', 'createNotebook', 'owner', { name: 'Messe' }],
  ['teamApi', 'createChannel', 'owner', { kind: 'team', name: 'Messe', topic: '', memberIds: [] }],
  ['api', 'cases.create', 'owner', { name: 'Umbau Nord', kind: 'project' }],
  ['api', 'editorDocs.create', 'owner', { title: 'Brief an Nord', kind: 'letter', caseId: null }],
  [
    'mailApi',
    'createDraft',
    'owner',
    { to: 'nord@post.example', subject: 'Termin', body: 'Passt der\nMontag?' },
  ],
  ['recordsApi', 'create', 'director', { kind: 'kind', name: 'Ida Thal', birthDate: null }],
  [
    'recordsApi',
    'createRound',
    'director',
    { kind: 'lesebestaetigung', title: 'Ausflug', text: '', dueDate: soon, amount: null, group: null },
    [],
  ],
  ['officeApi', 'createKind', 'owner', { name: 'Prüfbericht', keywords: ['prüfung'], fields: [] }],
  [
    'calendarApi',
    'events.create',
    'owner',
    {
      title: 'Aufmaß Nord',
      allDay: false,
      start: `${soon}T09:00`,
      end: `${soon}T10:00`,
      location: null,
      caseId: null,
      attendees: [],
      reminderMinutes: null,
      recurrence: 'none',
      recurrenceUntil: null,
      outlook: false,
    },
  ],
  ['absencesApi', 'create', 'owner', { kind: 'vacation', start: soon, end: addDays(soon, 6), note: 'Umzug' }],
  ['absencesApi', 'reportSick', 'member', { kind: 'sick', start: todayIso(), expectedEnd: null }],
  ['api', 'deadlines.create', 'owner', { title: 'Einspruch', dueDate: soon, kind: 'objection' }, []],
  ['ablageApi', 'ablageApi.folders.create', 'owner', { name: 'Messe', icon: 'folder', color: 'blue' }],
  [
    'ablageApi',
    'ablageApi.dropzones.create',
    'owner',
    { name: 'Messe', icon: 'inbox', color: 'blue', presets: {}, rules: [], folderId: null },
  ],
  ['inventoryApi', 'inventoryApi.create', 'owner', { name: 'Tauchsäge', kind: 'tool', fromDocumentId: null }],
  ['hvApi', 'create', 'director', { ...unit, mea: null, einzug: soon, auszug: null }],
  [
    'hvApi',
    'craftsmanOrdersApi.create',
    'director',
    { objekt: 'Ahornweg 3', einheit: null, handwerker: 'Elektro Wolff', beschreibung: '', schaetzung: 120 },
  ],
  [
    'landlordApi',
    'create',
    'director',
    { ...unit, beginn: soon, kaltmiete: 800.125, vorauszahlung: 0, mietart: 'fest', kautionGetrennt: false },
  ],
  [
    'landlordApi',
    'draft',
    'director',
    {
      betreff: 'Nebenkosten',
      text: 'Guten Tag Ida Thal,\n\nHaus: 80 €\nIhr Anteil: 20 €',
      empfaenger: 'Ida Thal',
      anlass: 'Nebenkosten 2025',
    },
  ],
  [
    'api',
    'workflows.create',
    'owner',
    {
      name: 'Große Rechnungen',
      description: 'Erst zu mir',
      definition: {
        trigger: { event: 'document.filed' },
        steps: [{ kind: 'approval', label: 'Miriam', role: 'owner' }],
      },
      enabled: false,
    },
  ],
  [
    'api',
    'forms.create',
    'owner',
    {
      name: 'Schlüsselausgabe',
      description: 'Wer hat welchen?',
      schema: {
        title: 'Schlüsselausgabe',
        fields: [{ key: 'schluessel', label: 'Schlüssel', type: 'text', required: true }],
      },
    },
  ],
  [
    'mailApi',
    'rules.create',
    'owner',
    {
      name: 'Bescheide',
      enabled: true,
      outlookFolderId: null,
      outlookFolderName: null,
      senderPattern: '@stadt.example',
      subjectContains: null,
      scope: 'all',
      targetFolderId: null,
      targetCaseId: null,
      tags: ['Steuer'],
    },
  ],
  ['peopleApi', 'createGroup', 'owner', { name: 'Montage', userIds: [] }],
  [
    'actionsApi',
    'create',
    'owner',
    {
      title: 'Wochenbericht',
      description: 'Was war los?',
      icon: 'bolt',
      category: 'eigene',
      prompt: 'Schreib einen Wochenbericht für {projekt}',
      inputs: [{ kind: 'project', key: 'projekt', label: 'Projekt ', required: true }], // as phones type it,
      offline: false,
      schedulable: false,
      shared: false,
      basedOn: null,
    },
  ],
  [
    'schedulesApi',
    'create',
    'owner',
    {
      name: 'Wochenblick',
      prompt: 'Was steht an?',
      actionId: null,
      inputs: {},
      cadence: { kind: 'weekly', weekday: 1, time: '07:00' },
      pendroId: null,
      enabled: true,
      readAloud: false,
    },
  ],
]

/**
 * Gives the first filed PDF among at most 50 documents, or undefined if there is none. It asks
 * anew on each call, so documents made by earlier tests can change which one it is. `isPdf` may
 * stand below because it is read only when this runs.
 */
const paper = async (get: Get) => (await get('/documents?limit=50')).items.find(isPdf)
const isPdf = ({ mime, status }: { mime: string; status: string }) =>
  mime === 'application/pdf' && status === 'filed'
const isCustom = ({ kind }: { kind: string }) => kind === 'custom'
/**
 * The list serves only to find an id; the record itself is then read in full, because the client's
 * calls take the whole record as their first argument.
 */
const child = async (get: Get) => get(`/akten/${(await get('/akten?kind=kind')).items[0].id}`)
/**
 * Any project will do here, including one that an earlier row has made. Calls that need recorded
 * work use `builtSite`, which goes by name.
 */
const site = async (get: Get) =>
  (await get('/cases')).find(({ kind }: { kind: string }) => kind === 'project').id
/** Without a project it is the owner's alone until it is filed. */
async function uploaded(
  make: Make,
  name: string,
  bytes: Uint8Array<ArrayBuffer>,
  caseId = '',
): Promise<string> {
  // Goes through `make` and not through the client, so the upload is finished before any answer is
  // dropped and does not count among the calls under test.
  const form = new FormData()
  form.append('caseId', caseId)
  form.append('file', new File([bytes], name))
  return (await make('/documents', form)).document.id
}
/** With a diary and measured work. */
const builtSite = async (get: Get) =>
  (await get('/cases')).find(({ name }: { name: string }) => name === 'Praxis Lindner').id
/**
 * Returns the whole message, not its id, since `action` is given the message. It is the first one
 * of kind `user` in the first channel.
 */
const talk = async (get: Get) =>
  (await get(`/team/channels/${(await get('/team/channels')).channels[0].id}/messages`)).items.find(
    ({ kind }: { kind: string }) => kind === 'user',
  )

/** Calls about something that is there already. */
const callsAbout: [
  table: string,
  call: string,
  person: DemoCaller,
  args: (get: Get, make: Make) => Promise<unknown[]>,
][] = [
  ['notesApi', 'createSection', 'owner', async (get) => [(await get('/notebooks'))[0].id, { name: 'Messe' }]],
  [
    'notesApi',
    'addFile',
    'owner',
    async (get) => [
      (await get('/notes')).items[0].id,
      { fileName: 'Liste.txt', mime: 'text/plain', dataBase64: btoa('Leim, Schrauben') },
    ],
  ],
  [
    'docRecordApi',
    'uploadVersion',
    'owner',
    async (get) => [(await paper(get)).id, new File(['Neu'], 'Neu.txt')],
  ],

  [
    'api',
    'tasks.action',
    'owner',
    async (get) => [(await get('/tasks')).find(isCustom).id, { actionId: 'done' }],
  ],
  [
    'docRecordApi',
    'trashDocument',
    'owner',
    async (get) => [(await get('/documents?limit=50')).items.at(-1).id, ''],
  ],
  ['docRecordApi', 'setLegalHold', 'owner', async (get) => [(await paper(get)).id, 'Rechtsstreit']],
  [
    'filingApi',
    'addStamp',
    'owner',
    async (get) => [(await paper(get)).id, { kind: 'paid' }, [], (await get('/auth/me')).user.name],
  ],
  ['chatApi', 'addNote', 'owner', async (get) => [(await paper(get)).id, 'Stimmt das?', []]],
  ['teamApi', 'action', 'owner', async (get) => [await talk(get), { action: 'task', title: 'Griffe holen' }]],
  [
    'teamApi',
    'action',
    'owner',
    async (get) => [await talk(get), { action: 'deadline', title: 'Griffe zahlen', dueDate: soon }],
  ],
  [
    'teamApi',
    'leave',
    'owner',
    async (_get, make) => [
      (await make('/team/channels', { kind: 'team', name: 'Umzug', memberIds: [] })).channel.id,
    ],
  ],
  ['inboundMailApi', 'create', 'owner', async (get) => [(await get('/dropzones'))[0].id]],
  [
    'recordsApi',
    'addPhoto',
    'director',
    async (get) => [await child(get), { image: PHOTO, title: 'Turm', note: '', date: todayIso() }],
  ],
  [
    'recordsApi',
    'addEntry',
    'director',
    async (get) => [
      await child(get),
      { kind: 'beobachtung', title: 'Turm', date: todayIso(), note: 'Baut hoch' },
    ],
  ],
  [
    'api',
    'editorDocs.export',
    'owner',
    async (_get, make) => [(await make('/editor-docs', { title: 'Brief' })).id],
  ],
  [
    'mailRoomApi',
    'startUmlauf',
    'director',
    async (get, make) => [
      (await make('/editor-docs', { title: 'Bescheid' })).id,
      (await get('/groups')).items.slice(0, 1).map(({ id }: { id: string }) => ({ kind: 'group', id })),
    ],
  ],
  [
    'bauApi',
    'createNotice',
    'owner',
    async (get) => [await site(get), { kind: 'behinderung', text: 'Kein Strom', location: null }, []],
  ],
  [
    'scanProtocolApi',
    'create',
    'owner',
    async (get) => [
      {
        name: 'Stapel 1',
        documentIds: [(await paper(get)).id],
        paperPages: 1,
        checks: {},
        deviations: 'Ein Deckblatt fehlt',
        paperAfter: 'aufbewahren',
        destroyAfter: null,
      },
    ],
  ],
  [
    'editorDocsApi',
    'serialCreate',
    'owner',
    async (_get, make) => [
      (await make('/editor-docs', { title: 'Einladung {{name}}', kind: 'letter' })).id,
      { partyIds: [], rows: [{ name: 'Ida Thal' }, { name: 'Nele Amsel' }] },
      true,
      [{ name: 'Ida Thal' }, { name: 'Nele Amsel' }],
    ],
  ],
  [
    'editorDocsApi',
    'fileWithEvidence',
    'owner',
    async (get, make) => [
      (await make('/editor-docs', { title: 'Mängelrüge', kind: 'letter' })).id,
      [(await paper(get)).id],
    ],
  ],
  [
    'pdfFormApi',
    'fill',
    'owner',
    async (_get, make) => [
      await uploaded(make, 'Antrag.pdf', await sampleForm()),
      { Firma: 'Kessler' },
      false,
    ],
  ],
  [
    'officeApi',
    'fill',
    'owner',
    async (_get, make) => [
      await uploaded(make, 'Angebot.docx', sampleLetter()),
      { partyId: null, values: { preis: '80 €' } },
    ],
  ],
  [
    'bauApi',
    'exportMonth',
    'owner',
    async (get) => [await builtSite(get), addDays(todayIso(), -4).slice(0, 7)],
  ],
  [
    'bauApi',
    'billingFromAufmass',
    'owner',
    async (get) => {
      // The client gets the offer and the measured net sum as the server reports them at this
      // moment, just as a screen that shows them would pass them on.
      const { offerId, progress } = await get(`/bau/projects/${await builtSite(get)}/aufmass`)
      return [offerId, 'abschlagsrechnung', progress.measuredNet]
    },
  ],
  [
    'invoiceApi',
    'dunning.draft',
    'owner',
    async (_get, make) => {
      const positions = [{ description: 'Regal', quantity: 2, unit: 'Stk', unitPrice: 500 }]
      // Both days lie in the past, the service 60 days back and the due date 30 days back, so the
      // invoice is already overdue when the draft is asked for.
      const [serviceDate, dueDate] = [addDays(todayIso(), -60), addDays(todayIso(), -30)]
      const meta = { recipient: 'Anna Hofer\nRebenweg 18', serviceDate, dueDate, positions }
      const { id } = await make('/editor-docs', { kind: 'invoice', meta })
      // The invoice has to be finalized first, as only that answer names its PDF. The reminder is
      // drafted from the id of this document, not from that of the editor document.
      return [(await make(`/invoices/${id}/finalize`, {})).doc.billing.pdfDocumentId]
    },
  ],
  [
    'ablageApi',
    'ablageApi.folders.fields.create',
    'owner',
    async (get) => [(await get('/folders'))[0].id, { label: 'Gewerk', type: 'text' }],
  ],
]

/** The client of somebody who is signed in. `loseAnswer` loses that of the next call that makes something. */
async function tablesOf(person: DemoCaller, table: string) {
  const { user, tenant, token } = await server.login(demoPeople[person].login, demoPassword)
  // The order of the files must match the order of the names on the left. Beside the table's
  // module these are the three that hold the client's address, token and session owner.
  const [{ setApiBaseUrl }, { setToken }, { setSessionOwner }, tables] = await Promise.all(
    ['serverAddress.ts', 'token.ts', 'session.ts', `tables/${table}.ts`].map(ofClient),
  )
  // These three must be set before the first call of the client. Its modules outlive a test, so
  // they also replace the person of the test before.
  setApiBaseUrl(server.url)
  setToken(token)
  setSessionOwner({ userId: user.id, tenantId: tenant.id })

  const sent: string[] = []
  // Kept before the stub goes in; inside the stub, the global `fetch` would be the stub itself and
  // would call itself without end.
  const reach = fetch
  const loseAnswer = () =>
    vi.stubGlobal('fetch', async (url: string, init: RequestInit = {}) => {
      // The real request is awaited before anything is thrown, so the server has finished its work
      // and only the client does not learn of it.
      const answer = await reach(url, init)
      // `push` returns the new length, so only the first POST yields 1 and fails. Each later one
      // gets its answer. The error has the same type and text as the one Node's `fetch` throws
      // when the network fails.
      if (init.method === 'POST' && sent.push(`${answer.status} ${url}`) === 1)
        throw new TypeError('fetch failed')
      return answer
    })
  const get: Get = async (path) => (await server.call('GET', path, undefined, token)).body
  const make: Make = async (path, body) => (await server.call('POST', path, body, token)).body
  // Walks a dotted name. `create` is found among the members of the table's own object, while
  // `accountsApi.createAccount` starts at an export of the module. An export wins over a member of
  // the same name. The function comes back on its own, so it is called without `this`.
  const find = (name: string) =>
    name.split('.').reduce((part, key) => part[key], { ...tables[table], ...tables })
  return { find, get, make, sent, loseAnswer }
}

// Rows of both tables run through the same test. What follows the person is either the arguments
// themselves or one function that builds them.
it.each([...calls, ...callsAbout])(
  'makes nothing twice when an answer gets lost: %s.%s',
  async (table, name, person, ...given) => {
    const { find, get, make, sent, loseAnswer } = await tablesOf(person, table)
    const [first] = given
    // Built once and before `loseAnswer`: both presses then send the same arguments, and nothing
    // that is made for the set-up uses up the one lost answer.
    const args = typeof first === 'function' ? await first(get, make) : given
    const press = () => find(name)(...args)
    loseAnswer()
    // Presses a second time only if the first press rejects; a client that finds its result by
    // itself within the first press passes as well. A second failure fails the test.
    expect(await press().catch(press)).toBeTruthy()
    // The first POST must have been accepted. Had the server refused it, nothing would have been
    // made and the count below would prove nothing.
    expect(sent[0]).toMatch(/^20/)
    // `slice(4)` cuts off the status and its space, so `201 …/notes` and `200 …/notes` count as
    // the same address. A repeat may send POSTs elsewhere, but a second one to the first address
    // makes the count 2 and fails.
    expect(sent.filter((call) => call.slice(4) === sent[0]!.slice(4))).toHaveLength(1)
  },
)

/**
 * Calls whose first argument is the id of a letter and whose result depends on what the letter
 * says. The test below relies on that position to find the letter.
 */
const ofLetters = ['serialCreate', 'fileWithEvidence', 'startUmlauf']

it.each(callsAbout.filter(([, name]) => ofLetters.includes(name)))(
  'makes it anew of a letter that was corrected since the answer got lost: %s.%s',
  async (table, name, person, given) => {
    const { find, get, make, sent, loseAnswer } = await tablesOf(person, table)
    const args = await given(get, make)
    // Fetched before the stub is in place, so that no request needed for it can be taken for the
    // first POST.
    const call = await server.callerFor(person)
    loseAnswer()
    // Status 0 is how the client reports that no answer came, as opposed to a status from the
    // server.
    await expect(find(name)(...args)).rejects.toMatchObject({ status: 0 })
    const path = `/editor-docs/${String(args[0])}`
    const letter = await get(path)
    // Sends the letter back whole with new `meta`. The status is checked because, if the change
    // were refused, the letter would be as before and a second POST would be the wrong thing to
    // expect.
    expect((await call('PUT', path, { ...letter, meta: { subject: 'Neuer Preis' } })).status).toBe(200)
    await find(name)(...args)
    // One POST whose answer was lost and one for the corrected letter. A client that took the
    // earlier result for the current one would stop at 1. The PUT in between is not counted.
    expect(sent).toHaveLength(2)
  },
)

/**
 * The client's arguments for the own call, then the path and body with which somebody else makes
 * something similar. Without `by` that is `admin`; `owner` stands for the same account at work
 * elsewhere.
 */
type Other = [args: unknown[], path: string, body: object, by?: DemoCaller]

it.each<[table: string, call: string, begin: (get: Get, make: Make) => Promise<Other>]>([
  [
    'filingApi',
    'addStamp',
    async (get) => {
      const { id } = await paper(get)
      const { name } = (await get('/auth/me')).user
      // Both stamps are of the kind `checked` on the same document, so only the person who set
      // them tells them apart.
      return [[id, { kind: 'checked' }, [], name], `/documents/${id}/stamps`, { kind: 'checked' }]
    },
  ],
  [
    'pdfFormApi',
    'fill',
    async (get, make) => {
      // Uploaded into a project so that `admin` can reach it too. The two fillings differ only in
      // the value, Hofer against Aydin.
      const id = await uploaded(make, 'Abnahme.pdf', await sampleForm(), await builtSite(get))
      return [
        [id, { Firma: 'Hofer' }, true],
        `/documents/${id}/pdf-form`,
        { values: { Firma: 'Aydin' }, flatten: true },
      ]
    },
  ],
  [
    'pdfFormApi',
    'fill',
    async (get, make) => {
      // Here the other filling comes from the same account, so the person cannot tell the two
      // apart; only the values can, Lang against Roth.
      const id = await uploaded(make, 'Übergabe.pdf', await sampleForm(), await builtSite(get))
      return [
        [id, { Firma: 'Lang' }, false],
        `/documents/${id}/pdf-form`,
        { values: { Firma: 'Roth' }, flatten: false },
        'owner', // on another device
      ]
    },
  ],
  [
    'officeApi',
    'fill',
    async (get, make) => {
      const id = await uploaded(make, 'Nachtrag.docx', sampleLetter(), await builtSite(get))
      const mine = { partyId: null, values: { preis: '80 €' } }
      const theirs = { values: { preis: '95 €' }, confirm: true }
      // Same template, but the prices differ: 80 € in the own call, 95 € in the other.
      return [[id, mine], `/documents/${id}/template/fill`, theirs]
    },
  ],
  [
    'editorDocsApi',
    'serialCreate',
    async (_get, make) => {
      const { id } = await make('/editor-docs', { title: 'Umzug {{name}}', kind: 'letter' })
      const [mine, theirs] = [[{ name: 'Ute Brandt' }], [{ name: 'Anna Sommer' }]]
      const path = `/editor-docs/${id}/serial`
      // The own rows are passed twice, once as the content of the request and once as what the
      // screen knows, like in the table above.
      return [[id, { partyIds: [], rows: mine }, false, mine], path, { rows: theirs, confirm: true }]
    },
  ],
  [
    'editorDocsApi',
    'fileWithEvidence',
    async (get, make) => {
      const { id } = await make('/editor-docs', { title: 'Widerspruch', kind: 'letter' })
      // The same person exports the same letter, but without the attached paper. That plain export
      // must not pass for the one with evidence.
      return [[id, [(await paper(get)).id]], `/editor-docs/${id}/export`, {}, 'owner'] // on another device
    },
  ],
  [
    'api',
    'editorDocs.create',
    () => {
      const offer = { title: 'Neues Angebot', kind: 'offer', caseId: null }
      // Both sides send the very same body, so title, kind and case are no help; the two offers
      // differ only in who made them.
      return Promise.resolve([[offer], '/editor-docs', offer])
    },
  ],
  [
    'bauApi',
    'createNotice',
    async (get) => {
      const id = await builtSite(get)
      const [kind, date, location] = ['bedenken', todayIso(), null]
      const mine = { kind, text: 'Dach undicht', date, location }
      return [[id, mine, []], `/bau/projects/${id}/notices`, { kind, text: 'Wand feucht' }]
    },
  ],
  [
    'invoiceApi',
    'derive',
    async (_get, make) => {
      const positions = [{ description: 'Regal', quantity: 2, unit: 'Stk', unitPrice: 500 }]
      const meta = { recipient: 'Anna Hofer\nRebenweg 18', positions }
      const { id } = await make('/editor-docs', { kind: 'offer', meta })
      await make(`/invoices/${id}/finalize`, {})
      const billingType = 'abschlagsrechnung'
      // The offer over 2 × 500 = 1000 must be finalized before anything is derived from it. Both
      // derive the same billing type from it, one with 30 and the other with 50.
      return [[id, billingType, 30], `/invoices/${id}/derive`, { billingType, percent: 50 }]
    },
  ],
])('takes nothing else for the own that never arrived: %s.%s', async (table, name, begin) => {
  const { find, get, make } = await tablesOf('owner', table)
  const [args, path, body, by = 'admin'] = await begin(get, make)
  // Unlike `loseAnswer`, this rejects before anything is sent, so the server knows nothing of the
  // own call.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('fetch failed')))
  await expect(find(name)(...args)).rejects.toMatchObject({ status: 0 })
  // The repeat further down needs the real `fetch` again.
  vi.unstubAllGlobals()
  const call = await server.callerFor(by)
  // Tries again for up to four seconds, as a failed `expect` inside makes `waitFor` repeat the
  // request. It ends with the first one accepted, whose body is returned.
  const { id, document, documents, notice } = await vi.waitFor(async () => {
    const theirs = await call('POST', path, body)
    expect(theirs.status).toBeLessThan(300) // a colleague sees an upload once it is filed
    return theirs.body
  }, 4000)
  const made = JSON.stringify(await find(name)(...args))
  const paperId = (document ?? documents?.[0])?.id
  // Answers differ in shape, so the other result is known by the first of these that is there: its
  // own id, that of its document, or that of the notice's letter. None of it may turn up anywhere
  // in what the client returns.
  expect(made).not.toContain(id ?? paperId ?? notice.editorDocId)
  // Asks who has opened the other's document. The client may not open it even to find out that it
  // is not its own.
  const { people = [] } = await get(`/documents/${paperId}/access`)
  expect(people).toEqual([]) // nobody has looked at it
})

it('files the month of a site diary once more when a day was written since the answer got lost', async () => {
  const { find, get, sent, loseAnswer } = await tablesOf('owner', 'bauApi')
  const id = await builtSite(get)
  // 70 days back is 66 days before the day used by the `exportMonth` row, which files the same
  // site. No month is that long, so the two never file the same month.
  const day = addDays(todayIso(), -70)
  const write = (workDone: string) => find('saveDiary')(id, day, { workDone, staff: [], photoIds: [] })
  const file = () => find('exportMonth')(id, day.slice(0, 7))
  await write('Estrich gelegt')
  loseAnswer()
  await expect(file()).rejects.toMatchObject({ status: 0 })
  // Same day, new text: the month now differs from what was filed when the answer got lost.
  await write('Estrich gelegt und geschliffen')
  await file()
  // Both are filings of the month, the lost one and the new one. The diary entry written in
  // between adds nothing, as it is not saved by a POST.
  expect(sent).toHaveLength(2)
})

/** Their secret is told only once, so the one that nobody has heard of must not stay valid. */
it.each([
  ['dmsApi', 'createApiKey', ['Kasse', 'read', []], '/api-keys'],
  ['dmsApi', 'createWebhook', ['https://kasse.example/haken', ['document.filed'], []], '/webhooks'],
  ['connectorsApi', 'createAccessToken', ['Rechner', 'mcp'], '/me/access-tokens'],
  ['membersApi', 'invite', [{ email: 'neu@post.example', role: 'member' }], '/invites'],
])('leaves one secret when an answer gets lost: %s.%s', async (table, name, args, list) => {
  const { find, get, loseAnswer } = await tablesOf('owner', table)
  // Counts what the server lists as not revoked; an entry without `revokedAt` counts as valid.
  const valid = async () =>
    (await get(list)).items.filter(({ revokedAt }: { revokedAt?: string | null }) => !revokedAt).length
  const before = await valid()
  loseAnswer()
  await expect(find(name)(...args)).rejects.toMatchObject({ status: 0 })
  expect(await find(name)(...args)).toBeTruthy()
  // With two valid before, the lost call makes it three. The repeat has to hand out a secret that
  // can be shown, yet the count must still be three, so the unseen one may not remain beside it.
  expect(await valid()).toBe(before + 1)
})
