/*
 * Serves the team chat's channels: listing, creating, changing, leaving and marking them as read.
 * Handlers mostly look channels up through the session, which yields just those the asker belongs
 * to, and switch to the whole-firm view where a hidden channel counts or the asker may have
 * dropped out. Each write is stored first and then told to the connected clients, and the answers
 * are built afresh by describeChannel. Removal goes through one helper for both the manager's and
 * the member's own way out.
 */
import { TEAM_LIMITS } from '@vandrel/shared'
import type { RealtimeTicket, TeamChannel, TeamPerson, UnreadSummary } from '@vandrel/shared/wire/team'
import { ownCaseId } from '../cases/cases'
import { wholeFirm, type Session } from '../core/session'
import type { Api } from '../core/subject'
import { accounts } from '../core/tenants'
import { readInput, type Input } from '../http/input'
import { forbidden, invalid, Refusal } from '../http/refusal'
import { colleagueId, isKnownTo } from '../people/colleagues'
import {
  channels,
  mayManage,
  membersOf,
  newChannel,
  seesProject,
  staffOf,
  type StoredChannel,
} from './channels'
import { describeChannel, unreadOf } from './describeChannel'
import { addMessage } from './messages'
import { settleNotifications } from './notifyMembers'
import { issueTicket, tellChanged, tellChannel, tellFirm } from './realtime'
import { tellMessage } from './tellMessage'

const { nameMax, topicMax, membersMax } = TEAM_LIMITS

const answerOf = (session: Session, channel: StoredChannel): { channel: TeamChannel } => ({
  channel: describeChannel(session, channel),
})

/** Who doesn't see the channel's project would be named among its members, and never read a word. */
const colleagueIds = (session: Session, input: Input, name: string, caseId: string | null) =>
  input.texts(name, membersMax).map((id) => {
    // An id that colleagueId refuses ends the whole request here, before any member is stored.
    const userId = colleagueId(session, id, name)!
    if (seesProject(session, caseId, userId)) return userId
    const person = accounts(session.server).require(userId).name
    throw invalid(name, `${person} sieht dieses Projekt nicht. Gib es erst frei.`)
  })

const nameIn = (input: Input) => input.text('name', { label: 'Der Name', max: nameMax })
/**
 * A missing topic becomes an empty string. Since a rename writes name and topic as a pair, a
 * request with just a name empties the topic.
 */
const topicIn = (input: Input) => input.optionalText('topic', { label: 'Das Thema', max: topicMax }) ?? ''

/** A line that the channel itself writes. */
function addNotice(session: Session, channelId: string, text: string) {
  // The empty author id belongs to nobody, so unreadOf counts the notice for every member,
  // including the one who caused it.
  tellMessage(
    session,
    'message',
    addMessage(session, channelId, { kind: 'system', author: { id: '', name: '' }, text }),
  )
}

/** Everybody but guests. Of a project that is closed to some, not even the name reaches them. */
const everybodyFor = (session: Session, caseId: string | null) =>
  staffOf(session)
    .filter(
      ({ membership, account }) => membership.role !== 'guest' && seesProject(session, caseId, account.id),
    )
    .map(({ account }) => account.id)

/** Who has come later, or may see the project only now, would split the talk, and must not just read all that was said. */
function refuseSecond(session: Session, channel: StoredChannel | undefined) {
  // The first member with the right to manage is named, so that the person refused knows whom to
  // ask. If there is no channel, or nobody in it may manage it, nothing is thrown and the caller
  // goes on to create one.
  const host =
    channel &&
    membersOf(session, channel).find(({ account, membership: { role } }) =>
      mayManage({ account, role }, channel),
    )
  if (!host) return
  const text = `Dieses Projekt hat schon einen Kanal. ${host.account.name} kann Dich aufnehmen.`
  throw new Refusal(409, 'not_a_member', text)
}

/**
 * Removes one member and tells that person's clients to drop the channel; for everybody else the
 * callback gives null. An id that isn't in the list leaves the members as they were. It writes the
 * list it was handed minus one, so callers must pass a fresh record.
 */
function removeMember(session: Session, { id, memberIds }: StoredChannel, userId: string) {
  const remaining = memberIds.filter((memberId) => memberId !== userId)
  channels(wholeFirm(session)).patch(id, { memberIds: remaining })
  tellFirm(session, ({ account }) =>
    account.id === userId ? { type: 'channel_removed', channelId: id } : null,
  )
}

export function channelRoutes(api: Api) {
  api.post('/team/ticket', (c) =>
    c.json({ enabled: true, ticket: issueTicket(c.var.session) } satisfies RealtimeTicket),
  )

  api.get('/team/people', (c) =>
    c.json(
      staffOf(c.var.session)
        .filter(isKnownTo(c.var.session))
        .map(({ account: { id, name }, membership: { role } }): TeamPerson => ({
          id,
          name,
          role,
        })),
    ),
  )

  api.get('/team/unread', (c) => {
    const { session } = c.var
    // Unread counts of 3, 0 and 2 give a total of 5, and a single unread mention in one channel is
    // enough to set the flag.
    const counts = channels(session)
      .list()
      .map((channel) => unreadOf(session, channel))
    return c.json({
      unreadTotal: counts.reduce((sum, { unread }) => sum + unread, 0),
      mentioned: counts.some(({ mentioned }) => mentioned),
    } satisfies UnreadSummary)
  })

  api.get('/team/channels', (c) => {
    const { session } = c.var
    const own = channels(session).list()
    return c.json({ channels: own.map((channel) => describeChannel(session, channel)) })
  })

  api.post('/team/channels', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const kind = input.oneOf('kind', ['team', 'project'], 'team')
    // A team channel keeps null here, even if the request names a project.
    const caseId = kind === 'project' ? ownCaseId(session, input.optionalText('caseId')) : null
    // Without the check on caseId, null would equal null, and each new team channel would be taken
    // for the first one that exists.
    const isOfProject = (channel: StoredChannel) => !!caseId && channel.caseId === caseId
    // Asking again for a project's channel gives the existing one with status 200 instead of a
    // second one with 201.
    const known = channels(session).find(isOfProject)
    if (known) return c.json(answerOf(session, known))
    // The search above sees just the asker's channels. This one covers the whole firm and finds
    // the project's channel they are not in.
    refuseSecond(session, channels(wholeFirm(session)).find(isOfProject))

    // A list that was sent, even an empty one, is taken as the choice. Everybody is invited just
    // when the field is missing.
    const chosen = input.has('memberIds')
      ? colleagueIds(session, input, 'memberIds', caseId)
      : everybodyFor(session, caseId)
    const createdBy = session.account.id
    // Creator a and chosen b, a give a, b. The order matters: once the creator has left, the first
    // remaining member may manage the channel.
    const memberIds = [...new Set([createdBy, ...chosen])]
    const fields = { kind, caseId, createdBy, memberIds, name: nameIn(input), topic: topicIn(input) }
    const channel = channels(session).add(newChannel(fields))
    tellChanged(session, channel.id)
    return c.json(answerOf(session, channel), 201)
  })

  api.post('/team/direct', async (c) => {
    const { session } = c.var
    const me = session.account.id
    const userId = colleagueId(session, (await readInput(c)).text('userId'), 'userId')!
    if (userId === me) throw invalid('userId', 'Dir selbst schreibst Du besser eine Notiz.')
    // The session's view already holds the asker's channels alone, so checking for the other
    // person is enough to find the talk of these two. It is reused, and a pair gets no second one.
    const known = channels(session).find(
      ({ kind, memberIds }) => kind === 'direct' && memberIds.includes(userId),
    )
    if (known) return c.json(answerOf(session, known))

    const { name } = accounts(session.server).require(userId)
    // The stored name is a fallback. describeChannel names a direct channel after the other
    // person, which differs for the two readers.
    const channel = channels(session).add(newChannel({ kind: 'direct', name, memberIds: [me, userId] }))
    tellChanged(session, channel.id)
    return c.json(answerOf(session, channel), 201)
  })

  api.get('/team/channels/:id', (c) =>
    c.json(describeChannel(c.var.session, channels(c.var.session).require(c.req.param('id')))),
  )

  api.patch('/team/channels/:id', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const channel = channels(session).require(c.req.param('id'))
    // This also turns away everybody in a direct channel, since mayManage is false there whatever
    // the role.
    if (!mayManage(session, channel)) throw forbidden()
    if (input.has('name')) {
      channels(session).patch(channel.id, { name: nameIn(input), topic: topicIn(input) })
    }
    // Membership of the general channel follows from the role and not from memberIds, so editing
    // that list would change nothing.
    const isOpen = channel.system !== 'general'
    if (!isOpen && (input.has('addMemberIds') || input.has('removeMemberIds'))) {
      throw invalid('members', 'In diesem Kanal sind alle aus der Firma.')
    }
    if (input.has('addMemberIds')) {
      // Those who are already in keep their read mark and are not announced again.
      const added = colleagueIds(session, input, 'addMemberIds', channel.caseId).filter(
        (id) => !channel.memberIds.includes(id),
      )
      // With lastSeq at 40, message 41 is the first one unread for a newcomer. The mark also
      // replaces an older one left from an earlier stay.
      const caughtUp = { seq: channel.lastSeq, at: null }
      channels(session).patch(channel.id, {
        memberIds: [...channel.memberIds, ...added],
        read: { ...channel.read, ...Object.fromEntries(added.map((id) => [id, caughtUp])) },
      })
      // The names are announced after the patch, when the newcomers count as members. If all of
      // them were in already, no notice is written.
      const names = added.map((id) => accounts(session.server).require(id).name)
      if (names.length > 0) addNotice(session, channel.id, `Neu dabei: ${names.join(', ')}`)
    }
    if (input.has('removeMemberIds')) {
      for (const userId of input.texts('removeMemberIds', membersMax)) {
        // The channel is read again for every removal. From a, b, c, removing a and then b leaves
        // c; with the record from the start, the second write would bring a back. The whole-firm
        // view is needed because managers may remove themselves.
        removeMember(session, channels(wholeFirm(session)).require(channel.id), userId)
      }
    }
    tellChanged(session, channel.id)
    // Read from the whole firm, since the caller may just have been removed and would no longer
    // find the channel.
    return c.json(answerOf(session, channels(wholeFirm(session)).require(channel.id)))
  })

  api.post('/team/channels/:id/leave', (c) => {
    const { session } = c.var
    const channel = channels(session).require(c.req.param('id'))
    if (channel.system || channel.kind === 'direct') {
      throw invalid('id', 'Diesen Kanal kannst Du nicht verlassen.')
    }
    // The notice goes out while the person is still a member. After the removal this session can't
    // see the channel any more.
    addNotice(session, channel.id, `${session.account.name} hat den Kanal verlassen.`)
    removeMember(session, channels(session).require(channel.id), session.account.id)
    tellChanged(session, channel.id)
    return c.json({})
  })

  api.post('/team/channels/:id/read', async (c) => {
    const { session } = c.var
    const userId = session.account.id
    const { id, read, lastSeq } = channels(session).require(c.req.param('id'))
    // Without a seq, everything up to the newest message counts as read.
    const wanted = Number((await readInput(c)).values.seq ?? lastSeq)
    // The mark can't go back or pass the last message. With 12 read and 20 the last, 15 gives 15,
    // 99 gives 20, 5 gives 12, and a word that isn't a number counts as 0 and gives 12.
    const seq = Math.max(read[userId]?.seq ?? 0, Math.min(lastSeq, Math.trunc(wanted) || 0))
    const at = new Date().toISOString()
    // Other requests may have run while the body was awaited, so the marks are fetched again. An
    // older copy could undo what another member has read meanwhile.
    const channel = channels(session).patch(id, {
      read: { ...channels(session).require(id).read, [userId]: { seq, at } },
    })
    // It gets the patched channel, which already carries the new read mark.
    settleNotifications(session, channel)
    tellChannel(session, id, () => ({ type: 'read', channelId: id, userId, seq, readAt: at }))
    return c.json({ unread: unreadOf(session, channel).unread })
  })
}
