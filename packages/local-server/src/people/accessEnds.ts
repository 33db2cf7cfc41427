import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import { everybody, firmTable, together, type Firm } from '../core/session'
import { isAdminRole } from '../core/tenants'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'
import { keepMail } from '../mail/outbox'
import { notify } from '../notifications/notifications'
import { colleaguesOf } from './colleagues'

const DAYS_BEFORE = 3

/** The last day of access for somebody new; null: it doesn't end. Who is here already can be shut out at once. */
export function readAccessEnd(input: Input, name: string): string | null {
  const until = input.date(name)
  if (until && until < todayIso()) throw invalid(name, 'Der Zugang kann frühestens heute enden.')
  return until
}

/** One for each person and end of access. */
const told = firmTable<{ id: string }>('accessEndsTold', { visibleTo: everybody })

/** Tells the administrators, and the person by mail, a few days before somebody's access ends. */
export function tellOfEndingAccess(firm: Firm) {
  const today = todayIso()
  const people = colleaguesOf(firm)
  for (const { account, membership } of people) {
    const { accessUntil } = membership
    const id = `${account.id}/${accessUntil}`
    if (!accessUntil || accessUntil < today || accessUntil > addDays(today, DAYS_BEFORE)) continue
    if (told(firm).get(id)) continue
    const title = `Der Zugang von ${account.name} endet am ${formatIsoDate(accessUntil)}`
    together(firm, () => {
      told(firm).put({ id })
      for (const admin of people.filter((one) => isAdminRole(one.membership.role))) {
        notify(firm, admin.account.id, { kind: 'info', title, href: '/einstellungen/team' })
      }
      if (account.email) {
        const subject = `Dein Zugang zu ${firm.tenant.name} endet am ${formatIsoDate(accessUntil)}`
        keepMail(firm, { kind: 'access_ending', to: account.email, subject })
      }
    })
  }
}
