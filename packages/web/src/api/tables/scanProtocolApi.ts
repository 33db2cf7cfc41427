import type { ScanProtocol, ScanProtocolDraft } from '@vandrel/shared/wire/scanProtocols'
import { apiRequest, fetchBlob } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usablePage } from '../usableAnswer'

/** That scans replace their paper, batch by batch. */
export const scanProtocolApi = {
  list: (signal?: AbortSignal): Promise<{ items: ScanProtocol[] }> =>
    apiRequest<{ items: ScanProtocol[] }>('GET', '/api/scan-protokolle', { signal }).then(usablePage),
  create: (protocol: ScanProtocolDraft) =>
    post<unknown>('/api/scan-protokolle', protocol, {
      async find(since) {
        const { items } = await scanProtocolApi.list()
        const isSame = ({ name, documentCount }: ScanProtocol) =>
          name === protocol.name && documentCount === protocol.documentIds.length
        return items.filter(isSame).find(({ scannedAt }) => Date.parse(scannedAt) >= since)
      },
    }),
  protocol: (id: string) => fetchBlob(path`/api/scan-protokolle/${id}/protokoll.txt`),
  /** To be filled in: how the firm scans. */
  template: () => fetchBlob('/api/scan-protokolle/verfahrensbeschreibung.txt'),
}
