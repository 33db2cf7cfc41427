/*
 * Applies industry packs over HTTP and looks at what the firm has afterwards. All tests share one
 * server, but nearly each opens a firm of its own through newFirm, so they don't see each other's
 * records. The exception works with the owner and a member of one firm, because it needs two
 * people with different rights. Many expectations rest on the packs' real contents, so a change to
 * a pack's names or counts can break them.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { PACK_IDS } from '@vandrel/shared'
import { ACTIONS_BY_PACK, GENERAL_ACTIONS } from '@vandrel/shared/actions'
import type { LibraryAction } from '@vandrel/shared/wire/actions'
import type { FieldValue, FilingZone, Folder } from '@vandrel/shared/wire/folders'
import { archiveOf } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

/**
 * A picture as a data URL, sent as the value of a form's signature field.
 */
const DOT =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

/**
 * Their order matters: records() answers in it, and tests pick tables by position.
 */
const TABLES = ['/folders', '/dropzones', '/forms', '/workflows', '/schedules', '/pendros']

/**
 * Opens a firm and binds all calls to its token. With a pack given, the firm signs up with it;
 * otherwise the test applies one itself.
 */
async function newFirm(name: string, pack?: string) {
  const token = await server.openFirm(name, `chef@${name}.example`, pack)
  // Gives only the body, so a refused call is recognised by its error and not by a status.
  const call = async (method: string, path: string, body?: unknown) =>
    (await server.call(method, path, body, token)).body
  const get = (path: string) => call('GET', path)
  return {
    call,
    get,
    apply: (id: string) => call('POST', `/packs/${id}/apply`, {}),
    // Takes the first entry with exactly this name, or undefined if there is none.
    named: async (path: string, wanted: string) =>
      (await get(path)).find((one: { name: string }) => one.name === wanted),
    records: () => Promise.all(TABLES.map(get)),
  }
}

it('sets a firm up with folders, zones, forms, workflows that are off, and the profile', async () => {
  const { apply, get, named } = await newFirm('dach')
  const { pack, summary } = await apply('bau')
  expect(pack).toMatchObject({ applied: true, folders: 20, dropzones: 5 })
  // Only 10 folders are new although the pack counts 20, because folders the firm already has are
  // not counted.
  expect(summary).toBe(
    `Neu: 10 Ordner, 2 Spalten, 5 Ablagezonen, ${pack.forms} Formulare, ${pack.workflows} Abläufe (ausgeschaltet), 2 Zeitpläne (ausgeschaltet) und das Fachwissen.`,
  )

  expect(await named('/folders', 'Skonto läuft')).toMatchObject({
    kind: 'smart',
    smartQuery: { deadlineKinds: ['skonto'], dueWithinDays: 14 },
    fields: expect.arrayContaining([expect.objectContaining({ label: 'Lieferant' })]),
  })
  const invoices = await named('/folders', 'Eingangsrechnungen')
  expect(invoices.fields).toContainEqual(expect.objectContaining({ label: 'Belegdatum', sourceKey: '@date' }))
  // The rules must hold real folder ids in place of the pack's keys; the second one leads to the
  // zone's own folder.
  expect(await named('/dropzones', 'Nachunternehmer')).toMatchObject({
    folderId: invoices.id,
    rules: [
      {
        if: { docTypes: ['vertrag', 'angebot'] },
        then: { folderId: (await named('/folders', 'Verträge')).id },
      },
      { then: { folderId: invoices.id } },
    ],
  })
  expect(await get('/forms')).toHaveLength(pack.forms)
  // The filled array also fixes the length, so each workflow has to be there and switched off.
  expect(await get('/workflows')).toMatchObject(Array(pack.workflows).fill({ enabled: false }))
  // The empty object asks only that a second schedule exists.
  expect(await get('/schedules')).toMatchObject([{ enabled: false, nextRunAt: null }, {}])
  // The firm keeps its default profile and gets exactly one more from the pack.
  expect(await get('/pendros')).toMatchObject([
    { isDefault: true },
    { name: pack.pendroName, instructions: expect.any(String) },
  ])
})

it('shows in a folder’s columns what its own form asked for', async () => {
  const { call, get, named } = await newFirm('hausarzt', 'praxis')
  const form = await named('/forms', 'Gerätewartung')
  const { id: folderId } = await named('/folders', 'Geräte & Wartung')
  // A column added by hand. Its label gives the key "unterschrift", under which the form also
  // sends its field.
  await call('POST', `/folders/${folderId}/fields`, { label: 'Unterschrift', type: 'text' })
  const data = {
    geraet: 'Defibrillator',
    meeting_date: '2026-03-02',
    pruefart: 'Wartung',
    unterschrift: DOT,
  }
  const { document } = await call('POST', `/forms/${form.id}/submissions`, { data })
  const { items } = await get(`/folders/${folderId}/table`)
  // The table can't show a picture as text, so the cell points to the document.
  expect(items).toMatchObject([
    {
      document: { id: document.id },
      values: { geraet: { text: 'Defibrillator' }, unterschrift: { text: 'Siehe Dokument' } },
    },
  ])
})

it('shows them also where form and column share only their words', async () => {
  const { call, get, named } = await newFirm('zimmerei', 'bau')
  const form = await named('/forms', 'Geräte- und Fahrzeugprüfung')
  // The three values that have to reach columns; the other two fields only complete the form.
  const device = { geraet: 'Kreissäge', kennzeichen: 'W-7', naechste_pruefung: '2027-03-02' }
  const data = { ...device, pruefart: 'UVV', pruefdatum: '2026-03-02' }
  await call('POST', `/forms/${form.id}/submissions`, { data })
  const { items } = await get(`/folders/${(await named('/folders', 'Fahrzeuge & Geräte')).id}/table`)
  // The columns have keys of their own: "geraet" arrives as "asset", and the date 2027-03-02 is
  // shown as 02.03.2027.
  const texts = { asset: 'Kreissäge', plate: 'W-7', inspection_due: '02.03.2027' }
  for (const [key, text] of Object.entries(texts)) expect(items[0].values[key].text).toBe(text)
})

it('ticks a column’s box only where the form’s box was ticked', async () => {
  const { call, get, named } = await newFirm('apo', 'apotheke')
  const form = await named('/forms', 'Chargenrückruf bearbeiten')
  const recall = { datum: '2026-03-02', quelle: 'AMK', artikel: 'Ibu', charge: 'A1', mitarbeiter: 'Eva' }
  // Sent one after the other: one recall with the box ticked, one without.
  for (const erledigt of [true, false])
    await call('POST', `/forms/${form.id}/submissions`, { data: { ...recall, erledigt } })
  const { id } = await named('/folders', 'Hygiene, Kühlkette & Rückrufe')
  const valuesOf = async (op: string) => {
    // Filters travel as JSON in the query, so they have to be encoded.
    const filters = encodeURIComponent(JSON.stringify([{ key: 'erledigt', op }]))
    const { items } = await get(`/folders/${id}/table?filters=${filters}`)
    return items.map(({ values }: { values: Record<string, FieldValue> }) => values.erledigt!.value)
  }
  // An unticked box counts as empty for the filter, yet its value is false and not missing.
  expect([await valuesOf('notEmpty'), await valuesOf('empty')]).toEqual([[true], [false]])
})

it('applies the pack chosen at the sign-up, and keeps what is about health confidential', async () => {
  const { get, named } = await newFirm('makler', 'versicherungsmakler')
  expect((await get('/packs')).applied).toEqual(['versicherungsmakler'])
  // Gives who can effectively see a folder, found by its name.
  const seenBy = async (name: string) =>
    (await get(`/folders/${(await named('/folders', name)).id}/rights`)).effective
  expect([await seenBy('Gesundheitsfragen (vertraulich)'), await seenBy('Schäden')]).toEqual([
    'admins',
    'company',
  ])
  // The pack's nesting has to survive as well: a child hangs below the folder made from its
  // parent.
  expect((await named('/folders', 'Kfz')).parentId).toBe((await named('/folders', 'Verträge & Policen')).id)
})

it('keeps the folder for buyers’ identity cards confidential in each house, too', async () => {
  const { call, get, named } = await newFirm('ostermann', 'immobilienmakler')
  // The house is created after the pack was applied at the sign-up, so this also covers folders
  // that come with a new case.
  await call('POST', '/cases', { name: 'Gartenstraße 12', kind: 'object' })
  const { id } = await named('/folders', 'GwG (vertraulich)')
  expect((await get(`/folders/${id}/rights`)).effective).toBe('admins')
})

it('keeps the own staff’s payslips confidential in a case file that is no client’s', async () => {
  const { call, get } = await newFirm('rathaus', 'verwaltung')
  const file = await call('POST', '/cases', { name: 'Stelle Bauhof', kind: 'case' })
  const form = new FormData()
  // The document type has to be recognised from these words alone.
  const payslip = 'Gehaltsabrechnung November 2026\nSozialversicherung 430,00\nLohnsteuer 310,00'
  form.append('file', new File([payslip], 'Lohn.txt', { type: 'text/plain' }))
  form.append('caseId', file.id)
  const { id } = (await call('POST', '/documents', form)).document
  // Documents are processed after the upload has been answered, so the check is repeated until
  // type and folder are right.
  await vi.waitFor(async () =>
    expect(await get(`/documents/${id}`)).toMatchObject({
      docType: 'lohnabrechnung',
      folder: { name: 'Personal' },
    }),
  )
})

it('adds only what is missing, and leaves what the firm has made of the rest', async () => {
  const { apply, call, named, records } = await newFirm('strom')
  const { pack } = await apply('bau')
  // Splits off the folders; in what remains, position 2 holds the workflows.
  const [folders, ...others] = await records()
  const workflow = others[2][0]
  // After these three renames only the packKey still tells where the things came from.
  await call('PATCH', `/workflows/${workflow.id}`, { name: 'Unser Ablauf' })
  await call('PATCH', `/folders/${(await named('/folders', 'Angebote')).id}`, { name: 'Offerten' })
  await call('PATCH', `/dropzones/${(await named('/dropzones', 'Prüfungen & TÜV')).id}`, { name: 'TÜV' })
  // Taken after the renames, so the comparison below also shows that the new names stay.
  const before = await records()
  expect(await apply('bau')).toEqual({ pack, summary: 'Es war schon alles da.' })
  expect(await records()).toEqual(before)

  const child = await named('/folders', 'Anträge & Meldungen')
  // A deleted folder counts as missing again, and must come back under the same parent.
  await call('DELETE', `/folders/${child.id}`)
  expect((await apply('bau')).summary).toBe('Neu: 1 Ordner.')
  expect((await named('/folders', child.name)).parentId).toBe(child.parentId)
  expect((await records())[0]).toHaveLength(folders.length)
})

// One project exists before the pack is applied and one is created after it, as both ways have to
// lead to the same folders.
it('gives every project the folders of its trade, for its own papers only', async () => {
  const { apply, call, get, named } = await newFirm('estrich')
  const first = await call('POST', '/cases', { name: 'Halle Nord' })
  await apply('bau')
  const second = await call('POST', '/cases', { name: 'Halle Süd' })
  const kept = (await get('/folders')).filter(({ name }: Folder) => name === 'Aufmaß')
  const projects = await Promise.all(['Halle Nord', 'Halle Süd'].map((name) => named('/folders', name)))
  expect(projects).toMatchObject([
    { kind: 'project', caseId: first.id },
    { kind: 'project', caseId: second.id },
  ])
  // Each project has its own "Aufmaß", in the same order as the projects.
  expect(kept.map(({ parentId }: Folder) => parentId)).toEqual(projects.map(({ id }) => id))
  // A project's folder, too, is recognised by its origin once it has a new name.
  await call('PATCH', `/folders/${kept[0].id}`, { name: 'Mengen' })
  expect((await apply('bau')).summary).toBe('Es war schon alles da.')

  const pathOf = async (caseId: string) => {
    const form = new FormData()
    // The case's id in the text makes the contents of the two uploads differ.
    form.append('file', new File([`Aufmaß\nRaum 1: 12 m² ${caseId}`], 'a.txt', { type: 'text/plain' }))
    form.append('caseId', caseId)
    const { id } = (await call('POST', '/documents', form)).document
    // Repeats until processing has ended; only then is the folder final.
    return vi.waitFor(async () => {
      const { status, folder } = await get(`/documents/${id}`)
      expect(status).not.toBe('processing')
      return folder.path
    })
  }
  expect(await pathOf(second.id)).toEqual(['Projekte', 'Halle Süd', 'Aufmaß'])
  // Without a case the same kind of paper stays in the inbox and doesn't land in some project.
  expect(await pathOf('')).toEqual(['Eingang'])
})

it('gives a project the folders of all its trades below the firm’s own folder of that name', async () => {
  const { apply, call, get } = await newFirm('planbau')
  // Made by hand before any pack, so it can only be matched by its name.
  const root = await call('POST', '/folders', { name: 'Projekte' })
  await apply('architektur')
  await apply('bau')
  const { id } = await call('POST', '/cases', { name: 'Halle Ost' })

  const all: Folder[] = await get('/folders')
  const project = all.find(({ caseId, kind }) => caseId === id && kind === 'project')
  // The project goes below the firm's own folder, so no second "Projekte" was made for it.
  expect(project?.parentId).toBe(root.id)
  const names = all.filter(({ parentId }) => parentId === project?.id).map(({ name }) => name)
  expect(names).toEqual(expect.arrayContaining(['Bautagebuch', 'Baubesprechungen']))
})

it('lets every pack join the others without a double or a rule that leads nowhere', async () => {
  const { apply, get, records } = await newFirm('alles')
  await apply('bau')
  const first = await records()
  // This applies "bau" a second time, among all the others.
  for (const id of PACK_IDS) await apply(id)
  const all = await records()

  for (const [index, table] of all.entries()) {
    // Folders may share a name when parent or kind differ. The other tables lack these two, so
    // there the name alone has to be unique.
    const names = table.map(({ name, parentId, kind }: Folder) => [parentId, kind, name].join())
    expect(new Set(names).size).toBe(names.length)
    // The records of the first pack have to keep their ids, so none was replaced by a later pack.
    expect(table.map(({ id }: Folder) => id)).toEqual(
      expect.arrayContaining(first[index].map(({ id }: Folder) => id)),
    )
  }
  // Each rule's target must be an existing folder; a key left without a folder would show up here
  // as undefined.
  const targets = all[1].flatMap(({ rules }: FilingZone) => rules.map(({ then }) => then.folderId))
  expect(all[0].map(({ id }: Folder) => id)).toEqual(expect.arrayContaining(targets))
  expect(all[1]).toContainEqual(expect.objectContaining({ presets: { cost_kind: expect.any(String) } }))
  expect((await get('/packs')).applied).toEqual(PACK_IDS)
})

it('is for administrators, sorts the inbox again, and files nothing into a colleague’s private folder', async () => {
  // Two people of the same firm: the owner may apply packs, the member may not.
  const [owner, member] = await Promise.all([archiveOf(server, 'owner'), archiveOf(server, 'member')])
  // Bears the name of a folder in the pack, so a match by name alone would pick it.
  const own = (await member.call('POST', '/folders', { name: 'Fahrzeuge & Geräte' })).body
  expect((await member.call('PUT', `/folders/${own.id}/rights`, { mode: 'private' })).status).toBe(200)
  expect((await member.call('POST', '/packs/bau/apply', {})).status).toBe(403)

  expect((await owner.call('POST', '/packs/bau/apply', {})).body.summary).toContain('aus dem Eingang')
  const vehicles = await owner.folder('Fahrzeuge & Geräte')
  // The zone leads to a folder the owner can see, which the member's private one is not.
  expect(await owner.get('/dropzones')).toContainEqual(expect.objectContaining({ folderId: vehicles.id }))
  expect(vehicles.total).toBe(0)
  expect(await owner.folder('Eingangsrechnungen')).toBeUndefined() // the firm calls it „Rechnungen“
})

it('keeps a rule switched off apart from the kind of document with the same key', async () => {
  const { apply, call, get } = await newFirm('haus')
  const path = '/packs/hausverwaltung/items'
  // The pack's items can't be read before the pack has been applied.
  expect((await get(path)).error.code).toBe('not_found')
  await apply('hausverwaltung')
  const rule = { kind: 'deadline_rule', key: 'pruefung_aufzug', enabled: false }
  expect(await call('PATCH', path, rule)).toMatchObject({ ...rule, label: 'Aufzug: nächste Prüfung' })
  // Applying again must not switch the rule back on.
  await apply('hausverwaltung')
  // Exactly one item is off, so the document type with the same key stayed on.
  expect((await get(path)).items.filter(({ enabled }: typeof rule) => !enabled)).toMatchObject([rule])
})

it('offers the general actions and those of the firm’s packs, each once', async () => {
  const { apply, get } = await newFirm('kabel')
  const idsOf = (actions: readonly { id: string }[]) => actions.map(({ id }) => id)
  // Without a pack the library holds just the general actions, in their given order.
  expect(idsOf((await get('/actions/library')).items)).toEqual(idsOf(GENERAL_ACTIONS))
  // An action of a pack the firm doesn't have is answered as if it didn't exist.
  expect((await get('/actions/bau-fotodoku')).error.code).toBe('not_found')

  await apply('elektro')
  await apply('bau')
  // The high limit fetches everything at once, so that the counts below are complete.
  const { items, branches } = await get('/actions/library?limit=1000')
  // Beside the general actions and those of "bau", only 8 more come in through "elektro".
  expect(items).toHaveLength(GENERAL_ACTIONS.length + ACTIONS_BY_PACK.bau.length + 8)
  // "bau" stands first although "elektro" was applied before it.
  expect(branches).toMatchObject([{ label: 'Bau & Handwerk', count: 40 }, { id: 'elektro' }])
  // The server's filter has to give the same actions in the same order as filtering the full list
  // here.
  expect((await get('/actions/library?offline=true&hidden=false')).items).toEqual(
    items.filter(({ offline }: LibraryAction) => offline),
  )
  expect((await get('/actions?limit=3')).items).toHaveLength(3)
  expect((await get('/actions/bau-fotodoku')).prompt).toContain('{')
})
