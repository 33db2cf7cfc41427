import { addDays, todayIso } from '@vandrel/shared'
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest'
import { demoPassword, demoPeople } from './accounts/demoPeople'
import { startTestServer, type DemoCaller, type TestServer } from './testing/startTestServer'

const API = new URL('../../web/src/api/', import.meta.url)
const ofClient = (file: string) => import(/* @vite-ignore */ new URL(file, API).href)

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterEach(() => vi.unstubAllGlobals())
afterAll(() => server.stop())

const soon = addDays(todayIso(), 40)
const unit = {
  objekt: 'Ahornweg 3',
  einheit: 'EG',
  mieter: 'Ida Thal',
  email: null,
  flaeche: 61.5,
  personen: 2,
}
const calls: [table: string, call: string, person: DemoCaller, body: object][] = [
  ['todosApi', 'create', 'owner', { title: 'Leim kaufen' }],
  ['absencesApi', 'create', 'owner', { kind: 'vacation', start: soon, end: addDays(soon, 6), note: 'Umzug' }],
  ['absencesApi', 'reportSick', 'member', { kind: 'sick', start: todayIso(), expectedEnd: null }],
  ['api', 'deadlines.create', 'owner', { title: 'Einspruch', dueDate: soon, kind: 'objection' }],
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
    { ...unit, beginn: soon, kaltmiete: 800, vorauszahlung: 0, mietart: 'fest', kautionGetrennt: false },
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
      inputs: [{ kind: 'project', key: 'projekt', label: 'Projekt', required: true }],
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

it.each(calls)('makes nothing twice when an answer gets lost: %s.%s', async (table, name, person, body) => {
  const { user, tenant, token } = await server.login(demoPeople[person].login, demoPassword)
  const [{ setApiBaseUrl }, { setToken }, { setSessionOwner }, tables] = await Promise.all(
    ['serverAddress.ts', 'token.ts', 'session.ts', `tables/${table}.ts`].map(ofClient),
  )
  setApiBaseUrl(server.url)
  setToken(token)
  setSessionOwner({ userId: user.id, tenantId: tenant.id })

  const sent: number[] = []
  const reach = fetch
  vi.stubGlobal('fetch', async (url: string, init: RequestInit = {}) => {
    const answer = await reach(url, init)
    if (init.method !== 'POST') return answer
    sent.push(answer.status)
    throw new TypeError('fetch failed')
  })

  const create = name.split('.').reduce((part, key) => part[key], { ...tables[table], ...tables })
  await expect(create(body)).rejects.toMatchObject({ status: 0 })
  expect(await create(body)).toBeTruthy()
  expect(sent).toEqual([201])
})
