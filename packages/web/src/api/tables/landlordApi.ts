/*
 * Serves a landlord's contracts, rent accounts, letters, operating costs and tax figures. Reads of
 * several items go through `list`, and most POSTs go through `ask`, which checks that the answer
 * is a usable record. Creating a contract, booking a payment and drafting a letter call post
 * directly, because each brings its own way to recognise that it has already happened: by the
 * contract's fields, by the month's sum, or by the letter's text.
 */
import { docPlainText, toCents } from '@vandrel/shared'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import type {
  CheckedLetter,
  CollectedCost,
  ContractDeadline,
  DepositCheck,
  IndexRentCheck,
  IndexRentQuestion,
  LetterDraft,
  OpenRent,
  OperatingCostBody,
  OperatingCostResult,
  RentAccount,
  RentalContract,
  RentalContractBody,
  RentalIncomeSummary,
  RentIncreaseCheck,
  RentIncreaseQuestion,
  RentIncreaseWish,
  RentSuggestion,
} from '@vandrel/shared/wire/rental'
import { apiRequest, fetchBlob } from '../client'
import { path } from '../path'
import { inList, post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'
import { api } from './api'

/**
 * The answer keeps its `items` wrapper, so callers read `.items` rather than getting a bare array.
 */
const list = <Item>(address: string, signal?: AbortSignal) =>
  apiRequest<{ items: Item[] }>('GET', address, { signal }).then(usablePage)

/**
 * Sends with 'same' and without a search of its own. `body` may be left out where the address says
 * everything, as in remind.
 */
const ask = <Answer extends object>(address: string, body?: unknown) =>
  post<Answer>(address, body, 'same').then(usableRecord)

/**
 * Turns each run of spaces and line breaks into one space, so that texts compare by their words:
 * `Guten  Tag,\nFrau` becomes `Guten Tag, Frau`.
 */
const words = (text: string) => text.replaceAll(/\s+/g, ' ').trim()

/**
 * Stands outside landlordApi so that create can also hand it to inList as the list to search.
 */
const contracts = (signal?: AbortSignal) => list<RentalContract>('/api/vermieter/vertraege', signal)

/** The flats that a private landlord lets. */
export const landlordApi = {
  contracts,
  create(contract: RentalContractBody) {
    // These five fields tell one contract from another when looking for it in the list. The
    // remaining fields are sent but not compared.
    const { objekt, einheit, mieter, beginn, kaltmiete } = contract
    return post<RentalContract>(
      '/api/vermieter/vertraege',
      contract,
      inList(contracts, { objekt, einheit, mieter, beginn, kaltmiete }),
    ).then(usableRecord)
  },
  update: (id: string, contract: RentalContractBody & { unitId: string }) =>
    apiRequest<RentalContract>('PUT', path`/api/vermieter/vertraege/${id}`, { body: contract }).then(
      usableRecord,
    ),
  /** The contract leaves the list; what was done with it stays in the record. */
  end: (id: string) => apiRequest<unknown>('DELETE', path`/api/vermieter/vertraege/${id}`),

  account: (id: string, signal?: AbortSignal): Promise<RentAccount> =>
    apiRequest<RentAccount>('GET', path`/api/vermieter/vertraege/${id}/mietkonto`, { signal }).then(
      usableRecord,
    ),
  /** Books what a tenant paid by hand. `account` is what the landlord sees meanwhile. */
  addPayment(account: RentAccount, payment: { month: string; amount: number }) {
    const { id } = account.vertrag
    // A month that the account does not list yet counts as 0 cents received.
    const received = ({ stand }: RentAccount) =>
      stand.find(({ month }) => month === payment.month)?.istCents ?? 0
    // The sum the month must reach once the payment is booked: 40000 cents seen plus a payment of
    // 250 gives 65000. `account` must therefore date from before the payment. If it already
    // included it, the expected sum would be 25000 too high and the booking would not be
    // recognised.
    const wanted = received(account) + toCents(payment.amount)
    // The result is either the server's answer or the account read again by `find`, hence the type
    // unknown. Callers should not rely on its shape.
    return post<unknown>(path`/api/vermieter/vertraege/${id}/zahlung`, payment, {
      async find() {
        const now = await landlordApi.account(id)
        // The sum must match to the cent; comparing whole cents avoids rounding differences.
        return received(now) === wanted ? now : undefined
      },
    })
  },
  remind: (id: string) => ask<{ entwurf: LetterDraft }>(path`/api/vermieter/vertraege/${id}/mahnung`),
  raiseRent: (id: string, wish: RentIncreaseWish) =>
    ask<CheckedLetter<RentIncreaseCheck>>(path`/api/vermieter/vertraege/${id}/mieterhoehung`, wish),
  adjustToIndex: (id: string, indexes: { altIndex: number; neuIndex: number }) =>
    ask<CheckedLetter<IndexRentCheck>>(path`/api/vermieter/vertraege/${id}/indexmiete`, indexes),
  deadlines: (id: string, signal?: AbortSignal) =>
    list<ContractDeadline>(path`/api/vermieter/vertraege/${id}/fristen`, signal),
  // Posts to the same address that `deadlines` reads from, and answers with how many were created.
  adoptDeadlines: (id: string, keys: string[]) =>
    ask<{ created: number }>(path`/api/vermieter/vertraege/${id}/fristen`, { keys }),

  openRents: (signal?: AbortSignal) => list<OpenRent>('/api/vermieter/miete/offen', signal),
  suggestions: (signal?: AbortSignal) => list<RentSuggestion>('/api/vermieter/miete/vorschlaege', signal),
  findRents: () => ask<{ proposed: number }>('/api/vermieter/miete/abgleich'),
  confirmRents: (ids: string[]) => ask<{ confirmed: number }>('/api/vermieter/miete/bestaetigen', { ids }),
  // Calls post directly because `ask` would demand a usable record as the answer. There is no
  // body, as the id in the address is enough.
  rejectRent: (id: string) =>
    post<unknown>(path`/api/vermieter/miete/vorschlaege/${id}/ablehnen`, undefined, 'same'),
  /** Makes tasks out of the open rents. */
  addReminders: () => ask<{ created: number }>('/api/vermieter/miete/erinnern'),

  income: (year: string) =>
    apiRequest<RentalIncomeSummary>('GET', '/api/vermieter/steuer/anlage-v', {
      query: { jahr: year },
    }).then(usableRecord),
  // Uses the same address as `income`; the added `format` asks for a file, which is fetched as a
  // blob instead of a record.
  incomeFile: (year: string, format: 'csv' | 'pdf') =>
    fetchBlob('/api/vermieter/steuer/anlage-v', { query: { jahr: year, format } }),

  /** What the year's documents of a house say of its costs. */
  operatingCosts: (jahr: number, objekt: string, signal?: AbortSignal) =>
    apiRequest<{ gruppen: CollectedCost[]; ohneKostenart: number; ohneBetrag?: number }>(
      'GET',
      '/api/vermieter/nebenkosten/kosten',
      { query: { jahr, objekt }, signal },
    ).then(usableRecord),
  draftStatements: (costs: OperatingCostBody) =>
    ask<OperatingCostResult>('/api/vermieter/nebenkosten/entwurf', costs),

  // The only one of the three calculators that is a GET, with its two amounts in the query.
  checkDeposit: (kaltmiete: number, kaution: number) =>
    apiRequest<DepositCheck>('GET', '/api/vermieter/rechner/kaution', {
      query: { kaltmiete, kaution },
    }).then(usableRecord),
  checkRentIncrease: (question: RentIncreaseQuestion) =>
    ask<RentIncreaseCheck>('/api/vermieter/rechner/mieterhoehung', question),
  checkIndexRent: (question: IndexRentQuestion) =>
    ask<IndexRentCheck>('/api/vermieter/rechner/indexmiete', question),

  /** Puts a letter into the editor, for the landlord to check and send. */
  draft: (letter: Pick<LetterDraft, 'betreff' | 'text'> & { empfaenger: string; anlass: string }) =>
    post<{ id: string }>('/api/vermieter/entwurf', letter, {
      async find(since) {
        // The text is compared by its words, as the editor's content may break lines differently
        // from the letter that was sent. The time rules out an older letter with the same wording,
        // and a `canDelete` of false rules out a colleague's. If the field is missing, the
        // document still counts.
        const isMade = ({ content, updatedAt, canDelete }: EditorDoc) =>
          words(docPlainText(content)) === words(letter.text) &&
          Date.parse(updatedAt) >= since &&
          canDelete !== false
        return (await api.editorDocs.list()).find(isMade)
      },
    }).then(usableRecord),
}
