/*
 * Builds the starting state of a new editor document from a template. A caller picks a template by
 * its id, or guesses one from a sentence, and newDocFrom turns it into a title, a kind, content
 * and meta. Those parts, except for the kind, are functions of a small context holding the day and
 * the names of the user and tenant, so they are worked out when the document is made. The letter,
 * offer and invoice share the same salutation and closing, and the two priced ones share their
 * meta as well.
 */
import {
  addDays,
  emptyDoc,
  formatIsoDate,
  heading,
  listItem,
  makeNode,
  makeText,
  paragraph,
  POSITIONS_NODE,
  taskItem,
  todayIso,
  type RichTextNode,
} from '@vandrel/shared'
import type { EditorDocKind, EditorDocMeta, NewEditorDoc } from '@vandrel/shared/wire/editor'
import { useAuthStore } from '@/stores/auth'
import { NEW_LETTER, WE_BILL, YOUR_TEXT } from './constants'

export type EditorTemplateId = 'letter' | 'offer' | 'invoice' | 'report' | 'note' | 'blank'

export interface TemplateContext {
  /** The local day, as an ISO date. */
  today: string
  /**
   * Both names are empty strings when nobody is signed in, so a template has to read well without
   * them.
   */
  userName: string
  tenantName: string
}

export interface EditorTemplate {
  id: EditorTemplateId
  kind: EditorDocKind
  label: string
  description: string
  title: (context: TemplateContext) => string
  meta: (context: TemplateContext) => EditorDocMeta
  content: (context: TemplateContext) => RichTextNode
}

const doc = (...blocks: RichTextNode[]) => makeNode('doc', blocks)
const section = (title: string) => heading(2, makeText(title))
/**
 * Holds one item without text, so that the list offers a line to write on.
 */
const emptyList = () => makeNode('bulletList', [listItem()])

/** One paragraph whose lines are parted by hard breaks. */
function lines(...texts: string[]): RichTextNode {
  // A break goes before each text but the first. An empty text adds nothing but its break, because
  // ProseMirror allows no empty text nodes: 'Grüßen', '' and a name give one blank line between
  // the two.
  return paragraph(
    ...texts.flatMap((text, index) => [
      ...(index > 0 ? [makeNode('hardBreak')] : []),
      ...(text ? [makeText(text)] : []),
    ]),
  )
}

function letterText({ userName }: TemplateContext, ...body: RichTextNode[]): RichTextNode {
  return doc(lines('Sehr geehrte Damen und Herren,'), ...body, lines('Mit freundlichen Grüßen', '', userName))
}

function letterMeta({ today, userName }: TemplateContext, subject: string): EditorDocMeta {
  return { recipient: '', date: today, subject, contact: userName }
}

/**
 * The number is left open behind the year: prefix 'A' on 2027-01-04 gives 'A-2027-'. A unit price
 * of null means that none was entered, which differs from a price of 0.
 */
function pricedMeta(context: TemplateContext, subject: string, numberPrefix: string): EditorDocMeta {
  return {
    ...letterMeta(context, subject),
    number: `${numberPrefix}-${context.today.slice(0, 4)}-`,
    vatRate: 19,
    positions: [{ description: '', quantity: 1, unit: 'Stk', unitPrice: null }],
  }
}

/**
 * Stands apart from the list because editorTemplateById also falls back on it.
 */
const BLANK: EditorTemplate = {
  id: 'blank',
  kind: 'other',
  label: 'Leeres Dokument',
  description: 'Ohne Vorlage',
  title: () => 'Neues Dokument',
  meta: () => ({}),
  content: emptyDoc,
}

export const EDITOR_TEMPLATES: readonly EditorTemplate[] = [
  {
    id: 'letter',
    kind: 'letter',
    label: 'Brief',
    description: 'DIN 5008 mit Briefkopf und Anschrift',
    title: () => NEW_LETTER,
    meta: (context) => letterMeta(context, ''),
    content: (context) => letterText(context, lines(YOUR_TEXT)),
  },
  {
    id: 'offer',
    kind: 'offer',
    label: 'Angebot',
    description: 'Mit Positionen und Summen',
    title: () => 'Neues Angebot',
    // Thirty days on from the document's own date: 2027-01-04 gives 2027-02-03.
    meta: (context) => ({ ...pricedMeta(context, 'Angebot', 'A'), validUntil: addDays(context.today, 30) }),
    // The positions node marks just the place of the table in the text. Its rows are in the meta
    // that pricedMeta gives.
    content: (context) =>
      letterText(
        context,
        lines('vielen Dank für Ihre Anfrage. Gern bieten wir Ihnen folgende Leistungen an:'),
        makeNode(POSITIONS_NODE),
        lines('Wir freuen uns auf Ihren Auftrag.'),
      ),
  },
  {
    id: 'invoice',
    kind: 'invoice',
    label: 'Rechnung',
    description: 'Mit Positionen, auch als E-Rechnung',
    title: () => 'Neue Rechnung',
    meta: (context) => ({
      ...pricedMeta(context, 'Rechnung', 'R'),
      serviceDate: context.today,
      dueDate: addDays(context.today, 14),
    }),
    content: (context) =>
      letterText(context, lines(`vielen Dank für Ihren Auftrag. ${WE_BILL}:`), makeNode(POSITIONS_NODE)),
  },
  {
    id: 'report',
    kind: 'report',
    label: 'Protokoll',
    description: 'Besprechung, Begehung, Bericht',
    title: ({ today }) => `Protokoll vom ${formatIsoDate(today)}`,
    meta: ({ today }) => ({ date: today, subject: 'Protokoll' }),
    content: () =>
      doc(
        section('Teilnehmer'),
        emptyList(),
        section('Ergebnisse'),
        paragraph(),
        section('Nächste Schritte'),
        makeNode('taskList', [taskItem(false)]),
      ),
  },
  {
    id: 'note',
    kind: 'note',
    label: 'Notiz',
    description: 'Schnell etwas festhalten',
    title: ({ today }) => `Notiz vom ${formatIsoDate(today)}`,
    meta: ({ today }) => ({ date: today }),
    content: () => doc(emptyList()),
  },
  BLANK,
]

/**
 * Takes any string, and an unknown id gives the blank template instead of undefined.
 */
export const editorTemplateById = (id: string) =>
  EDITOR_TEMPLATES.find((template) => template.id === id) ?? BLANK

/** The first that matches decides: "Mahnung zur Rechnung" is an invoice. */
const TELLING_WORDS: readonly [EditorTemplateId, RegExp][] = [
  ['offer', /angebot|kostenvoranschlag/],
  ['invoice', /rechnung/],
  ['report', /protokoll|bericht|bautagebuch|besprechung/],
  ['note', /notiz|stichpunkt/],
  ['letter', /brief|schreiben an|kündigung|mahnung|widerspruch|antwort an|an herrn|an frau/],
]

/** The template that suits what somebody asked for in a sentence. */
export function guessTemplateId(text: string): EditorTemplateId {
  // The patterns are written in lower case and have no flag for ignoring it, so the request has to
  // be lowered first. They also match within words: "Abrechnung" contains "rechnung" and gives an
  // invoice.
  const request = text.toLowerCase()
  return TELLING_WORDS.find(([, words]) => words.test(request))?.[0] ?? 'blank'
}

/** Today, for whoever is signed in. */
export function templateContext(): TemplateContext {
  const { user, tenant } = useAuthStore()
  return { today: todayIso(), userName: user?.name ?? '', tenantName: tenant?.name ?? '' }
}

/**
 * The default context is read anew at each call. All three functions get the same one, so the date
 * in a title and the date in the meta agree even around midnight.
 */
export function newDocFrom(template: EditorTemplate, context = templateContext()): NewEditorDoc {
  return {
    title: template.title(context),
    kind: template.kind,
    content: template.content(context),
    meta: template.meta(context),
    version: 0,
  }
}
