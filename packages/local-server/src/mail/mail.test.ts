/*
 * Runs the mail routes against one started test server, signed in as the owner, and checks the
 * pattern matching directly. All cases share that server and its sample mails, so what one case
 * files or saves is there for the next. Order counts: the sync case expects exact numbers of fresh
 * mails, and the draft case after it adds a mail dated now.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { MailMessage, MailRuleBody } from '@vandrel/shared/wire/mail'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'
import { fitsPattern } from './rules'

let server: TestServer
let owner: Archive
beforeAll(async () => {
  server = await startTestServer()
  owner = await archiveOf(server, 'owner')
})
afterAll(() => server.stop())

/**
 * Finds a mail by the start of its subject, then fetches it singly, because only the detail
 * carries the attachments. The list defaults to the inbox, so mails in other folders aren't found.
 */
async function mail(subject: string) {
  const { items } = await owner.get('/mail/messages')
  return owner.get(`/mail/messages/${items.find((one: MailMessage) => one.subject.startsWith(subject)).id}`)
}

it('files a mail and a chosen attachment once, and knows them again', async () => {
  const { id, attachments } = await mail('Auftragsbestätigung')
  // The third attachment can't be filed. It is asked for all the same, to show that it is skipped
  // without an error.
  const request = { includeBody: true, attachments: [attachments[0].id, attachments[2].id], tags: ['Eiche'] }
  const { body } = await owner.call('POST', `/mail/messages/${id}/file`, request)
  // `toMatchObject` compares the length of arrays too, so this also proves that just one item was
  // filed.
  expect(body).toMatchObject({ alreadyFiled: false, items: [{ attachmentId: attachments[0].id }] })

  const documents = await Promise.all(body.documentIds.map(owner.whenRead))
  expect(documents).toMatchObject([
    { source: 'mail', mime: 'message/rfc822', tags: expect.arrayContaining(['Eiche']) },
    { fileName: 'Auftragsbestätigung 2026-1244.pdf', docType: 'bestellung' },
  ])
  // The second attachment wasn't asked for and so stays without a document.
  expect(await mail('Auftragsbestätigung')).toMatchObject({
    filedDocumentId: body.mailDocumentId,
    attachments: [{ documentId: body.documentIds[1] }, { documentId: null }, { fileable: false }],
  })
  // The same request once more must give the same ids instead of new documents.
  const again = await owner.call('POST', `/mail/messages/${id}/file`, request)
  expect(again.body).toMatchObject({ alreadyFiled: true, documentIds: body.documentIds })
})

it('owes a bill once that is filed with its covering mail', async () => {
  const { id, receivedAt } = await mail('Rechnung 4431')
  const { body } = await owner.call('POST', `/mail/messages/${id}/file`, {
    includeBody: true,
    attachments: 'all',
  })
  // The covering mail is filed as a letter because an attachment goes with it; only the attachment
  // counts as the bill. Both take over the time at which the mail came.
  const documents = await Promise.all(body.documentIds.map(owner.whenRead))
  expect(documents).toMatchObject([
    { docType: 'brief', receivedAt },
    { docType: 'rechnung', receivedAt },
  ])
})

it('tries rules without filing anything, and files what came since they last ran', async () => {
  const rule: MailRuleBody = {
    name: 'Glas',
    enabled: true,
    outlookFolderId: null,
    outlookFolderName: null,
    senderPattern: '@glas-mayr.example',
    subjectContains: null,
    scope: 'attachments',
    targetFolderId: null,
    targetCaseId: null,
    tags: [],
  }
  // The rule goes along in the request and is never saved, so the sync further down doesn't know
  // it.
  const { items } = (await owner.call('POST', '/mail/rules/test', { rule })).body
  const reasons = Object.fromEntries(
    items.map((one: { subject: string; reason: string }) => [one.subject, one.reason]),
  )
  // Each reason is the first objection that applies. The folder is checked before the sender,
  // hence the last line.
  expect(reasons).toMatchObject({
    'Liefertermin Vitrinenscheiben': 'kein Anhang, der sich ablegen lässt',
    'Angebot Vitrinenscheiben': 'würde abgelegt',
    'Montagetermin Küche': 'der Absender passt nicht',
    'Neue Preisliste Plattenware': 'liegt in einem anderen Ordner',
  })
  // The trial said that this mail would be filed, yet it has no document.
  expect((await mail('Angebot')).filedDocumentId).toBeNull()

  // Without a sender and without a folder the rule would match too much and is refused.
  const wholeInbox = await owner.call('POST', '/mail/rules', { ...rule, senderPattern: null })
  expect(wholeInbox.status).toBe(422)
  // A pattern without an @ is looked for in the sender's name and address alike.
  await owner.call('POST', '/mail/rules', { ...rule, name: 'Alles von Brandner', senderPattern: 'brandner' })
  // `checked` counts all mails since the last run, `filedMails` those that a rule took: here 2 of
  // 3. The first run moves the time forward, so the second finds none.
  expect((await owner.call('POST', '/mail/sync')).body).toMatchObject({ checked: 3, filedMails: 2 })
  expect((await owner.call('POST', '/mail/sync')).body).toMatchObject({ checked: 0, filedMails: 0 })
})

it('keeps a draft, sends nothing, and gives nobody else the mailbox', async () => {
  const { id } = await mail('Montagetermin')
  const { body: draft } = await owner.call('POST', '/mail/drafts', {
    body: 'Ja, gern.',
    replyToMessageId: id,
  })
  // The subject had no reply prefix yet, and without `replyAll` only the sender is addressed.
  expect(draft).toMatchObject({ subject: 'AW: Montagetermin Küche', to: ['anna.hofer@post.example'] })
  expect((await owner.call('POST', `/mail/drafts/${draft.id}/send`, { confirm: true })).status).toBe(501)

  // The member has no mailbox row, so the request is refused before the mail is looked up.
  const member = await server.callerFor('member')
  expect((await member('GET', `/mail/messages/${id}`)).body.error.code).toBe('not_configured')
})

// In 'ab*b' the start takes both letters and leaves none for the end, so 'ab' must not fit. A lone
// star may also stand for a whole text.
it.each([
  ['rechnung@vogt.example', '*@vogt.example', true],
  ['rechnung@vogt.example', 'rechnung*example', true],
  ['rechnung@vogt.example.org', '*@vogt.example', false],
  ['ab', 'ab*b', false],
  ['a', '*', true],
])('%s fits %s: %s', (text, pattern, fits) => expect(fitsPattern(text, pattern)).toBe(fits))
