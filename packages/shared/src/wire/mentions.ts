import type { MentionKind } from '../text/mentions'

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
