/*
 * Checks notes, notebooks, to-dos, and tasks over HTTP, mostly as two people: the owner, who makes
 * the pages, and a member, who is shared with, assigned to or kept out. All cases use one server,
 * so what a case leaves behind is there for the next. They keep apart by fresh ids and notebooks,
 * and those that look at a whole list depend on what earlier cases did. Saves name the version
 * they are based on, and much of the file is about what happens when that version is out of date.
 */
import { randomUUID } from 'node:crypto'
import { addDays, docPlainText, makeNode, makeText, paragraph, todayIso } from '@vandrel/shared'
import type { FullNote, Todo } from '@vandrel/shared/wire/notes'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
let member: Archive
beforeAll(async () => {
  server = await startTestServer()
  ;[owner, member] = await Promise.all([archiveOf(server, 'owner'), archiveOf(server, 'member')])
})
afterAll(() => server.stop())

/**
 * Acts as the owner and returns the body alone; cases that check a status use `call` directly.
 */
const send = async (method: string, path: string, body: object = {}) =>
  (await owner.call(method, path, body)).body
const text = (words: string) => makeNode('doc', [paragraph(makeText(words))])
const checklist = (todoId: string, title: string, checked = false) =>
  makeNode('doc', [
    makeNode('taskList', [makeNode('taskItem', [paragraph(makeText(title))], { todoId, checked })]),
  ])

/**
 * Each call makes another notebook with one blank page, whose version is 1; the first save
 * therefore names 1 as its base and leads to 2.
 */
async function newPage(): Promise<FullNote> {
  const { id: notebookId } = await send('POST', '/notebooks', { name: 'Keller' })
  return send('POST', '/notes', { id: randomUUID(), notebookId, template: 'blank' })
}
const save = ({ id }: FullNote, content: object, baseVersion: number) =>
  send('PUT', `/notes/${id}`, { title: 'Aufmaß', content, baseVersion })

it('makes no copy of a page sent twice, takes a stale save and keeps what it overwrote', async () => {
  const page = await newPage()
  await save(page, text('zuerst'), 1)
  // The same id is created again after the page has moved on to version 2: neither its text nor
  // its version may be reset. The save after it repeats the earlier text on the old base and
  // counts as no change.
  await send('POST', '/notes', page)
  expect(await save(page, text('zuerst'), 1)).toMatchObject({ conflict: false, note: { version: 2 } })
  const stale = { conflict: true, note: { version: 3 } }
  // Other words on the old base 1 are accepted, but reported as a conflict, and the version rises
  // to 3. Sent once more they get the same answer and no version 4; on base 3 the conflict is
  // over.
  expect(await save(page, text('danach'), 1)).toMatchObject(stale)
  expect(await save(page, text('danach'), 1)).toMatchObject(stale) // the answer was lost
  expect(await save(page, text('danach'), 3)).toMatchObject({ conflict: false, note: { version: 3 } })
  expect((await owner.get(`/notes?notebookId=${page.notebookId}`)).items).toMatchObject([
    { excerpt: 'danach' },
  ])

  // Versions come newest first. The one on top holds the text that the stale save replaced.
  const [overwritten] = await owner.get(`/notes/${page.id}/versions`)
  expect(overwritten.reason).toBe('conflict')
  expect((await send('POST', `/notes/${page.id}/versions/${overwritten.id}/restore`)).excerpt).toBe('zuerst')
  expect((await owner.get('/notes/search?q=zuerst')).items).toMatchObject([
    { id: page.id, snippet: '<<zuerst>>' },
  ])
})

it('keeps a check list and its to-dos alike, also against an editor that has not seen a change', async () => {
  const [page, todoId] = [await newPage(), randomUUID()]
  await save(page, checklist(todoId, 'Messen'), 1)
  await send('PATCH', `/todos/${todoId}`, { status: 'done', title: 'Nachmessen' })
  expect((await owner.get(`/notes/${page.id}`)).content).toEqual(checklist(todoId, 'Nachmessen', true))

  // The editor still has the old title and an empty box. Since its line is the same as in its last
  // save, it has changed nothing there, and the to-do's newer title and tick win.
  const stale = await save(page, checklist(todoId, 'Messen'), 2)
  expect(stale).toMatchObject({ conflict: false, note: { todos: [{ title: 'Nachmessen', status: 'done' }] } })
  // Without the line, the page has no to-do left.
  expect((await save(page, text('ohne Liste'), stale.note.version)).note.todos).toEqual([])
})

// The line has 5 + 300 + 9 = 314 characters and a title holds 300, so “Code 4711” lies beyond it.
// Rewording replaces the first 300 characters, and `withTodos` puts the remaining 14 back behind
// the new title.
it('leaves the end of a long line when its to-do is reworded, and finds a page by the colleague in it', async () => {
  const [page, todoId, end] = [await newPage(), randomUUID(), 'Code 4711']
  await save(page, checklist(todoId, `Hern ${'x '.repeat(150)}${end}`), 1)
  const [{ title }] = (await owner.get(`/notes/${page.id}`)).todos
  await send('PATCH', `/todos/${todoId}`, { title: title.replace('Hern', 'Herr') })
  expect(docPlainText((await owner.get(`/notes/${page.id}`)).content)).toMatch(/^Herr x .* x Code 4711$/)

  const { id } = (await member.get('/auth/me')).user
  // The mention has an id and no label, so the search can only find the page if the server looks
  // up the colleague's name.
  await save(page, makeNode('doc', [paragraph(makeNode('mention', [], { kind: 'person', id }))]), 2)
  expect((await owner.get('/notes/search?q=Brand')).items).toMatchObject([{ id: page.id }])
})

it('keeps what was on a page before most of it goes away at once', async () => {
  const page = await newPage()
  const states = ['eins', 'eins zwei', 'eins zwei drei', 'k']
  // The page grows through versions 2, 3 and 4 before the last save cuts it from 14 characters to
  // one. The newest kept version must be the full text and not one of the shorter ones before it.
  for (const [at, words] of states.entries()) await save(page, text(words), at + 1)
  const [latest] = await owner.get(`/notes/${page.id}/versions`)
  const { content } = await owner.get(`/notes/${page.id}/versions/${latest.id}`)
  expect(docPlainText(content)).toBe('eins zwei drei')
})

it('leaves a colleague the to-do whose line a stale save has overwritten, and has it once when that is restored', async () => {
  const [page, todoId] = [await newPage(), randomUUID()]
  await save(page, checklist(todoId, 'Sockelblende bestellen'), 1)
  const assigneeId = (await member.get('/auth/me')).user.id
  await send('PATCH', `/todos/${todoId}`, { assigneeId })
  const given = async () =>
    (await member.get('/todos')).items.filter(({ title }: Todo) => title === 'Sockelblende bestellen')
  // The stale save has no check list, so the line goes away. The to-do was given to somebody,
  // though, and lives on without a page.
  expect((await save(page, text('lichte Höhe'), 1)).conflict).toBe(true)
  expect(await given()).toMatchObject([{ id: todoId, noteId: null }])

  const [overwritten] = await owner.get(`/notes/${page.id}/versions`)
  // Restoring brings the line back with the same id. It must find the to-do that lived on, with
  // its assignee, and not create a second one.
  await send('POST', `/notes/${page.id}/versions/${overwritten.id}/restore`)
  expect((await owner.get(`/notes/${page.id}`)).todos).toMatchObject([{ id: todoId, assigneeId }])
  expect(await given()).toHaveLength(1)
})

it('moves a recurring to-do on once, though its tick arrives twice: by itself and with the text', async () => {
  const [page, todoId] = [await newPage(), randomUUID()]
  await save(page, checklist(todoId, 'Fegen'), 1)
  // Eight days late and weekly: one step leads to yesterday, which is still past, so the to-do
  // goes on to six days from now. A second step for the same tick would give 13.
  await send('PATCH', `/todos/${todoId}`, { recurrence: 'weekly', dueDate: addDays(todayIso(), -8) })
  await send('PATCH', `/todos/${todoId}`, { status: 'done' })
  // The editor sends the tick that has already been dealt with. The to-do has moved on and is open
  // again, and must stay so.
  const { note } = await save(page, checklist(todoId, 'Fegen', true), 2)
  expect(note.todos).toMatchObject([{ status: 'open', dueDate: addDays(todayIso(), 6) }])
})

it('comes back on the last day of each month, also after a short one', async () => {
  const { id } = await send('POST', '/todos', {
    title: 'Kasse abschließen',
    dueDate: '2031-01-31',
    recurrence: 'monthly',
  })
  const tick = async () => (await send('PATCH', `/todos/${id}`, { status: 'done' })).dueDate
  // The elements are awaited in turn, so the second tick starts from the day the first one gave.
  // From January 31 it goes to February 28 and then back to 31: the day of the month isn't lost in
  // the short one.
  expect([await tick(), await tick()]).toEqual(['2031-02-28', '2031-03-31'])
  await send('PATCH', `/todos/${id}`, { dueDate: '2031-02-28', remindAt: null }) // the tick was a slip
  expect([await tick(), await tick()]).toEqual(['2031-03-31', '2031-04-30'])
  // A day in the middle of a month replaces the 31, so the next one is June 15.
  await send('PATCH', `/todos/${id}`, { dueDate: '2031-05-15' })
  expect(await tick()).toBe('2031-06-15')
})

it('keeps day and id of a to-do whose line is cut and pasted, here or on another page; a copy is a new one', async () => {
  const [page, other, todoId] = [await newPage(), await newPage(), randomUUID()]
  const planned = [{ id: todoId, dueDate: '2031-05-06' }]
  await save(page, checklist(todoId, 'Ölen'), 1)
  await send('PATCH', `/todos/${todoId}`, { dueDate: '2031-05-06' })
  // A line without words is no item for `itemOf`, so the to-do leaves the lists. Its day must
  // still be known when the words come back under the same id.
  await save(page, checklist(todoId, ''), 2)
  expect(JSON.stringify(await owner.get('/todos'))).not.toContain(todoId)
  expect((await save(page, checklist(todoId, 'Ölen'), 3)).note.todos).toMatchObject(planned)

  // Cut on one page in version 4 and pasted on the other: the to-do moves there with its id and
  // day.
  await save(page, text('ausgeschnitten'), 4)
  expect((await save(other, checklist(todoId, 'Ölen'), 1)).note.todos).toMatchObject(planned)

  // The id now belongs to the other page, so the same line here becomes a to-do of its own,
  // without the day.
  const [copy] = (await save(page, checklist(todoId, 'Ölen'), 5)).note.todos
  expect(copy.dueDate).toBeNull()
  // The editor still sends the id it pasted. The server must recognise the copy by it and answer
  // with the copy's id, instead of making a third to-do.
  const { note } = await save(page, checklist(todoId, 'Wachsen'), 6)
  expect(note).toMatchObject({ todos: [{ id: copy.id }], content: checklist(copy.id, 'Wachsen') })
})

it('does not tick again what was ticked in the text and reopened elsewhere', async () => {
  const [page, todoId] = [await newPage(), randomUUID()]
  await save(page, checklist(todoId, 'Leimen'), 1)
  await send('PATCH', `/todos/${todoId}`, { status: 'done' })
  // From here on the stored text has the tick too. When the to-do is reopened elsewhere, the next
  // save brings the same tick again, which is no new one and must not close it.
  const { note } = await save(page, checklist(todoId, 'Leimen', true), 2)
  await send('PATCH', `/todos/${todoId}`, { status: 'open' })
  expect((await save(page, checklist(todoId, 'Leimen', true), note.version)).note.openTodos).toBe(1)
})

it.each([
  ['done', 'open', true],
  ['open', 'done', false],
])('leaves a to-do %s that a colleague still sees as %s while writing on', async (status, _seen, checked) => {
  const [page, todoId] = [await newPage(), randomUUID()]
  // The paragraph below the list lets a save change the page's words while the to-do's line stays
  // as it is.
  const list = (isTicked: boolean, words: string) => {
    const lines = checklist(todoId, 'Hobeln', isTicked)
    return { ...lines, content: [...lines.content!, paragraph(makeText(words))] }
  }
  await save(page, list(!checked, 'Eiche'), 1)
  await send('PATCH', `/todos/${todoId}`, { status })
  // The colleague writes on with the old tick, then a second editor saves the new tick from the
  // same base 2. The last save builds on the colleague's version and again sends the old tick,
  // which they never touched: the words are theirs, but the to-do keeps its status, and the page
  // shows that.
  const theirs = await save(page, list(!checked, 'Eiche, 40 mm'), 2)
  await save(page, list(checked, 'Buche'), 2)
  const { note } = await save(page, list(!checked, 'Eiche, 45 mm'), theirs.note.version)
  expect(note).toMatchObject({ todos: [{ status }], content: list(checked, 'Eiche, 45 mm') })
})

it('takes the first tick of a line with its text, though the answer to the line was lost', async () => {
  const [page, todoId] = [await newPage(), randomUUID()]
  await save(page, checklist(todoId, 'Bohren'), 1)
  // The base is still 1, because the editor doesn't know that its line was stored. Its tick is new
  // all the same and must count.
  expect((await save(page, checklist(todoId, 'Bohren', true), 1)).note.openTodos).toBe(0)
})

it('lets a colleague tick what was given to them, but not write into its page; the giver still sees it', async () => {
  const [page, todoId] = [await newPage(), randomUUID()]
  await save(page, checklist(todoId, 'Schleifen'), 1)
  await send('PATCH', `/todos/${todoId}`, { assigneeId: (await member.get('/auth/me')).user.id })
  const patch = async (body: object) => (await member.call('PATCH', `/todos/${todoId}`, body)).status
  // The assignee can't reword the line, as it stands in a page they have no access to. Sending the
  // unchanged title along with a tick is no rewording and passes.
  expect(await patch({ title: 'Feierabend' })).toBe(403)
  expect(await patch({ title: 'Schleifen', status: 'done' })).toBe(200)
  // A to-do given away stays in the giver's own list, also when it is done.
  expect(JSON.stringify(await owner.get('/todos?scope=mine&status=done'))).toContain(todoId)
})

it('tells whoever was given a to-do when it moves to another day, is ticked, and when it is theirs no more', async () => {
  const assigneeId = (await member.get('/auth/me')).user.id
  const title = 'Fronten abholen'
  const { id } = await send('POST', '/todos', { title, assigneeId, dueDate: '2099-02-17' })
  await send('PATCH', `/todos/${id}`, { dueDate: '2099-02-18' })
  // This move and the member's own tick further down must not show up in the list below.
  await member.call('PATCH', `/todos/${id}`, { dueDate: '2099-02-19' }) // nobody hears of their own change
  await send('PATCH', `/todos/${id}`, { status: 'done' })
  await send('PATCH', `/todos/${id}`, { status: 'open' })
  await member.call('PATCH', `/todos/${id}`, { status: 'done' })
  await send('PATCH', `/todos/${id}`, { assigneeId: null })
  // Earlier cases have notified the same member, so only messages whose body begins with this
  // title are compared.
  const told = (await member.get('/notifications')).items.filter(({ body }: { body: string }) =>
    body.startsWith(title),
  )
  // Newest first, so read from the bottom: given, moved, ticked, reopened, taken away. Only the
  // message about the move names a day, the new one.
  expect(told.map((one: { title: string; body: string }) => [one.title, one.body])).toEqual([
    ['Miriam Kessler hat Dir ein To-do abgenommen', title],
    ['Miriam Kessler hat Dein To-do wieder geöffnet', title],
    ['Miriam Kessler hat Dein To-do abgehakt', title],
    ['Miriam Kessler hat Dein To-do verschoben', `${title} · 18.02.2099`],
    ['Miriam Kessler gibt Dir ein To-do', title],
  ])
})

// Each row has the page's title, the lines about the caller, the to-do's line and what is added to
// it. The caller comes from the page's lines, or from the title if those are empty; nothing is
// added when the line names the caller already or when nobody is named.
it.each([
  ['Telefonnotiz', ['Frau Maurer', '07133 4455'], 'Zurückrufen', ': Frau Maurer 07133 4455'],
  ['Frau Maurer, 07133 4455', [], 'Zurückrufen bis 14 Uhr', ': Frau Maurer, 07133 4455'],
  ['Telefonnotiz', ['Frau Maurer'], 'Zurückrufen: Frau Maurer', ''],
  ['Telefonnotiz', [], 'Zurückrufen', ''],
])(
  'says whom to call to a colleague who can’t read the phone note: %s %j',
  async (title, caller, line, added) => {
    const [{ notebookId }, todoId] = [await newPage(), randomUUID()]
    const page = await send('POST', '/notes', { id: randomUUID(), notebookId, template: 'phone' })
    // Takes the phone template apart: the first block stays, the second makes room for the
    // caller's lines, and the last is replaced by the check list.
    const [who, , ...rest] = page.content.content.slice(0, -1)
    const lines = [who, ...caller.map((line) => paragraph(makeText(line))), ...rest]
    const content = makeNode('doc', [...lines, ...checklist(todoId, line).content!])
    await send('PUT', `/notes/${page.id}`, { title, content, baseVersion: 1 })
    await send('PATCH', `/todos/${todoId}`, { assigneeId: (await member.get('/auth/me')).user.id })
    // The colleague has no access to the page, so its title is null for them and the to-do's own
    // title must say whom to call.
    expect((await member.get('/todos')).items).toContainEqual(
      expect.objectContaining({ id: todoId, title: line + added, noteTitle: null }),
    )
    // The addition is written into the line on the page too, so that the two don't differ.
    expect((await owner.get(`/notes/${page.id}`)).content).toEqual(
      makeNode('doc', [...lines, ...checklist(todoId, line + added).content!]),
    )
  },
)

it('calls a to-do that nobody was given its maker’s, and makes it theirs who choose "Ich selbst"', async () => {
  const [page, todoId] = [await newPage(), randomUUID()]
  await send('PATCH', `/notebooks/${page.notebookId}`, { visibility: 'team' })
  await save(page, checklist(todoId, 'Griffe bestellen'), 1)
  // The name is given from the reader's side: null for the maker, whose to-do it is without having
  // been assigned, and the maker's name for others.
  const doerFor = async (person: Archive) => (await person.get(`/notes/${page.id}`)).todos[0].assigneeName
  expect([await doerFor(owner), await doerFor(member)]).toEqual([null, 'Miriam Kessler'])
  // An empty assignee sent by the member doesn't mean nobody: the to-do becomes the member's, and
  // both readers now see that name.
  await member.call('PATCH', `/todos/${todoId}`, { assigneeId: null })
  expect([await doerFor(owner), await doerFor(member)]).toEqual(['Jonas Brand', 'Jonas Brand'])
})

it('leaves pages that were not shown in their place when others are moved', async () => {
  const { id: last, notebookId } = await newPage()
  const [middle, first] = [randomUUID(), randomUUID()]
  for (const id of [middle, first]) await send('POST', '/notes', { id, notebookId })
  // New pages go on top, so the list reads first, middle, last. Only the outer two are named, and
  // they swap places; the middle one keeps its own.
  await send('POST', '/notes/reorder', { kind: 'notes', ids: [last, first] })
  expect((await owner.get(`/notes?notebookId=${notebookId}`)).items).toMatchObject(
    [last, middle, first].map((id) => ({ id })),
  )
})

it('shows a page only to those it is shared with, and no name of what they may not see', async () => {
  const page = await newPage()
  const { id, title } = (await owner.table('Personal')).items[0]!.document
  // The label is in the saved text, so it has to be taken out again for a reader who can't see the
  // document.
  const mention = makeNode('mention', [], { kind: 'document', id, label: title })
  await save(page, makeNode('doc', [paragraph(makeText('Lohnfrage '), mention)]), 1)
  // Answered as if the page didn't exist; the search is silent about it as well.
  expect((await member.call('GET', `/notes/${page.id}`)).status).toBe(404)
  expect((await member.get('/notes/search?q=Lohnfrage')).items).toEqual([])

  const { user } = await member.get('/auth/me')
  await send('PATCH', `/notebooks/${page.notebookId}`, {
    visibility: 'shared',
    shares: [{ kind: 'user', id: user.id, canWrite: false }],
  })
  // With read access the page opens, but the document's title must appear nowhere in the answer,
  // hence the search through the whole JSON. Writing is now refused with 403 instead of 404, as
  // the member knows of the page.
  const seen = await member.get(`/notes/${page.id}`)
  expect([seen.canWrite, docPlainText(seen.content), JSON.stringify(seen).includes(title)]).toEqual([
    false,
    'Lohnfrage',
    false,
  ])
  expect(
    (await member.call('PUT', `/notes/${page.id}`, { content: text('meins'), baseVersion: 2 })).status,
  ).toBe(403)
})

it('keeps what was taken out of a page from those who only read it', async () => {
  const page = await newPage()
  await save(page, text('Honorar zu hoch'), 1)
  await save(page, text('Belege fehlen'), 2)
  const { user } = await member.get('/auth/me')
  const shareWith = (canWrite: boolean) =>
    send('PATCH', `/notebooks/${page.notebookId}`, {
      visibility: 'shared',
      shares: [{ kind: 'user', id: user.id, canWrite }],
    })
  // With write access the member sees the words that were overwritten. After the same share is cut
  // down to reading, the version is still listed under its id, but without its excerpt, and can't
  // be opened.
  await shareWith(true)
  const [{ id, excerpt }] = await member.get(`/notes/${page.id}/versions`)
  expect(excerpt).toBe('Honorar zu hoch')

  await shareWith(false)
  const [seen] = await member.get(`/notes/${page.id}/versions`)
  expect([seen.id, seen.excerpt]).toEqual([id, undefined])
  expect((await member.call('GET', `/notes/${page.id}/versions/${id}`)).status).toBe(403)
})

it('lets only its owner keep a notebook alone: it would be gone for the administrator who chose that', async () => {
  const { id } = (await member.call('POST', '/notebooks', { name: 'Montage' })).body
  await member.call('PATCH', `/notebooks/${id}`, { visibility: 'team' })
  // Visible to the owner of the firm since it was set to team, and still refused: what counts is
  // whose notebook it is, not the role.
  expect((await owner.call('PATCH', `/notebooks/${id}`, { visibility: 'private' })).status).toBe(403)
  expect((await member.call('PATCH', `/notebooks/${id}`, { visibility: 'private' })).status).toBe(200)
})

it("calls a colleague's own notebook theirs: two “Meine Notizen” took private words to the colleague", async () => {
  const named = async (person: Archive, name: string) =>
    (await person.get('/notebooks')).find((one: { name: string }) => one.name === name)
  const { id } = await named(owner, 'Meine Notizen')
  await send('PATCH', `/notebooks/${id}`, { visibility: 'team' })
  expect(await named(member, 'Notizen von Miriam Kessler')).toMatchObject({ id })
  // Back to private, because later cases on this server count on the state before.
  await send('PATCH', `/notebooks/${id}`, { visibility: 'private' })
})

it('gives no second notebook the name of one that its owner has shared', async () => {
  const admin = await archiveOf(server, 'admin')
  async function notebookOfNewPage() {
    await admin.call('POST', '/todos/batch', { target: 'note', items: [{ title: 'Gehalt ansprechen' }] })
    // The first in the list is the person's private notebook, as long as they haven't sorted them.
    // The batch names no notebook, so its page goes to the one from `ownNotebook`.
    return (await admin.get('/notebooks'))[0]
  }
  const { id, name } = await notebookOfNewPage()
  await admin.call('PATCH', `/notebooks/${id}`, { visibility: 'shared' })
  // The first notebook is no longer private when the second batch arrives, so another one is made,
  // and the usual name is taken.
  expect([name, (await notebookOfNewPage()).name]).toEqual(['Meine Notizen', 'Private Notizen'])
})

it("begins with a person's own notebook, until they sort them", async () => {
  const list: { id: string; visibility: string }[] = await member.get('/notebooks')
  expect([list[0]!.visibility, list[1]!.visibility]).toEqual(['private', 'team'])
  // Reversed, so the private notebook goes to the end: the stored order must win over the rule
  // that puts it first.
  const ids = list.map(({ id }) => id).reverse()
  await member.call('POST', '/notes/reorder', { kind: 'notebooks', ids })
  expect((await member.get('/notebooks')).map(({ id }: { id: string }) => id)).toEqual(ids)
})

it('brings a deleted notebook back with the first page that is restored', async () => {
  const page = await newPage()
  const isListed = async () =>
    (await owner.get('/notebooks')).some(({ id }: { id: string }) => id === page.notebookId)
  await send('DELETE', `/notebooks/${page.notebookId}`)
  // Deleting the notebook has put its one page in the trash. The count covers all of the owner's
  // pages, so a case above that left one there would change it.
  expect([await isListed(), (await owner.get('/notes?trash=1')).items.length]).toEqual([false, 1])
  await send('POST', `/notes/${page.id}/restore`)
  expect([await isListed(), (await owner.get('/notes?trash=1')).items.length]).toEqual([true, 0])
})

it('takes a proposal once, onto a page of its own', async () => {
  const body = { target: 'note', noteTitle: 'Mängel', draftId: 'draft', items: [{ title: 'Tür richten' }] }
  const made = await send('POST', '/todos/batch', body)
  // The same `draftId` gives the same answer, with the same page; the page holds one open to-do
  // and not two.
  expect(await send('POST', '/todos/batch', body)).toEqual(made)
  expect(await owner.get(`/notes/${made.noteId}`)).toMatchObject({ title: 'Mängel', openTodos: 1 })
})

it('lets the one who gave a task ask after it once a day, and escalates it when it is late', async () => {
  // Taken from the sample data, which must contain a delegated task that is overdue.
  const { id } = (await owner.get('/tasks/delegated')).find(({ overdue }: { overdue: boolean }) => overdue)
  // For somebody who didn't give the task it is not found. The giver can ask once, and the second
  // time on the same day is a conflict.
  expect((await member.call('POST', `/tasks/${id}/followup`)).status).toBe(404)
  expect((await send('POST', `/tasks/${id}/followup`)).assigneeName).toContain('Henrik')
  expect((await owner.call('POST', `/tasks/${id}/followup`)).status).toBe(409)
  // The same task isn't late enough for three days but is for one, so changing the limit escalates
  // it at once.
  expect((await send('PUT', `/tasks/${id}/escalation`, { afterDays: 3 })).escalatedAt).toBeNull()
  expect((await send('PUT', `/tasks/${id}/escalation`, { afterDays: 1 })).escalatedAt).not.toBeNull()
})

it('tells all of a group that is mentioned in the note of a paper', async () => {
  const group = (await owner.get('/groups')).items.find(({ name }: { name: string }) => name === 'Werkstatt')
  const { id } = await owner.upload('Lieferschein 4711')
  // The group is written as a token with its id, which `peopleIn` turns into the members.
  await send('POST', `/documents/${id}/notes`, { body: `@[group:${group.id}] bitte prüfen` })
  // Picked by the link, which ends with the document's id. The list must have exactly one entry,
  // so each member is told once.
  const told = (await member.get('/notifications')).items.filter(({ href }: { href: string }) =>
    href.endsWith(id),
  )
  expect(told).toMatchObject([{ title: 'Miriam Kessler hat Dich in einer Notiz erwähnt' }])
})
