import { isRecord, type RecordKind, type ReturnAnswer } from '@vandrel/shared'
import type {
  DunningDraft,
  EvidenceBundle,
  EvidenceChecklist,
  ExpiringEntry,
  FamilyBalance,
  NewPersonRecord,
  NewRecordEntry,
  NewRecordPhoto,
  NewReturnRound,
  PersonRecord,
  PersonRecordList,
  RecordImport,
  RecordImportPreview,
  RetentionDueRecord,
  ReturnRound,
  RoundMailPreview,
} from '@vandrel/shared/wire/persons'
import { apiRequest, fetchBlob } from '../client'
import { ApiError } from '../errors'
import { bearerHeader, exchangeNow, isOfFormerSession, sessionEnded } from '../exchange'
import { path } from '../path'
import { inList, isMadeFrom, isNoneOf, post } from '../post'
import { readBody } from '../readBody'
import { usablePage, usableRecord } from '../usableAnswer'

const list = <Item>(address: string, signal?: AbortSignal, query?: object) =>
  apiRequest<{ items: Item[] }>('GET', address, { query, signal }).then(usablePage)

/** What a new entry has become, in a record that held the `known` ones. The server names an entry without a title. */
export function entryMadeFrom(
  entry: NewRecordEntry | NewRecordPhoto,
  { items }: PersonRecord,
  known: readonly { id: string }[],
) {
  const { title, date, note } = entry
  // A photo needs no words: without these two, any other entry of its day would pass for it.
  const rest =
    'image' in entry ? { kind: 'beobachtung', note: note ?? '' } : { kind: entry.kind, amount: entry.amount }
  return items.filter(isMadeFrom({ title: title || undefined, date, note, ...rest })).find(isNoneOf(known))
}

/** `record` is the record as it was before. */
const newEntryOf = ({ id, items }: PersonRecord, entry: NewRecordEntry | NewRecordPhoto) => ({
  find: async () => entryMadeFrom(entry, await recordsApi.get(id), items),
})

/**
 * Records of patients, clients, children and staff, and what a day-care asks parents for. Without a pack that keeps
 * such records, `list` answers 404: see `isPackNotSetUp`.
 */
export const recordsApi = {
  list: (filter: { kind?: RecordKind; q?: string } = {}, signal?: AbortSignal): Promise<PersonRecordList> =>
    apiRequest<PersonRecordList>('GET', '/api/akten', {
      query: { kind: filter.kind, q: filter.q },
      signal,
    }).then(usablePage),
  /** What the records of a kind are divided into: groups, classes or tours. */
  async groups(kind: RecordKind, signal?: AbortSignal) {
    const { items } = await recordsApi.list({ kind }, signal)
    return [...new Set(items.flatMap(({ group }) => group ?? []))].sort()
  },
  create(body: NewPersonRecord) {
    const name = body.name.trim()
    const same = () => recordsApi.list({ kind: body.kind, q: name })
    return post<Pick<PersonRecord, 'id' | 'pseudonym'>>(
      '/api/akten',
      body,
      inList(same, { name, birthDate: body.birthDate ?? '', entries: 0 }),
    ).then(usableRecord)
  },
  get: (id: string, signal?: AbortSignal): Promise<PersonRecord> =>
    apiRequest<PersonRecord>('GET', path`/api/akten/${id}`, { signal }).then(usablePage),
  update: (id: string, patch: Partial<NewPersonRecord> & Pick<PersonRecord, 'checklist'>) =>
    apiRequest<unknown>('PATCH', path`/api/akten/${id}`, { body: patch }),
  remove: (id: string, confirm: true, reason?: string) =>
    post<unknown>(path`/api/akten/${id}/loeschen`, { confirm, reason }, 'same'),
  match: (name: string, birthDate: string, signal?: AbortSignal) =>
    apiRequest<unknown>('GET', '/api/akten/suche', { query: { name, geb: birthDate }, signal }),

  /** Nobody can take an entry back, and payments count. */
  addEntry: (record: PersonRecord, entry: NewRecordEntry) =>
    post<unknown>(path`/api/akten/${record.id}/eintraege`, entry, newEntryOf(record, entry)),
  addPhoto: (record: PersonRecord, photo: NewRecordPhoto) =>
    post<unknown>(path`/api/akten/${record.id}/foto`, photo, newEntryOf(record, photo)),
  setStatus: (entryId: string, status: string, data: Record<string, string>) =>
    apiRequest<unknown>('PATCH', path`/api/akten/eintraege/${entryId}`, { body: { status, data } }),

  expiring: (days = 60, signal?: AbortSignal) =>
    list<ExpiringEntry>('/api/akten/ablauf', signal, { tage: days }),
  dueForDeletion: (signal?: AbortSignal) => list<RetentionDueRecord>('/api/akten/loeschfristen', signal),
  families: (signal?: AbortSignal) => list<FamilyBalance>('/api/akten/familien', signal),
  dunning: (family: string) =>
    post<{ draft: DunningDraft }>('/api/akten/familien/mahnung', { family }, 'same').then(usableRecord),
  import: (body: RecordImport) =>
    post<RecordImportPreview>('/api/akten/import', body, 'same').then(usableRecord),

  checklist: (signal?: AbortSignal) =>
    apiRequest<EvidenceChecklist>('GET', '/api/akten/nachweisordner', { signal }).then(usablePage),
  bundle: (body: EvidenceBundle) => fetchBundle('/api/akten/buendel', body),
  stats: (from: string, to: string) =>
    fetchBlob('/api/akten/statistik.csv', { query: { von: from, bis: to } }),
  verlauf: (id: string) => fetchBlob(path`/api/akten/${id}/verlauf.txt`),
  portfolioPdf: (id: string) => fetchBlob(path`/api/akten/${id}/portfolio.pdf`),

  rounds: (signal?: AbortSignal): Promise<{ items: ReturnRound[] }> =>
    list<ReturnRound>('/api/akten/ruecklaeufe', signal),
  /** The same letter may go to several groups: `known` are the rounds so far. */
  createRound: ({ kind, title, dueDate, ...rest }: NewReturnRound, known: readonly ReturnRound[]) =>
    post<unknown>(
      '/api/akten/ruecklaeufe',
      { kind, title, dueDate, ...rest },
      inList(recordsApi.rounds, { kind, title, dueDate }, known),
    ),
  mark: (roundId: string, akteId: string, status: ReturnAnswer, paid?: number) =>
    post<ReturnRound>(path`/api/akten/ruecklaeufe/${roundId}/abhaken`, { akteId, status, paid }, 'same').then(
      usablePage,
    ),
  /** Only shows what would go out until `confirm` is set. */
  mails: <Body extends { onlyOpen: boolean; confirm?: true }>(roundId: string, body: Body) =>
    post<Body extends { confirm: true } ? { sent: number } : RoundMailPreview>(
      path`/api/akten/ruecklaeufe/${roundId}/mails`,
      body,
      'same',
    ).then(usableRecord),
  closeRound: (roundId: string) =>
    post<unknown>(path`/api/akten/ruecklaeufe/${roundId}/schliessen`, {}, 'same'),
}

/**
 * Downloads a ZIP that the server packs on the spot. Without a time-out, since that depends on how many papers there
 * are; and a refusal ends no session.
 */
export async function fetchBundle(address: string, body: object): Promise<Blob> {
  const sent = exchangeNow(address)
  const response = await fetch(sent.url, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Accept: 'application/zip', ...bearerHeader(sent) },
    body: JSON.stringify(body),
  })
  const answer = await (response.ok ? response.blob() : readBody(response).catch(() => null))
  if (isOfFormerSession(sent)) throw sessionEnded()
  if (answer instanceof Blob) return answer

  const refusal = isRecord(answer) && isRecord(answer.error) ? answer.error : {}
  const { message } = refusal
  const text = typeof message === 'string' && message ? message : 'Das Bündel ließ sich nicht erstellen.'
  throw new ApiError(response.status, 'bundle_failed', text)
}
