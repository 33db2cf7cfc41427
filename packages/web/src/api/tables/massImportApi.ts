import type {
  ImportRun,
  MassImportOptions,
  MassImportPlan,
  MassImportStatus,
  OcrEstimate,
  OcrSelection,
} from '@vandrel/shared/wire/dataTransfer'
import { apiRequest } from '../client'
import { path } from '../path'
import { withTarget } from './filingApi'

/** The cheap way to start a staged import, and text recognition for its scans. */
export const massImportApi = {
  plan: (runId: string, signal?: AbortSignal) =>
    apiRequest<MassImportPlan>('GET', path`/api/imports/${runId}/plan`, { signal }),
  start: (runId: string, options: MassImportOptions) =>
    apiRequest<ImportRun>('POST', path`/api/imports/${runId}/start-mass`, {
      body: { ...options, mapping: withTarget(options.mapping), confirm: true },
    }),
  status: (runId: string, signal?: AbortSignal) =>
    apiRequest<MassImportStatus>('GET', path`/api/imports/${runId}/mass`, { signal }),
  pause: (runId: string) => apiRequest<MassImportStatus>('POST', path`/api/imports/${runId}/pause`),
  resume: (runId: string) => apiRequest<MassImportStatus>('POST', path`/api/imports/${runId}/resume`),
  /** Only estimates. */
  ocr: (runId: string, selection: OcrSelection, signal?: AbortSignal) =>
    apiRequest<OcrEstimate>('POST', path`/api/imports/${runId}/ocr`, { body: selection, signal }),
  startOcr: (runId: string, selection: OcrSelection) =>
    apiRequest<{ queued: number }>('POST', path`/api/imports/${runId}/ocr`, {
      body: { ...selection, confirm: true },
    }),
}
