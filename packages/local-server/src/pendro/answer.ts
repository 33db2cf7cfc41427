import { makeCard, type Card } from '@vandrel/shared'
import type { ChatStep, Citation } from '@vandrel/shared/wire/conversations'
import type { Session } from '../core/session'
import type { StoredDocument } from '../documents/documents'
import type { ToolName } from './profiles'
import type { Proposal } from './proposals'

/** A question as the rules see it. All records in it are ones that the person may see. */
export interface Request {
  session: Session
  /** The day on which it was asked. */
  today: string
  /** As typed, with names in place of mentions. */
  text: string
  /** Its first sentence. */
  sentence: string
  /** The same in small letters, without umlauts and marks: "was ist faellig". */
  words: string
  /** The documents that are attached, mentioned or open. */
  papers: StoredDocument[]
  /** They have handed something in that only the office sees by now, such as a sick note. */
  isHandedIn: boolean
  /** The project that the question itself names. Only there a reminder is made: all its people see it. */
  namedCaseId?: string
  /** The folder or project that it is asked in. */
  scope: {
    id: string
    name: string
    caseId: string | null
    holds(documentId: string | null | undefined): boolean
  } | null
}

export interface Answer {
  /** Simple markdown; [n] stands for a citation. */
  text: string
  /** Ids of all papers, projects and folders that it was made from: who may not see one of them doesn't get it. */
  sources: string[]
  /** What was done to get it. */
  step?: Pick<ChatStep, 'label' | 'summary'> & { tool: ToolName }
  citations?: Citation[]
  cards?: Card[]
  suggestions?: string[]
  /** What waits for a yes; `offerSteps` makes cards of them. */
  proposals?: Proposal[]
}

/** Gives null for a request that it doesn't understand. */
export type Rule = (request: Request) => Answer | null

/** Questions that the rules understand, to be offered. */
export const QUESTIONS = {
  due: 'Was ist diese Woche fällig?',
  openInvoices: 'Welche Rechnungen sind offen?',
  invoiceCard: 'Offene Rechnungen als Karte',
  byMonth: 'Ausgaben je Monat',
  bySender: 'Ausgaben je Lieferant',
  briefing: 'Was braucht mich heute?',
  newest: 'Was ist zuletzt angekommen?',
  abilities: 'Was kannst Du?',
} as const

type OwnFields<Data> = {
  [Key in keyof Data as string extends Key ? never : Exclude<Key, 'id' | 'kind'>]: Data[Key]
}

/** A card whose fields are checked against the record that the client draws. */
export const newCard = <Data extends Card>(kind: Data['kind'], fields: OwnFields<Data>): Card =>
  makeCard(kind, fields)

/** The sources of what is told of tasks or deadlines. */
export const sourcesOf = (work: readonly { documentId: string | null; caseId?: string | null }[]) =>
  work.flatMap(({ documentId, caseId }) => [documentId ?? [], caseId ?? []].flat())

/** Numbers the documents that a text draws on. */
export function collectCitations() {
  const citations: Citation[] = []
  function cite({ id, title }: StoredDocument, page?: number | null): string {
    const known = citations.find(({ documentId }) => documentId === id)
    return `[${known?.n ?? citations.push({ n: citations.length + 1, documentId: id, title, page: page ?? 1 })}]`
  }
  return { citations, cite }
}

/** Titles and values come from foreign papers: in an answer they must not become links or citations. */
export const plain = (text: string) => text.replace(/[*_`[\]|\s]+/g, ' ').trim()

export const counted = (count: number, one: string, many: string) => `${count} ${count === 1 ? one : many}`

export const bullets = (lines: readonly string[]) => lines.map((line) => `- ${line}`).join('\n')

export const paragraphs = (...texts: (string | false | null | undefined)[]) =>
  texts.filter(Boolean).join('\n\n')

/** " in „Küche Hofer“", or nothing. */
export const inScope = ({ scope }: Request) => (scope ? ` in „${plain(scope.name)}“` : '')
