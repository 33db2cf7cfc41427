import type { ActionDef } from '../actions/actions'

/** An action as the library and the suggestions list it, with what the user has made of it. */
export interface LibraryAction extends Omit<ActionDef, 'prompt' | 'roles' | 'jobs' | 'when' | 'scope'> {
  favorite: boolean
  /** The user has switched it off. */
  hidden: boolean
  /** Defined by a user, not built in. */
  custom: boolean
  editable: boolean
  /** An own action that the whole firm sees. */
  shared: boolean
  uses: number
  lastUsedAt?: string
  /** Among the suggestions: why it is one. */
  reason?: string
}

export interface ActionDetail extends LibraryAction {
  prompt: string
  /** The action from which an own one was adapted. */
  basedOn: string | null
  createdBy?: { name: string }
}

/** A pack of the firm, with the number of its actions. */
export interface ActionBranch {
  id: string
  label: string
  count: number
}

export interface ActionLibrary {
  items: LibraryAction[]
  branches: ActionBranch[]
}

/** An own action, as its author writes it. */
export interface CustomActionPayload extends Pick<
  ActionDef,
  'title' | 'description' | 'icon' | 'category' | 'prompt' | 'inputs' | 'offline' | 'schedulable'
> {
  shared: boolean
  basedOn: string | null
}

/**
 * What a run sends for each input that has a value: a text, the id of an uploaded document, or the ids where an input
 * takes several files.
 */
export type ActionRunInputs = Record<string, string | string[]>
