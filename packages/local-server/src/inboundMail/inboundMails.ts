/*
 * Keeps the mails that came in and carries out the decision on those held. Accepting a mail turns
 * it and its attachments into documents, and the mail then points at the document made from
 * itself; rejecting only marks it. Both go through the same check, so a mail is decided once. Who
 * sees a mail depends on whether it has a document yet.
 */
import type { InboundMail } from '@vandrel/shared/wire/inboundMail'
import { firmTable, together, type Session } from '../core/session'
import type { Letter } from '../demo/printLetter'
import { documents, visibleWithDocument } from '../documents/documents'
import { cleanFileName } from '../documents/fileTypes'
import { Refusal } from '../http/refusal'
import { emlOf, printAttachment } from '../mail/fileMail'
import { log } from '../protection/auditChain'
import { takeInBytes } from '../uploads/intake'
import { zones } from '../zones/zones'
import { addresses, FIRM } from './addresses'

/**
 * The zone's name and the number of attachments are left out because they are worked out on each
 * reading.
 */
interface StoredInboundMail extends Omit<InboundMail, 'zoneName' | 'attachments'> {
  zoneId: string | null
  text: string
  /** Its attachments, to be printed as PDF when the mail is filed. */
  letters: { name: string; letter: Letter }[]
}

export const inboundMails = firmTable<StoredInboundMail>('inboundMails', {
  missing: 'Diese Mail gibt es nicht mehr.',
  visibleTo(session) {
    // With a document, the mail is as visible as that document; without one, everybody but guests
    // sees it.
    const isVisible = visibleWithDocument(session)
    return (mail) => (mail.documentId ? isVisible(mail) : session.role !== 'guest')
  },
})

export function describeInbound(session: Session, mail: StoredInboundMail): InboundMail {
  // The body is taken out here so that it doesn't reach the client, and the letters leave only
  // their number.
  const { zoneId, text: _text, letters, ...shown } = mail
  return { ...shown, zoneName: zones(session).get(zoneId)?.name ?? '', attachments: letters.length }
}

function requireHeld(session: Session, id: string) {
  const mail = inboundMails(session).require(id)
  if (mail.status !== 'held') throw new Refusal(409, 'decided', 'Über diese Mail ist schon entschieden.')
  return mail
}

/** Files the mail and every attachment. */
function fileWhole(session: Session, mail: StoredInboundMail): string {
  const { subject, sender, receivedAt, zoneId, text, letters } = mail
  function take(bytes: Uint8Array, fileName: string, mime: string, known: object = {}) {
    // A null zone adds no field at all, and what is known comes last, so it wins.
    const fields = { source: 'mail', ...(zoneId && { zoneId }), ...known }
    const file = { bytes, fileName: cleanFileName(fileName), mime, receivedAt, fields }
    return takeInBytes(session, file).document.id
  }
  const address = addresses(session).get(zoneId ?? FIRM)?.address ?? ''
  const eml = emlOf({
    from: { name: '', address: sender },
    to: [{ name: '', address }],
    cc: [],
    receivedAt,
    subject,
    bodyText: text,
  })
  const title = subject || 'Mail'
  // The mail goes in first, and its id is the one returned; the attachments get neither a title
  // nor a kind from here.
  const documentId = take(eml, `${title}.eml`, 'message/rfc822', { title, docType: 'brief' })
  for (const { name, letter } of letters) take(printAttachment(letter), name, 'application/pdf')
  return documentId
}

/** Where everyone may write, nobody is put on the list: it would shut out all others. */
function allowSender(session: Session, { sender, zoneId }: StoredInboundMail) {
  const address = addresses(session).get(zoneId ?? FIRM)
  const name = sender.toLowerCase()
  if (address?.allowSenders.length && name && !address.allowSenders.includes(name))
    addresses(session).patch(address.id, { allowSenders: [...address.allowSenders, name] })
}

export function acceptMail(session: Session, id: string, isRemembered: boolean): StoredInboundMail {
  const mail = requireHeld(session, id)
  return together(session, () => {
    log(session, `Mail von ${mail.sender} angenommen`)
    if (isRemembered) allowSender(session, mail)
    // Filing runs before the patch, so if it throws, the mail is not marked as filed.
    return inboundMails(session).patch(id, { status: 'filed', documentId: fileWhole(session, mail) })
  })
}

export function rejectMail(session: Session, id: string): StoredInboundMail {
  const mail = requireHeld(session, id)
  return together(session, () => {
    log(session, `Mail von ${mail.sender} abgelehnt`)
    return inboundMails(session).patch(id, { status: 'rejected', detail: 'abgelehnt' })
  })
}

/**
 * The first match wins if several titles start this way.
 */
export const documentTitled = (session: Session, start: string) =>
  documents(session).find(({ title }) => title.startsWith(start))?.id ?? null
