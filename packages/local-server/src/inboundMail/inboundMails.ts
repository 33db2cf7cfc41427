import type { InboundMail } from '@vandrel/shared/wire/inboundMail'
import { firmTable, together, type Session } from '../core/session'
import { printLetter, type Letter } from '../demo/printLetter'
import { writePdf } from '../demo/writePdf'
import { documents, visibleWithDocument } from '../documents/documents'
import { cleanFileName } from '../documents/fileTypes'
import { Refusal } from '../http/refusal'
import { log } from '../protection/auditChain'
import { takeInBytes } from '../uploads/intake'
import { zones } from '../zones/zones'
import { addresses, FIRM } from './addresses'

interface StoredInboundMail extends Omit<InboundMail, 'zoneName' | 'attachments'> {
  zoneId: string | null
  text: string
  /** Its attachments, to be printed as PDF when the mail is filed. */
  letters: { name: string; letter: Letter }[]
}

export const inboundMails = firmTable<StoredInboundMail>('inboundMails', {
  missing: 'Diese Mail gibt es nicht mehr.',
  visibleTo: visibleWithDocument,
})

export function describeInbound(session: Session, mail: StoredInboundMail): InboundMail {
  const { zoneId, text: _text, letters, ...shown } = mail
  return { ...shown, zoneName: zones(session).get(zoneId)?.name ?? '', attachments: letters.length }
}

function requireHeld(session: Session, id: string) {
  const mail = inboundMails(session).require(id)
  if (mail.status !== 'held') throw new Refusal(409, 'decided', 'Über diese Mail ist schon entschieden.')
  return mail
}

/** Files the mail and every attachment. */
function fileMail(session: Session, { subject, sender, zoneId, text, letters }: StoredInboundMail): string {
  function take(bytes: Uint8Array, fileName: string, mime: string) {
    const fields = { source: 'mail', ...(zoneId && { zoneId }) }
    return takeInBytes(session, { bytes, fileName: cleanFileName(fileName), mime, fields }).document.id
  }
  const head = [`From: ${sender}`, `Subject: ${subject}`, 'Content-Type: text/plain; charset=utf-8']
  const whole = Buffer.from([...head, '', text].join('\r\n'))
  const mailDocumentId = take(whole, `${subject || 'Mail'}.eml`, 'message/rfc822')
  for (const { name, letter } of letters)
    take(writePdf(...printLetter(letter).pages), name, 'application/pdf')
  return mailDocumentId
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
    return inboundMails(session).patch(id, { status: 'filed', documentId: fileMail(session, mail) })
  })
}

export function rejectMail(session: Session, id: string): StoredInboundMail {
  const mail = requireHeld(session, id)
  return together(session, () => {
    log(session, `Mail von ${mail.sender} abgelehnt`)
    return inboundMails(session).patch(id, { status: 'rejected', detail: 'abgelehnt' })
  })
}

export const documentTitled = (session: Session, start: string) =>
  documents(session).find(({ title }) => title.startsWith(start))?.id ?? null
