import type { CardKind } from '../pendro/cards'
import type { PackId } from '../packs/packs'

export type ActionInputKind = 'photo' | 'file' | 'text' | 'voice' | 'select' | 'project' | 'period' | 'party'

/** Something an action asks for before it starts. */
export interface ActionInput {
  readonly kind: ActionInputKind
  /** Names the place in the prompt that the value fills. */
  readonly key: string
  readonly label: string
  readonly required: boolean
  readonly placeholder?: string
  /** Photos and files: whether several may be given. */
  readonly multiple?: boolean
  /** The choices of a select, or the periods that may be chosen. */
  readonly options?: readonly string[]
  /** An empty one leaves a required choice open: what a record says must be chosen by whoever has looked. */
  readonly default?: string
}

/** When an action fits best. */
export type ActionMoment =
  'morning' | 'afternoon' | 'evening' | 'monday' | 'friday' | 'month_start' | 'month_end' | 'quarter_end'

/** A ready-made request to the assistant. */
export interface ActionDef {
  readonly id: string
  readonly title: string
  readonly icon: string
  readonly category: string
  readonly description: string
  readonly roles?: readonly string[]
  readonly jobs?: readonly string[]
  readonly when?: readonly ActionMoment[]
  readonly keywords?: readonly string[]
  readonly scope?: 'company'
  readonly inputs: readonly ActionInput[]
  readonly prompt: string
  readonly produces: readonly CardKind[]
  readonly offline: boolean
  readonly schedulable: boolean
  /** The trades it is offered to. */
  readonly branches: readonly PackId[] | 'all'
}

/** Begins the id of every action that users define, so that none collides with a built-in one. */
export const CUSTOM_ACTION_PREFIX = 'eigen-'

const EXAMPLES: ReadonlyMap<ActionInputKind, string> = new Map([
  ['photo', 'das angehängte Foto'],
  ['file', 'die angehängte Datei'],
  ['project', 'Neubau Halle 3'],
  ['party', 'Baustoffhandel Musterstein'],
  ['period', 'im Oktober 2026'],
])

const EXAMPLE_MARK = 'z. B. '

type Exemplified = Pick<ActionInput, 'kind' | 'label' | 'options' | 'placeholder'>

/** What a preview of the prompt shows in place of an input. */
export function exampleInputValue({ kind, label, options, placeholder }: Exemplified): string {
  if (kind === 'select') return options?.[0] ?? 'Auswahl'
  if (placeholder?.startsWith(EXAMPLE_MARK)) return placeholder.slice(EXAMPLE_MARK.length)
  return EXAMPLES.get(kind) ?? `Beispiel für ${label}`
}
