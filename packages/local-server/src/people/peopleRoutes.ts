import { formatIsoDate } from '@vandrel/shared'
import type { MyPersonSettings, StandInEntry } from '@vandrel/shared/wire/people'
import { knownAbsences, lastDayOf, nameOf } from '../absences/absences'
import type { Session } from '../core/session'
import { requireAdmin, type Api } from '../core/subject'
import { isAdminRole, memberships } from '../core/tenants'
import { readInput } from '../http/input'
import { forbidden, invalid } from '../http/refusal'
import { tasks } from '../tasks/tasks'
import { logged } from '../protection/auditChain'
import { colleagueId, findColleague, managedColleague, stillHere } from './colleagues'
import { handOver, previewHandover } from './handover'
import { personSettings, settingsOf } from './personSettings'
import { awayToday, standInDuring } from './standIns'
import { rightsOf, viewAs } from './viewAs'

/**
 * Copies the two fields by name, so that nothing else in a stored settings record reaches the
 * client.
 */
const describe = ({ digestMail, standInId }: MyPersonSettings): MyPersonSettings => ({
  digestMail,
  standInId,
})

/** Only the stand-ins and administrators learn of them. */
function standInsToday(session: Session): StandInEntry[] {
  const away = awayToday(knownAbsences(session)).filter(({ userId }) => stillHere(session, userId))
  return away.flatMap((absence) => {
    const standInId = standInDuring(session, absence, (id) => away.some(({ userId }) => userId === id))
    if (!standInId || (standInId !== session.account.id && !isAdminRole(session.role))) return []
    const open = tasks(session).list(
      ({ assigneeId, status }) => assigneeId === absence.userId && status === 'open',
    )
    // Approvals are counted apart from the rest: of five open tasks with two approvals, openTasks
    // is 3 and pendingApprovals is 2.
    const pendingApprovals = open.filter(({ kind }) => kind === 'approve').length
    return {
      absentId: absence.userId,
      absentName: nameOf(session, absence.userId),
      standInId,
      standInName: nameOf(session, standInId),
      until: lastDayOf(absence),
      openTasks: open.length - pendingApprovals,
      pendingApprovals,
    }
  })
}

export function peopleRoutes(api: Api) {
  api.get('/people/me/settings', (c) => c.json(describe(settingsOf(c.var.session, c.var.session.account.id))))

  api.put('/people/me/settings', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const settings = { ...settingsOf(session, session.account.id) }
    if (input.has('digestMail')) settings.digestMail = input.flag('digestMail')
    if (input.has('standInId')) {
      settings.standInId = colleagueId(session, input.optionalText('standInId'), 'standInId')
    }
    return c.json(describe(personSettings(session).put(settings)))
  })

  api.get('/people/stand-ins', (c) => c.json({ items: standInsToday(c.var.session) }))

  api.put('/people/:id/stand-in', requireAdmin, async (c) => {
    const { session } = c.var
    const { account } = findColleague(session, c.req.param('id'))
    const standInId = colleagueId(session, (await readInput(c)).optionalText('standInId'), 'standInId')
    personSettings(session).put({ ...settingsOf(session, account.id), standInId })
    return c.body(null, 204)
  })

  api.put('/people/:id/access-until', requireAdmin, async (c) => {
    const { session } = c.var
    const { account, membership } = findColleague(session, c.req.param('id'))
    // Nobody can limit their own access, and an owner's has no end. The role change to owner keeps
    // the same rule by clearing accessUntil.
    if (account.id === session.account.id || membership.role === 'owner') {
      throw forbidden('Dieser Zugang kann nicht befristet werden.')
    }
    // No date lifts the limit, and the label then says so instead of naming a day.
    const accessUntil = (await readInput(c)).date('until')
    const label = `Zugang von ${account.name} ${accessUntil ? `gilt bis ${formatIsoDate(accessUntil)}` : 'ist unbefristet'}`
    logged(session, label, () => memberships(session.server).patch(membership.id, { accessUntil }))
    return c.body(null, 204)
  })

  api.get('/people/:id/rights', requireAdmin, (c) => c.json(rightsOf(c.var.session, c.req.param('id'))))

  api.get('/people/:id/view-as', requireAdmin, (c) => {
    const { session } = c.var
    const { account } = findColleague(session, c.req.param('id'))
    // A missing q counts as an empty search; spaces at the ends go before the cut to 100
    // characters, so they don't use up the limit.
    const query = (c.req.query('q') ?? '').trim().slice(0, 100)
    const label = `Ablage als ${account.name} angesehen`
    // Though it only reads, the view is run inside logged, so that looking through somebody else's
    // eyes leaves a trace.
    return c.json(logged(session, label, () => viewAs(session, account.id, query)))
  })

  // The preview is made for the caller's session, so two administrators with different rights can
  // get different lists for one person.
  api.get('/people/:id/handover', requireAdmin, (c) => {
    const { account } = managedColleague(c.var.session, c.req.param('id'))
    return c.json(previewHandover(c.var.session, account.id))
  })

  api.post('/people/:id/handover', requireAdmin, async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const { account } = managedColleague(session, c.req.param('id'))
    // Checked before the successor is looked up, so an unconfirmed request ends here without a log
    // entry.
    if (!input.flag('confirm')) throw invalid('confirm', 'Bitte bestätige die Übergabe.')
    const successorId = colleagueId(session, input.text('toUserId', { label: 'Wer übernimmt' }), 'toUserId')!
    const successor = findColleague(session, successorId)
    // Handing over to oneself would move nothing, and guests are not allowed to take over. Both
    // are refused before the log claims a handover.
    if (successorId === account.id || successor.membership.role === 'guest') {
      throw invalid('toUserId', 'Übernehmen kann nur jemand anderes aus dem Team.')
    }
    logged(session, `${account.name} hat alles Offene an ${successor.account.name} übergeben`, () =>
      handOver(session, account.id, successorId),
    )
    return c.json({ ok: true })
  })
}
