/*
 * Checks how a day is taken out of a text, and then the whole chat by asking a running server and
 * looking at text, cards and citations. One server and its data serve all the chat tests, and
 * several of them change it: they confirm tasks, hide folders, move a paper and upload bills. A
 * new test must therefore allow for what the earlier ones leave behind, and should not be moved
 * without a look at that.
 */
import { formatMention } from '@vandrel/shared'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { writePdf } from '../demo/writePdf'
import { archiveOf } from '../testing/archiveOf'
import { chatOf, type Chat } from '../testing/chatOf'
import { sampleInvoice } from '../testing/sampleInvoice'
import { startTestServer, type TestServer } from '../testing/startTestServer'
import { takeDay } from './takeDay'

// Reckoned from Wednesday, 30 December 2026. A weekday that is today means the one a week later,
// so "Mittwoch" gives 6 January, whereas the date of today stays today. A date without a year
// moves on to 2027 if it has passed. 31 February does not exist and "Morgenrunde" merely begins
// like "morgen", so both texts stay whole.
it.each([
  ['Holz bestellen, bis morgen', '2026-12-31', 'Holz bestellen'],
  ['am Mittwoch Ott anrufen', '2027-01-06', 'Ott anrufen'],
  ['bis fr Fenster putzen, so wie immer', '2027-01-01', 'Fenster putzen, so wie immer'],
  ['TÜV bis zum 3.5.', '2027-05-03', 'TÜV'],
  ['Inventur am 30. Dezember', '2026-12-30', 'Inventur'],
  ['Messe 1.2.28', '2028-02-01', 'Messe'],
  ['Nachfassen in 2 Wochen', '2027-01-13', 'Nachfassen'],
  ['Abgabe am 31.2.', null, 'Abgabe am 31.2.'],
  ['Morgenrunde planen', null, 'Morgenrunde planen'],
])('takes the day out of "%s"', (text, day, rest) => {
  expect(takeDay(text, '2026-12-30')).toEqual({ day, rest })
})

describe('Pendro without a language model', () => {
  let server: TestServer
  let owner: Chat
  let member: Chat

  beforeAll(async () => {
    // The delay keeps an upload unread for a moment, so that the test with the attached file
    // really has something to wait for.
    server = await startTestServer({ readingDelayMs: 200 })
    ;[owner, member] = await Promise.all([chatOf(server, 'owner'), chatOf(server, 'member')])
  })
  afterAll(() => server.stop())

  // The opening words of notAllUnderstood, anchored so that they must begin the answer.
  const NO_MODEL = /^Auf diesem Rechner habe ich kein Sprachmodell/
  // Searches as the owner, who also finds papers that are hidden from the member.
  const firstHit = async (query: string) => (await owner.get(`/search?q=${query}`)).items[0].document

  it.each([
    ['Wo ist die letzte Rechnung von den Stadtwerken?', ['documents']],
    ['Zeig mir die offenen Rechnungen', ['table']],
    ['Offene Rechnungen als Karte', ['custom']],
    ['Wie viel haben wir je Lieferant ausgegeben?', ['chart']],
    ['Was braucht mich heute? Zeig zuerst Freigaben.', ['briefing', 'tasks', 'deadlines']],
    ['Formular „Urlaubsantrag“ ausfüllen', ['form']],
    ['Erinnere mich daran: Ott anrufen. Wann: Freitag. Zeig mir den Tag.', ['confirm']],
  ])('answers "%s" with %j', async (question, kinds) => {
    // Compares the full list, so a missing, additional or misplaced card fails too.
    expect((await owner.ask(question)).cards.map(({ kind }) => kind)).toEqual(kinds)
  })

  it('calls no day calm on which a deadline is due', async () => {
    const clerk = await chatOf(server, 'lawClerk')
    const [briefing] = (await clerk.get('/chat/start')).cards
    expect(briefing.stats.needsYou).toBeGreaterThan(0)
    const { cards } = await clerk.ask('Was braucht mich?')
    expect(cards.map(({ kind }) => kind)).toEqual(['briefing', 'deadlines'])
  })

  // The second request opens like a search but wants a letter as well. It has to be refused as a
  // whole, since papers alone would look like a complete answer.
  it.each(['Wie wird das Wetter?', 'Such die Rechnung von Vogt und entwirf eine Reklamation.', 'Danke'])(
    'says what it can do instead of guessing at "%s"',
    async (question) =>
      expect(await owner.ask(question)).toMatchObject({ text: expect.stringMatching(NO_MODEL), cards: [] }),
  )

  it('understands what it suggests', async () => {
    const { suggestions } = await owner.get('/chat/start')
    const { items } = await owner.get('/actions?limit=4')
    // The same inputs go to each action, whichever of them it needs.
    const inputs = { suche: 'Hofer', aufgabe: 'Fegen', bis: 'morgen' }
    const asked: string[] = [...suggestions]
    for (const { id } of items)
      asked.push((await owner.call('POST', `/actions/${id}/run`, { inputs })).body.prompt)
    // At most four of these come from the actions, the others from the start page. The fixed
    // number also keeps the loop below from passing on an empty list.
    expect(asked).toHaveLength(7)
    expect(asked).toContain('Leg eine Aufgabe an: Fegen, bis morgen.')
    // "nichts zu" is how a search without hits reads, so a suggestion must be understood and must
    // also find something.
    for (const question of asked)
      expect((await owner.ask(question)).text).not.toMatch(/Sprachmodell|nichts zu/)
  })

  it('waits until an attached file is read, and tells its values with their source', async () => {
    const form = new FormData()
    form.set(
      'file',
      new File(['Rechnung\nRechnungsnummer: R-7781\nGesamtbetrag: 119,00 €'], 'lack.txt', {
        type: 'text/plain',
      }),
    )
    const { body } = await member.call('POST', '/documents', form)
    const { id } = body.document ?? body
    // Asked straight after the upload and without a question, so the answer consists of what was
    // read. The one citation must point to the new paper.
    const { text, citations } = await member.ask('', { attachments: [id] })
    expect(text).toContain('R-7781')
    expect(citations).toMatchObject([{ n: 1, documentId: id }])
  })

  it('keeps to the project that it is asked in', async () => {
    const [project] = await owner.get('/cases')
    const { documents } = await owner.get(`/cases/${project.id}`)
    const { cards } = await owner.ask('Finde Rechnungen', { context: { caseId: project.id } })
    const invoices = documents.filter(({ docType }: { docType: string }) => docType === 'rechnung')
    // Compares the total, because the card itself holds no more than twelve ids.
    expect(cards[0]?.total).toBe(invoices.length)
  })

  it('sums up a project with what is open there, and goes on about it, puts a deadline into it, but no reminder', async () => {
    const { id, name } = (await owner.get('/cases')).find(
      (one: { name: string }) => one.name === 'Küche Hofer',
    )
    // Fetched anew at each call, as the confirmed steps below change the number.
    const open = async () =>
      (await owner.get(`/cases/${id}`)).deadlines.filter(
        ({ status }: { status: string }) => status === 'open',
      )
    const due = (await open()).length
    const question = `Was ist im Projekt „${name}“ gerade offen? Fasse Rechnungen und Fristen zusammen.`
    const { conversationId, text, suggestions } = await owner.ask(question, { context: { caseId: id } })
    // The dot does not match a line break, so the space pattern has to bridge the gap between the
    // paragraph on invoices and the one on deadlines.
    expect(text).toMatch(new RegExp(`offene Eingangsrechnungen über .*\\s+${due} Fristen sind offen`))
    // These questions carry just the conversation and no project; the answers must still keep to
    // it.
    for (const next of [...suggestions, 'Welche Rechnungen sind offen?'])
      expect((await owner.ask(next, { conversationId })).text).toContain('in „Küche Hofer“')

    // The number is what each step adds to the deadlines at the start. The reminder has to come
    // first: after the deadline, the project would already hold one more.
    for (const [request, more] of [
      ['Erinnere mich daran: Zahnarzt, morgen', 0],
      ['Trag eine Frist ein: Abnahme, morgen', 1],
    ] as const) {
      const { runId, cards } = await owner.ask(request, { conversationId })
      const yes = { approve: true, stepId: cards[0]!.stepId }
      expect((await owner.call('POST', `/ask/${runId}/confirm`, yes)).status).toBe(200)
      expect(await open()).toHaveLength(due + more)
    }
  })

  it('puts a task into its project, and gives it also to a colleague who may not see that', async () => {
    const { id: caseId } = (await owner.call('POST', '/cases', { name: 'Balkon Weber', kind: 'project' }))
      .body
    const folder = (await owner.get('/folders')).find((one: { caseId: string }) => one.caseId === caseId)
    await owner.call('PUT', `/folders/${folder.id}/rights`, { mode: 'admins' })
    // Makes sure that the member really cannot see the project; otherwise the rest would prove
    // nothing.
    expect((await member.call('GET', `/cases/${caseId}`)).status).toBe(404)

    const titlesOf = (tasks: { title: string }[]) => tasks.map(({ title }) => title)
    for (const request of ['Neue Aufgabe: Flansche bestellen', 'Neue Aufgabe für Jonas: Flansche abholen']) {
      const { runId, cards } = await owner.ask(request, { context: { caseId } })
      await owner.call('POST', `/ask/${runId}/confirm`, { approve: true, stepId: cards[0]!.stepId })
    }
    // The exact list shows that the colleague's task stays out of the project, and the next line
    // that it reached him all the same.
    expect(titlesOf((await owner.get(`/cases/${caseId}`)).tasks)).toEqual(['Flansche bestellen'])
    expect(titlesOf(await member.get('/tasks'))).toContain('Flansche abholen')
  })

  it('tells nothing of a confidential paper, however it is named', async () => {
    const { id, title } = await firstHit('Lohn')
    // The owner must find the paper under both wordings first. Without that, the member's answers
    // might be silent simply because the search hits nothing.
    expect((await owner.ask('Such Lohn')).text).toContain(title)
    expect((await owner.ask('Zeig Lohn-Belege')).text).toContain(title)
    const answers = await Promise.all([
      member.ask('Such Lohn'),
      member.ask('', { attachments: [id] }),
      member.ask('Was steht hier?', { context: { documentIds: [id] } }),
      member.ask(`Leg eine Aufgabe an: ${formatMention({ kind: 'document', id })} lesen`),
    ])
    // Looks through the complete answers, so an id or title in a card, source or citation is
    // noticed as well as one in the text.
    expect(JSON.stringify(answers)).not.toMatch(new RegExp(`${id}|${title}`))
  })

  it('withholds an old answer once its source is hidden', async () => {
    const { conversationId, citations } = await member.ask('Such Stadtwerke')
    const personal = (await owner.get('/folders')).find(({ name }: { name: string }) => name === 'Personal')
    // Moves the cited paper to a folder that the member may not see, after the answer was given.
    // It stays there for the tests that follow.
    await owner.call('POST', `/folders/${personal.id}/documents`, { documentIds: [citations[0]!.documentId] })
    const { messages } = await member.get(`/conversations/${conversationId}`)
    // The first message is the question, the second the answer that has to be withheld.
    expect(messages[1].content).toContain('nicht mehr sehen darfst')
    expect(JSON.stringify(messages)).not.toContain(citations[0]!.documentId)
  })

  it('proposes nothing to a guest, or where the profile lacks the tool', async () => {
    const guest = await chatOf(server, 'guest')
    expect(await guest.ask('Neue Aufgabe: Fegen')).toMatchObject({
      text: expect.stringMatching(/Als Gast/),
      cards: [],
    })

    const profile = { name: 'Nur lesen', tools: ['search_documents'], isDefault: true }
    expect((await member.call('POST', '/pendros', profile)).status).toBe(403)
    const { body } = await owner.call('POST', '/pendros', profile)
    // The profile was sent with isDefault set to true, yet the reply must say false. The next
    // request therefore names it by its id.
    expect(body.isDefault).toBe(false)
    expect(await owner.ask('Neue Aufgabe: Fegen', { pendroId: body.id })).toMatchObject({
      text: expect.stringMatching(/ausgeschaltet/),
      cards: [],
    })
  })

  it('names open bills and expenses in another currency, each with a sum of its own, and those without a sum', async () => {
    // Has a currency but no amount, which makes it the one bill "ohne Betrag".
    const unread = writePdf([{ text: 'Rechnung Nr. 30877 in CHF', x: 50, y: 60 }])
    const xml = sampleInvoice.replace('R-17', 'CH-77').replace('>EUR<', '>CHF<')
    const file = new File([xml], 'CH-77.xml', { type: 'application/xml' })
    const archive = await archiveOf(server, 'owner')
    await archive.upload(file)
    await archive.upload(new File([new Uint8Array(unread)], 'CH-78.pdf', { type: 'application/pdf' }))
    const open = await owner.ask('Welche Rechnungen sind offen?')
    const spent = await owner.ask('Was haben wir ausgegeben?')
    // The lookahead lets euros and francs come in either order. The bracket asks for exactly one
    // bill without an amount, so an earlier test that leaves another one behind would break this.
    for (const { text } of [open, spent])
      expect(text).toMatch(/zusammen (?=.*€\*\*).*CHF\*\*.* \(1 ohne Betrag\)/)
    // The amount is joined to its currency by a non-breaking space; an ordinary one would not
    // match.
    expect(JSON.stringify(open.cards)).toContain('99,00\u00a0CHF')
  })
})
