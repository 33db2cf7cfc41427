/*
 * Lets a caller read and change who may see a folder, and keeps what depends on that in step. A
 * change is checked first, by mayChangeRights and readRule, and written only when neither has
 * thrown. changeFolder then stores it and derives the deadlines of affected bills anew, and
 * freeTasks releases tasks whose assignee has lost sight of the paper. The checks and answers use
 * the caller's session, while the work on papers and tasks below the folder uses
 * wholeFirm(session). Both PUT routes answer with the same description as the GET route.
 */
import type { FolderRights } from '@vandrel/shared/wire/folders'
import { sessionIn, together, wholeFirm, type Firm, type Session } from '../core/session'
import { requireAdmin, type Api } from '../core/subject'
import { isAdminRole } from '../core/tenants'
import { deriveDeadlines } from '../deadlines/deadlines'
import { copiesOf } from '../documents/copies'
import { documents } from '../documents/documents'
import { markLikeCopy } from '../filing/paidMark'
import { takeInPapers } from '../filing/projectOfPaper'
import { groups } from '../groups/groups'
import { readInput, type Input } from '../http/input'
import { forbidden, invalid } from '../http/refusal'
import { colleaguesOf, isKnownTo } from '../people/colleagues'
import { logged } from '../protection/auditChain'
import { isUnfinished, tasks } from '../tasks/tasks'
import {
  accessOf,
  folderIdsBelow,
  folders,
  VISIBILITY_MODES,
  type AccessRule,
  type StoredFolder,
} from './folders'
import { refuseToHideContent } from './outOfSight'

export function rightsRoutes(api: Api) {
  api.get('/folders/:id/rights', (c) =>
    c.json(describeRights(c.var.session, folders(c.var.session).require(c.req.param('id')))),
  )

  api.put('/folders/:id/rights', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const folder = folders(session).require(c.req.param('id'))
    if (!mayChangeRights(session, folder)) throw forbidden()
    // Throws on a rule that this caller can't set, before anything is logged or stored. Null is a
    // valid result: the folder then has no rule of its own.
    const access = readRule(session, folder, input)
    const changed = logged(session, `Rechte des Ordners „${folder.name}“ geändert`, () => {
      // Has to be asked before the change, because it is the rule in force until now that counts.
      // Only a folder that was open to the company takes in papers; one that goes from people to
      // members doesn't.
      const wasOpen = accessOf(session, folder).rule.mode === 'company'
      const after = changeFolder(session, folder, { access })
      if (wasOpen) takeInPapers(session, after)
      freeTasks(session, after)
      return after
    })
    return c.json(describeRights(session, changed))
  })

  api.put('/folders/:id/members', requireAdmin, async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const folder = folders(session).require(c.req.param('id'))
    if (folder.kind !== 'project') throw invalid('userIds', 'Beteiligte gibt es nur für Projekt-Ordner.')
    const memberIds = readPeople(session, input, 'userIds')
    // The list of members decides who sees the folder only while the rule in force is members.
    // Under another rule administrators may leave themselves out.
    if (accessOf(session, folder).rule.mode === 'members') refuseToShutOneselfOut(session, memberIds)
    const changed = folders(session).patch(folder.id, { memberIds })
    freeTasks(session, changed)
    return c.json(describeRights(session, changed))
  })
}

const papersBelow = (firm: Firm, { id }: StoredFolder) =>
  [...folderIdsBelow(firm, id)].flatMap((below) => documents(firm).where('folderId', below))

/** When fewer people see it then, a bill in it may have a copy elsewhere that has to ask for the money from now on. */
export function changeFolder(session: Session, folder: StoredFolder, changes: Partial<StoredFolder>) {
  const firm = wholeFirm(session)
  // A function and not a value, for it runs once before the change and once after it. A bill
  // without copies adds nothing; one with copies adds itself and them, wherever they are filed.
  const cameTwice = () =>
    papersBelow(firm, folder).flatMap((bill) => {
      const copies = copiesOf(firm, bill)
      return copies.length > 0 ? [bill, ...copies] : []
    })
  return together(firm, () => {
    // Has to run before the patch, or pairs that exist only under the old state would be missed.
    const before = cameTwice()
    const after = folders(session).patch(folder.id, changes)
    // Covers both states, each document once. With bill A in the folder and its copy B outside,
    // [A, B] before and nothing after still renews both. The documents are read again by id, so
    // that the deadlines follow from what is stored now.
    for (const id of new Set([...before, ...cameTwice()].map((bill) => bill.id)))
      deriveDeadlines(firm, markLikeCopy(firm, documents(firm).require(id)))
    return after
  })
}

/** What waits for somebody who no longer sees its paper is for anyone who does. */
function freeTasks(session: Session, folder: StoredFolder) {
  const firm = wholeFirm(session)
  const waiting = papersBelow(firm, folder)
    .flatMap((paper) => tasks(firm).where('documentId', paper.id))
    .filter(isUnfinished)
  for (const task of waiting) {
    // Tasks without an assignee, and those whose assignee yields no session, stay as they are.
    const assignee = task.assigneeId && sessionIn(firm, task.assigneeId)
    // The lookup runs in the assignee's own session, not the caller's, so it answers whether that
    // person still finds the paper.
    if (assignee && !documents(assignee).get(task.documentId))
      tasks(firm).patch(task.id, { assigneeId: null })
  }
}

/** Administrators decide on every folder that they see, others on those that they made. */
export function mayChangeRights(
  { account, role }: Session,
  { isInbox, kind, createdBy }: StoredFolder,
): boolean {
  // Comes before the check of the role, so not even an administrator sets rights on the inbox or a
  // smart folder, and a guest doesn't on a folder of their own.
  if (isInbox || kind === 'smart' || role === 'guest') return false
  return isAdminRole(role) || createdBy === account.id
}

/**
 * Turns the input into the rule to store. The order of the branches carries the permissions:
 * private and people return before the check for administrators, so whoever made the folder may
 * choose them, while the remaining modes are left to administrators.
 */
function readRule(session: Session, folder: StoredFolder, input: Input): AccessRule | null {
  const mode = input.oneOf('mode', ['inherit', ...VISIBILITY_MODES], 'inherit')
  const me = session.account.id
  if (mode === 'inherit') return null
  if (mode === 'private') {
    refuseToHideContent(session, folder)
    return { mode, userIds: [me], groupIds: [] }
  }
  if (mode === 'people') {
    const userIds = input.has('people') ? readPeople(session, input, 'people') : []
    // Groups that the session can't find are dropped silently, and only then is the selection
    // counted. A request that names nothing but a vanished group is therefore refused as empty.
    const groupIds = (input.has('groups') ? input.texts('groups') : []).filter((id) =>
      groups(session).get(id),
    )
    // Counted before the caller is added below; afterwards the list could never be empty.
    if (userIds.length + groupIds.length === 0)
      throw invalid('people', 'Bitte wähle mindestens eine Person oder Gruppe aus.')
    // The sheet offers everyone but oneself.
    return { mode, userIds: [...new Set([...userIds, me])], groupIds }
  }
  if (!isAdminRole(session.role)) throw forbidden()
  if (mode === 'members') {
    // The members belong to the project and not to the rule, so the rule is stored with empty
    // lists and needs a project to refer to.
    const { project } = accessOf(session, folder)
    if (!project) throw invalid('mode', 'Dieser Ordner gehört zu keinem Projekt.')
    refuseToShutOneselfOut(session, project.memberIds)
  }
  return { mode, userIds: [], groupIds: [] }
}

/**
 * Owners pass without being listed. An administrator who isn't among the memberIds is refused.
 */
function refuseToShutOneselfOut({ role, account }: Session, memberIds: string[]) {
  if (role !== 'owner' && !memberIds.includes(account.id))
    throw invalid('userIds', 'Ohne Dich unter den Beteiligten siehst Du das Projekt selbst nicht mehr.')
}

/** Who has left the firm meanwhile is dropped: the sheet sends them back without showing them. */
function readPeople(session: Session, input: Input, name: string): string[] {
  const known = colleaguesOf(session).map(({ account }) => account.id)
  return input.texts(name, 1000).filter((id) => known.includes(id))
}

/**
 * Describes both the folder's own rule (mode, null if it has none) and the one in force
 * (effective), with the folder that it comes from.
 */
function describeRights(session: Session, folder: StoredFolder): FolderRights {
  const { rule, from, project } = accessOf(session, folder)
  const colleagues = colleaguesOf(session).filter(isKnownTo(session))
  const owners = colleagues.filter(({ membership }) => membership.role === 'owner')
  // Owners are named under a people rule although it doesn't store them; under a private rule they
  // aren't added.
  const seeing = rule.mode === 'people' ? owners.map(({ account }) => account.id) : []
  // Drops duplicates and everyone whom the caller isn't to know: [a, b, a] with b unknown gives
  // only a.
  const named = (userIds: string[]) =>
    [...new Set(userIds)]
      .flatMap((userId) => colleagues.find(({ account }) => account.id === userId) ?? [])
      .map(({ account }) => ({ userId: account.id, name: account.name }))
  return {
    folderId: folder.id,
    mode: folder.access?.mode ?? null,
    effective: rule.mode,
    from: from ? { folderId: from.id, name: from.name } : null,
    isDefault: !from?.access,
    sensitive: folder.sensitive,
    people: named([...rule.userIds, ...seeing]),
    groups: groups(session)
      .list(({ id }) => rule.groupIds.includes(id))
      .map(({ id, name }) => ({ id, name })),
    project: project ? { folderId: project.id, members: named(project.memberIds) } : null,
    canEdit: mayChangeRights(session, folder),
  }
}
