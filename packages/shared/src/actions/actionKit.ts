import type { ActionDef, ActionInput, ActionInputKind } from './actions'

type Extra = Partial<ActionInput>

const inputOf =
  (kind: ActionInputKind) =>
  (key: string, label: string, extra?: Extra): ActionInput => ({ kind, key, label, required: true, ...extra })

/** A required input of each kind; `extra` holds over everything else. */
export const makeInput = {
  photo: inputOf('photo'),
  file: inputOf('file'),
  text: inputOf('text'),
  voice: inputOf('voice'),
  party: inputOf('party'),
  select: (key: string, label: string, options: readonly string[], extra?: Extra) =>
    inputOf('select')(key, label, { options, ...extra }),
  project: (key = 'projekt', label = 'Projekt', extra?: Extra) => inputOf('project')(key, label, extra),
  period: (key = 'zeitraum', label = 'Zeitraum', extra?: Extra) => inputOf('period')(key, label, extra),
}

export const optionalInput = (input: ActionInput): ActionInput => ({ ...input, required: false })

type Defaulted = 'inputs' | 'produces' | 'offline' | 'schedulable' | 'branches'
type ActionEntry = Omit<ActionDef, Defaulted> & Partial<Pick<ActionDef, Defaulted>>

/** The actions of a list, all offered to the same trades. */
export function defineActions(
  branches: ActionDef['branches'],
  entries: readonly ActionEntry[],
): readonly ActionDef[] {
  return entries.map((entry) => ({
    inputs: [],
    produces: [],
    offline: false,
    schedulable: false,
    ...entry,
    branches: branches === 'all' ? branches : [...branches],
  }))
}

/** The trades to which a defect on a building site can belong. */
export const DEFECT_TRADES = [
  'Rohbau',
  'Elektro',
  'Sanitär',
  'Heizung',
  'Trockenbau',
  'Maler',
  'Fliesen',
  'Dach',
  'Fenster/Türen',
  'Estrich',
  'Außenanlagen',
  'Sonstiges',
] as const
