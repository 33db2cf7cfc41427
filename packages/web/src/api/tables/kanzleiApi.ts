/*
 * Sends a law firm's work to the server: the deadline book, the daily outgoing check, conflict
 * checks and case files. Most writes give post a `find` that reads the present state and judges
 * from it whether the write has already taken effect. deadlineStep and changeCaseFile build such
 * writes for one deadline or one file, while new deadlines and new files are searched for in
 * lists. A conflict check has to exist before a file is opened or a party added, because both send
 * its id.
 */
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
  OutgoingCheckEntry,
  PartyEntry,
} from '@vandrel/shared/wire/law'
import { apiRequest } from '../client'
import { path } from '../path'
import { isMadeFrom, post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'
import { api } from './api'

const BOOK = '/api/kanzlei/fristen'
const OUTGOING = '/api/kanzlei/ausgangskontrolle'

const deadline = (id: string, signal?: AbortSignal) =>
  apiRequest<LegalDeadlineItem>('GET', path`/api/kanzlei/fristen/${id}`, { signal }).then(usableRecord)

/**
 * A step that got no answer may be taken all the same. Tried again, it would be refused, as if a colleague had been
 * faster. `isTaken` tells from the deadline as it stands.
 */
const deadlineStep =
  <Body extends object>(action: string, isTaken: (item: LegalDeadlineItem, body: Body) => boolean) =>
  (id: string, body: Body) =>
    post<LegalDeadlineItem>(path`/api/kanzlei/fristen/${id}/${action}`, body, {
      // Gives back the deadline as it now stands if the step shows in it, and otherwise undefined,
      // which means not taken.
      async find() {
        const item = await deadline(id)
        return isTaken(item, body) ? item : undefined
      },
    }).then(usableRecord)

/**
 * The state alone would not do: a colleague may have struck the same deadline for another reason,
 * and that must not pass for this user's step.
 */
const strike = deadlineStep<{ reason: string }>(
  'streichen',
  ({ legal }, { reason }) => legal?.state === 'gestrichen' && legal.dismissedReason === reason,
)
/**
 * Any state other than `erledigt` and `gestrichen` counts as reopened, so `geprueft` passes as
 * well as `eingetragen`. The reason is sent but not compared, and an item without a legal part
 * never counts.
 */
const reopen = deadlineStep<{ reason: string }>(
  'wiederoeffnen',
  ({ legal }) => !!legal && !['erledigt', 'gestrichen'].includes(legal.state),
)

const caseFile = (caseId: string, signal?: AbortSignal) =>
  apiRequest<LawCaseFile>('GET', path`/api/kanzlei/akten/${caseId}`, { signal }).then(usableRecord)

/** A conflict check opens a single file, or takes a single party into one. */
const isOpenedBy = ({ conflictCheck }: LawCaseFile, checkId: string) => conflictCheck?.id === checkId

/**
 * `action` is the last part of the address. `isChanged` has to recognise the change from the file
 * alone, since it gets nothing else.
 */
const changeCaseFile = (
  caseId: string,
  action: string,
  body: object,
  isChanged: (file: LawCaseFile) => boolean,
) =>
  post<LawCaseFile>(path`/api/kanzlei/akten/${caseId}/${action}`, body, {
    async find() {
      const file = await caseFile(caseId)
      return isChanged(file) ? file : undefined
    },
  }).then(usableRecord)

/** What a law firm's screens ask of the server. Without the pack it answers 404: see `isPackNotSetUp`. */
export const kanzleiApi = {
  settings: (signal?: AbortSignal) =>
    apiRequest<LawFirmSettings>('GET', '/api/kanzlei/settings', { signal }).then(usableRecord),
  saveSettings: (body: LawFirmSettingsInput) =>
    apiRequest<LawFirmSettings>('PUT', '/api/kanzlei/settings', { body }).then(usableRecord),

  fristen: (
    query: { view?: DeadlineBookFilter; caseId?: string | null } = {},
    signal?: AbortSignal,
  ): Promise<DeadlineBookList> =>
    apiRequest<DeadlineBookList>('GET', BOOK, { query, signal }).then(usablePage),
  berechnen: (body: DeadlineCalcRequest, signal?: AbortSignal) =>
    post<DeadlineCalcResult>(`${BOOK}/berechnen`, body, 'same', { signal }).then(usableRecord),
  /** `dueDate` is the day that was reckoned or chosen. */
  create: (body: NewLegalDeadline, dueDate: string) =>
    post<LegalDeadlineItem>(BOOK, body, {
      // A deadline has no id before the server answers, so it is recognised by its content: the
      // rule and trigger fields in its legal part, the due day and title in the deadline itself.
      async find() {
        const { ruleId, triggerKind, triggerDate, verkuendungDate, abroad, title, caseId } = body
        const isReckonedSo = isMadeFrom({ ruleId, triggerKind, triggerDate, verkuendungDate, abroad })
        // The due day comes from the caller's `dueDate`, as the screen already knows it. A null
        // title is handed over as undefined.
        const isSame = isMadeFrom({ dueDate, title: title ?? undefined })
        // Searches only this case and the `offen` view. Items without a legal part are passed
        // over, as there is no reckoning to compare.
        const { items } = await kanzleiApi.fristen({ caseId, view: 'offen' })
        return items.find(({ deadline, legal }) => legal && isReckonedSo(legal) && isSame(deadline))
      },
    }).then(usableRecord),
  get: deadline,
  /** Confirms the day of service of a proposed deadline, which enters it. */
  eintragen: deadlineStep<DeadlineTriggerInput>(
    'eintragen',
    ({ legal }, confirmed) => legal?.state === 'eingetragen' && isMadeFrom(confirmed)(legal),
  ),
  pruefen: deadlineStep<{ dueDate: string; triggerDate: string }>(
    'pruefen',
    ({ legal }) => legal?.state === 'geprueft',
  ),
  erledigen: deadlineStep<DeadlineCompletion>(
    'erledigen',
    ({ legal }, { note }) => legal?.state === 'erledigt' && legal.doneNote === note,
  ),
  verlaengern: deadlineStep<{ newDueDate: string; note: string }>(
    'verlaengern',
    (item, { newDueDate }) => item.deadline.dueDate === newDueDate,
  ),
  // Wraps the plain reason into the body that the step both sends and compares.
  streichen: (id: string, reason: string) => strike(id, { reason }),
  wiederoeffnen: (id: string, reason: string) => reopen(id, { reason }),

  ausgangskontrolle: (day: string, signal?: AbortSignal) =>
    apiRequest<OutgoingCheckDay>('GET', OUTGOING, { query: { day }, signal }).then(usablePage),
  /** A colleague may record the same: `byName` is the user's. */
  ausgangskontrolleFesthalten: ({ day, note = '' }: { day: string; note?: string }, byName?: string) =>
    post<OutgoingCheckDay>(OUTGOING, note ? { day, note } : { day }, {
      async find(since) {
        const found = await kanzleiApi.ausgangskontrolle(day)
        // Name, time and note must all fit. A missing remark counts as an empty note, so an entry
        // recorded without one is found when `note` is left at its default ''. Without `byName`,
        // an entry that carries a name does not match.
        const isOwn = ({ by, at, note: remark }: OutgoingCheckEntry) =>
          by.name === byName && Date.parse(at) >= since && (remark ?? '') === note
        // Returns the whole day, not the single entry, because that is also what the POST answers
        // with.
        return found.checks.some(isOwn) ? found : undefined
      },
    }).then(usablePage),

  kollision: (body: { names: PartyEntry[]; caseId: string | null }) =>
    post<ConflictCheck>('/api/kanzlei/kollision', body, 'same').then(usableRecord),
  kollisionLaden: (id: string, signal?: AbortSignal): Promise<ConflictCheck> =>
    apiRequest<ConflictCheck>('GET', path`/api/kanzlei/kollision/${id}`, { signal }).then(usableRecord),
  entscheiden: (id: string, body: { decision: ConflictDecision; reason: string }) =>
    post<ConflictCheck>(path`/api/kanzlei/kollision/${id}/entscheiden`, body, {
      // Id, decision and reason must all agree. If a colleague has decided otherwise, or for
      // another reason, this returns undefined.
      async find() {
        const check = await kanzleiApi.kollisionLaden(id)
        return isMadeFrom({ id, ...body })(check) ? check : undefined
      },
    }).then(usableRecord),

  akteAnlegen: (body: NewLawCase) =>
    post<{ caseId: string }>('/api/kanzlei/akten', body, {
      async find() {
        // Several cases may share a name, so the name only narrows the list and the conflict check
        // decides. Files are read one after another: with two cases of that name, the second is
        // read only if the first belongs to another check.
        for (const { id: caseId } of (await api.cases.list()).filter(({ name }) => name === body.name))
          if (isOpenedBy(await caseFile(caseId), body.conflictCheckId)) return { caseId }
        return undefined
      },
    }).then(usableRecord),
  akte: caseFile,
  // `caseId` goes into the address and the rest becomes the body. The party counts as added once
  // the file carries this conflict check.
  beteiligter: ({ caseId, ...body }: { caseId: string; party: PartyEntry; conflictCheckId: string }) =>
    changeCaseFile(caseId, 'beteiligte', body, (file) => isOpenedBy(file, body.conflictCheckId)),
  // The file shows only the day, so an end already entered for the same day counts as this one.
  mandatsende: (caseId: string, endedOn: string) =>
    changeCaseFile(caseId, 'mandatsende', { endedOn }, (file) => file.mandateEndedOn === endedOn),
}
