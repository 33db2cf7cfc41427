/*
 * Checks that answers given in a chat don't reveal a paper to people who may not see its folder.
 * The owner asks in a channel while the paper is still open to all, then the folder is closed, and
 * everybody reads the old answers and asks again. The checks look for the paper's supplier, amount
 * and number in whatever comes back.
 */
import { todayIso } from '@vandrel/shared'
import type { TeamMessage } from '@vandrel/shared/wire/team'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { chatOf, type Chat } from '../testing/chatOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

/** An id may hold the same digits. */
const SECRET = /Quellwasser|(?<![\w-])4[.,]?711(?![\w-])|Q-88/
/**
 * Matches both wordings, with and without 'mehr', so the tests don't depend on which of the two an
 * answer uses.
 */
const WITHHELD = /stützt sich auf Unterlagen, die Du nicht (mehr )?sehen darfst/
/**
 * Worded to reach the paper in different ways: by due date, as a table, as a card, as a sum, by
 * search and as news.
 */
const QUESTIONS = [
  'was ist diese Woche fällig?',
  'welche Rechnungen sind offen?',
  'offene Rechnungen als Karte',
  'Ausgaben je Lieferant',
  'Ausgaben je Monat',
  'was braucht mich heute?',
  'was ist zuletzt angekommen?',
  'finde Quellwasser',
  'zeig mir Rechnungen',
  'welche Fristen kommen?',
]

let server: TestServer
let owner: Chat
let others: Record<'member' | 'admin' | 'guest', Chat>
let channelId: string
let paperId: string

beforeAll(async () => {
  server = await startTestServer()
  owner = await chatOf(server, 'owner')
  others = {
    member: await chatOf(server, 'member'),
    admin: await chatOf(server, 'admin'),
    guest: await chatOf(server, 'guest'),
  }
  // All people found by the owner join the channel, so the later checks turn on the rights to the
  // folder and not on who is in the channel.
  const memberIds = (await owner.get('/team/people')).map(({ id }: { id: string }) => id)
  channelId = (await owner.call('POST', '/team/channels', { name: 'Alle', memberIds })).body.channel.id

  const today = todayIso()
  // Dated and due today, so the questions about this week and about today can find it on any day
  // of the run.
  const invoice = `Quellwasser GmbH\nRechnung\nRechnungsnummer: Q-88\nRechnungsdatum: ${today}\nFällig am ${today}\nGesamtbetrag: 4.711,00 €`
  const form = new FormData()
  form.set('file', new File([invoice], 'Quellwasser.txt', { type: 'text/plain' }))
  paperId = (await owner.call('POST', '/documents', form)).body.document.id
  // The upload answers before the paper has been read. Questions asked earlier could miss it, and
  // the test would have nothing to hide.
  await vi.waitFor(async () =>
    expect((await owner.get(`/documents/${paperId}`)).status).not.toBe('processing'),
  )
})
afterAll(() => server.stop())

/**
 * Puts the paper into a new folder, whose rights stay as they are until the returned function is
 * called. So the test can ask questions before and after the change.
 */
async function fileIn(rule: object) {
  const folder = (await owner.call('POST', '/folders', { name: 'Wechselnd' })).body
  await owner.call('POST', `/folders/${folder.id}/documents`, { documentIds: [paperId] })
  return () => owner.call('PUT', `/folders/${folder.id}/rights`, rule)
}

async function ask(chat: Chat, question: string): Promise<TeamMessage> {
  // A fresh clientId for each message keeps repeated questions apart.
  const body = { text: `@vandrel ${question}`, clientId: `${Math.random()}` }
  return (await chat.call('POST', `/team/channels/${channelId}/messages`, body)).body.pendro
}

/**
 * Owner, member and admin each ask ten questions in the channel; with the answers, these fit
 * within the limit of 100.
 */
const readBy = async (chat: Chat): Promise<TeamMessage[]> =>
  (await chat.get(`/team/channels/${channelId}/messages?limit=100`)).items

it('tells nobody of a paper in a closed folder, whoever asks in a channel, and however', async () => {
  const close = await fileIn({ mode: 'private' })
  // Asked in the member's own chat while the folder is open; the end of the test reads this
  // conversation again.
  const own = await others.member.ask('Ausgaben je Lieferant')
  expect(own.text).not.toMatch(WITHHELD)
  const asked = []
  // One after the other, so the answers stand in the channel in the order of QUESTIONS.
  for (const question of QUESTIONS) asked.push(await ask(owner, question))
  // Proves that the open answers do hold the secret; otherwise the checks after closing would show
  // nothing.
  expect(JSON.stringify(asked)).toMatch(SECRET)
  const ids = new Set(asked.map(({ id }) => id))
  await close()

  for (const [person, chat] of Object.entries(others)) {
    const answers = (await readBy(chat)).filter(({ id }) => ids.has(id))
    // Exactly ten answers are expected, each with its text replaced by the notice; the person's
    // name shows in a failure.
    expect(
      answers.map(({ text }) => text),
      person,
    ).toEqual(QUESTIONS.map(() => expect.stringMatching(WITHHELD)))
    // Cards carry data apart from the text, so they must be gone as well.
    expect(answers.flatMap(({ cards }) => cards)).toEqual([])
    const heard: Pick<TeamMessage, 'text' | 'cards'>[] = []
    for (const question of QUESTIONS) {
      heard.push(await chat.ask(question))
      if (person !== 'guest') heard.push(await ask(chat, question)) // guests only read in a channel
    }
    // An answer may repeat the search word in quotes, which the person typed and which gives
    // nothing away. Only the first such place is removed; any other mention still counts.
    const told = heard.map(({ text, cards }) => text.replace('„Quellwasser“', '') + JSON.stringify(cards))
    expect(told.filter((one) => SECRET.test(one))).toEqual([])
  }
  const { messages } = await others.member.get(`/conversations/${own.conversationId}`)
  // The answer follows the question, so it has index 1. The right to it is checked on reading, not
  // only when it was given.
  expect(JSON.stringify(messages[1])).toMatch(WITHHELD)
  // The owner still gets the answers unchanged: they are withheld from others, not overwritten.
  expect((await readBy(owner)).filter(({ id }) => ids.has(id))).toEqual(asked)
})
