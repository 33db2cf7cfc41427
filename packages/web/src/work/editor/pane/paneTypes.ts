import type { RichTextNode } from '@vandrel/shared'
import type { EditorDocMeta } from '@vandrel/shared/wire/editor'

export type SidePanelId = 'ai' | 'comments' | 'details'

export type PaneSheet = 'mail' | 'serial' | 'anlagen'

/** What the pane holds of a document at one moment. Later edits don't change it. */
export interface DocSnapshot {
  content: RichTextNode
  meta: EditorDocMeta
}

export type EditorDocEvent =
  | { type: 'conflict' | 'saved-restored' | 'reloaded' }
  | { type: 'error'; message: string }
  | { type: 'merged'; conflicts: number; tookTheirs: number }
