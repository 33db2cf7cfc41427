/*
 * Answers the named queries behind custom cards. Each one reads bills or deadlines through the
 * session and gives rows together with the ids of the documents they come from. `reckonDataSet`
 * cuts the result to what a card shows, while `sourcesOfDataSet` runs the same query and collects
 * the ids uncut, also those behind a group's sum. Spending is grouped in cents and becomes euros
 * only at the end. Callers can narrow the invoices with `isWanted`; the query for deadlines
 * doesn't take it.
 */
import { effectiveDate, formatAmount, GERMAN_MONTHS, toCents, toEuros } from '@vandrel/shared'
import type { CustomCardColumn, CustomCardDataSet, CustomCardRow } from '@vandrel/shared/wire/customCards'
import { openCentsOf } from '../billing/payments'
import type { Session } from '../core/session'
import { deadlines, deadlinesOf, soonestFirst } from '../deadlines/deadlines'
import { isFurtherCopy } from '../documents/copies'
import {
  countedAmount,
  counts,
  directionOf,
  documentsOf,
  isBill,
  senderOf,
  type StoredDocument,
} from '../documents/documents'
import { currencyOf, dueAmount } from '../documents/facts'
import { billTitle } from '../deadlines/whyNotToPay'
import { isOwed } from '../folders/savedSearch'
import { isClientsBill } from '../tax/clients'

const ROWS_MAX = 200

/**
 * A row stands either for one document, with `documentId`, or for a group, with `madeOf`. When the
 * sources are collected `madeOf` comes first, so a query should set just one of the two.
 */
interface Found {
  row: CustomCardRow
  documentId?: string | null
  /** For a figure of several documents: their ids. */
  madeOf?: string[]
}

interface Query {
  label: string
  columns: CustomCardColumn[]
  /** It reads through the session, so a set holds only what the person may see. */
  find(session: Session, isWanted: IsWanted): Found[]
}

type IsWanted = (document: StoredDocument) => boolean

const everyOne: IsWanted = () => true

const column = (key: string, label: string, type = 'text') => ({ key, label, type })
const SENDER = column('sender', 'Lieferant')
const AMOUNT = column('amount', 'Betrag', 'money')
const COUNT = column('count', 'Belege', 'number')
const DUE = column('dueDate', 'Fällig', 'date')

/** What was spent, and what came back, in any currency. */
export const incomingBills = (session: Session, isWanted = everyOne) =>
  documentsOf(session).filter(
    (document) =>
      isWanted(document) &&
      counts(document) &&
      isBill(document) &&
      directionOf(session, document) === 'in' &&
      !isClientsBill(session, document) &&
      !isFurtherCopy(session, document),
  )

/**
 * The type is tested before `isWanted`, so the caller's test sees only documents of type
 * `rechnung`. In `incomingBills` itself `isWanted` runs first and must cope with any document of
 * the session.
 */
export const incomingInvoices = (session: Session, isWanted = everyOne) =>
  incomingBills(session, (document) => document.docType === 'rechnung' && isWanted(document))

/**
 * Puts each euro bill into the one group that `keyOf` names and adds up in cents, because
 * fractions of euros drift: 0.10 and 0.20 become 10 + 20 = 30 cents and then 0.3, where adding the
 * euros gives 0.30000000000000004. The groups come in the order in which their keys first appear,
 * so the callers sort them.
 */
function spendingBy(session: Session, isWanted: IsWanted, keyOf: (invoice: StoredDocument) => string) {
  const groups = new Map<string, { cents: number; madeOf: string[] }>()
  // Amounts of several currencies have no sum.
  for (const invoice of incomingBills(session, (one) => isInEuros(one) && isWanted(one))) {
    const key = keyOf(invoice)
    const group = groups.get(key) ?? { cents: 0, madeOf: [] }
    group.cents += toCents(countedAmount(session, invoice))
    group.madeOf.push(invoice.id)
    groups.set(key, group)
  }
  return [...groups].map(([key, { cents, madeOf }]) => ({
    key,
    madeOf,
    figures: { amount: toEuros(cents), count: madeOf.length },
  }))
}

const isInEuros = ({ facts }: StoredDocument) => currencyOf(facts) === 'EUR'

/** In the currency of the invoice. What has been paid in part is no longer owed. */
export function openAmountOf(session: Session, invoice: StoredDocument): number | null {
  // Only euro invoices go through the payments' cents; for any other currency `dueAmount` answers.
  // A null from the payments stays null and doesn't turn into an amount of 0.
  if (!isInEuros(invoice)) return dueAmount(invoice)
  const cents = openCentsOf(session, invoice)
  return cents === null ? null : toEuros(cents)
}

/**
 * The first seven characters, as in "2024-03", make a key that sorts by time even as plain text.
 * `monthName` relies on this form.
 */
const monthOf = (document: StoredDocument) => effectiveDate(document).slice(0, 7)

/**
 * For "2024-03", `slice(5)` gives "03", so index 2 picks the third month's name, and the year
 * "2024" follows it.
 */
const monthName = (month: string) => `${GERMAN_MONTHS[Number(month.slice(5)) - 1]} ${month.slice(0, 4)}`

const QUERIES = {
  openInvoices: {
    label: 'Offene Eingangsrechnungen',
    columns: [column('title', 'Rechnung'), SENDER, DUE, AMOUNT],
    // The due date is that of the invoice's first deadline of kind `payment`. Without one the cell
    // is null, and the invoice still has its row.
    find: (session, isWanted) =>
      incomingInvoices(session, isWanted)
        .filter((invoice) => isOwed(session, invoice))
        .map((invoice) => ({
          documentId: invoice.id,
          row: {
            title: billTitle(session, invoice),
            sender: senderOf(session, invoice),
            dueDate: deadlinesOf(session, invoice).find(({ kind }) => kind === 'payment')?.dueDate ?? null,
            // In another currency it is a text, which no sum takes for euros.
            amount: isInEuros(invoice)
              ? openAmountOf(session, invoice)
              : formatAmount(dueAmount(invoice), currencyOf(invoice.facts)),
          },
        })),
  },
  spendingBySender: {
    label: 'Ausgaben je Lieferant',
    columns: [SENDER, COUNT, AMOUNT],
    // The key is the sender's name, so bills of senders with the same name share a row, as do all
    // bills without a sender. The largest sum comes first, which means that a cut at `ROWS_MAX`
    // loses the smallest ones.
    find: (session, isWanted) =>
      spendingBy(session, isWanted, (invoice) => senderOf(session, invoice) ?? 'Ohne Absender')
        .sort((a, b) => b.figures.amount - a.figures.amount)
        .map(({ key, madeOf, figures }) => ({ madeOf, row: { sender: key, ...figures } })),
  },
  spendingByMonth: {
    label: 'Ausgaben der letzten Monate',
    columns: [column('month', 'Monat'), COUNT, AMOUNT],
    // Sorting by key has to come before `monthName`, since names of months don't sort by time.
    // `slice(-12)` keeps the twelve latest months that have bills. A month without any has no
    // group, so twelve rows can span more than a year.
    find: (session, isWanted) =>
      spendingBy(session, isWanted, monthOf)
        .sort((a, b) => a.key.localeCompare(b.key))
        .slice(-12)
        .map(({ key, madeOf, figures }) => ({ madeOf, row: { month: monthName(key), ...figures } })),
  },
  deadlines: {
    label: 'Offene Fristen',
    columns: [column('title', 'Frist'), DUE, AMOUNT],
    find: (session) =>
      deadlines(session)
        .list(({ status }) => status === 'open')
        .sort(soonestFirst)
        .map(({ title, dueDate, amount, documentId }) => ({ documentId, row: { title, dueDate, amount } })),
  },
} satisfies Record<string, Query>

export type DataSetName = keyof typeof QUERIES

/** Every document that a set is made from, also behind its sums and beyond its last row. */
export const sourcesOfDataSet = (session: Session, name: DataSetName, isWanted = everyOne): string[] =>
  (QUERIES[name] as Query)
    .find(session, isWanted)
    .flatMap(({ documentId, madeOf }) => madeOf ?? documentId ?? [])

/** A query that this server doesn't know gives a set that says so. Invoices count where `isWanted` holds. */
export function reckonDataSet(
  session: Session,
  name: DataSetName | (string & {}),
  isWanted = everyOne,
): CustomCardDataSet {
  // The name can come from a request. `Object.hasOwn` keeps inherited names such as "constructor"
  // from being taken for a query, which a plain lookup or `in` would allow.
  if (!Object.hasOwn(QUERIES, name)) {
    return { label: name, columns: [], rows: [], error: 'Diese Abfrage kenne ich auf diesem Rechner nicht.' }
  }
  const { label, columns, find }: Query = QUERIES[name as DataSetName]
  const found = find(session, isWanted)
  // Of 250 results 200 are given and `truncated` is true; with exactly 200 it is false. Rows and
  // `documentIds` are both made from this cut list, so the same index means the same result. A
  // grouped row has null as its id.
  const given = found.slice(0, ROWS_MAX)
  return {
    label,
    columns,
    rows: given.map(({ row }) => row),
    documentIds: given.map(({ documentId }) => documentId ?? null),
    truncated: found.length > given.length,
  }
}
