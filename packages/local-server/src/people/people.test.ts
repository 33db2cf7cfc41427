/*
 * Runs roles, viewing as somebody else, emergency access, handover, removal and the audit log
 * against one real test server, through the archives of an owner, an admin and a member. All tests
 * share that server and its data, so their order matters: the private folder made in the second
 * test is opened in the third and inherited in the fifth, and the removal there ends the member's
 * access for the rest of the file. The last test alters a log entry that the second one caused. A
 * test moved or run alone can therefore fail without any change in the code under test.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { addDays, todayIso } from '@vandrel/shared'
import type { FormRecord } from '@vandrel/shared/wire/forms'
import type { Task } from '@vandrel/shared/wire/tasks'
import { demoPassword, demoPeople } from '../accounts/demoPeople'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
let admin: Archive
let member: Archive
/**
 * Filled once, before the tests, and keyed by name. The ids stay usable after somebody has been
 * removed, when a fresh member list might no longer name them.
 */
const ids: Record<string, string> = {}
beforeAll(async () => {
  // The server has to be up before the three archives can be opened on it; they don't depend on
  // each other and so are opened together.
  server = await startTestServer()
  ;[owner, admin, member] = await Promise.all([
    archiveOf(server, 'owner'),
    archiveOf(server, 'admin'),
    archiveOf(server, 'member'),
  ])
  for (const { name, userId } of (await owner.get('/members')).items) ids[name] = userId
})
afterAll(() => server.stop())

/**
 * The exclamation mark silences the compiler alone: a demo person absent from the first member
 * list would put the text "undefined" into the paths below.
 */
const idOf = (person: keyof typeof demoPeople) => ids[demoPeople[person].name]!
const verify = () => owner.get('/audit/verify')

it('lets administrators change the roles of others, but make and touch owners only as owners', async () => {
  const setRole = async (by: Archive, person: keyof typeof demoPeople, role: string) =>
    (await by.call('PATCH', `/members/${idOf(person)}`, { role })).status
  expect(await setRole(member, 'guest', 'member')).toBe(403)
  // Three refusals for an admin: touching an owner, making an owner, and changing their own role.
  // The same admin may then make the newcomer an admin and take that back.
  expect(await setRole(admin, 'owner', 'guest')).toBe(403)
  expect(await setRole(admin, 'newcomer', 'owner')).toBe(403)
  expect(await setRole(admin, 'admin', 'member')).toBe(403)
  expect(await setRole(admin, 'newcomer', 'admin')).toBe(200)
  // The newcomer stays a guest from here on; the test about groups has to make them a member again
  // first.
  expect(await setRole(admin, 'newcomer', 'guest')).toBe(200)
})

it('shows a colleague’s archive as they see it, and nothing that is closed to the one who looks', async () => {
  const view = async (by: Archive, q = '') => by.get(`/people/${idOf('member')}/view-as?q=${q}`)
  // Compares what the member gets for themselves with what the admin is shown in their name. It is
  // repeated after each change of rights, because the two answers come from different routes and
  // could drift apart.
  const agrees = async () => {
    const { documents, items } = await member.get('/folders/tree')
    expect(await view(admin)).toMatchObject({ documentCount: documents })
    // The member's tree is nested while the view lists its folders flat, so each node counts as
    // one plus all below it: a folder with two empty subfolders gives 1 + 1 + 1 = 3.
    const count = (nodes: { children: [] }[]): number =>
      nodes.reduce((sum, { children }) => sum + 1 + count(children), 0)
    expect((await view(admin)).folders).toHaveLength(count(items))
  }
  await agrees()
  const { id } = await owner.folder('Baustellen')
  // The admin may see this folder the whole time, yet the search in the member's name drops to 0
  // and returns to 1 once the rule is lifted. So it is the rights of the person viewed that decide
  // here.
  await owner.call('PUT', `/folders/${id}/rights`, { mode: 'admins' })
  await agrees()
  expect(await view(admin, 'Fensterbrüstung')).toMatchObject({ documentCount: 0 })
  await owner.call('PUT', `/folders/${id}/rights`, { mode: null })
  expect(await view(admin, 'Fensterbrüstung')).toMatchObject({ documentCount: 1 })

  const own = (await member.call('POST', '/folders', { name: 'Nur Jonas' })).body
  // Now the other direction: the member may see the folder and the admin may not. The paper must
  // not show up by its id, by a search for its title, or through the folder's name in the list of
  // rights.
  await member.call('PUT', `/folders/${own.id}/rights`, { mode: 'private' })
  const paper = await member.upload('Bewerbung bei der Konkurrenz')
  await member.move([paper.id], 'Nur Jonas')
  await agrees()
  expect(JSON.stringify(await view(admin))).not.toContain(paper.id)
  expect(await view(admin, 'Bewerbung')).toMatchObject({ documentCount: 0, documents: [] })
  expect(JSON.stringify(await admin.get(`/people/${idOf('member')}/rights`))).not.toContain('Nur Jonas')
})

it('opens a private folder in an emergency only with reason and password, tells its owner, and ends', async () => {
  // Relies on the private folder from the test before. Without it find returns undefined and the
  // destructuring throws.
  const { folderId } = (await admin.get('/access/breakglass/candidates')).find(
    ({ label }: { label: string }) => label === 'Nur Jonas – Jonas Brand',
  )
  const start = (body: object) => admin.call('POST', '/access/breakglass', { folderId, ...body })
  const reason = 'Kunde wartet auf sein Angebot'
  // With its spaces this reason is ten characters long, without them four. It is refused although
  // the password is right, so padding doesn't help. A proper reason with a wrong password fails
  // differently, with 403 instead of 422.
  expect((await start({ reason: '  kurz    ', password: demoPassword })).status).toBe(422)
  expect((await start({ reason, password: 'falsch' })).status).toBe(403)
  const access = (await start({ reason, password: demoPassword })).body
  expect(access).toMatchObject({ folderName: 'Nur Jonas', active: true })
  expect((await member.get('/notifications')).items[0].body).toContain(reason)

  const at = `/access/breakglass/${access.id}`
  const [paper] = await admin.get(`${at}/documents`)
  // Takes a token instead of an archive, so that the same address can be requested as two people
  // and just the status compared.
  const fileStatus = async (by: string) =>
    (
      await fetch(`${server.url}/api${at}/documents/${paper.id}/file`, {
        headers: { Authorization: `Bearer ${by}` },
      })
    ).status
  const [adminToken, ownerToken] = [await server.tokenOf('admin'), await server.tokenOf('owner')]
  // The access belongs to the person who started it. Even the owner, who ranks higher, is refused
  // the same file while it is active.
  expect([await fileStatus(adminToken), await fileStatus(ownerToken)]).toEqual([200, 403])
  // The admin's token is unchanged after this, so the 403 that follows comes from the ended access
  // and not from a lost login.
  await admin.call('POST', `${at}/end`)
  expect(await fileStatus(adminToken)).toBe(403)
})

it('leaves an approval to all who may see its paper where the successor may not', async () => {
  const { id: formId } = (await owner.get('/forms')).find(({ name }: FormRecord) => name === 'Urlaubsantrag')
  const data = { mitarbeiter: 'Jonas Brand', zeitraum: { from: '2027-04-01', to: '2027-04-02' } }
  const asked = async () => (await owner.get('/tasks')).map((task: Task) => task.title)
  const title = (await member.call('POST', `/forms/${formId}/submissions`, { data })).body.task.title
  // At first the approval is not the owner's business. This check gives the later one its meaning,
  // since the title must appear through the handover and not have been there before.
  expect(await asked()).not.toContain(title)
  const to = { toUserId: ids['Henrik Vogel'], confirm: true }
  // The successor here may not see the paper. Passing the approval to him would leave it with
  // somebody unable to decide on it, so it opens to those who can, the owner among them.
  expect((await owner.call('POST', `/people/${idOf('admin')}/handover`, to)).status).toBe(200)
  expect(await asked()).toContain(title)
})

it('hands over exactly what the preview names, and ends what was open', async () => {
  const at = `/people/${idOf('member')}`
  await member.call('PUT', '/people/me/settings', { standInId: idOf('admin') })
  await owner.call('PUT', `/people/${idOf('admin')}/stand-in`, { standInId: idOf('member') })
  const [{ id: deadlineId }] = await owner.get('/deadlines')
  await owner.call('PUT', `/deadlines/${deadlineId}/owner`, { ownerId: idOf('member') })
  // A bill with a due date gets a deadline of its own. Moved into the private folder and assigned
  // to the member, it is what the owner's preview must leave out.
  const bill = await member.upload(
    'Rechnung 12\nArztpraxis Ott\nGesamtbetrag 80,00 €\nZahlbar bis 15.03.2027',
  )
  await member.move([bill.id], 'Nur Jonas')
  const { deadlines } = await member.get(`/documents/${bill.id}`)
  const ownDeadline = `/deadlines/${deadlines[0].id}`
  await member.call('PUT', `${ownDeadline}/owner`, { ownerId: idOf('member') })
  const preview = await owner.get(`${at}/handover`)
  expect(preview.folders).toEqual([])
  // The member is responsible for two deadlines now, but the preview names just the one the owner
  // may know of. The private folder is missing from the folders for the same reason.
  expect(preview.deadlines.map(({ id }: { id: string }) => id)).toEqual([deadlineId])
  // The product is above zero only if none of the three lists is empty: 2 × 0 × 1 would fail.
  expect(preview.groups.length * preview.standIns.length * preview.deadlines.length).toBeGreaterThan(0)
  const handOver = (toUserId: string) => owner.call('POST', `${at}/handover`, { toUserId, confirm: true })
  // Neither a guest nor the person who hands over can be the successor. Both attempts come before
  // the real one, so the handover that follows also shows that they moved nothing.
  expect((await handOver(idOf('guest'))).status).toBe(422)
  expect((await handOver(idOf('member'))).status).toBe(422)
  expect((await handOver(idOf('admin'))).status).toBe(200)
  // A second preview finds nothing left to pass on, which is how the test sees that all that was
  // named has really moved.
  expect(await owner.get(`${at}/handover`)).toMatchObject({ total: 0 })
  expect((await member.get('/notifications')).items[0].title).toBe(
    `${demoPeople.admin.name} übernimmt von Dir`,
  )
  // Nobody stands in for themselves.
  expect(await admin.get('/people/me/settings')).toMatchObject({ standInId: null })

  expect((await admin.call('DELETE', `/members/${idOf('owner')}`)).status).toBe(403)

  // What is private stays so until the access has ended.
  const found = async () => (await admin.get('/search?q=Bewerbung')).total
  // Still nothing after the handover: taking over work doesn't open private papers. The count
  // turns to 1 with the removal, and the newest notification tells the admin which folder has come
  // to him.
  expect(await found()).toBe(0)
  expect((await admin.call('DELETE', `/members/${idOf('member')}`)).status).toBe(204)
  expect(await found()).toBe(1)
  expect((await admin.get('/notifications')).items[0]).toMatchObject({
    href: '/ablage',
    body: expect.stringMatching(/^Nur Jonas/),
  })
  // Two separate doors: the login that was open is refused with 401, and a new one with the right
  // password gets no_access.
  expect((await member.call('GET', '/auth/me')).status).toBe(401)
  expect((await server.login(demoPeople.member.login, demoPassword)).error.code).toBe('no_access')
})

it('hands on a place in a closed folder only for those who see it', async () => {
  const { id } = (await owner.call('POST', '/folders', { name: 'Firmenverkauf' })).body
  // The owner can see this folder and the admin can't, while the guest is named in its rights. The
  // same preview therefore has to differ by who asks for it.
  await owner.call('PUT', `/folders/${id}/rights`, { mode: 'people', people: [idOf('guest')] })
  const isNamedTo = async (person: typeof owner) =>
    JSON.stringify(await person.get(`/people/${idOf('guest')}/handover`)).includes('Firmenverkauf')
  expect([await isNamedTo(owner), await isNamedTo(admin)]).toEqual([true, false])
  const to = { toUserId: idOf('admin'), confirm: true }
  // The admin names himself as successor. If the guest's place were handed on blindly, he would
  // gain a folder he can't even see; the 404 shows that he didn't.
  await admin.call('POST', `/people/${idOf('guest')}/handover`, to)
  expect((await admin.call('GET', `/folders/${id}`)).status).toBe(404)
})

it('keeps the mails it can’t send: invitations, and word before an access ends', async () => {
  const invitation = { email: 'nora@maler.example', role: 'member', sendMail: true }
  expect((await owner.call('POST', '/invites', invitation)).body.mailed).toBe(false)
  // Two days ahead is near enough for a warning. The restart comes after it, and the outbox is
  // read after both, so the warning has to be there by then.
  await owner.call('PUT', `/people/${idOf('guest')}/access-until`, { until: addDays(todayIso(), 2) })
  await server.restart()
  const { items, transportReady } = await owner.get('/mail/outbox')
  expect(transportReady).toBe(false)
  const latest = items.slice(0, 2)
  // Newest first: the warning stands above the invitation, which was made earlier. Both are
  // 'kept', as there is no transport to send them.
  expect(latest.map(({ kind, to, status }: Record<string, string>) => [kind, to, status])).toEqual([
    ['access_ending', demoPeople.guest.login, 'kept'],
    ['invite', 'nora@maler.example', 'kept'],
  ])
})

it('says once what somebody has left behind whose access has run out', async () => {
  // Yesterday as the last day means that the access has already run out.
  await owner.call('PUT', `/people/${ids['Henrik Vogel']}/access-until`, { until: addDays(todayIso(), -1) })
  const news = async () =>
    (await owner.get('/notifications')).items.filter(
      ({ title }: { title: string }) => title === 'Der Zugang von Henrik Vogel ist beendet',
    )
  // Two rounds are needed: the first shows that the news arrives, the second that another restart
  // doesn't repeat it.
  for (const _ of [1, 2]) {
    await server.restart()
    expect(await news()).toHaveLength(1)
  }
})

it('passes what nobody else would find to whoever removes a person without a handover', async () => {
  const id = idOf('guest')
  await owner.call('PATCH', `/members/${id}`, { role: 'member' })
  // The admin can't give what he has asked for himself.
  await admin.call('POST', '/tasks/request-approval', { title: 'Eigene Anfrage', assigneeId: id })
  const todo = { title: 'Bei Lindner anrufen', assigneeId: id }
  expect((await owner.call('POST', '/todos', todo)).status).toBe(201)
  // Nobody else would be reminded of an own duty; a private jotting has no day.
  const leaving = await archiveOf(server, 'guest')
  const duty = { title: 'Umsatzsteuer melden', dueDate: todayIso(), recurrence: 'monthly' }
  for (const own of [duty, { title: 'Bewerbung schreiben' }])
    expect((await leaving.call('POST', '/todos', own)).status).toBe(201)
  const title = 'Gerüst für Lindner freigeben'
  await owner.call('POST', '/tasks/request-approval', { title, assigneeId: id })
  // Of a group that nobody else is in.
  const { id: groupId } = (await owner.call('POST', '/groups', { name: 'Einkauf', userIds: [id] })).body
  const paper = await owner.upload('Lieferschein\nLieferschein-Nr.: 4711')
  await owner.call('POST', `/documents/${paper.id}/reviews`, { target: { kind: 'group', id: groupId } })
  // Looks for both approvals, the one given to the person and the one given to their group. They
  // have to change hands together; if just one moved, the check inside fails before a result is
  // returned.
  const isAsked = async () => {
    const titles = (await admin.get('/tasks')).map((task: { title: string }) => task.title)
    const found = [title, `${paper.title} freigeben`].map((wanted) => titles.includes(wanted))
    expect(found[0]).toBe(found[1])
    return found[0]
  }
  expect(await isAsked()).toBe(false)
  expect((await admin.call('DELETE', `/members/${id}`)).status).toBe(204)
  expect(await isAsked()).toBe(true)
  const passed = (await admin.get('/todos')).items
  expect(passed).toContainEqual(expect.objectContaining({ title: todo.title }))
  // The recurring duty keeps its date and rhythm, but arrives without an assignee, like a to-do of
  // one's own.
  expect(passed).toContainEqual(expect.objectContaining({ ...duty, assigneeId: null }))
  expect(passed).not.toContainEqual(expect.objectContaining({ title: 'Bewerbung schreiben' }))
  // Four things were passed on: this approval, the group's review, the call and the recurring
  // duty. One is named and three are counted; the admin's own request and the undated jotting are
  // not among them.
  expect((await admin.get('/notifications')).items[0].body).toBe(`${title} und 3 weitere`)

  // What she had given him is hers to do again.
  const ownTitles = async () => (await owner.get('/tasks')).map((task: { title: string }) => task.title)
  expect(await ownTitles()).not.toContain('Aufmaß bei Familie Aydin nehmen')
  await owner.call('DELETE', `/members/${ids['Henrik Vogel']}`)
  expect(await ownTitles()).toContain('Aufmaß bei Familie Aydin nehmen')
})

it('gives a worker without e-mail who is back their own account, and nobody of another name', async () => {
  // Asked again after each step, because the suggestion depends on which login names are taken at
  // that moment.
  const suggested = async () => (await owner.get('/admin/login-name?name=Tom%20Lang')).loginName
  const account = { name: 'Tom Lang', loginName: await suggested(), role: 'member' }
  const enter = (changes = {}) => owner.call('POST', '/admin/accounts', { ...account, ...changes })
  const { userId } = (await enter()).body.person
  // While the account is active its login name is taken, even for the same person's name. After
  // deactivation the name is suggested again, but entering it for somebody called differently is
  // still a conflict.
  expect((await enter()).status).toBe(409)
  expect(await suggested()).not.toBe(account.loginName)
  await owner.call('POST', `/admin/accounts/${userId}/deactivate`)
  expect(await suggested()).toBe(account.loginName)
  expect((await enter({ name: 'Toni Lang' })).status).toBe(409)
  const { person, startCode } = (await enter()).body
  // The same userId as at first: the old account is revived instead of a second one being made. It
  // gets a new start code, with which a password has to be set.
  expect(person).toMatchObject({ userId, role: 'member' })
  expect(await server.login(account.loginName, startCode.code)).toMatchObject({ mustSetPassword: true })
})

it('takes whoever becomes a guest out of the groups, which open folders, and gives their work to who changed the role', async () => {
  const id = idOf('newcomer')
  await owner.call('PATCH', `/members/${id}`, { role: 'member' })
  const title = 'Lieferung für Lindner freigeben'
  // The admin asks and not the owner, because the owner is to receive this approval below and
  // nobody decides on their own request.
  await admin.call('POST', '/tasks/request-approval', { title, assigneeId: id })
  const isAsked = async () => (await owner.get('/tasks')).some((task: Task) => task.title === title)
  expect(await isAsked()).toBe(false)
  const group = (await owner.call('POST', '/groups', { name: 'Montage', userIds: [id] })).body
  expect(group.members).toHaveLength(1)
  // The owner changes the role, so the owner is the one who gets the work.
  await owner.call('PATCH', `/members/${id}`, { role: 'guest' })
  expect(await owner.get(`/groups/${group.id}`)).toMatchObject({ members: [] })
  expect(await isAsked()).toBe(true)
})

it('finds the first line of the log that was changed afterwards', async () => {
  const whole = await verify()
  expect(whole).toMatchObject({ ok: true, brokenAt: null })
  expect(whole.checked).toBeGreaterThan(5)
  // Changes the entry written when the admin viewed the member's archive in the second test. The
  // pattern has no global flag, so just the first match is replaced, and the break must be
  // reported before the end of the log.
  await server.rewrite((journal) => journal.replace(/Ablage als Jonas Brand angesehen/, 'Nichts gewesen'))
  const { ok, brokenAt } = await verify()
  expect([ok, brokenAt]).toEqual([false, expect.any(Number)])
  expect(brokenAt).toBeLessThan(whole.checked)
})
