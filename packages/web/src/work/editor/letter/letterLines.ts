import { formatIsoDate, looseText } from '@vandrel/shared'
import type { EditorDocMeta, Letterhead } from '@vandrel/shared/wire/editor'

const joined = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ')

/** The firm's lines, which read the same on the screen and on paper. What is unknown is left out. */
export function firmLines(letterhead: Letterhead | null | undefined) {
  const { name, street, zip, city, phone, email, web, bank, iban, vatId } = letterhead ?? {}
  const sender = joined(street, [zip, city].filter(Boolean).join(' '))
  const address = joined(name, sender)
  const numbers = joined(iban && `IBAN ${iban}`, vatId && `USt-IdNr. ${vatId}`)
  return {
    sender,
    /** Stands above the recipient, and at the foot. */
    address,
    contacts: [phone && `Tel. ${phone}`, email, web].filter((item): item is string => !!item),
    /** Leads the date. */
    place: city ? `${city}, ` : '',
    account: numbers && joined(bank, numbers),
    printedFoot: joined(address, numbers),
  }
}

/** A letter without a date bears today's, in UTC. */
export const letterDate = ({ date }: EditorDocMeta) =>
  formatIsoDate(looseText(date) || new Date().toISOString())
