import type { RichTextNode } from '@vandrel/shared'
import type { BillingStatus, EditorDocMeta } from '@vandrel/shared/wire/editor'
import type { InjectionKey } from 'vue'
import type { MergeOutcome } from '../model/merge'

export type SidePanelId = 'ai' | 'comments' | 'details'

export type PaneSheet = 'mail' | 'serial' | 'anlagen'

/** What the pane holds of a document at one moment. Later edits don't change it. */
export interface DocSnapshot {
  content: RichTextNode
  meta: EditorDocMeta
}

/** Gives what the PDF's recipient would wonder at, in a sentence. */
export const oddityKey: InjectionKey<(status?: BillingStatus) => string | null> = Symbol('oddity')

export type EditorDocEvent =
  | { type: 'conflict' | 'saved-restored' | 'reloaded' }
  | { type: 'error'; message: string }
  | ({ type: 'merged' } & MergeOutcome)
