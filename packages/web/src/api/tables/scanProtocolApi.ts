import type { ScanProtocol, ScanProtocolDraft } from '@vandrel/shared/wire/scanProtocols'
import { apiRequest, fetchBlob } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usablePage } from '../usableAnswer'

/** That scans replace their paper, batch by batch. */
export const scanProtocolApi = {
  list: (signal?: AbortSignal) =>
    apiRequest<{ items: ScanProtocol[] }>('GET', '/api/scan-protokolle', { signal }).then(usablePage),
  create: (protocol: ScanProtocolDraft) => post<unknown>('/api/scan-protokolle', protocol, 'same'),
  protocol: (id: string) => fetchBlob(path`/api/scan-protokolle/${id}/protokoll.txt`),
  /** To be filled in: how the firm scans. */
  template: () => fetchBlob('/api/scan-protokolle/verfahrensbeschreibung.txt'),
}
