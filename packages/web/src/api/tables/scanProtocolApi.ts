import type { ScanProtocol, ScanProtocolDraft } from '@vandrel/shared/wire/scanProtocols'
import { apiRequest, fetchBlob } from '../client'
import { path } from '../path'
import { inList, post } from '../post'
import { usablePage } from '../usableAnswer'

/** That scans replace their paper, batch by batch. */
export const scanProtocolApi = {
  list: (signal?: AbortSignal): Promise<{ items: ScanProtocol[] }> =>
    apiRequest<{ items: ScanProtocol[] }>('GET', '/api/scan-protokolle', { signal }).then(usablePage),
  /** All batches of a day have the same name by themselves: neither one of those `known` nor an earlier one is this. */
  create: (protocol: ScanProtocolDraft, known: readonly ScanProtocol[]) =>
    post<unknown>(
      '/api/scan-protokolle',
      protocol,
      inList(
        async () => (await scanProtocolApi.list()).items.map((one) => ({ ...one, createdAt: one.scannedAt })),
        { name: protocol.name, documentCount: protocol.documentIds.length },
        known,
      ),
    ),
  protocol: (id: string) => fetchBlob(path`/api/scan-protokolle/${id}/protokoll.txt`),
  /** To be filled in: how the firm scans. */
  template: () => fetchBlob('/api/scan-protokolle/verfahrensbeschreibung.txt'),
}
