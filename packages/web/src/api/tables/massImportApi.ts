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
import { usableRecord } from '../usableAnswer'
import { withTarget } from './filingApi'

/** The cheap way to start a staged import, and text recognition for its scans. */
export const massImportApi = {
  plan: (runId: string, signal?: AbortSignal) =>
    apiRequest<MassImportPlan>('GET', path`/api/imports/${runId}/plan`, { signal }).then(usableRecord),
  start: (runId: string, options: MassImportOptions) =>
    apiRequest<ImportRun>('POST', path`/api/imports/${runId}/start-mass`, {
      body: { ...options, mapping: withTarget(options.mapping), confirm: true },
    }).then(usableRecord),
  status: (runId: string, signal?: AbortSignal) =>
    apiRequest<MassImportStatus>('GET', path`/api/imports/${runId}/mass`, { signal }).then(usableRecord),
  pause: (runId: string) =>
    apiRequest<MassImportStatus>('POST', path`/api/imports/${runId}/pause`).then(usableRecord),
  resume: (runId: string) =>
    apiRequest<MassImportStatus>('POST', path`/api/imports/${runId}/resume`).then(usableRecord),
  /** Only estimates. */
  ocr: (runId: string, selection: OcrSelection, signal?: AbortSignal) =>
    apiRequest<OcrEstimate>('POST', path`/api/imports/${runId}/ocr`, { body: selection, signal }).then(
      usableRecord,
    ),
  startOcr: (runId: string, selection: OcrSelection) =>
    apiRequest<{ queued: number }>('POST', path`/api/imports/${runId}/ocr`, {
      body: { ...selection, confirm: true },
    }).then(usableRecord),
}
