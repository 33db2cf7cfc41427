/*
 * Answers people who hold a link token but have no account: it tells them what the link offers,
 * takes the password, hands out the file or takes one in. Each route looks the token up anew
 * through `openLink` and then works with the session of the link's maker, so a link that has ended
 * meanwhile, or a maker who lost sight of the resource, counts at once. A right password is turned
 * into a ticket, which later requests carry in a header or in the query.
 */
import type { Context } from 'hono'
import type { PublicLinkInfo } from '@vandrel/shared/wire/shareLinks'
import { passwordMatches } from '../accounts/passwords'
import { brandingOf } from '../branding/branding'
import type { Server } from '../core/server'
import { wholeFirm } from '../core/session'
import type { OpenApi } from '../core/subject'
import { senderName } from '../core/tenants'
import { changeDocument, counts, documents, type StoredDocument } from '../documents/documents'
import { folders, projectIdOf } from '../folders/folders'
import { readInput } from '../http/input'
import { forbidden, Refusal } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { isClientsFile } from '../tax/clients'
import { sha256Of, takeInBytes } from '../uploads/intake'
import { readUploadForm } from '../uploads/uploadForm'
import { outwardBytes, previewOf, shownType, takesWatermark } from './linkFile'
import { MOST_WRONG_PASSWORDS, openLink, shareLinks, type StoredLink } from './shareLinks'

/**
 * Two hours, 7,200,000 ms: the span with which the ticket for a right password is issued.
 */
const VISIT_MS = 2 * 3_600_000
/**
 * `image/png` passes, while `image/svg+xml` fails at the lookahead and `text/html` is in no
 * branch: both can carry script.
 */
const UPLOAD_TYPES = /^(application\/(pdf|xml)|text\/(plain|xml)|image\/(?!svg).+)$/

/** What the recipient of a link may ask, without an account. */
export function publicRoutes(api: OpenApi, server: Server) {
  const { throttle, tickets } = server
  const linkOf = (c: Context) => openLink(server, c.req.param('token') ?? '')

  // A link without a password counts as unlocked. Otherwise the ticket must name this very link,
  // so the password of one link doesn't open another.
  function isUnlocked(c: Context, link: StoredLink) {
    const visit = c.req.header('x-link-session') ?? c.req.query('session') ?? ''
    return !link.passwordHash || tickets.read(visit, 'link')?.for === link.id
  }

  function unlockedLinkOf(c: Context) {
    const opened = linkOf(c)
    if (!isUnlocked(c, opened.link)) {
      throw new Refusal(401, 'link_locked', 'Bitte lade die Seite neu und gib das Passwort noch einmal ein.')
    }
    return opened
  }

  // Doesn't go through `unlockedLinkOf`: a locked link is no error here but the answer from which
  // the page knows to ask for the password.
  api.get('/s/:token', (c) => {
    const { link, maker } = linkOf(c)
    c.header('Cache-Control', 'no-store')
    if (!isUnlocked(c, link)) return c.json({ locked: true } satisfies PublicLinkInfo)

    // Counted after the lock check, so a visit that stops at the password is no use. Fetching the
    // file doesn't count either.
    shareLinks(maker).patch(link.id, { uses: link.uses + 1, lastUsedAt: new Date().toISOString() })
    const document = link.mode === 'upload' ? null : documents(maker).require(link.resourceId)
    return c.json({
      locked: false,
      title: document?.title ?? folders(maker).require(link.resourceId).name,
      companyName: senderName(maker),
      recipientLabel: link.recipientLabel,
      expiresAt: link.expiresAt,
      mime: document && shownType(document),
      canUpload: link.mode === 'upload',
      canDownload: link.mode === 'view_download',
      watermark: link.watermark && document !== null && takesWatermark(document),
    } satisfies PublicLinkInfo)
  })

  api.post('/s/:token/unlock', async (c) => {
    const { id, passwordHash } = linkOf(c).link
    const password = (await readInput(c)).secret('password').trim() // as it was when the link was made
    // Must stand before the password check, so that a try held back here neither costs a hash nor
    // raises the count.
    throttle.begin(`link:${id}`)
    const isRight = !passwordHash || (await passwordMatches(password, passwordHash))

    const { link, maker } = linkOf(c) // other tries may have locked it meanwhile
    // Counts from the link just read again, with no `await` before the patch. Two wrong tries at
    // once thus go from 3 to 5; from the row read at the start both would write 4. A right
    // password sets the count back to 0.
    const wrongPasswords = isRight ? 0 : link.wrongPasswords + 1
    shareLinks(maker).patch(id, { wrongPasswords })
    if (wrongPasswords >= MOST_WRONG_PASSWORDS) {
      throw forbidden('Das waren zu viele falsche Passwörter. Der Link ist jetzt gesperrt.')
    }
    if (!isRight) throw new Refusal(401, 'wrong_password', 'Das Passwort stimmt nicht.')
    throttle.succeeded(`link:${id}`)
    return c.json({ session: tickets.issue({ u: '', k: 'link', for: id }, VISIT_MS) })
  })

  api.get('/s/:token/file', async (c) => {
    const { link, maker } = unlockedLinkOf(c)
    const isDownload = c.req.query('download') === '1'
    if (link.mode === 'upload' || (isDownload && link.mode !== 'view_download')) {
      throw forbidden('Das geht mit diesem Link nicht.')
    }
    const document = documents(maker).require(link.resourceId)
    const markedFor = link.watermark ? link.recipientLabel : null
    // A preview of text comes back as a string and gets a charset below; images and PDFs stay
    // bytes. Downloads are sent as `application/octet-stream`, whatever the file is.
    const body = await (isDownload ? outwardBytes : previewOf)(server, document, markedFor)
    const type = isDownload ? 'application/octet-stream' : shownType(document)
    const fileName = encodeURIComponent(document.fileName)
    return c.body(body, 200, {
      'Content-Type': typeof body === 'string' ? `${type}; charset=utf-8` : type,
      'Content-Disposition': `${isDownload ? 'attachment' : 'inline'}; filename*=UTF-8''${fileName}`,
      'Cache-Control': 'no-store',
      ETag: `"${document.sha256}"`,
    })
  })

  api.post('/s/:token/upload', async (c) => {
    // Checked before the form is read, so a wrong link is refused without taking in the file.
    if (unlockedLinkOf(c).link.mode !== 'upload') throw forbidden('Das geht mit diesem Link nicht.')
    const { bytes, fileName, mime } = await readUploadForm(c)
    if (!UPLOAD_TYPES.test(mime)) {
      throw new Refusal(415, 'unsupported_type', 'Hier gehen nur PDF, Bilder oder Text.')
    }

    const { link, maker } = linkOf(c) // it may have been revoked while the file travelled
    const fields = { folderId: link.resourceId }
    const caseId = projectIdOf(maker, folders(maker).require(link.resourceId)) ?? null
    // What a company and its owner both send belongs into the file of each.
    const isCopyWanted = isClientsFile(maker, caseId)
    const isSame = (one: StoredDocument) => one.sha256 === sha256Of(bytes) && counts(one)
    // Where a copy is wanted, the same bytes already in this case are used again instead of being
    // filed twice.
    const filed = isCopyWanted && documents(maker).where('caseId', caseId).find(isSame)
    const file = { bytes, fileName, mime, fields, isCopyWanted, isFromOutside: true }
    const document = filed || takeInBytes(maker, file).document
    const arrival = `Über den Link von ${link.recipientLabel} angekommen`
    // Sent twice, it has arrived once. What the firm had from somebody else is news, too: it lies in another place.
    if (document.history.every(({ label }) => label !== arrival)) {
      // Written as the whole firm, not as the maker, because the history shouldn't say that a
      // colleague sent the file.
      changeDocument(wholeFirm(maker), document.id, {}, ['document.link_upload', arrival])
      notify(maker, link.createdBy, {
        kind: 'document',
        title: arrival,
        body: fileName,
        href: `/dokument/${document.id}`,
      })
    }
    // The sender doesn't learn whether the firm had the file before.
    return c.json({ fileName }, 201)
  })

  // Needs a working token but no password, so the page that asks for the password can already
  // carry the firm's look.
  api.get('/public/branding/link/:token', (c) => {
    return c.json(brandingOf(linkOf(c).maker))
  })
}
