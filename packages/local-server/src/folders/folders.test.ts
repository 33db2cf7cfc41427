/*
 * Exercises folder tables, deletion and access rights over HTTP, as several roles against one
 * running server. Nothing is reset between tests, so uploads, folders and rules made by one are
 * still there for those after it, and a test that needs a certain rule sets it itself. Most rights
 * tests follow one path: someone sets a rule on a folder, then another role searches, reads or
 * moves papers and the answer shows whether the rule held.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import type { FolderNode } from '@vandrel/shared/wire/folders'
import type { Task } from '@vandrel/shared/wire/tasks'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
beforeAll(async () => {
  server = await startTestServer()
  owner = await archiveOf(server, 'owner')
})
afterAll(() => server.stop())

describe('a folder’s table', () => {
  // Sorts by amount from high to low, so the expected lists below have a fixed order. An entry in
  // `query` overrides these defaults.
  const amounts = async (filters: object[], query = {}) => {
    const { items } = await owner.table('Rechnungen', {
      sort: 'amount',
      dir: 'desc',
      filters: JSON.stringify(filters),
      ...query,
    })
    return items.map(({ values }) => values.amount!.value)
  }

  // Filters of one case must all hold: the second wants rows whose `paid` is unticked and whose
  // amount is above 1000. The last two reach the same voided paper, once through the words of its
  // label and once through the status id, and either way the filter itself lifts the hiding of
  // voided papers.
  it.each([
    ['an amount', [{ key: '@amount', op: 'gte', value: 1800 }], [16826.6, 2870.04, 1821.65]],
    [
      'a box without a tick',
      [
        { key: 'paid', op: 'empty' },
        { key: 'amount', op: 'gt', value: 1000 },
      ],
      [1615.19, 1305.55],
    ],
    ['a type', [{ key: '@docType', op: 'eq', value: 'gutschrift' }], [-96]],
    ['a status as its cell words it', [{ key: '@status', op: 'contains', value: 'ungültig' }], [343.91]],
    [
      'voided papers, which it leaves out otherwise',
      [{ key: '@status', op: 'eq', value: 'voided' }],
      [343.91],
    ],
  ])('filters on %s', async (_case, filters, expected) => {
    expect(await amounts(filters)).toEqual(expected)
  })

  it('tells papers without a date from those with one', async () => {
    // The filter carries no `value`, so the table judges the date cell as shown and not the
    // effective date that it sorts by.
    const dates = async (op: string) => {
      const { items } = await owner.table('Eingang', { filters: JSON.stringify([{ key: '@date', op }]) })
      return items.map(({ document }) => document.documentDate)
    }
    // Gives the inbox a paper in which no date can be read, so that `empty` has something to find.
    await owner.upload('Ein Zettel ohne Tag')
    expect(await dates('empty')).toContain(null)
    expect(await dates('notEmpty')).not.toContain(null)
  })

  it('shows the voided papers that a smart folder counts', async () => {
    await owner.call('POST', '/folders', {
      name: 'Storno',
      kind: 'smart',
      smartQuery: { status: ['voided'] },
    })
    // The two numbers come by different ways, the table's rows and the folder's count. They agree
    // only because a smart query switches off the hiding of voided papers.
    expect(await owner.table('Storno')).toMatchObject({ total: 1, folder: { count: 1 } })
  })

  it('searches the papers’ text', async () => {
    expect(await amounts([], { q: 'tauchsäge' })).toEqual([1249.5])
  })

  it('gives every row once over its pages, as many as the tree counts, subfolders included', async () => {
    const ids: string[] = []
    // An empty cursor asks for the first page and null marks the last. The limit of 3 forces the
    // rows onto several pages.
    for (let cursor: string | null = ''; cursor !== null;) {
      const page = await owner.table('Baustellen', { limit: '3', cursor })
      ids.push(...page.items.map(({ document }) => document.id))
      cursor = page.nextCursor
    }
    // With pages of 3, a fourth id proves that a cursor was really followed.
    expect(ids.length).toBeGreaterThan(3)
    // A row given twice would make the list longer than its set, and a lost row would make both
    // smaller than the tree's total.
    expect([ids.length, new Set(ids).size]).toEqual(Array(2).fill((await owner.folder('Baustellen')).total))
    // A cursor that can't be read is an error, not a silent return to the first page.
    expect(await owner.table('Baustellen', { cursor: 'weg' })).toMatchObject({
      error: { code: 'bad_cursor' },
    })
  })
})

it('loses no paper with a deleted folder', async () => {
  const folder = (await owner.call('POST', '/folders', { name: 'Kurz da', color: 'teal' })).body
  // The paper is moved in first, so that the deletion has exactly one document to rehome.
  await owner.move([(await owner.paper('Wasserschaden')).id], 'Kurz da')
  const gone = await owner.call('DELETE', `/folders/${folder.id}`)
  expect(gone.body).toMatchObject({ movedDocuments: 1, movedTo: { name: 'Eingang' } })
  expect((await owner.paper('Wasserschaden')).folder?.name).toBe('Eingang')
})

// A project's rights are those of its folder, so deleting the folder would take the `private` rule
// away from the project. The deletion is therefore refused even though no paper would be lost.
it('keeps a closed project closed when somebody wants to delete its empty folder', async () => {
  const { id: caseId } = (await owner.call('POST', '/cases', { name: 'Geheimer Umbau' })).body
  const { id } = (await owner.folder('Geheimer Umbau'))!
  await owner.call('PUT', `/folders/${id}/rights`, { mode: 'private' })
  expect((await owner.call('DELETE', `/folders/${id}`)).status).toBe(409)
  // Not even an administrator gets through a `private` rule, and the answer is 404, as if the
  // project didn't exist.
  expect((await (await archiveOf(server, 'admin')).call('GET', `/cases/${caseId}`)).status).toBe(404)
  // Once the folder has no rule of its own, the same deletion succeeds, which shows that the rule
  // was what stood in its way.
  await owner.call('PUT', `/folders/${id}/rights`, { mode: 'inherit' })
  expect((await owner.call('DELETE', `/folders/${id}`)).status).toBe(200)
})

it('refuses conditions that would close the archive for everyone', async () => {
  const status = async (path: string, body: object) =>
    (await owner.call('POST', path, { name: 'Schlau', ...body })).status
  const smart = (smartQuery: unknown) => status('/folders', { kind: 'smart', smartQuery })
  // A type given as bare text instead of a list is refused.
  expect(await smart({ docTypes: 'rechnung' })).toBe(422)
  // An empty list, empty text and false each count as no condition, so this query has none left
  // and is refused.
  expect(await smart({ docTypes: [], text: '', unpaid: false })).toBe(422)
  // Null just leaves a condition unset. The type is enough to make the query valid.
  expect(await smart({ docTypes: ['rechnung'], minAmount: null })).toBe(201)

  // A rule needs both halves: a condition of the right kind, which the number 5 as a sender is
  // not, and at least one action in `then`.
  const zone = (rule: object) => status('/dropzones', { rules: [rule] })
  expect(await zone({ if: { sender: 5 }, then: { tags: ['neu'] } })).toBe(422)
  expect(await zone({ if: { sender: 'Ott' }, then: {} })).toBe(422)
  expect(await zone({ if: { sender: 'Ott' }, then: { workflowId: 'w' } })).toBe(201)

  // Only the third query above was accepted, so it is that folder which must find papers.
  expect((await owner.folder('Schlau')).count).toBeGreaterThan(0)
})

describe('folder rights', () => {
  let people: Record<'admin' | 'member' | 'guest', Archive>
  // The folder is looked up as the person who sets the rule, so `by` must be able to see it at
  // that moment.
  const setRule = async (name: string, rule: object, by = owner) =>
    by.call('PUT', `/folders/${(await by.folder(name)).id}/rights`, rule)

  beforeAll(async () => {
    const [admin, member, guest] = await Promise.all([
      archiveOf(server, 'admin'),
      archiveOf(server, 'member'),
      archiveOf(server, 'guest'),
    ])
    people = { admin, member, guest }
  })

  // Names the roles whose search has a hit, in the order admin, member, guest, which expected
  // lists must keep. The owner isn't asked, since every mode but `private` lets the owner in.
  async function whoFinds(words: string) {
    const finders: string[] = []
    for (const [role, { get }] of Object.entries(people)) {
      if ((await get(`/search?q=${words}`)).total > 0) finders.push(role)
    }
    return finders
  }

  it('hold for subfolders and for the search, in every mode', async () => {
    const guestId = (await people.guest.get('/auth/me')).user.id
    // The last group is the one that the fourth case chooses, and the member has to belong to it.
    const workshop = (await owner.get('/groups')).items.at(-1).id
    // The cases run in order on the same folders. The last one relies on this: `Baustellen` is
    // still `private` from the case before, yet the rule on `Küche Hofer` below it wins, because
    // the nearest rule upwards holds. Under `members` the admin finds nothing either, not being
    // one of the participants.
    const cases: [folder: string, rule: object, finders: string[]][] = [
      ['Baustellen', { mode: null }, ['admin', 'member']],
      ['Baustellen', { mode: 'admins' }, ['admin']],
      ['Baustellen', { mode: 'people', people: [guestId] }, ['guest']],
      ['Baustellen', { mode: 'people', people: [], groups: [workshop] }, ['member']],
      ['Baustellen', { mode: 'private' }, []],
      ['Küche Hofer', { mode: 'members' }, ['guest']],
    ]
    // Taking part counts only under the mode `members`, so naming the guest here doesn't change
    // the earlier cases.
    await owner.call('PUT', `/folders/${(await owner.folder('Küche Hofer')).id}/members`, {
      userIds: [guestId],
    })
    for (const [name, rule, finders] of cases) {
      await setRule(name, rule)
      // The rule stands on both sides so that a failure shows which case it was.
      expect([rule, await whoFinds('Fensterbrüstung')]).toEqual([rule, finders])
    }

    const tree: FolderNode[] = (await people.guest.get('/folders/tree')).items
    // The guest may not see the folder above, so this one appears as a root, and the path of its
    // papers starts here too.
    expect(tree.find(({ name }) => name === 'Küche Hofer')?.parentId).toBeNull()
    expect((await people.guest.paper('Aufmaß Küche')).folder?.path).toEqual(['Küche Hofer'])
  })

  it('of a closed project hold for papers that are given to it later, too', async () => {
    const { id: folderId, caseId } = await owner.folder('Treppe Aydin')
    await owner.call('PUT', `/folders/${folderId}/rights`, { mode: 'admins' })
    const [letter, bill, payslip] = await Promise.all([
      owner.upload('Ein Brief über Quittengelee'),
      owner.upload('Noch ein Brief über Quittengelee'),
      owner.upload('Und einer über den Lohn'),
    ])
    // Both letters start in a folder that the team can read, so the later loss of the member as a
    // finder comes from the project alone.
    await owner.move([letter.id, bill.id], 'Korrespondenz')
    await owner.move([payslip.id], 'Personal')
    expect(await whoFinds('Quittengelee')).toEqual(['admin', 'member'])
    // A paper joins a project by its id or by the project's name in a field, and both ways must
    // bring the closed rights along.
    await owner.call('PATCH', `/documents/${letter.id}`, { caseId })
    await owner.call('PATCH', `/documents/${bill.id}/fields`, { project: 'Treppe Aydin' })
    await owner.call('PATCH', `/documents/${payslip.id}`, { caseId })
    expect(await whoFinds('Quittengelee')).toEqual(['admin'])
    const placeOf = async ({ id }: { id: string }) => (await owner.get(`/documents/${id}`)).folder.name
    // The payslip already lies in a confidential folder, and joining a project doesn't take it
    // out.
    expect(await placeOf(payslip)).toBe('Personal')

    // It was the wrong project.
    const { caseId: right } = await owner.folder('Praxis Lindner')
    // A change of project takes the paper into the new project's folder, and having no project
    // puts it into the inbox. From there it can be given to a project again.
    await owner.call('PATCH', `/documents/${letter.id}`, { caseId: right })
    await owner.call('PATCH', `/documents/${bill.id}`, { caseId: null })
    expect([await placeOf(letter), await placeOf(bill)]).toEqual(['Praxis Lindner', 'Eingang'])
    await owner.call('PATCH', `/documents/${bill.id}`, { caseId: right })
    expect(await placeOf(bill)).toBe('Praxis Lindner')

    // What was kept apart within the wrong one doesn't come to light in the right one.
    const { id: parentId } = await owner.folder('Praxis Lindner')
    await owner.call('POST', '/folders', { name: 'Vertraulich', parentId })
    await setRule('Vertraulich', { mode: 'admins' })
    await owner.move([letter.id], 'Vertraulich')
    await owner.call('PATCH', `/documents/${letter.id}`, {
      caseId: (await owner.folder('Küche Hofer')).caseId,
    })
    // The paper has a new project but keeps its folder, and with it the `admins` rule. Following
    // the project would have put it under different rights.
    expect(await placeOf(letter)).toBe('Vertraulich')
  })

  // The `finders` also decide who is asked for the approval. With nobody taking part, closing the
  // project hides its letter from all three roles. With only a guest taking part, the letter stays
  // readable for the admin and the member, and the guest still doesn't find it.
  it.each<[name: string, fruit: string, chosen: 'guest'[], finders: string[]]>([
    ['Umbau', 'Mirabellen', [], []],
    ['Anbau', 'Zwetschgen', ['guest'], ['admin', 'member']],
  ])(
    'of a project hold for its papers elsewhere once it is closed: %s',
    async (name, fruit, chosen, finders) => {
      const userIds = await Promise.all(
        chosen.map(async (role) => (await people[role].get('/auth/me')).user.id),
      )
      const { id: caseId } = (await owner.call('POST', '/cases', { name })).body
      // The project starts open, so paper, participants and approval are all in place before the
      // rule further down closes it.
      await setRule(name, { mode: 'company' })
      const letter = await owner.upload(`Ein Brief über ${fruit}`)
      await owner.move([letter.id], 'Korrespondenz')
      await owner.call('PATCH', `/documents/${letter.id}`, { caseId })
      await owner.call('PUT', `/folders/${(await owner.folder(name)).id}/members`, { userIds })
      const assigneeId = (await people.member.get('/auth/me')).user.id
      await people.admin.call('POST', `/documents/${letter.id}/request-approval`, { assigneeId })
      await setRule(name, { mode: 'members' })
      const isAsked = ({ kind, document }: Task) => kind === 'approve' && document?.id === letter.id
      // The approval was meant for the member. It turns up with the owner exactly when the member
      // can no longer find the letter.
      expect((await owner.get('/tasks')).some(isAsked)).toBe(!finders.includes('member'))
      expect(await whoFinds(fruit)).toEqual(finders) // a customer who looks on isn't to read it
    },
  )

  it('pass an approval on that waits for somebody who no longer sees the paper', async () => {
    const { id } = (await owner.call('POST', '/folders', { name: 'Nachfolge' })).body
    const letter = await owner.upload('Ein Brief über Quitten')
    await owner.move([letter.id], 'Nachfolge')
    const assigneeId = (await people.member.get('/auth/me')).user.id
    // The member can still see the letter here. The request has to exist before the folder closes,
    // since the test is about one that is already waiting.
    await people.admin.call('POST', `/documents/${letter.id}/request-approval`, { assigneeId })
    const isOfLetter = ({ kind, document }: Task) => kind === 'approve' && document?.id === letter.id
    const isAsked = async () => (await owner.get('/tasks')).some(isOfLetter)
    // Checked before the rule changes, so that the task appearing afterwards can only come from
    // the closing.
    expect(await isAsked()).toBe(false)
    await owner.call('PUT', `/folders/${id}/rights`, { mode: 'admins' })
    expect(await isAsked()).toBe(true)
  })

  it('of a closed project take no bill from the office, and nothing from chosen people', async () => {
    const { id: folderId, caseId } = await owner.folder('Treppe Aydin')
    await owner.call('PUT', `/folders/${folderId}/rights`, { mode: 'admins' })
    // Worded as an invoice with number, gross amount and due date, because bills are treated
    // differently from the plain letters that the same project took in further up.
    const bill = await owner.upload('Ott GmbH\nRechnung Nr. 12\nBrutto 119,00\nZahlbar bis 11.01.2027')
    const letter = await owner.upload('Ein Brief über Birnenmus')
    await owner.move([bill.id], 'Korrespondenz')
    await owner.move([letter.id], 'Finanzamt')
    for (const { id } of [bill, letter]) await owner.call('PATCH', `/documents/${id}`, { caseId })
    const placeOf = async ({ id }: { id: string }) => (await owner.get(`/documents/${id}`)).folder.name
    // Both papers now belong to the closed project and yet stay where they were filed.
    expect([await placeOf(bill), await placeOf(letter)]).toEqual(['Korrespondenz', 'Finanzamt'])
  })

  // The answer lists everybody who will see the folder, not just the ids that were sent. Both
  // calls choose the same member, and the owner is listed each time. The one extra name in the
  // first list is the admin, who is included for having made the rule.
  it('by name are told in full: administrators only if chosen, the owner always, whoever decides', async () => {
    const { admin, member } = people
    const idOf = async ({ get }: Archive) => (await get('/auth/me')).user.id
    const rule = async (by: Archive, chosen: Archive) => {
      const { body } = await setRule('Angebote', { mode: 'people', people: [await idOf(chosen)] }, by)
      return body.people.map(({ name }: { name: string }) => name)
    }
    expect(await rule(admin, member)).toEqual(['Jonas Brand', 'Leyla Demir', 'Miriam Kessler'])
    expect(await rule(owner, member)).toEqual(['Jonas Brand', 'Miriam Kessler'])
    const seen = await Promise.all(
      [owner, admin, member].map(async (one) => !!(await one.folder('Angebote'))),
    )
    // In the order owner, admin, member. The owner's rule was the last one set and didn't choose
    // the admin, so the role alone doesn't help.
    expect(seen).toEqual([true, false, true])
  })

  it('keep an administrator from closing a project to themselves', async () => {
    const { id } = await owner.folder('Küche Hofer')
    const admin = (await people.admin.get('/auth/me')).user.id
    const take = async (userIds: string[]) =>
      (await people.admin.call('PUT', `/folders/${id}/members`, { userIds })).status
    const close = async () => (await setRule('Küche Hofer', { mode: 'members' }, people.admin)).status
    // An earlier test left the folder to its participants, which hid it from the admin. The owner
    // opens it again so that the admin can find it.
    await setRule('Küche Hofer', { mode: 'company' })
    // An empty list is fine while the folder is open, but closing it then fails, as the admin
    // isn't taking part.
    expect([await take([]), await close()]).toEqual([200, 422])
    // With the admin on the list, closing works. After that the list can't be emptied, which would
    // lock the admin out by the other way.
    expect([await take([admin]), await close(), await take([])]).toEqual([200, 200, 422])
  })

  it('hide a paper’s deadlines, sender and links with it', async () => {
    await setRule('Verträge', { mode: 'admins' })
    await setRule('Lieferscheine', { mode: 'admins' })
    const { get, paper } = people.member
    // Searching the whole answer as text catches the contract's name in whatever property it might
    // appear.
    expect(JSON.stringify([await get('/deadlines'), await get('/today')])).not.toContain('Wartungsvertrag')
    // The list is compared in full, so a link to a paper in the closed `Lieferscheine` would show
    // up as an extra label.
    expect((await paper('Sägen-Lang 2093')).links.map(({ label }) => label).sort()).toEqual([
      'Angebot',
      'Bestellung',
      'Mahnung',
    ])
    expect(await get('/parties?q=Steuerbüro')).toEqual([])
  })

  it('let a member decide on own folders only, without locking themselves out', async () => {
    const { member } = people
    expect((await setRule('Korrespondenz', { mode: 'private' }, member)).status).toBe(403)
    await member.call('POST', '/folders', { name: 'Meins' })
    // The rule would shut out its own maker, since `admins` lets no member in.
    expect((await setRule('Meins', { mode: 'admins' }, member)).status).toBe(403)
    // Only the owner is named, yet the member still sees the folder afterwards: whoever sets such
    // a rule is kept among the chosen.
    await setRule('Meins', { mode: 'people', people: [(await owner.get('/auth/me')).user.id] }, member)
    expect(await member.folder('Meins')).toBeDefined()
  })

  it('can’t be got round with a rule of the inbox', async () => {
    const { call, get } = people.member
    const [open, own] = await Promise.all(
      ['Offen', 'Nur ich'].map(async (name) => (await call('POST', '/folders', { name })).body.id),
    )
    await setRule('Nur ich', { mode: 'private' }, people.member)
    // One rule tries to bring payslips into an open folder, the other to pull papers into a folder
    // that only the member sees.
    const rules = [
      { if: { docTypes: ['lohnabrechnung'] }, then: { folderId: open } },
      { if: { text: 'Preisliste' }, then: { folderId: own } },
    ]
    await call('PATCH', `/dropzones/${(await get('/dropzones'))[0].id}`, { rules })

    const payslip = await owner.upload('Lohnabrechnung\nSteuerklasse 1\nSozialversicherung\nNettoverdienst')
    // The type matches the member's first rule, but the confidential folder takes precedence.
    expect(payslip).toMatchObject({ docType: 'lohnabrechnung', folder: { name: 'Personal' } })
    // A rule doesn't carry somebody else's paper into a private folder. The next upload matches
    // the same rule and does go there, because it is the member's own.
    expect((await owner.upload('Preisliste der Chefin')).folder?.name).toBe('Eingang')
    expect((await people.member.upload('Meine Preisliste')).folder?.name).toBe('Nur ich')
  })

  it('take what concerns an employee, but neither what only mentions one nor the papers of clients', async () => {
    // Uploads a text and tells where it was filed by itself, in the owner's archive unless another
    // is given.
    const folderOf = async (text: string, who = owner) => (await who.upload(text)).folder?.name
    expect(await folderOf('Arbeitsvertrag\nVertragsbeginn 01.02.2027\nVergütung 3.150,00 €')).toBe('Personal')
    expect(await folderOf('Lena Berg\nBewerbung als Gesellin\nSehr geehrte Frau Ott')).toBe('Personal')
    // Here and in the lease below, the employment contract is only mentioned in the body, while
    // the heading says what the paper is.
    expect(await folderOf('Rechnung Nr. 7\nArbeitsvertrag prüfen 200,00 €')).toBe('Rechnungen')
    expect(await folderOf('Mietvertrag\nWer einen Arbeitsvertrag hat, darf parken')).toBe('Verträge')
    expect(await folderOf('Arbeitsunfähigkeitsbescheinigung\nDiagnose J06.9')).toBe('Personal')
    // Many wordings for pay, each of which has to be recognised. The text is passed to `expect` as
    // its message, so a failure names the wording that was missed.
    for (const wages of [
      'Lohnjournal 12/2026\nDemir, Leyla 3.100,00',
      'Ausdruck der elektronischen Lohnsteuerbescheinigung für 2026\nFinanzamt, an das die Lohnsteuer abgeführt wurde',
      'Lohnkonto 2026\nDemir, Leyla',
      'Überweisungsliste Löhne Dezember 2026\nDemir, Leyla 2.100,00',
      'Entgeltabrechnung Dezember 2026\nLeyla Demir\nSt-Brutto 3.100,00 LSt 320,00 KV 250,00',
      'Verdienstabrechnung 12.2026\nLeyla Demir\nAuszahlungsbetrag 2.100,00',
      'Anpassung Ihres Gehalts\nSehr geehrte Frau Demir,\nab Januar sind es 3.300,00 €.',
      'Änderungsvertrag zum Arbeitsvertrag vom 01.03.2020\nDie Vergütung beträgt 3.300,00 €.',
    ])
      expect(await folderOf(wages), wages).toBe('Personal')
    // Built like the salary letter above, with prices in place of the salary, so the opening words
    // alone can't decide.
    expect(await folderOf('Anpassung Ihrer Preise\nSehr geehrte Frau Kessler')).toBe('Korrespondenz')
    // A tax return on wages concerns no single employee. The test leaves open where it goes, as
    // long as it isn't the staff folder.
    expect(await folderOf('Finanzamt\nLohnsteuer-Anmeldung\nDezember 2026')).not.toBe('Personal')
    // Two papers share the heading "Kündigung", and only the body tells the end of an employment
    // from the end of a maintenance contract.
    const ending = 'Sehr geehrte Frau Alt,\nhiermit kündigen wir das Arbeitsverhältnis.'
    expect(await folderOf(`Kündigung\n${ending}`)).toBe('Personal')
    expect(await folderOf('Kündigung\nSehr geehrte Frau Kessler,\nwir kündigen die Wartung.')).toBe(
      'Korrespondenz',
    )

    // In this archive, papers on staff often belong to clients. Only one that names the firm
    // itself as the employer goes to `Personal`. The dismissal that names no employer stays out,
    // though the same text was filed there for the owner.
    const lawyer = await archiveOf(server, 'lawyer')
    expect(await folderOf(`Kündigung\n${ending}`, lawyer)).not.toBe('Personal')
    expect(await folderOf('Arbeitsvertrag\nzwischen Bau Huber GmbH und Tina Alt', lawyer)).not.toBe(
      'Personal',
    )
    expect(await folderOf('Arbeitsvertrag\nzwischen Kanzlei Brandt & Yilmaz und Tina Alt', lawyer)).toBe(
      'Personal',
    )
    expect(await folderOf('Lohnjournal 12/2026\nBau Huber GmbH\nAlt, Tina', lawyer)).not.toBe('Personal')
    expect(await folderOf('Lohnjournal 12/2026\nKanzlei Brandt & Yilmaz\nAlt, Tina', lawyer)).toBe('Personal')
  })

  it('keep those who only see a closed folder from moving it, or one in it, to an open place', async () => {
    const { member } = people
    const closed = (await owner.call('POST', '/folders', { name: 'Verhandlung' })).body.id
    const inside = (await owner.call('POST', '/folders', { name: 'Gebote', parentId: closed })).body.id
    // The subfolder has no rule of its own and so closes along with this one.
    await setRule('Verhandlung', { mode: 'people', people: [(await member.get('/auth/me')).user.id] })
    // Made by the member and open to the team, so the refusal below can't be due to missing rights
    // on the target.
    const parentId = (await member.call('POST', '/folders', { name: 'Für alle' })).body.id
    for (const id of [closed, inside]) {
      // Seeing a folder is enough to rename it. Only the move is refused, because a new parent
      // could change who sees the contents.
      expect((await member.call('PATCH', `/folders/${id}`, { name: 'Umbenannt' })).status).toBe(200)
      expect((await member.call('PATCH', `/folders/${id}`, { parentId })).status).toBe(403)
    }
    expect((await owner.call('PATCH', `/folders/${inside}`, { parentId })).status).toBe(200)
  })

  it('keep a member from hiding what all work with, by moving it or by deleting the folder around it', async () => {
    const { member } = people
    const own = (await member.call('POST', '/folders', { name: 'Mein Versteck' })).body.id
    await setRule('Mein Versteck', { mode: 'private' }, member)
    const { id } = await owner.folder('Rechnungen')
    // `Rechnungen` would take on the `private` rule of its new parent and vanish for everyone
    // else.
    expect((await member.call('PATCH', `/folders/${id}`, { parentId: own })).status).toBe(403)

    const addIn = async (parentId: string, name: string) =>
      (await owner.call('POST', '/folders', { name, parentId })).body.id
    const closed = (await owner.call('POST', '/folders', { name: 'Leitung' })).body.id
    // Three levels: closed on top, an open folder within, and a folder below that which is open
    // only by inheriting from the middle one.
    const open = await addIn(closed, 'Aushang')
    await addIn(open, 'Dienstpläne')
    await setRule('Leitung', { mode: 'admins' })
    await setRule('Aushang', { mode: 'company' })
    expect((await member.call('DELETE', `/folders/${open}`)).status).toBe(200)
    // With the middle folder gone, its child would fall under the `admins` rule further up. The
    // member must still find it, so the openness has to survive the deletion.
    expect(await member.folder('Dienstpläne')).toBeDefined()
  })

  it('keep a member from taking others’ papers out of everybody’s sight', async () => {
    const { member, admin } = people
    const [closed, open] = await Promise.all(
      ['Nur meins', 'Ablage Jonas'].map(
        async (name) => (await member.call('POST', '/folders', { name })).body.id,
      ),
    )
    await setRule('Nur meins', { mode: 'private' }, member)
    const theirs = await owner.upload('Angebot der Chefin')
    const own = await member.upload('Mein Zeugnis')
    // When none of the papers may be moved, the whole request is refused. When some may, as in the
    // next call, those are moved and the rest are reported with a reason.
    expect((await member.move([theirs.id], 'Nur meins')).status).toBe(403)
    expect((await member.move([theirs.id, own.id], 'Nur meins')).body).toMatchObject({
      moved: 1,
      skipped: [{ id: theirs.id, reason: expect.stringContaining('frag einen Admin') }],
    })

    // Nor with the folder around them.
    await member.move([theirs.id], 'Ablage Jonas')
    expect((await setRule('Ablage Jonas', { mode: 'private' }, member)).status).toBe(403)
    // Moving the folder under a private one would have the same effect as closing it, so it meets
    // the same refusal.
    expect((await member.call('PATCH', `/folders/${open}`, { parentId: closed })).status).toBe(403)
    expect((await admin.get(`/documents/${theirs.id}`)).folder.name).toBe('Ablage Jonas')

    await admin.call('POST', '/folders', { name: 'Leitung privat' })
    await setRule('Leitung privat', { mode: 'private' }, admin)
    // The limit is one for members: an administrator may put the same paper into a private folder.
    expect((await admin.move([theirs.id], 'Leitung privat')).body.moved).toBe(1)
  })

  it('keep a confidential folder from being deleted into the inbox', async () => {
    const { id } = await owner.folder('Personal')
    // The folder has no rule of its own, hence the null. It is marked as sensitive, which makes
    // `admins` the rule in effect.
    expect(await owner.get(`/folders/${id}/rights`)).toMatchObject({
      mode: null,
      effective: 'admins',
      isDefault: true,
    })
    // Deleting a folder sends its papers to the inbox, where they would lose this protection.
    expect((await owner.call('DELETE', `/folders/${id}`)).status).toBe(409)
  })
})
