/*
 * Handles what a building site asks of the server, most of it under the address of one project.
 * Answers that wrap a record pass through `holding`, which refuses those without it. Calls that
 * write papers, letters, securities or invoice drafts bring lookups that rebuild the lost answer
 * from the server's present state, often by calling other members of `bauApi`. These lookups must
 * tell one's own record from a colleague's, so they compare times, the records known before, and
 * whether the user may delete the letter.
 */
import type { VobNoticeKind } from '@vandrel/shared'
import type {
  AufmassInvoiceType,
  AufmassProgress,
  BauDefect,
  BauDefectChange,
  BauDevice,
  BauDiaryEntry,
  BauDiarySave,
  BauDiarySaved,
  BauDictationFields,
  BauNotice,
  BauNoticeMade,
  BauNoticePlan,
  BauNoticeRequest,
  BauOverview,
  BauSecurity,
  BauSite,
  BauSubcontractor,
  BauWeather,
  NewBauDefect,
  NewBauSecurity,
} from '@vandrel/shared/wire/construction'
import type { PaymentCheck } from '@vandrel/shared/wire/documentRecord'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import type { SupplierInquiry } from '@vandrel/shared/wire/tasks'
import { apiRequest } from '../client'
import { unusableAnswer } from '../errors'
import { formOf } from '../formOf'
import { path } from '../path'
import { inList, isNoneOf, post } from '../post'
import { answeredIds } from '../unsureCalls'
import { usablePage, usableRecord } from '../usableAnswer'
import { api } from './api'
import { tellPapers, untoldPapers } from './filedPapers'
import { derivedSince } from './invoiceApi'

/**
 * Tags the id once, so the members can append their endings to a finished address.
 */
const project = (caseId: string) => path`/api/bau/projects/${caseId}`

/** An answer counts only with the record asked for: on a guest network's page the outbox would drop its entry. */
const holding =
  <Answer extends object>(member: keyof Answer) =>
  (answer: Answer): Answer => {
    // Tests for a truthy member: an answer such as `{}` or `{ entry: null }` is refused, although
    // it is a record.
    if (!usableRecord(answer)[member]) throw unusableAnswer()
    return answer
  }

/**
 * A notice without a letter, or whose letter doesn't say `canDelete: false`, isn't held to be a
 * colleague's. Costs a request for each notice that has a letter.
 */
async function isColleagues({ editorDocId }: BauNotice) {
  const letter = editorDocId ? await api.editorDocs.get(editorDocId) : null
  return letter?.canDelete === false
}

/** Building sites: diary, defects, letters, securities, measurement, subcontractors and devices. */
export const bauApi = {
  // Also the source from which `createNotice` and `colleaguesNotice` read the letters written so
  // far.
  overview: (caseId: string, signal?: AbortSignal): Promise<BauOverview> =>
    apiRequest<BauOverview>('GET', project(caseId), { signal }).then(usableRecord),
  setSite: (caseId: string, body: BauSite) => apiRequest<unknown>('PUT', `${project(caseId)}/site`, { body }),
  /** `null` while the site has no position. */
  weather: (caseId: string, date: string) =>
    apiRequest<{ weather: BauWeather | null }>('GET', `${project(caseId)}/weather`, {
      query: { date },
      timeoutMs: 12_000,
    }).then(usableRecord),

  diaryMonth: (caseId: string, month: string, signal?: AbortSignal) =>
    apiRequest<{ items: BauDiaryEntry[] }>('GET', `${project(caseId)}/diary`, {
      query: { month },
      signal,
    }).then(usablePage),
  diary: (caseId: string, date: string, signal?: AbortSignal) =>
    apiRequest<{ entry: BauDiaryEntry }>('GET', `${project(caseId)}/diary/${date}`, { signal }).then(
      holding('entry'),
    ),
  // The answer must hold the saved entry; one without it fails like a request that went wrong.
  saveDiary: (caseId: string, date: string, body: BauDiarySave) =>
    apiRequest<BauDiarySaved>('PUT', `${project(caseId)}/diary/${date}`, { body, merges: true }).then(
      holding('entry'),
    ),
  dictate: (text: string) =>
    post<{ fields: BauDictationFields }>('/api/bau/diary/dictate', { text }, 'same', {
      timeoutMs: 45_000,
    }).then(holding('fields')),
  exportMonth: (caseId: string, month: string) =>
    post<{ document: { id: string; title: string }; entries: number }>(
      `${project(caseId)}/diary/export`,
      { month },
      {
        // Reads the month's entries first, since they decide whether a paper filed meanwhile is
        // still complete.
        async find(since) {
          const { items } = await bauApi.diaryMonth(caseId, month)
          // The paper must be a diary of this case and month, and no entry may have changed after
          // it was made. With entries changed at 10 and 30, a paper made at 20 lacks the second
          // change and is passed over; one made at 40 holds both. Entries without `updatedAt`
          // don't count against it.
          const holdsAll = ({ docType, documentDate, createdAt, case: project }: DocumentSummary) =>
            docType === 'bautagebuch' &&
            project?.id === caseId &&
            !!documentDate?.startsWith(month) &&
            items.every(({ updatedAt }) => !updatedAt || Date.parse(updatedAt) <= Date.parse(createdAt))
          const [document] = await untoldPapers(since, holdsAll)
          // The number is that of the entries read just now, as the paper itself doesn't tell it.
          // Without a paper the result is undefined.
          return document && { document, entries: items.length }
        },
      },
      { timeoutMs: 60_000 },
    )
      .then(holding('document'))
      .then(tellPapers(({ document }) => [document.id])),

  defects: (caseId: string, signal?: AbortSignal) =>
    apiRequest<{ items: BauDefect[] }>('GET', `${project(caseId)}/defects`, { signal }).then(usablePage),
  // Unlike its neighbours this passes `clientId`, so a repeat is recognised by an id and needs no
  // lookup here.
  createDefect: (caseId: string, body: NewBauDefect) =>
    post<{ defect: BauDefect }>(`${project(caseId)}/defects`, body, 'clientId').then(holding('defect')),
  updateDefect: (id: string, body: BauDefectChange) =>
    apiRequest<{ defect: BauDefect }>('PATCH', path`/api/bau/defects/${id}`, { body }).then(
      holding('defect'),
    ),
  /** Writes the letter to the subcontractor. */
  defectNotice: (id: string) =>
    post<{ defect: BauDefect; notice: { editorDocId: string } }>(
      path`/api/bau/defects/${id}/notice`,
      {},
      'same',
    ).then(holding('notice')),
  // A `File` brings its own name, a plain `Blob` has none. The `||` below also replaces an empty
  // file name, which a default value alone would let through.
  defectPhoto: (id: string, photo: Blob, name = photo instanceof File ? photo.name : '') =>
    post<{ defect: BauDefect }>(path`/api/bau/defects/${id}/photos`, undefined, 'same', {
      form: formOf({ file: new File([photo], name || 'Mangel.jpg', { type: photo.type }) }),
      timeoutMs: 120_000,
    }).then(holding('defect')),

  notices: (caseId: string) =>
    apiRequest<{ items: BauNotice[] }>('GET', `${project(caseId)}/notices`).then(usablePage),
  previewNotice: (
    caseId: string,
    body: BauNoticeRequest,
    signal?: AbortSignal,
  ): Promise<{ plan: BauNoticePlan }> =>
    post<{ plan: BauNoticePlan }>(`${project(caseId)}/notices/preview`, body, 'same', { signal }).then(
      holding('plan'),
    ),
  /** Each letter enters its deadlines, too. `known` are the project's letters so far. */
  createNotice: (caseId: string, body: BauNoticeRequest, known: readonly BauNotice[]) =>
    post<BauNoticeMade>(`${project(caseId)}/notices`, body, {
      known,
      // Three things must hold: the same kind, made since the request, and not among the letters
      // known before. What is left may still be a colleague's from the same moment, hence the look
      // at each letter.
      async find(since, before = known) {
        const { notices } = await bauApi.overview(caseId)
        const written = notices
          .filter(({ kind, createdAt }) => kind === body.kind && Date.parse(createdAt) >= since)
          .filter(isNoneOf(before))
        // One after another, so that the search ends at the first letter of one's own. The notice
        // alone isn't a full answer: its `plan` is fetched again through the preview.
        for (const notice of written)
          if (!(await isColleagues(notice))) return { notice, ...(await bauApi.previewNotice(caseId, body)) }
        return undefined
      },
    }).then(holding('notice')),
  /** A letter of the same kind that a colleague has written since the project's letters were `seen`. */
  async colleaguesNotice(caseId: string, kind: VobNoticeKind, seen: readonly BauNotice[]) {
    // Compares with the letters `seen` and not with a time, so it finds a colleague's letter
    // however long the page has been open.
    const { notices } = await bauApi.overview(caseId)
    for (const notice of notices.filter((one) => one.kind === kind).filter(isNoneOf(seen)))
      if (await isColleagues(notice)) return notice
    return undefined
  },

  securities: (caseId: string): Promise<{ items: BauSecurity[] }> =>
    apiRequest<{ items: BauSecurity[] }>('GET', `${project(caseId)}/securities`).then(usablePage),
  /**
   * `known` are the project's securities so far. Nobody can delete one: what a colleague has entered of the same paper
   * since is taken instead of a second one.
   */
  async createSecurity(caseId: string, body: NewBauSecurity, known: readonly BauSecurity[]) {
    // Serves the comparison only; what is sent is `body` as it came.
    const wanted = { ...body, returnDue: body.returnDue ?? undefined } // else the server reckons the day
    const { find } = inList(() => bauApi.securities(caseId), wanted, known)
    // Looks before anything is sent, since a second entry couldn't be removed. The same search
    // serves again below, after a lost answer.
    const theirs = await find(0)
    if (theirs) {
      answeredIds().add(theirs.id) // if it is ours, whose answer got lost, the next one like it is another
      return { security: theirs }
    }
    return post<{ security: BauSecurity }>(`${project(caseId)}/securities`, body, {
      known,
      // Puts the security into the shape of the server's answer, which `holding` expects. If
      // nothing is found, undefined goes back unwrapped.
      async find(since, before) {
        const security = await find(since, before)
        return security && { security }
      },
    }).then(holding('security'))
  },
  updateSecurity: (id: string, body: { returned: boolean }) =>
    apiRequest<{ security: BauSecurity }>('PATCH', path`/api/bau/securities/${id}`, { body }).then(
      holding('security'),
    ),

  /** Without an offer the server chooses one. */
  aufmass: (caseId: string, offerId?: string, signal?: AbortSignal) =>
    apiRequest<AufmassProgress>('GET', `${project(caseId)}/aufmass`, {
      query: offerId ? { offerId } : undefined,
      signal,
    }).then(usableRecord),
  /** `measuredNet` is what has been measured so far: a draft from before the next measurement lacks that. */
  billingFromAufmass: (offerId: string, type: AufmassInvoiceType, measuredNet?: number) =>
    post<{ doc: { id: string }; progress: { percent: number } }>(
      path`/api/bau/billing/${offerId}/from-aufmass`,
      { type },
      {
        // Two steps: find a draft of this type made from the offer since the request, then check
        // that it belongs to the present state of the measurement.
        async find(since) {
          const doc = await derivedSince(offerId, type, since)
          if (!doc) return undefined
          const { progress } = await bauApi.aufmass(doc.caseId ?? '', offerId)
          // Guards against a measurement entered in between. Asked for at 1,000 with the progress
          // now at 1,200, the draft found isn't accepted as the answer.
          if (progress?.measuredNet !== measuredNet) return undefined
          // Rebuilds the answer from the progress read just now; a missing percentage becomes 0.
          return { doc, progress: { percent: progress?.percent ?? 0 } }
        },
      },
    ).then(holding('doc')),

  devices: (signal?: AbortSignal) =>
    apiRequest<{ items: BauDevice[] }>('GET', '/api/bau/devices', { signal }).then(usablePage),
  // Only the interval is sent; the device comes back in the answer.
  updateDevice: (id: string, intervalMonths: number) =>
    apiRequest<{ device: BauDevice }>('PATCH', path`/api/bau/devices/${id}`, {
      body: { intervalMonths },
    }).then(holding('device')),
  subcontractors: (signal?: AbortSignal) =>
    apiRequest<{ items: BauSubcontractor[] }>('GET', '/api/bau/subcontractors', { signal }).then(usablePage),

  paymentCheck: (documentId: string, signal?: AbortSignal) =>
    apiRequest<PaymentCheck>('GET', path`/api/bau/payment-check/${documentId}`, { signal }),
  inquiry: (taskId: string, signal?: AbortSignal) =>
    apiRequest<SupplierInquiry>('GET', path`/api/bau/tasks/${taskId}/inquiry`, { signal }).then(usableRecord),
}
