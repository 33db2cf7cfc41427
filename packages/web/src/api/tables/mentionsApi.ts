import type { MentionKind, MentionRef } from '@vandrel/shared'
import { apiRequest } from '@/api/client'

/** A thing that texts can refer to, as the server tells it. */
export interface MentionItem {
  kind: MentionKind
  id: string
  label: string
  /** Second line, such as a folder or a date. */
  hint?: string | null
  /** Path of the screen that shows it. */
  href: string
  /** For documents. */
  thumb?: MentionThumb | null
  initials: string
  /** False for what the user may not see. */
  access: boolean
}

export interface MentionThumb {
  mime: string
  docType: string
  sha256: string
  sizeBytes: number
}

export interface FoundMentions {
  kind: MentionKind
  title: string
  items: MentionItem[]
}

export const mentionsApi = {
  search: (q: string, kinds?: readonly MentionKind[], signal?: AbortSignal) =>
    apiRequest<{ groups: FoundMentions[] }>('GET', '/api/mentions', {
      query: { q, kinds: kinds?.join(',') },
      signal,
    }),
  /** At most 100 at a time. */
  resolve: (refs: readonly MentionRef[]) =>
    apiRequest<{ items: MentionItem[] }>('POST', '/api/mentions/resolve', { body: { refs } }),
}
