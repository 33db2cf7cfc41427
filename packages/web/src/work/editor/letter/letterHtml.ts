import {
  firmLines,
  letterDate,
  letterFacts,
  looseText,
  positionSums,
  recipientText,
  showsAddressBlock,
  type PositionTotals,
} from '@vandrel/shared'
import type { EditorDocKind, EditorDocMeta, Letterhead } from '@vandrel/shared/wire/editor'
import { PRINT_STYLESHEET } from '../model/printStylesheet'
import { escapeHtml, textElement } from '@/platform/escapeHtml'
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
  /** Stands across every page. */
  watermark?: string | null
}

const POSITIONS_PLACEHOLDER = /<div data-positions(?:="[^"]*")?>.*?<\/div>/s
const TAG = /<([^>"]*(?:"[^"]*"[^>"]*)*)>/g

/** Older browsers leave a `<` in an attribute as it is: a picture's description could pass for the placeholder. */
const escapeInsideTags = (html: string) =>
  html.replace(TAG, (_tag, inside: string) => `<${inside.replaceAll('<', '&lt;')}>`)

/** The document as a business letter: one page of HTML that needs nothing else. */
export function letterHtml(input: PrintInput): string {
  const { title, meta, letterhead, html, positions, watermark } = input
  const { place, printedFoot } = firmLines(letterhead)
  // By function: in a replacement text, a `$&` of some description would have a meaning.
  const body = escapeInsideTags(html).replace(POSITIONS_PLACEHOLDER, () =>
    positionsTableHtml(positions, positionSums(meta)),
  )
  return [
    '<!doctype html><html lang="de"><head><meta charset="utf-8">',
    textElement('title', looseText(meta.subject) || title), // stands at the paper's edge: a copy has its model's title
    `<style>${PRINT_STYLESHEET}</style></head><body>`,
    letterhead ? headerHtml(letterhead) : '',
    addressHtml(input),
    textElement('p', place + letterDate(meta), 'date'),
    textElement('h1', looseText(meta.subject) || title, 'subject'),
    `<main>${body}</main>`,
    letterhead ? textElement('footer', printedFoot) : '',
    watermark ? textElement('div', watermark, 'watermark') : '',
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
  const facts = letterFacts(kind, meta).map(
    ([label, value]) => textElement('dt', label) + textElement('dd', value),
  )
  return `<section class="addr"><div>${returnLine}<p>${linesHtml(recipient.split(/\r?\n/))}</p></div><dl>${facts.join('')}</dl></section>`
}
