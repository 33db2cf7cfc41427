/*
 * Puts together the actions a person can use and describes them for the client. `libraryOf` is the
 * one source: finding, requiring and describing an action all go through it, so whatever a person
 * may not see is missing everywhere in the same way. The descriptions combine the action with that
 * person's own marks.
 */
import { PACK_LABELS, type ActionDef } from '@vandrel/shared'
import type { ActionDetail, LibraryAction } from '@vandrel/shared/wire/actions'
import type { Session } from '../core/session'
import { accounts } from '../core/tenants'
import { notFound } from '../http/refusal'
import { appliedPackIds } from '../packs/packs'
import { marksOf } from './actionMarks'
import { mayEdit, ownActions, type OwnAction } from './ownActions'

/**
 * Told apart by the mere presence of `ownerId`, so an action from the shared package must never
 * have that key.
 */
const isOwn = (action: ActionDef): action is OwnAction => 'ownerId' in action

/** Own actions, the newest first, then those of the firm's packs and the general ones, each once. */
export async function libraryOf(session: Session) {
  const { ACTIONS_BY_PACK, GENERAL_ACTIONS } = await import('@vandrel/shared/actions')
  const packs = appliedPackIds(session)
  const own: readonly ActionDef[] = ownActions(session).list().reverse()
  const offered = [...own, ...packs.flatMap((id) => ACTIONS_BY_PACK[id]), ...GENERAL_ACTIONS]
  // An id that occurs twice keeps its first place in the list but the content of its last
  // occurrence, because that is how a Map treats a repeated key.
  return {
    actions: [...new Map(offered.map((action) => [action.id, action])).values()],
    branches: packs.map((id) => ({ id, label: PACK_LABELS[id], count: ACTIONS_BY_PACK[id].length })),
  }
}

/**
 * An action of somebody else that isn't shared gives undefined, just like an unknown id.
 */
export const findAction = async (session: Session, id: string | null | undefined) =>
  (await libraryOf(session)).actions.find((action) => action.id === id)

export async function requireAction(session: Session, id: string) {
  const action = await findAction(session, id)
  if (!action) throw notFound('Diese Aktion gibt es nicht.')
  return action
}

/** The action as this person's library lists it. */
export function listAction(session: Session, action: ActionDef): LibraryAction {
  // The fields are picked one by one, so the prompt stays out of the list; `describeAction` adds
  // it for a single action. The id comes from the marks.
  const { title, description, icon, category, branches, inputs, produces, keywords } = action
  return {
    ...marksOf(session, action.id),
    title,
    description,
    icon,
    category,
    branches,
    inputs,
    produces,
    keywords,
    offline: action.offline,
    schedulable: action.schedulable,
    custom: isOwn(action),
    editable: isOwn(action) && mayEdit(session, action),
    shared: isOwn(action) && action.shared,
  }
}

export async function describeAction(session: Session, id: string): Promise<ActionDetail> {
  const action = await requireAction(session, id)
  // False for an action that nobody of the firm wrote. `createdBy` is then left undefined, as it
  // is when the author's account isn't found.
  const author = isOwn(action) && accounts(session.server).get(action.ownerId)
  return {
    ...listAction(session, action),
    prompt: action.prompt,
    basedOn: isOwn(action) ? action.basedOn : null,
    createdBy: author ? { name: author.name } : undefined,
  }
}
