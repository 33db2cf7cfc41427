/*
 * Stores the actions that people of a firm write themselves and decides who sees and who changes
 * them. A request goes through `readOwnAction`, which checks it as a complete definition, and the
 * resulting payload goes to `addOwnAction`, which gives it an id and an owner. Visibility is a
 * rule of the table, so reads through `ownActions` leave out what the person may not see.
 */
import { randomUUID } from 'node:crypto'
import {
  CUSTOM_ACTION_PREFIX,
  isRecord,
  validateActionDefinition,
  type ActionDef,
  type ActionInput,
  type ActionInputKind,
} from '@vandrel/shared'
import type { CustomActionPayload } from '@vandrel/shared/wire/actions'
import { firmTable, type Session } from '../core/session'
import { Input } from '../http/input'
import { invalid } from '../http/refusal'

/** An action that somebody of the firm has written. */
export interface OwnAction extends ActionDef {
  ownerId: string
  shared: boolean
  basedOn: string | null
}

const KINDS: ActionInputKind[] = ['photo', 'file', 'text', 'voice', 'select', 'project', 'period', 'party']
const MOST_INPUTS = 20

const isOwnerOf = ({ account }: Session, { ownerId }: OwnAction) => ownerId === account.id

/** Until it is shared with the team, an action is its author's alone. Its words may be about a guest. */
export const ownActions = firmTable<OwnAction>('actions', {
  missing: 'Diese Aktion gibt es nicht.',
  // A shared action is visible to every role but guests. A guest still sees one they wrote
  // themselves.
  visibleTo: (session) => (action) =>
    (action.shared && session.role !== 'guest') || isOwnerOf(session, action),
})

/**
 * Sharing lets others read and run an action but not change it, and no role makes an exception.
 */
export const mayEdit = isOwnerOf

/**
 * The payload is spread first so that the fields below win: an id or owner inside it could not
 * replace the real ones.
 */
export function addOwnAction(session: Session, payload: CustomActionPayload): OwnAction {
  return ownActions(session).put({
    ...payload,
    id: `${CUSTOM_ACTION_PREFIX}${randomUUID()}`,
    branches: 'all',
    produces: [],
    ownerId: session.account.id,
  })
}

export function readOwnAction(input: Input): CustomActionPayload {
  // A missing text becomes an empty one here, which leaves it to the validator to judge the
  // definition as a whole.
  const text = (name: string) => input.optionalText(name, { max: 1200 }) ?? ''
  const payload = {
    title: text('title'),
    description: text('description'),
    icon: text('icon'),
    category: text('category'),
    prompt: text('prompt'),
    inputs: readInputs(input.values.inputs),
    offline: input.flag('offline'),
    schedulable: input.flag('schedulable'),
    shared: input.flag('shared'),
    basedOn: input.optionalText('basedOn'),
  }
  // The validator wants a whole action, so the payload gets a provisional id. This draft is thrown
  // away and only the payload is returned.
  const draft = { ...payload, id: `${CUSTOM_ACTION_PREFIX}entwurf`, branches: 'all', produces: [] } as const
  const [problem] = validateActionDefinition(draft, { lenient: true })
  // Reports just the first problem, without the part up to the colon: "x: Platzhalter {menge} ohne
  // Eingabe" becomes "Platzhalter {menge} ohne Eingabe."
  if (problem) throw invalid('action', `${problem.slice(problem.indexOf(': ') + 2)}.`)
  return payload
}

function readInputs(value: unknown): ActionInput[] {
  // Twenty inputs pass and twenty-one are refused. Each must be a record before `Input` can read
  // fields from it.
  if (!Array.isArray(value) || value.length > MOST_INPUTS || !value.every(isRecord)) {
    throw invalid('inputs', 'Die Eingaben sind ungültig.')
  }
  return value.map((values) => {
    const input = new Input(values)
    // Only these fields are taken over, so unknown ones are dropped. `options` and `multiple` are
    // left out altogether when not given, instead of being stored as undefined or false.
    return {
      kind: input.oneOf('kind', KINDS),
      key: input.text('key', { label: 'Der Schlüssel', max: 40 }),
      label: input.text('label', { label: 'Die Beschriftung', max: 60 }),
      required: input.flag('required'),
      ...(input.has('options') && { options: input.texts('options') }),
      ...(input.values.multiple === true && { multiple: true }),
    }
  })
}
