import { randomBytes } from 'node:crypto'
import type { InboundAddress } from '@vandrel/shared/wire/inboundMail'
import { everybody, firmTable, type Firm } from '../core/session'

interface StoredAddress {
  /** The zone's id, or `firm`. */
  id: string
  address: string
  allowSenders: string[]
}

export const FIRM = 'firm'

export const addresses = firmTable<StoredAddress>('mailAddresses', {
  missing: 'Diese Zone hat keine eigene E-Mail-Adresse.',
  visibleTo: everybody,
})

/** Nobody can guess it, so only those write to it who were told. */
const newAddress = ({ tenant }: Firm, label: string) =>
  `${label || tenant.slug}.${randomBytes(3).toString('hex')}@eingang.vandrel.example`

const labelOf = (name: string) =>
  name
    .toLowerCase()
    .replaceAll('ß', 'ss')
    .normalize('NFKD')
    .replace(/[^a-z\d]+/g, '')
    .slice(0, 24)

/** A new address for the firm or a zone; a former one takes no more mail. */
export const renewAddress = (firm: Firm, id: string, name = '') =>
  addresses(firm).put({
    id,
    address: newAddress(firm, labelOf(name)),
    allowSenders: addresses(firm).get(id)?.allowSenders ?? [],
  })

/** Nothing arrives here: this server has no mailbox. */
export const describeAddress = ({ address, allowSenders }: StoredAddress): InboundAddress => ({
  address,
  enabled: false,
  allowSenders,
})
