/*
 * Runs the mail room over HTTP against a test server with demo data, as two people with different
 * rights. The server is started once and shared, so what one test files, moves or creates is still
 * there for the next. That is why the tests mostly look for a certain id, name or title instead of
 * comparing whole lists. They cover handing out post, circulating a draft for signature, and
 * answering citizens.
 */
import { formatIsoDate, todayIso } from '@vandrel/shared'
import type { Circulation, MailSuggestion } from '@vandrel/shared/wire/mailroom'
import type { Task } from '@vandrel/shared/wire/tasks'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let director: string
let staff: string
beforeAll(async () => {
  server = await startTestServer()
  director = await server.tokenOf('director')
  staff = await server.tokenOf('staff')
})
afterAll(() => server.stop())

/**
 * Gives back the body only and acts as the director unless told otherwise. Where the status
 * matters, the tests use server.call directly.
 */
const call = async (method: string, path: string, body?: object, by = director) =>
  (await server.call(method, path, body, by)).body

it('gives a letter to the department whose keyword it names, where its people see it', async () => {
  const suggestions = async (): Promise<MailSuggestion[]> =>
    (await call('GET', '/poststelle/vorschlaege')).items
  // This letter comes from the demo data, whose rule for the Bauamt has "Bauantrag" as a keyword.
  const letter = (await suggestions()).find(({ groupName }) => groupName === 'Bauamt')!
  expect(letter).toMatchObject({
    grund: 'Stichwort „Bauantrag“',
    quote: expect.stringContaining('Bauantrag'),
  })
  // A suggestion carries documentId and groupId, so it can be posted back as it came.
  await call('POST', '/poststelle/verteilen', letter)
  expect((await suggestions()).some(({ documentId }) => documentId === letter.documentId)).toBe(false)
  // Read with the staff token, because the director would see the paper in any case.
  expect(await call('GET', `/documents/${letter.documentId}`, undefined, staff)).toMatchObject({
    title: letter.title,
  })
  const toDo: Task[] = await call('GET', '/tasks', undefined, staff)
  expect(toDo.map(({ title }) => title)).toContain(`Neue Post: ${letter.title}`)
  // The demo has two departments with rules, so one alternative is left. Giving the paper to it
  // must fail, as the first one has it by now.
  const [other] = letter.alternativen
  const second = { documentId: letter.documentId, groupId: other!.groupId }
  expect((await server.call('POST', '/poststelle/verteilen', second, director)).status).toBe(409)
})

it('offers a letter that was filed by its kind, but none of our own', async () => {
  const { upload } = await archiveOf(server, 'director')
  // Today's date keeps the letter within the 30 days in which filed post is still offered, and
  // "Baugenehmigung" is a keyword of the demo rules.
  const letter = await upload(
    `Jugendamt Heilbronn\nDatum: ${formatIsoDate(todayIso())}\nSehr geehrte Frau Albers,\nzur Baugenehmigung.`,
  )
  // Our own letter has the same keyword in its title, so a missing keyword can't be the reason
  // when it is not offered.
  const draft = await call('POST', '/editor-docs', { kind: 'letter', title: 'Baugenehmigung' })
  const ours = await call('POST', `/editor-docs/${draft.id}/export`, {})
  const offered = async () =>
    (await call('GET', '/poststelle/vorschlaege')).items.map((one: MailSuggestion) => one.documentId)
  expect(await offered()).toContain(letter.id)
  expect(await offered()).not.toContain(ours.document.id)
  // Any group will do here: only the letter's disappearance from the list is tested, not who gets
  // it.
  const { items } = await call('GET', '/groups')
  await call('POST', '/poststelle/verteilen', { documentId: letter.id, groupId: items[0].id })
  expect(await offered()).not.toContain(letter.id)
})

it('lets the copy of a bill ask for its money once the first one is with a department', async () => {
  const { upload, move } = await archiveOf(server, 'director')
  const bill = 'Plan Nord GmbH\nRechnung Nr. PN-310\nDatum: 03.12.2030\nBrutto 238,00\nZahlbar bis 20.12.2030'
  // The extra line gives the first bill a keyword, so that a rule fits it; the copy has the same
  // bill details without that line.
  const first = await upload(`${bill}\nzum Bauantrag Gerbergasse`)
  const copy = await upload(bill)
  const toDo = async () => (await call('GET', `/documents/${copy.id}`)).deadlines
  // As long as the first bill stands beside it, the copy has no deadline of its own.
  expect(await toDo()).toEqual([])
  // A bill is neither "brief" nor "bescheid", so it is offered only while it lies in the inbox.
  await move([first.id], 'Eingang')
  const { items }: { items: MailSuggestion[] } = await call('GET', '/poststelle/vorschlaege')
  await call(
    'POST',
    '/poststelle/verteilen',
    items.find(({ documentId }) => documentId === first.id),
  )
  // The handover derives the copies anew, and the payment now shows up on the one the director
  // looks at.
  expect(await toDo()).toMatchObject([{ kind: 'payment', status: 'open' }])
})

it('moves a draft on only after each station has decided, and ends with a refusal', async () => {
  const { id: editorDocId } = await call('POST', '/editor-docs', { kind: 'letter', title: 'Bescheid' }, staff)
  const people = await call('GET', '/forms/people')
  const { id } = people.find(({ name }: { name: string }) => name === 'Ruth Albers')
  const stationen = [{ kind: 'user', id }]
  const start = async (): Promise<Circulation> =>
    call('POST', '/poststelle/umlaeufe', { editorDocId, stationen }, staff)
  // The task is found by the circulating document and not by its title, since the same draft is
  // sent round several times in this test.
  const decide = async (actionId: string, { documentId }: Circulation) => {
    const tasks: Task[] = await call('GET', '/tasks')
    const { id } = tasks.find(({ document }) => document?.id === documentId)!
    await call('POST', `/tasks/${id}/action`, { actionId })
  }
  const move = ({ id }: Circulation) =>
    server.call('POST', `/poststelle/umlaeufe/${id}/weiter`, undefined, staff)

  const agreed = await start()
  expect(agreed).toMatchObject({ status: 'laeuft', weiterMoeglich: false })
  // Nobody has decided yet, so moving on is a conflict and must not skip the station.
  expect((await move(agreed)).status).toBe(409)
  await decide('approve', agreed)
  // The one who started the round hears of the decision before anybody moves it on.
  const [told] = (await call('GET', '/notifications', undefined, staff)).items
  expect(told).toMatchObject({ body: 'Mitzeichnung: Bescheid', href: '/poststelle' })
  // There is a single station, so the first move after its approval already ends the round.
  expect((await move(agreed)).body).toMatchObject({ status: 'mitgezeichnet', weiterMoeglich: false })

  const refused = await start()
  await decide('reject', refused)
  expect((await move(refused)).body).toMatchObject({ status: 'abgelehnt' })

  // Staff started this round and the director stops it; the review still open on the paper has to
  // be cancelled along with it.
  const { id: stopped, documentId } = await start()
  await call('POST', `/poststelle/umlaeufe/${stopped}/abbrechen`)
  expect((await call('GET', `/documents/${documentId}/reviews`)).items).toMatchObject([
    { status: 'cancelled' },
  ])

  // Only the total is needed, so one row per request is enough.
  const papers = async () => (await call('GET', '/documents?limit=1')).total
  const before = await papers()
  const { id: nobody } = await call('POST', '/groups', { name: 'Leer', userIds: [] })
  const withNobody = { kind: 'group', id: nobody }
  // The empty group stands once as the first station and once behind a valid one. Both routes must
  // be refused at the start, not when the round gets there.
  for (const route of [[withNobody], [...stationen, withNobody]]) {
    const body = { editorDocId, stationen: route }
    expect((await server.call('POST', '/poststelle/umlaeufe', body, staff)).status).toBe(422)
  }
  expect(await papers()).toBe(before) // no copy of the draft is left

  // Voiding the paper has to show in the round as well, without anybody cancelling the round
  // itself.
  const voided = await start()
  await call('POST', `/documents/${voided.documentId}/void`, { reason: 'veraltet' })
  expect((await call('GET', '/poststelle/umlaeufe')).items).toContainEqual(
    expect.objectContaining({ id: voided.id, status: 'abgebrochen' }),
  )
})

it('closes a draft together with the paper of it that goes round, which is its filed one', async () => {
  const draft = { kind: 'letter', title: 'Zulage' }
  const { id: editorDocId } = await call('POST', '/editor-docs', draft)
  const people: { id: string; name: string }[] = await call('GET', '/forms/people')
  const { id } = people.find(({ name }) => name === 'Tobias Reuter')!
  const stationen = [{ kind: 'user', id }]
  const { documentId } = await call('POST', '/poststelle/umlaeufe', { editorDocId, stationen })
  // The export must return the paper that already circulates instead of filing a second one.
  expect(await call('POST', `/editor-docs/${editorDocId}/export`, {})).toEqual({
    document: { id: documentId },
  })
  const read = async () => (await server.call('GET', `/editor-docs/${editorDocId}`, undefined, staff)).status
  expect(await read()).toBe(200)
  // Staff could read the draft until its paper went to the folder "Personal"; after that the draft
  // is hidden from them too.
  await (await archiveOf(server, 'director')).move([documentId], 'Personal')
  expect(await read()).toBe(404)
})

it('asks in the name of who has started it, whoever moves it on: nobody signs their own draft', async () => {
  const { id: editorDocId } = await call(
    'POST',
    '/editor-docs',
    { kind: 'letter', title: 'Erlaubnis' },
    staff,
  )
  const people: { id: string; name: string }[] = await call('GET', '/forms/people')
  const idOf = (wanted: string) => people.find(({ name }) => name === wanted)!.id
  const [ruth, tobias] = [idOf('Ruth Albers'), idOf('Tobias Reuter')]
  const { id: office } = await call('POST', '/groups', { name: 'Amt', userIds: [ruth, tobias] })
  // Ruth stands alone at the first station and together with Tobias, who starts the round, at the
  // second.
  const stationen = [
    { kind: 'user', id: ruth },
    { kind: 'group', id: office },
  ]
  const { id } = await call('POST', '/poststelle/umlaeufe', { editorDocId, stationen }, staff)
  const toSign = async (by: string) =>
    (await call('GET', '/tasks', undefined, by)).filter(
      ({ title }: Task) => title === 'Mitzeichnung: Erlaubnis',
    )
  await call('POST', `/tasks/${(await toSign(director))[0].id}/action`, { actionId: 'approve' })
  // The director moves the round on, although staff started it. If the request went out in the
  // mover's name, the wrong one of the two would be left out.
  await call('POST', `/poststelle/umlaeufe/${id}/weiter`, undefined, director)
  // At the group's station only the director is asked; the starter has no task, although he
  // belongs to the group.
  expect([await toSign(director), await toSign(staff)]).toMatchObject([[{ kind: 'approve' }], []])
})

it('keeps what citizens send over the public form, and tells to whom a reply would go', async () => {
  const { link } = await call('POST', '/poststelle/formular')
  const data = { name: 'Ole', email: 'ole@post.example', anliegen: 'Wann ist Sperrmüll?' }
  // The link starts with three characters that are not part of the form's token, so they are cut
  // off before it goes into the path.
  await server.call('POST', `/public/forms/${link.slice(3)}/submissions`, { data })
  const [request] = (await call('GET', '/poststelle/anliegen')).items
  // The data has no betreff at all, which must arrive as null and not as an empty text.
  expect(request).toMatchObject({ name: 'Ole', betreff: null, answeredAt: null })
  const reply = { subject: 'Sperrmüll', text: 'Gemäß Satzung am 3. Mai.' }
  const path = `/poststelle/anliegen/${request.submissionId}/antwort`
  // Without confirm the call only previews the reply. The text is short and has one stiff word, so
  // exactly one hint is expected, whatever its capital letter.
  expect(await call('POST', path, reply)).toMatchObject({
    to: data.email,
    hinweise: [{ text: expect.stringContaining('gemäß') }],
  })
  expect((await server.call('POST', path, { ...reply, confirm: true }, director)).status).toBe(501)
})
