import {
  formatIsoDate,
  kindNumberLabel,
  looseText,
  positionSums,
  recipientText,
  showsAddressBlock,
  type PositionTotals,
} from '@vandrel/shared'
import type { EditorDocKind, EditorDocMeta, Letterhead } from '@vandrel/shared/wire/editor'
import { PRINT_STYLESHEET } from '../model/printStylesheet'
import { escapeHtml, textElement } from './escapeHtml'
import { firmLines, letterDate } from './letterLines'
import { positionsTableHtml } from './positionsTableHtml'

export interface PrintInput {
  title: string
  kind: EditorDocKind
  /** As it would be saved now: tax options, the rates of single positions and deductions go into the sums. */
  meta: EditorDocMeta
  letterhead?: Letterhead | null
  /** The editor's text. It is trusted; everything else is escaped. */
  html: string
  positions: PositionTotals
}

const POSITIONS_PLACEHOLDER = /<div data-positions(?:="[^"]*")?>.*?<\/div>/s
const TAG = /<([^>"]*(?:"[^"]*"[^>"]*)*)>/g

/** Older browsers leave a `<` in an attribute as it is: a picture's description could pass for the placeholder. */
const escapeInsideTags = (html: string) =>
  html.replace(TAG, (_tag, inside: string) => `<${inside.replaceAll('<', '&lt;')}>`)

/** The document as a business letter: one page of HTML that needs nothing else. */
export function letterHtml(input: PrintInput): string {
  const { title, meta, letterhead, html, positions } = input
  const { place, printedFoot } = firmLines(letterhead)
  // By function: in a replacement text, a `$&` of some description would have a meaning.
  const body = escapeInsideTags(html).replace(POSITIONS_PLACEHOLDER, () =>
    positionsTableHtml(positions, positionSums(meta)),
  )
  return [
    '<!doctype html><html lang="de"><head><meta charset="utf-8">',
    textElement('title', title),
    `<style>${PRINT_STYLESHEET}</style></head><body>`,
    letterhead ? headerHtml(letterhead) : '',
    addressHtml(input),
    textElement('p', place + letterDate(meta), 'date'),
    textElement('h1', looseText(meta.subject) || title, 'subject'),
    `<main>${body}</main>`,
    letterhead ? textElement('footer', printedFoot) : '',
    '</body></html>',
  ].join('')
}

const linesHtml = (lines: string[]) => lines.map(escapeHtml).join('<br>')

function headerHtml(letterhead: Letterhead): string {
  const { sender, contacts } = firmLines(letterhead)
  const firm = textElement('b', letterhead.name) + textElement('small', sender)
  return `<header class="lh"><div>${firm}</div><small class="contact">${linesHtml(contacts)}</small></header>`
}

function addressHtml({ kind, meta, letterhead }: PrintInput): string {
  const recipient = recipientText(meta.recipient).trim()
  if (!showsAddressBlock(kind, recipient)) return ''
  const returnLine = textElement('small', firmLines(letterhead).address, 'ret')
  const facts = informationRows(kind, meta).map(
    ([label, value]) => textElement('dt', label) + textElement('dd', value),
  )
  return `<section class="addr"><div>${returnLine}<p>${linesHtml(recipient.split(/\r?\n/))}</p></div><dl>${facts.join('')}</dl></section>`
}

function informationRows(kind: EditorDocKind, meta: EditorDocMeta) {
  const day = (value: unknown) => looseText(value) && formatIsoDate(looseText(value))
  const rows: [label: string, value: string][] = [
    [kindNumberLabel(kind), looseText(meta.number)],
    ['Ihr Zeichen', looseText(meta.reference)],
    ['Kunden-Nr.', looseText(meta.customerNumber)],
    ['Gültig bis', kind === 'offer' ? day(meta.validUntil) : ''],
    ['Fällig am', kind === 'invoice' ? day(meta.dueDate) : ''],
    ['Leistungsdatum', kind === 'invoice' ? day(meta.serviceDate) : ''],
    ['Bearbeiter', looseText(meta.contact)],
    ['Telefon', looseText(meta.phone)],
  ]
  return rows.filter(([, value]) => value)
}
