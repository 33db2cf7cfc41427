import type { BridgeImportAnswer, EFileRow, PracticeRow, PropertyRow } from '@vandrel/shared/wire/bridges'
import { fetchBlob } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usableRecord } from '../usableAnswer'

/** A whole archive of files travels in the body. */
const LARGE_IMPORT_MS = 120_000

const importRequest = <Row>(bridge: string, body: object, timeoutMs?: number) =>
  post<BridgeImportAnswer<Row>>(`/api/bruecken/${bridge}/import`, body, 'same', { timeoutMs }).then(
    usableRecord,
  )

/** Imports from and exports to specialist software. Without `apply` an import only tells what it would do. */
export const bridgesApi = {
  hv: (format: 'csv' | 'openimmo', content: string, apply: boolean) =>
    importRequest<PropertyRow>('hv', { format, content, apply }),
  gdt: (content: string, apply: boolean) => importRequest<PracticeRow>('gdt', { content, apply }),
  fhir: (content: string, apply: boolean) => importRequest<PracticeRow>('fhir', { content, apply }),
  xdomea: (zipBase64: string, apply: boolean) =>
    importRequest<EFileRow>('xdomea', { zipBase64, apply }, LARGE_IMPORT_MS),
  xdomeaExport: (caseId: string) => fetchBlob(path`/api/bruecken/xdomea/${caseId}`),
  gdtExport: (documentId: string, patient?: string) =>
    fetchBlob(path`/api/bruecken/gdt/${documentId}`, patient ? { query: { patient } } : undefined),
}
