/*
 * Talks to the server about the mail room: distribution rules, suggestions for incoming papers,
 * circulations that pass through stations, and requests from citizens. Lists share `listRequest`.
 * Calls that change something go through `post`, whose third argument says how to deal with a lost
 * answer: either `'same'` or a way to find the result in the lists. `pruefeAntwort` and `antwort`
 * use one address, and only `confirm: true` turns the check into a sent mail.
 */
import type {
  Circulation,
  CirculationStation,
  CitizenRequest,
  DistributionRule,
  MailSuggestion,
  ReplyCheck,
  ReplyDraft,
} from '@vandrel/shared/wire/mailroom'
import { apiRequest } from '../client'
import { path } from '../path'
import { inList, isMadeFrom, post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'
import { api } from './api'

interface Reply {
  subject: string
  text: string
}

const BASE = '/api/poststelle'
/** Drafts are written and mails sent while somebody waits. */
const SLOW_MS = 60_000

/**
 * `what` enters the URL as it stands, so pass fixed words as below; ids belong in `path`.
 */
const listRequest = <Item>(what: string, signal?: AbortSignal) =>
  apiRequest<{ items: Item[] }>('GET', `${BASE}/${what}`, { signal }).then(usablePage)

/** The central mail room of a public office. */
export const mailRoomApi = {
  regeln: (signal?: AbortSignal): Promise<{ items: DistributionRule[] }> =>
    listRequest<DistributionRule>('regeln', signal),
  /** Two departments may have the same keywords: `known` are the rules so far. */
  saveRegel: (
    groupId: string,
    stichwoerter: string[],
    docTypes: string[],
    known: readonly DistributionRule[],
  ) =>
    post<DistributionRule>(
      `${BASE}/regeln`,
      { groupId, stichwoerter, docTypes },
      inList(mailRoomApi.regeln, { stichwoerter, docTypes }, known),
    ).then(usableRecord),
  deleteRegel: (id: string) => apiRequest<unknown>('DELETE', path`/api/poststelle/regeln/${id}`),

  vorschlaege: (signal?: AbortSignal): Promise<{ items: MailSuggestion[] }> =>
    listRequest<MailSuggestion>('vorschlaege', signal),
  /** A second time the server refuses: nobody can tell whether the paper went where it was sent, or a colleague's way. */
  verteilen: (documentId: string, groupId: string) =>
    post<unknown>(`${BASE}/verteilen`, { documentId, groupId }, 'same'),

  umlaeufe: (signal?: AbortSignal): Promise<{ items: Circulation[] }> =>
    listRequest<Circulation>('umlaeufe', signal),
  startUmlauf: (editorDocId: string, stationen: Pick<CirculationStation, 'kind' | 'id'>[]) =>
    post<Circulation>(
      `${BASE}/umlaeufe`,
      { editorDocId, stationen },
      {
        // Looks for the circulation by title, running status and stations, and loads documents
        // only for those that match, as each costs a request.
        async find(since) {
          const { title, updatedAt } = await api.editorDocs.get(editorDocId)
          // The paper must be newer than both the lost call and the last edit. With a call at
          // 10:00 and an edit at 10:05, one created at 10:03 holds the older text and doesn't
          // count.
          const isNew = ({ createdAt }: { createdAt: string }) =>
            Date.parse(createdAt) >= Math.max(since, Date.parse(updatedAt))
          const { items } = await mailRoomApi.umlaeufe()
          // Order matters, as stations are compared place by place. Without the length check a
          // circulation with only the first of the asked stations would pass.
          const isAsked = (one: Circulation) =>
            one.stationen.length === stationen.length &&
            one.stationen.every((station, place) => isMadeFrom(stationen[place]!)(station))
          for (const one of items.filter(isMadeFrom({ title, status: 'laeuft' })).filter(isAsked))
            if (isNew(await api.documents.get(one.documentId))) return one
          return undefined
        },
      },
      { timeoutMs: SLOW_MS },
    ).then(usableRecord),
  weiter: (id: string): Promise<Circulation> =>
    post<Circulation>(path`/api/poststelle/umlaeufe/${id}/weiter`, undefined, {
      // Takes the step as done once the circulation can't be moved on any more; while it still
      // can, nothing is found.
      async find() {
        const { items } = await mailRoomApi.umlaeufe()
        return items.find((one) => one.id === id && !one.weiterMoeglich)
      },
    }).then(usableRecord),
  abbrechen: (id: string): Promise<Circulation> =>
    post<Circulation>(
      path`/api/poststelle/umlaeufe/${id}/abbrechen`,
      undefined,
      inList(mailRoomApi.umlaeufe, { id, status: 'abgebrochen' }),
    ).then(usableRecord),

  anliegen: (signal?: AbortSignal): Promise<{ items: CitizenRequest[] }> =>
    listRequest<CitizenRequest>('anliegen', signal),
  /** Publishes the form for citizens, if it isn't public yet. */
  buergerFormular: () => post<{ link: string }>(`${BASE}/formular`, undefined, 'same').then(usableRecord),
  entwurf: (submissionId: string, signal?: AbortSignal) =>
    post<ReplyDraft>(path`/api/poststelle/anliegen/${submissionId}/entwurf`, undefined, 'same', {
      signal,
      timeoutMs: SLOW_MS,
    }).then(usableRecord),
  /** Only looks at the reply. */
  pruefeAntwort: (submissionId: string, reply: Reply) =>
    post<ReplyCheck>(path`/api/poststelle/anliegen/${submissionId}/antwort`, reply, 'same', {
      timeoutMs: SLOW_MS,
    }),
  /** Sends a mail each time: nobody can tell whose reply a request got, so whoever repeats it has to ask first. */
  antwort: (submissionId: string, reply: Reply) =>
    post<unknown>(
      path`/api/poststelle/anliegen/${submissionId}/antwort`,
      { ...reply, confirm: true },
      'same',
      { timeoutMs: SLOW_MS },
    ),
}

/**
 * Partial, so a status without a label gives undefined and callers have to provide for it.
 */
export const STATION_STATUS_LABELS: Partial<Record<string, string>> = {
  wartet: 'wartet',
  offen: 'offen',
  mitgezeichnet: 'mitgezeichnet',
  abgelehnt: 'abgelehnt',
}

/**
 * Trims before removing duplicates: `Bau, Umzug; Bau` gives `Bau` and `Umzug`, in order of first
 * appearance. Case counts, and blank text gives an empty list.
 */
export const splitKeywords = (text: string) => [
  ...new Set(
    text
      .split(/[,;\n]/)
      .map((word) => word.trim())
      .filter(Boolean),
  ),
]
