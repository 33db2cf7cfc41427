/*
 * Serves the mailbox over HTTP: folders, search and paging, reading, flagging, moving, filing and
 * drafts. Handlers first make sure that a mailbox is connected, then look the mail up, and only
 * then change anything. Filing is passed on to `fileMail`, with the request's fields brought into
 * the form it expects. A draft is stored as an ordinary mail in the drafts folder, so listing and
 * detail work for it as well; sending is refused.
 */
import type { MailDraft, MailFolder, MailPage } from '@vandrel/shared/wire/mail'
import type { Api } from '../core/subject'
import { documents } from '../documents/documents'
import { readInput, type Input } from '../http/input'
import { invalid, notFound, notHere } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { fileMail } from './fileMail'
import {
  describeMail,
  describeMailDetail,
  DRAFTS_ID,
  INBOX_ID,
  MAIL_FOLDERS,
  mails,
  requireMailbox,
  type StoredMail,
} from './mailbox'

const TEXT_MAX = 100_000
/**
 * ISO times in one format sort as text just as they do in time.
 */
const newestFirst = (a: StoredMail, b: StoredMail) => (a.receivedAt < b.receivedAt ? 1 : -1)

export function messageRoutes(api: Api) {
  api.get('/mail/folders', (c) => {
    const { session } = c.var
    requireMailbox(session)
    const unreadIn = (id: string) =>
      mails(session).list((mail) => mail.folderId === id && !mail.isRead).length
    return c.json(
      MAIL_FOLDERS.map((folder) => ({ ...folder, unread: unreadIn(folder.id) })) satisfies MailFolder[],
    )
  })

  api.get('/mail/messages', (c) => {
    const { session } = c.var
    const { ids, folder = 'inbox', q = '', unread, cursor } = c.req.query()
    requireMailbox(session)
    // A request by ids ignores folder, search and paging. Unknown ids drop out, and the others
    // come back in the order asked for.
    if (ids) {
      const found = ids.split(',').flatMap((id) => mails(session).get(id) ?? [])
      return c.json({ items: found.map((mail) => describeMail(session, mail)), nextCursor: null })
    }
    const words = q.toLowerCase().split(/\s+/).filter(Boolean)
    // The word `inbox` is accepted as a short form; other folders are named by their id.
    const place = folder === 'inbox' ? INBOX_ID : folder
    const all = mails(session)
      .sorted(newestFirst)
      .filter((mail) => mail.folderId === place && (unread !== 'true' || !mail.isRead) && holds(mail, words))
    // Missing, zero or unreadable limits become 25, and the rest is held between 1 and 50: 500
    // gives 50, -3 gives 1.
    const limit = Math.min(50, Math.max(1, Number(c.req.query('limit')) || 25))
    // The cursor is the id of the last mail on the page before, so the next page starts one behind
    // it. An id that isn't in the list gives -1 + 1 = 0, which is the first page.
    const start = cursor ? all.findIndex(({ id }) => id === cursor) + 1 : 0
    const page = all.slice(start, start + limit)
    // With 60 mails and a limit of 25, the page from 25 ends at 50 and gets a cursor; the page
    // from 50 would reach 75 and gets null. Where a cursor is given the page is full, so its last
    // mail exists.
    return c.json({
      items: page.map((mail) => describeMail(session, mail)),
      nextCursor: start + limit < all.length ? page.at(-1)!.id : null,
    } satisfies MailPage)
  })

  api.get('/mail/messages/:id', (c) => {
    requireMailbox(c.var.session)
    return c.json(describeMailDetail(c.var.session, mails(c.var.session).require(c.req.param('id'))))
  })

  api.patch('/mail/messages/:id', async (c) => {
    const input = await readInput(c)
    requireMailbox(c.var.session)
    const { id } = mails(c.var.session).require(c.req.param('id'))
    // Only fields that were sent are changed. `complete` is stored as not flagged, since the mail
    // keeps just a yes or no.
    mails(c.var.session).patch(id, {
      ...(input.has('isRead') && { isRead: input.flag('isRead') }),
      ...(input.has('flag') && { isFlagged: input.oneOf('flag', ['flagged', 'complete']) === 'flagged' }),
    })
    return c.json({})
  })

  api.post('/mail/messages/:id/move', async (c) => {
    const input = await readInput(c)
    requireMailbox(c.var.session)
    const { id } = mails(c.var.session).require(c.req.param('id'))
    // Only an id from the fixed list is taken, so a mail can't end up in a folder that nobody can
    // open.
    const target = MAIL_FOLDERS.find((folder) => folder.id === input.values.folder)
    if (!target) throw notFound('Diesen Ordner gibt es nicht.')
    logged(c.var.session, 'Mail verschoben', () => mails(c.var.session).patch(id, { folderId: target.id }))
    // The client gets the German name; a folder missing from `FOLDER_NAMES` goes by its own.
    return c.json({ folderName: FOLDER_NAMES[target.id] ?? target.name })
  })

  api.post('/mail/messages/:id/file', async (c) => {
    const input = await readInput(c)
    requireMailbox(c.var.session)
    const mail = mails(c.var.session).require(c.req.param('id'))
    const { attachments } = input.values
    // Fields that weren't sent are passed as undefined, not null, because the defaults in
    // `fileMail` apply to undefined only.
    return c.json(
      fileMail(c.var.session, mail, {
        includeBody: input.flag('includeBody'),
        attachments:
          attachments === 'all' || attachments === 'none' ? attachments : input.texts('attachments'),
        folderId: input.optionalText('folderId') ?? undefined,
        caseId: input.optionalText('caseId') ?? undefined,
        tags: input.has('tags') ? input.texts('tags', 10) : undefined,
      }),
    )
  })

  api.post('/mail/drafts', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const { name, email } = requireMailbox(session)
    // If no mail is found to answer, the draft becomes a new mail with the recipients from the
    // request.
    const answered = mails(session).get(input.optionalText('replyToMessageId'))
    const { subject, to, cc } = answered ? replyTo(answered, email, input) : newMail(input)
    const wanted = input.has('attachmentDocumentIds') ? input.texts('attachmentDocumentIds') : []
    // Ids without a document drop out here. The answer reports them by number: three asked for and
    // two found gives one entry in `missing`.
    const files = wanted.flatMap((id) => documents(session).get(id) ?? [])
    // The draft's time is when it was written, which puts it on top of its folder.
    const { id } = mails(session).add({
      folderId: DRAFTS_ID,
      from: { name, address: email },
      to,
      cc,
      subject,
      receivedAt: new Date().toISOString(),
      isRead: true,
      isFlagged: false,
      bodyHtml: '',
      bodyText: input.text('body', { label: 'Der Text', max: TEXT_MAX }),
      attachments: files.map((file) => ({
        id: file.id,
        name: file.fileName,
        size: file.sizeBytes,
        letter: null, // it lies in the archive already
        documentId: file.id,
      })),
      documentId: null,
    })
    return c.json({
      id,
      to: to.map(({ address }) => address),
      cc: cc.map(({ address }) => address),
      subject,
      attachments: files.map(({ fileName }) => fileName),
      webLink: '',
      missing: Array.from({ length: wanted.length - files.length }, () => 'Anhang'),
    } satisfies MailDraft)
  })

  // The mailbox and the draft are checked first, so an unknown id gets its own refusal instead of
  // the general one.
  api.post('/mail/drafts/:id/send', (c) => {
    requireMailbox(c.var.session)
    mails(c.var.session).require(c.req.param('id'))
    throw notHere('Dieser Server verschickt keine Mails. Der Entwurf bleibt im Postfach liegen.')
  })
}

/**
 * The suppliers' folder isn't listed, as its stored name is German already.
 */
const FOLDER_NAMES: Record<string, string> = {
  'folder-inbox': 'Posteingang',
  'folder-drafts': 'Entwürfe',
  'folder-sent': 'Gesendet',
  'folder-archive': 'Archiv',
  'folder-deleted': 'Gelöschte Elemente',
  'folder-junk': 'Junk-E-Mail',
}

/**
 * Every word must occur somewhere in sender, subject or text, in any order and also within a
 * longer word. Without words each mail fits.
 */
function holds({ from, subject, bodyText }: StoredMail, words: string[]) {
  const text = `${from.name} ${from.address} ${subject} ${bodyText}`.toLowerCase()
  return words.every((word) => text.includes(word))
}

/**
 * Commas, semicolons and white space all separate addresses. A name in front of an address would
 * be split off as a piece of its own and refused for lack of an @, so bare addresses are required.
 * One bad piece refuses the whole field, while null gives an empty list.
 */
function addressesIn(text: string | null) {
  const addresses = (text ?? '').split(/[,;\s]+/).filter(Boolean)
  if (addresses.some((address) => !/^[^@\s]+@[^@\s]+$/.test(address)))
    throw invalid('to', 'Eine Adresse ist ungültig.')
  return addresses.map((address) => ({ name: '', address }))
}

const newMail = (input: Input) => ({
  subject: input.optionalText('subject') ?? '',
  to: addressesIn(input.optionalText('to', { max: 2_000 })),
  cc: addressesIn(input.optionalText('cc', { max: 2_000 })),
})

/**
 * A subject that already begins with "AW:" or "Re:" stays as it is, so prefixes don't pile up. The
 * others are copied in only for a reply to all, without the mailbox's own address.
 */
function replyTo({ subject, from, to, cc }: StoredMail, ownAddress: string, input: Input) {
  const others = [...to, ...cc].filter(({ address }) => address !== ownAddress)
  return {
    subject: /^(aw|re):/i.test(subject) ? subject : `AW: ${subject}`,
    to: [from],
    cc: input.values.replyAll === true ? others : [],
  }
}
