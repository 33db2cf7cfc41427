import type {
  ConflictCheck,
  ConflictDecision,
  DeadlineBookFilter,
  DeadlineBookList,
  DeadlineCalcRequest,
  DeadlineCalcResult,
  DeadlineCompletion,
  DeadlineTriggerInput,
  LawCaseFile,
  LawFirmSettings,
  LawFirmSettingsInput,
  LegalDeadlineItem,
  NewLawCase,
  NewLegalDeadline,
  OutgoingCheckDay,
  PartyEntry,
} from '@vandrel/shared/wire/law'
import { apiRequest } from '../client'
import { path } from '../path'
import { usablePage, usableRecord } from '../usableAnswer'

const BOOK = '/api/kanzlei/fristen'
const OUTGOING = '/api/kanzlei/ausgangskontrolle'

const changeDeadline = (id: string, action: string, body: object) =>
  apiRequest<LegalDeadlineItem>('POST', path`/api/kanzlei/fristen/${id}/${action}`, { body }).then(
    usableRecord,
  )

/** What a law firm's screens ask of the server. Without the pack it answers 404: see `isPackNotSetUp`. */
export const kanzleiApi = {
  settings: (signal?: AbortSignal) =>
    apiRequest<LawFirmSettings>('GET', '/api/kanzlei/settings', { signal }).then(usableRecord),
  saveSettings: (body: LawFirmSettingsInput) =>
    apiRequest<LawFirmSettings>('PUT', '/api/kanzlei/settings', { body }).then(usableRecord),

  fristen: (query: { view?: DeadlineBookFilter; caseId?: string | null } = {}, signal?: AbortSignal) =>
    apiRequest<DeadlineBookList>('GET', BOOK, { query, signal }).then(usablePage),
  berechnen: (body: DeadlineCalcRequest, signal?: AbortSignal) =>
    apiRequest<DeadlineCalcResult>('POST', `${BOOK}/berechnen`, { body, signal }).then(usableRecord),
  create: (body: NewLegalDeadline) =>
    apiRequest<LegalDeadlineItem>('POST', BOOK, { body }).then(usableRecord),
  get: (id: string, signal?: AbortSignal) =>
    apiRequest<LegalDeadlineItem>('GET', path`/api/kanzlei/fristen/${id}`, { signal }).then(usableRecord),
  /** Confirms the day of service of a proposed deadline, which enters it. */
  eintragen: (id: string, body: DeadlineTriggerInput) => changeDeadline(id, 'eintragen', body),
  pruefen: (id: string, body: { dueDate: string; triggerDate: string }) =>
    changeDeadline(id, 'pruefen', body),
  erledigen: (id: string, body: DeadlineCompletion) => changeDeadline(id, 'erledigen', body),
  verlaengern: (id: string, body: { newDueDate: string; note: string }) =>
    changeDeadline(id, 'verlaengern', body),
  streichen: (id: string, reason: string) => changeDeadline(id, 'streichen', { reason }),
  wiederoeffnen: (id: string, reason: string) => changeDeadline(id, 'wiederoeffnen', { reason }),

  ausgangskontrolle: (day: string, signal?: AbortSignal) =>
    apiRequest<OutgoingCheckDay>('GET', OUTGOING, { query: { day }, signal }).then(usablePage),
  ausgangskontrolleFesthalten: ({ day, note }: { day: string; note?: string }) =>
    apiRequest<OutgoingCheckDay>('POST', OUTGOING, { body: note ? { day, note } : { day } }).then(usablePage),

  kollision: (body: { names: PartyEntry[]; caseId: string | null }) =>
    apiRequest<ConflictCheck>('POST', '/api/kanzlei/kollision', { body }).then(usableRecord),
  kollisionLaden: (id: string, signal?: AbortSignal) =>
    apiRequest<ConflictCheck>('GET', path`/api/kanzlei/kollision/${id}`, { signal }).then(usableRecord),
  entscheiden: (id: string, body: { decision: ConflictDecision; reason: string }) =>
    apiRequest<ConflictCheck>('POST', path`/api/kanzlei/kollision/${id}/entscheiden`, { body }).then(
      usableRecord,
    ),

  akteAnlegen: (body: NewLawCase) =>
    apiRequest<{ caseId: string }>('POST', '/api/kanzlei/akten', { body }).then(usableRecord),
  akte: (caseId: string, signal?: AbortSignal) =>
    apiRequest<LawCaseFile>('GET', path`/api/kanzlei/akten/${caseId}`, { signal }).then(usableRecord),
  beteiligter: (caseId: string, body: { party: PartyEntry; conflictCheckId: string }) =>
    apiRequest<LawCaseFile>('POST', path`/api/kanzlei/akten/${caseId}/beteiligte`, { body }).then(
      usableRecord,
    ),
  mandatsende: (caseId: string, endedOn: string) =>
    apiRequest<LawCaseFile>('POST', path`/api/kanzlei/akten/${caseId}/mandatsende`, {
      body: { endedOn },
    }).then(usableRecord),
}
