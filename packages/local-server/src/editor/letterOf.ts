import {
  computeInvoiceTotals,
  docPlainText,
  DRAFT_WATERMARK,
  formatEur,
  formatIsoDate,
  formatNumber,
  formatQuantity,
  formatUnitPrice,
  isRecord,
  kindNumberLabel,
  looseText,
  normalizeEditorDoc,
  positionSums,
  POSITIONS_NODE,
  recipientText,
  showsAddressBlock,
  todayIso,
  type RichTextNode,
} from '@vandrel/shared'
import type { EditorDocMeta, Letterhead } from '@vandrel/shared/wire/editor'
import { companyOf } from '../company/company'
import type { Firm } from '../core/session'
import type { Block, Letter } from '../pdf/writeLetters'
import { billingTypeOf, outgoingKind, type StoredEditorDoc } from './editorDocs'

const joined = (parts: unknown[], between = ' · ') => parts.filter(Boolean).join(between)
export const dayOf = (value: unknown) => (looseText(value) ? formatIsoDate(looseText(value)) : '')

export function letterheadOf(firm: Firm): Letterhead {
  const { name, street, zip, city, phone, iban, vatId } = companyOf(firm)
  return Object.fromEntries(
    Object.entries({ name, street, zip, city, phone, iban, vatId }).filter(([, text]) => text),
  )
}

/** What is printed of a document, line by line. */
export function letterOf(firm: Firm, doc: StoredEditorDoc): Letter {
  const { title, kind, meta } = doc
  const { name, street, zip, city, phone, iban, vatId, taxNumber } = companyOf(firm)
  const address = joined([street, joined([zip, city], ' ')])
  const recipient = recipientText(meta.recipient)
  const billingType = billingTypeOf(doc)
  const details: [string, string][] = [
    [billingType ? outgoingKind(billingType).numberLabel : kindNumberLabel(kind), looseText(meta.number)],
    ['Ihr Zeichen', looseText(meta.reference)],
    ['Kunden-Nr.', looseText(meta.customerNumber)],
    ['Ihre USt-IdNr.', kind === 'invoice' ? looseText(meta.buyerVatId) : ''],
    ['Gültig bis', kind === 'offer' ? dayOf(meta.validUntil) : ''],
    ['Leistungsdatum', kind === 'invoice' ? dayOf(meta.serviceDate) : ''],
    ['Fällig am', kind === 'invoice' ? dayOf(computeInvoiceTotals(meta).dueDate) : ''],
    ['Bearbeiter', looseText(meta.contact)],
    ['Telefon', looseText(meta.phone)],
  ]
  return {
    title,
    firm: { name, address, contact: phone ? `Tel. ${phone}` : '' },
    window: showsAddressBlock(kind, recipient)
      ? { recipient, details: details.filter(([, value]) => value) }
      : null,
    dateLine: joined([city, formatIsoDate(looseText(meta.date) || todayIso())], ', '),
    subject: looseText(meta.subject) || title,
    blocks: blocksOfText(normalizeEditorDoc(doc.content, meta), meta),
    footer: joined([
      name,
      address,
      iban && `IBAN ${iban}`,
      vatId ? `USt-IdNr. ${vatId}` : taxNumber && `Steuernummer ${taxNumber}`,
    ]),
    watermark: billingType && !doc.issue ? DRAFT_WATERMARK : null,
  }
}

/** The text is stored as it was sent, so nothing about its shape is sure. */
export const childrenOf = ({ content }: RichTextNode): RichTextNode[] =>
  Array.isArray(content) ? content.filter(isRecord) : []

export const cellsOf = (table: RichTextNode) =>
  childrenOf(table).map((row) => childrenOf(row).map(docPlainText))

export const blocksOfText = (text: RichTextNode, meta: EditorDocMeta = {}) =>
  childrenOf(text).flatMap((node) => blocksOf(node, meta))

function blocksOf(node: RichTextNode, meta: EditorDocMeta, indent = 0): Block[] {
  const { type, attrs = {} } = node
  const inside = (parent: RichTextNode) =>
    childrenOf(parent).flatMap((child) => blocksOf(child, meta, indent + 1))
  switch (type) {
    case POSITIONS_NODE:
      // One that stands inside another block has been given a place of its own.
      return indent === 0 ? positionBlocks(meta) : []
    case 'table': {
      const hasHead = childrenOf(childrenOf(node)[0] ?? node)[0]?.type === 'tableHeader'
      return [{ kind: 'table', rows: cellsOf(node), hasHead }]
    }
    case 'image':
      return [
        {
          kind: 'picture',
          src: looseText(attrs?.src),
          alt: looseText(attrs?.alt),
          percent: Number(attrs?.width) || null,
        },
      ]
    case 'horizontalRule':
      return [{ kind: 'rule' }]
    case 'blockquote':
      return inside(node)
    case 'bulletList':
    case 'orderedList':
    case 'taskList':
      return childrenOf(node).flatMap((item, at) => {
        const numbered = `${(Number(attrs?.start) || 1) + at}.`
        const marker =
          type === 'bulletList'
            ? '•'
            : type === 'orderedList'
              ? numbered
              : item.attrs?.checked
                ? '[x]'
                : '[  ]'
        return inside(item).map((block, place) => (place === 0 ? { ...block, marker } : block))
      })
    default:
      return [
        {
          kind: 'text',
          text: docPlainText(node),
          level: type === 'heading' ? Number(attrs?.level) || 1 : 0,
          indent: indent + (Number(attrs?.indent) || 0),
          align: looseText(attrs?.textAlign),
        },
      ]
  }
}

export const POSITION_COLUMNS = ['Pos.', 'Bezeichnung', 'Menge', 'Einheit', 'Einzelpreis', 'Gesamt']

export function positionRows(meta: EditorDocMeta): string[][] {
  const shown = (value: number | null, format: (value: number) => string) =>
    value === null ? '' : format(value)
  return computeInvoiceTotals(meta).lines.map(({ pos, description, quantity, unit, unitPrice, total }) => [
    pos,
    description,
    shown(quantity, formatQuantity),
    unit,
    shown(unitPrice, formatUnitPrice),
    shown(total, formatEur),
  ])
}

function positionBlocks(meta: EditorDocMeta): Block[] {
  const rows = positionRows(meta)
  if (rows.length === 0) return []
  const sums = positionSums(meta)
  const { skonto, deductions } = computeInvoiceTotals(meta)
  // A final invoice that doesn't name the tax of its partial invoices owes it a second time (§ 14 Abs. 5 UStG).
  const prepaidTax = deductions.map(
    ({ number, net, vat }) => `Abschlag ${number}: ${formatEur(net)} netto und ${formatEur(vat)} USt.`,
  )
  const discount =
    skonto?.until &&
    `Bei Zahlung bis ${formatIsoDate(skonto.until)} gewähren wir ${formatNumber(skonto.percent)} % Skonto (${formatEur(skonto.amount)}).`
  return [
    {
      kind: 'table',
      rows: [POSITION_COLUMNS, ...rows],
      hasHead: true,
      shares: [7, 39, 10, 10, 17, 17],
      figures: [2, 4, 5],
    },
    { kind: 'sums', lines: sums?.lines.map((line) => ({ ...line, amount: formatEur(line.amount) })) ?? [] },
    ...[prepaidTax.join('\n'), sums?.note, discount, looseText(meta.paymentTerms)].flatMap((text): Block[] =>
      text ? [{ kind: 'text', text }] : [],
    ),
  ]
}
