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
import type { SupplierInquiry } from '@vandrel/shared/wire/tasks'
import { apiRequest, type RequestOptions } from '../client'
import { unusableAnswer } from '../errors'
import { formOf } from '../formOf'
import { path } from '../path'
import { usablePage, usableRecord } from '../usableAnswer'

const project = (caseId: string) => path`/api/bau/projects/${caseId}`

/** An answer counts only with the record asked for: on a guest network's page the outbox would drop its entry. */
async function requestRecord<Answer extends object>(
  member: keyof Answer,
  method: string,
  address: string,
  options: RequestOptions,
): Promise<Answer> {
  const answer = usableRecord(await apiRequest<Answer>(method, address, options))
  if (!answer[member]) throw unusableAnswer()
  return answer
}

/** Building sites: diary, defects, letters, securities, measurement, subcontractors and devices. */
export const bauApi = {
  overview: (caseId: string, signal?: AbortSignal) =>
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
    requestRecord<{ entry: BauDiaryEntry }>('entry', 'GET', `${project(caseId)}/diary/${date}`, { signal }),
  saveDiary: (caseId: string, date: string, body: BauDiarySave) =>
    requestRecord<BauDiarySaved>('entry', 'PUT', `${project(caseId)}/diary/${date}`, { body }),
  dictate: (text: string) =>
    requestRecord<{ fields: BauDictationFields }>('fields', 'POST', '/api/bau/diary/dictate', {
      body: { text },
      timeoutMs: 45_000,
    }),
  exportMonth: (caseId: string, month: string) =>
    requestRecord<{ document: { title: string }; entries: number }>(
      'document',
      'POST',
      `${project(caseId)}/diary/export`,
      { body: { month }, timeoutMs: 60_000 },
    ),

  defects: (caseId: string, signal?: AbortSignal) =>
    apiRequest<{ items: BauDefect[] }>('GET', `${project(caseId)}/defects`, { signal }).then(usablePage),
  createDefect: (caseId: string, body: NewBauDefect) =>
    requestRecord<{ defect: BauDefect }>('defect', 'POST', `${project(caseId)}/defects`, { body }),
  updateDefect: (id: string, body: BauDefectChange) =>
    requestRecord<{ defect: BauDefect }>('defect', 'PATCH', path`/api/bau/defects/${id}`, { body }),
  /** Writes the letter to the subcontractor. */
  defectNotice: (id: string) =>
    requestRecord<{ defect: BauDefect; notice: { editorDocId: string } }>(
      'notice',
      'POST',
      path`/api/bau/defects/${id}/notice`,
      { body: {} },
    ),
  defectPhoto: (id: string, photo: Blob, name = photo instanceof File ? photo.name : '') =>
    requestRecord<{ defect: BauDefect }>('defect', 'POST', path`/api/bau/defects/${id}/photos`, {
      form: formOf({ file: new File([photo], name || 'Mangel.jpg', { type: photo.type }) }),
      timeoutMs: 120_000,
    }),

  notices: (caseId: string) =>
    apiRequest<{ items: BauNotice[] }>('GET', `${project(caseId)}/notices`).then(usablePage),
  previewNotice: (caseId: string, body: BauNoticeRequest, signal?: AbortSignal) =>
    requestRecord<{ plan: BauNoticePlan }>('plan', 'POST', `${project(caseId)}/notices/preview`, {
      body,
      signal,
    }),
  createNotice: (caseId: string, body: BauNoticeRequest) =>
    requestRecord<BauNoticeMade>('notice', 'POST', `${project(caseId)}/notices`, { body }),

  securities: (caseId: string) =>
    apiRequest<{ items: BauSecurity[] }>('GET', `${project(caseId)}/securities`).then(usablePage),
  createSecurity: (caseId: string, body: NewBauSecurity) =>
    requestRecord<{ security: BauSecurity }>('security', 'POST', `${project(caseId)}/securities`, { body }),
  updateSecurity: (id: string, body: { returned: boolean }) =>
    requestRecord<{ security: BauSecurity }>('security', 'PATCH', path`/api/bau/securities/${id}`, { body }),

  /** Without an offer the server chooses one. */
  aufmass: (caseId: string, offerId?: string, signal?: AbortSignal) =>
    apiRequest<AufmassProgress>('GET', `${project(caseId)}/aufmass`, {
      query: offerId ? { offerId } : undefined,
      signal,
    }).then(usableRecord),
  billingFromAufmass: (offerId: string, type: AufmassInvoiceType) =>
    requestRecord<{ doc: { id: string }; progress: { percent: number } }>(
      'doc',
      'POST',
      path`/api/bau/billing/${offerId}/from-aufmass`,
      { body: { type } },
    ),

  devices: (signal?: AbortSignal) =>
    apiRequest<{ items: BauDevice[] }>('GET', '/api/bau/devices', { signal }).then(usablePage),
  updateDevice: (id: string, intervalMonths: number) =>
    requestRecord<{ device: BauDevice }>('device', 'PATCH', path`/api/bau/devices/${id}`, {
      body: { intervalMonths },
    }),
  subcontractors: (signal?: AbortSignal) =>
    apiRequest<{ items: BauSubcontractor[] }>('GET', '/api/bau/subcontractors', { signal }).then(usablePage),

  paymentCheck: (documentId: string, signal?: AbortSignal) =>
    apiRequest<PaymentCheck>('GET', path`/api/bau/payment-check/${documentId}`, { signal }),
  inquiry: (taskId: string, signal?: AbortSignal) =>
    apiRequest<SupplierInquiry>('GET', path`/api/bau/tasks/${taskId}/inquiry`, { signal }).then(usableRecord),
}
