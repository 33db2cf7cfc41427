/*
 * Finds papers that still wait for a department, proposes one by the firm's rules, and hands a
 * paper over. The same waiting test serves both sides: it picks the papers to suggest and later
 * refuses one that has been handed on meanwhile. Suggestions are worked out afresh from rules,
 * groups and page texts on each request and never stored. Handing over moves the paper into the
 * department's own folder, derives its deadlines again and tells the people concerned.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { DistributionRule, MailSuggestion } from '@vandrel/shared/wire/mailroom'
import { everybody, firmTable, together, wholeFirm, type Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { deriveCopies, deriveDeadlines } from '../deadlines/deadlines'
import {
  changeDocument,
  counts,
  directionOf,
  documentsOf,
  findValidDocument,
  pageTextsOf,
  type DocumentEvent,
  type StoredDocument,
} from '../documents/documents'
import { addFolder, folders, inboxOf } from '../folders/folders'
import { groups } from '../groups/groups'
import { Refusal } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { colleaguesOf } from '../people/colleagues'
import { addTask } from '../tasks/tasks'

interface StoredRule {
  id: string
  groupId: string
  keywords: string[]
  docTypes: string[]
}

export const rules = firmTable<StoredRule>('distributionRules', {
  missing: 'Diese Regel gibt es nicht mehr.',
  visibleTo: everybody,
})

const AROUND = 50
const MOST_ALTERNATIVES = 2

/**
 * A rule can outlive its group, so a missing group gets a placeholder name here instead of an
 * error.
 */
export const describeRule = (session: Session, { id, groupId, keywords, docTypes }: StoredRule) =>
  ({
    id,
    groupName: groups(session).get(groupId)?.name ?? '(gelöscht)',
    stichwoerter: keywords,
    docTypes,
  }) satisfies DistributionRule

const NEW_DAYS = 30

/** What lies in the inbox, and recent letters to us that were filed by their kind alone: no department knows of them. */
function waitingTest(session: Session) {
  // Inbox and cut-off date are looked up once, and the returned test is then run on one document
  // after another.
  const inboxId = inboxOf(session).id
  const since = addDays(todayIso(), -NEW_DAYS)
  return (document: StoredDocument) => {
    const { docType, documentDate, createdAt, filing, folderId } = document
    if (folderId === inboxId) return true
    // A paper that was moved after the automatic filing no longer lies in the folder noted there,
    // so it counts as dealt with.
    const isFiledByKind = filing?.by === 'pack' && filing.folderId === folderId
    // Both sides are ISO text, which sorts by time. The paper's own date goes first, and the day
    // it was stored stands in when there is none.
    const isNewLetter = ['brief', 'bescheid'].includes(docType) && (documentDate ?? createdAt) >= since
    return isFiledByKind && isNewLetter && directionOf(session, document) === 'in'
  }
}

/** Papers that no department has yet, and that a rule knows one for. */
export function suggestDepartments(session: Session): MailSuggestion[] {
  const isWaiting = waitingTest(session)
  // Rules of deleted groups drop out here; otherwise the require in departmentOf would throw and
  // take the whole list of suggestions with it.
  const known = rules(session).list(({ groupId }) => groups(session).get(groupId) !== undefined)
  return documentsOf(session).flatMap((document): MailSuggestion[] => {
    if (!isWaiting(document) || !counts(document)) return []
    const text = [document.title, ...pageTextsOf(session, document)].join('\n')
    // A rule fits by a keyword in the title or pages, in whatever case, or by the document's kind.
    // Only its first matching keyword is kept, as the reason to show.
    const fitting = known.flatMap((rule) => {
      const keyword = rule.keywords.find((word) => text.toLowerCase().includes(word.toLowerCase()))
      return keyword || rule.docTypes.includes(document.docType) ? [{ ...rule, keyword }] : []
    })
    // The first fitting rule in the table's order wins; the number of matching keywords plays no
    // part.
    const [first] = fitting
    if (!first) return []
    // Fitting departments stand before the rest, and the Set keeps the first place of each. With A
    // and B fitting and A, B, C, D known, A is proposed and B and C are the alternatives.
    const departments = [...fitting, ...known].map(({ groupId }) => groupId)
    const others = [...new Set(departments)].filter((id) => id !== first.groupId)
    const departmentOf = (groupId: string) => ({
      groupId,
      groupName: groups(session).require(groupId).name,
    })
    return [
      {
        ...departmentOf(first.groupId),
        documentId: document.id,
        title: document.title,
        createdAt: document.createdAt,
        grund: first.keyword ? `Stichwort „${first.keyword}“` : 'Art des Dokuments',
        quote: first.keyword ? quoteAround(text, first.keyword) : null,
        alternativen: others.slice(0, MOST_ALTERNATIVES).map(departmentOf),
      },
    ]
  })
}

function quoteAround(text: string, keyword: string) {
  // For "Bauantrag" (9 letters) at position 100 the slice runs from 50 to 159. Near the start,
  // Math.max keeps a negative index from counting from the end of the text.
  const at = text.toLowerCase().indexOf(keyword.toLowerCase())
  return text
    .slice(Math.max(0, at - AROUND), at + keyword.length + AROUND)
    .replace(/\s+/g, ' ')
    .trim()
}

/** Puts a paper where every member of the department, and the management, can see it. */
export function distribute(session: Session, documentId: string, groupId: string) {
  const document = findValidDocument(session, documentId)
  // Whoever opened the page earlier would take the paper from the department that has it by now.
  if (!waitingTest(session)(document))
    throw new Refusal(409, 'distributed', 'Die Post hat schon jemand verteilt. Lade neu.')
  const { name, userIds } = groups(session).require(groupId)
  // The person's own session decides above whether they may touch the paper; from here on the
  // folder and the document are changed in the name of the whole firm.
  const firm = wholeFirm(session)
  const management = colleaguesOf(session).flatMap(({ account, membership }) =>
    isAdminRole(membership.role) ? account.id : [],
  )
  together(session, () => {
    // The key is built from the group's id, so later post finds the same folder even after the
    // group or the folder has been renamed.
    const packKey = `poststelle/${groupId}`
    const folder =
      folders(firm).where('packKey', packKey)[0] ??
      addFolder(firm, {
        name: `Post ${name}`,
        icon: 'inbox',
        packKey,
        access: { mode: 'people', userIds: management, groupIds: [groupId] },
      })
    const event: DocumentEvent = ['document.moved', `An ${name} verteilt`]
    // Deadlines are derived from the document as it is after the move, while the copies are looked
    // up from the state read before it.
    deriveDeadlines(firm, changeDocument(firm, document.id, { folderId: folder.id }, event))
    deriveCopies(firm, document)
    // A notice is read once, and gone.
    const title = `Neue Post: ${document.title}`
    addTask(firm, { kind: 'custom', title, detail: `Für ${name}`, groupId, documentId })
    for (const userId of userIds) {
      // Whoever hands the paper over knows about it already, so they get no notice even as a
      // member of the department.
      if (userId === session.account.id) continue
      notify(session, userId, {
        kind: 'document',
        title: `Neue Post für ${name}`,
        body: document.title,
        href: `/dokument/${document.id}`,
      })
    }
  })
}
