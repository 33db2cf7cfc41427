/*
 * Plans, starts, watches, pauses and resumes the mass import of a run, and estimates or starts
 * text recognition for it. Every call is tied to the run by `runId`; nothing is kept here between
 * calls, so progress has to be asked for with `status`.
 */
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
import { post } from '../post'
import { usableRecord } from '../usableAnswer'
import { withTarget } from './filingApi'

/** The cheap way to start a staged import, and text recognition for its scans. */
export const massImportApi = {
  plan: (runId: string, signal?: AbortSignal) =>
    apiRequest<MassImportPlan>('GET', path`/api/imports/${runId}/plan`, { signal }).then(usableRecord),
  // `mapping` and `confirm` stand after the spread so that they win over fields of the same name
  // in `options`.
  start: (runId: string, options: MassImportOptions) =>
    post<ImportRun>(
      path`/api/imports/${runId}/start-mass`,
      { ...options, mapping: withTarget(options.mapping), confirm: true },
      'same',
    ).then(usableRecord),
  status: (runId: string, signal?: AbortSignal) =>
    apiRequest<MassImportStatus>('GET', path`/api/imports/${runId}/mass`, { signal }).then(usableRecord),
  pause: (runId: string) =>
    post<MassImportStatus>(path`/api/imports/${runId}/pause`, undefined, 'same').then(usableRecord),
  resume: (runId: string) =>
    post<MassImportStatus>(path`/api/imports/${runId}/resume`, undefined, 'same').then(usableRecord),
  /** Only estimates. */
  ocr: (runId: string, selection: OcrSelection, signal?: AbortSignal) =>
    post<OcrEstimate>(path`/api/imports/${runId}/ocr`, selection, 'same', { signal }).then(usableRecord),
  // Same address as `ocr`: only `confirm: true` makes it more than an estimate.
  startOcr: (runId: string, selection: OcrSelection) =>
    post<{ queued: number }>(path`/api/imports/${runId}/ocr`, { ...selection, confirm: true }, 'same').then(
      usableRecord,
    ),
}
