/*
 * Checks table by table who may see a record, by asking the visibility rules directly and not
 * through routes. Five people of one firm are set up, with a project, its folder, a paper, a
 * deadline and some things that are the member's own. A list then states who should see which
 * record, and each pair of record and table becomes a test. The last test holds that list against
 * the registered rules, so that a new restricted table can't be forgotten.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, it } from 'vitest'
import type { UserRole } from '@vandrel/shared/wire/session'
import { newAccount } from './accounts/newAccount'
import { cases } from './cases/cases'
import { openServer } from './core/server'
import { everybody, sessionOf, visibilityRules, type Session } from './core/session'
import { loadSubjects } from './core/subject'
import { accounts, joinTenant } from './core/tenants'
import { deadlines } from './deadlines/deadlines'
import { documents, newDocument } from './documents/documents'
import { addFolder, type AccessRule } from './folders/folders'
import { addNotebook } from './notes/notebooks'
import { addPage } from './notes/pages'
import { newTenant, openTenant } from './spaces/newTenant'
import { channels, newChannel } from './team/channels'

const data = mkdtempSync(join(tmpdir(), 'vandrel-rights-'))
const stopping = new AbortController()
// The signal to stop goes out before the directory in which the server works is deleted.
afterAll(() => {
  stopping.abort()
  rmSync(data, { recursive: true, force: true })
})

const subjects = await loadSubjects()
const server = openServer(
  { data, client: data, tokenLifetimeS: 3600, readingDelayMs: 0, wordDelayMs: 0 },
  stopping.signal,
)
/**
 * Has a server and a tenant but no account, so records can be added through it with no person
 * behind them.
 */
const firm = { server, tenant: openTenant(server, newTenant('company', 'Probe', 'probe'), subjects.values()) }

/**
 * The account must exist and have joined the firm before its session is asked for, as the result
 * is taken for granted.
 */
function addPerson(role: UserRole): Session {
  const { id: userId } = accounts(server).put(newAccount({ name: role, homeTenantId: firm.tenant.id }))
  joinTenant(server, { tenantId: firm.tenant.id, userId, role, accessUntil: null })
  return sessionOf(server, firm.tenant.id, userId)!
}
/**
 * The names found are joined in this order, so the expected strings below have to keep to it.
 * Member and colleague have the same role and differ only in what they are let into.
 */
const people = {
  owner: addPerson('owner'),
  admin: addPerson('admin'),
  member: addPerson('member'),
  colleague: addPerson('member'),
  guest: addPerson('guest'),
}
const me = people.member.account.id

/* A project that the administrators, the member and the guest see, and the colleague doesn't, and a paper in its folder. */
const userIds = [people.admin, people.member, people.guest].map(({ account }) => account.id)
/**
 * The owner isn't on this list, yet is expected below to see the folder all the same.
 */
const access: AccessRule = { mode: 'people', userIds, groupIds: [] }
const { id: caseId } = cases(firm).add({
  ...{ kind: 'project', name: 'Neubau', number: null, status: 'active' },
  createdAt: '2026-01-01T08:00:00Z',
})
/**
 * The case itself says nothing about access; who sees the project follows from this folder, which
 * names the case.
 */
const folder = addFolder(firm, { name: 'Neubau', kind: 'project', caseId, access })
const file = { title: 'Vertrag', mime: 'text/plain', fileName: 'a.txt', sizeBytes: 1, sha256: 'a' }
const paper = documents(firm).put(newDocument({ ...file, createdBy: me, folderId: folder.id }))
const due = { title: 'Abnahme', kind: 'custom', dueDate: '2026-02-01', amount: null, note: null } as const
/**
 * With neither a paper nor an owner, only the project is left to decide who sees this deadline.
 */
const deadline = deadlines(firm).add({ ...due, documentId: null, caseId, ownerId: null, status: 'open' })

const notebook = addNotebook(people.member, 'Meins')
const page = addPage(people.member, { notebookId: notebook.id })
/**
 * The member is alone in this channel, so not even the owner is expected to see it.
 */
const channel = channels(firm).add(newChannel({ kind: 'team', name: 'Wir', memberIds: [me] }))

/**
 * The guest is among them by being named in the folder's access, not by role.
 */
const PARTICIPANTS = 'owner admin member guest'
/**
 * Even inside the project some records are kept from the guest, such as a share link to the
 * folder. An editor document is open to the guest while its version 2 is the filed one, and no
 * longer once version 3 is ahead of it.
 */
const STAFF_AMONG_THEM = 'owner admin member'
/**
 * All but the guest, for records that no project or person narrows down.
 */
const STAFF = 'owner admin member colleague'
/**
 * The same names as for staff in the project, but for another reason: the record concerns the
 * member, and administrators may see it as well. A change to one constant needn't hold for the
 * other.
 */
const SELF_AND_ADMINS = 'owner admin member'
/**
 * Not even the owner or an administrator, as with notebooks or actions that aren't shared.
 */
const SELF = 'member'

/** Who sees such a record in these tables. */
const RIGHTS: [seenBy: string, record: object, ...tables: string[]][] = [
  [PARTICIPANTS, folder, 'folders'],
  [PARTICIPANTS, { folderId: folder.id, caseId: null }, 'zones'],
  [STAFF_AMONG_THEM, { resourceType: 'folder', resourceId: folder.id }, 'shareLinks'],

  [PARTICIPANTS, paper, 'documents'],
  [PARTICIPANTS, { id: paper.id }, 'texts', 'checkouts', 'bookingPeriods', 'purgeDecisions'],
  [
    PARTICIPANTS,
    { id: 'x', documentId: paper.id, caseId: null },
    ...['tasks', 'deadlines', 'circulations', 'inboundMails', 'workflowRuns', 'fileVersions', 'legalHolds'],
    ...['documentNotes', 'stamps', 'accesses', 'payments', 'reminders'],
  ],
  [PARTICIPANTS, { fromId: paper.id, toId: paper.id }, 'links'],
  [PARTICIPANTS, { href: `/dokument/${paper.id}` }, 'notifications'],
  [PARTICIPANTS, { href: `/projekte/${caseId}?tab=fristen` }, 'notifications'],
  [SELF, { href: `/team/${channel.id}` }, 'notifications'],
  [PARTICIPANTS, { exportedDocumentId: paper.id, filedVersion: 2, version: 2 }, 'editorDocs'],
  [STAFF_AMONG_THEM, { exportedDocumentId: paper.id, filedVersion: 2, version: 3 }, 'editorDocs'],
  [SELF, { createdBy: me }, 'submittedPapers'],

  [PARTICIPANTS, { id: caseId }, 'cases', 'sites', 'siteAcceptances', 'lawCases'],
  [
    PARTICIPANTS,
    { id: 'x', documentId: null, caseId },
    ...['deadlines', 'siteDiary', 'siteDefects', 'siteNotices', 'siteSecurities', 'taxClients'],
  ],
  [PARTICIPANTS, { id: deadline.id }, 'legalDeadlines'],
  [PARTICIPANTS, { ownerId: 'x', caseId, attendees: [] }, 'calendarEvents'],
  [STAFF_AMONG_THEM, { folderId: null, caseId }, 'zones'],
  [STAFF_AMONG_THEM, { exportedDocumentId: null, caseId, version: 1 }, 'editorDocs'],

  [SELF, { ownerId: me, caseId: null, attendees: [] }, 'calendarEvents'],
  [SELF, notebook, 'notebooks'],
  [SELF, page, 'notePages'],
  [SELF, { pageId: page.id }, 'noteVersions', 'noteFiles'],
  [SELF, { noteId: null, assigneeId: null, createdBy: me }, 'todos'],
  [SELF, channel, 'teamChannels'],
  [SELF, { channelId: channel.id, messageId: 'x' }, 'teamMessages', 'teamAttachments'],
  [SELF, { createdBy: me }, 'exports', 'imports'],
  [SELF, { ownerId: me, shared: false }, 'actions'],
  [STAFF, { ownerId: 'x', shared: true }, 'actions'],
  [SELF_AND_ADMINS, { userId: me, status: 'requested' }, 'absences', 'appGrants', 'aiRequests'],
  [SELF_AND_ADMINS, { id: `${me}:2026` }, 'leaveAccounts'],
  [STAFF, {}, 'schedules', 'workflows', 'conflictChecks', 'citizenRequests'],
  [STAFF, {}, 'lookups', 'learned', 'craftsmanOrders', 'inventory', 'siteDevices'],
  [STAFF, {}, 'temperatureReadings', 'recallCases'],
  [STAFF, { kind: 'project' }, 'vocabulary'],
  [STAFF, { id: 'x', documentId: null, caseId: null }, 'tasks', 'deadlines', 'inboundMails'],
  [STAFF, {}, 'bankBookings', 'bankStatements', 'rentalUnits'],
  [STAFF, {}, 'personRecords', 'recordEntries', 'returnRounds'],
]
/**
 * Gives one test for each record and table. A table that appears with several records, such as
 * deadlines, is tried with each of them.
 */
const records = RIGHTS.flatMap(([seenBy, record, ...tables]) =>
  tables.map((table) => ({ table, seenBy, record })),
)

it.each(records)('shows a record of $table to $seenBy alone', ({ table, seenBy, record }) => {
  // A table name without a rule gives undefined, and the call below then throws, so a misspelt
  // entry fails.
  const isVisibleTo = visibilityRules.get(table)!
  // The cast lets in fragments that carry a few fields of the real record, enough for the rule to
  // decide.
  const seeing = Object.entries(people).filter(([, session]) => isVisibleTo(session)(record as never))
  expect(seeing.map(([name]) => name).join(' ')).toBe(seenBy)
})

it('tries each table that keeps a record from anybody', () => {
  // Compares by identity: only a table registered with this very function counts as open to
  // everybody.
  const restricted = [...visibilityRules].filter(([, rule]) => rule !== everybody).map(([table]) => table)
  // Works in both directions: a restricted table without an entry above fails, and so does an
  // entry for a table that is open to everybody. The set is needed because some tables have
  // several entries.
  expect([...new Set(records.map(({ table }) => table))].sort()).toEqual(restricted.sort())
})
