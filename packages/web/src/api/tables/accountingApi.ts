import type { AccountingConnection, AccountingProvider } from '@vandrel/shared/wire/integrations'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'

interface Connections {
  items: AccountingConnection[]
}

/** Where each service hands out the key that connects it. */
export const accountingProviderHints: Readonly<Record<AccountingProvider, string>> = {
  lexware:
    'Lexware Office → Einstellungen → Erweiterungen → Öffentliche API: Schlüssel erzeugen und hier einfügen.',
  sevdesk: 'sevDesk → Einstellungen → Benutzer → API-Token kopieren und hier einfügen.',
}

/** The firm's accounting service. */
export const accountingApi = {
  status: (signal?: AbortSignal) =>
    apiRequest<Connections>('GET', '/api/integrations/accounting', { signal }),
  /** `token` is the API key of the service. */
  connect: (provider: AccountingProvider, token: string) =>
    apiRequest<Connections>('PUT', path`/api/integrations/accounting/${provider}`, {
      body: { token },
      timeoutMs: 40_000,
    }),
  disconnect: (provider: AccountingProvider) =>
    apiRequest<Connections>('DELETE', path`/api/integrations/accounting/${provider}`),
  /** `already` tells that the service held the document before. */
  exportDoc: (docId: string, provider: AccountingProvider) =>
    post<{ already: boolean }>(
      path`/api/documents/${docId}/accounting`,
      { provider, confirm: true },
      'same',
      { timeoutMs: 60_000 },
    ),
}
