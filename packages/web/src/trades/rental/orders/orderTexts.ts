/*
 * Gives craftsmen's orders their colours, labels and short texts. Parts of a text that have
 * nothing to say turn into null or false and are filtered out before joining, so no separator is
 * left over.
 */
import { formatEur, formatIsoDate, todayIso, type Tone } from '@vandrel/shared'
import type { CraftsmanOrder, CraftsmanOrderRole, InvoiceSuggestion } from '@vandrel/shared/wire/rental'

/**
 * Keyed by the status type, so a new status without a tone fails to compile.
 */
export const ORDER_TONES: Readonly<Record<CraftsmanOrder['status'], Tone>> = {
  beauftragt: 'yellow',
  erledigt: 'teal',
  abgerechnet: 'gray',
  storniert: 'gray',
}

export const ROLES: Readonly<Record<CraftsmanOrderRole, { label: string; icon: string }>> = {
  foto: { label: 'Foto', icon: 'camera' },
  schaden: { label: 'Schadensmeldung', icon: 'file' },
  rechnung: { label: 'Rechnung', icon: 'receipt' },
}

/** "Rechnung 300,00 € (+50,00 € zur Schätzung)" */
function invoicedText({ rechnungSumme, abweichung }: CraftsmanOrder) {
  if (rechnungSumme === null) return null
  // A negative amount brings its own minus, but a positive one has no sign and needs the plus
  // added.
  const sign = (abweichung ?? 0) > 0 ? '+' : ''
  // Null and 0 both leave the bracket out.
  const difference = abweichung ? ` (${sign}${formatEur(abweichung)} zur Schätzung)` : ''
  return `Rechnung ${formatEur(rechnungSumme)}${difference}`
}

/**
 * createdAt is a moment and not a day, so it is turned into one first.
 */
export const orderText = (order: CraftsmanOrder) =>
  [
    [order.objekt, order.einheit].filter(Boolean).join(', '),
    `seit ${formatIsoDate(todayIso(new Date(order.createdAt)))}`,
    order.schaetzung !== null && `Schätzung ${formatEur(order.schaetzung)}`,
    invoicedText(order),
  ]
    .filter(Boolean)
    .join(' · ')

export const foundText = ({ by, quote }: InvoiceSuggestion) =>
  `${by === 'bestellnummer' ? 'Bestellnummer' : 'im Text'}: „${quote}“`
