import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import { everybody, firmTable, together, type Firm } from '../core/session'
import { isAdminRole, type Account } from '../core/tenants'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'
import { keepMail } from '../mail/outbox'
import { notify } from '../notifications/notifications'
import { colleaguesOf } from './colleagues'
import { previewHandover } from './handover'

const DAYS_BEFORE = 3

/** The last day of access for somebody new; null: it doesn't end. Who is here already can be shut out at once. */
export function readAccessEnd(input: Input, name: string): string | null {
  const until = input.date(name)
  if (until && until < todayIso()) throw invalid(name, 'Der Zugang kann frühestens heute enden.')
  return until
}

/** One for each person and end of access. */
const told = firmTable<{ id: string }>('accessEndsTold', { visibleTo: everybody })

/** Tells of each access a few days before it ends, and once more when it has ended and left something open. */
export function tellOfEndingAccess(firm: Firm) {
  const today = todayIso()
  for (const { account, membership } of colleaguesOf(firm)) {
    const { accessUntil } = membership
    if (!accessUntil || accessUntil > addDays(today, DAYS_BEFORE)) continue
    const hasEnded = accessUntil < today
    const id = `${account.id}/${accessUntil}${hasEnded ? '/ended' : ''}`
    if (told(firm).get(id)) continue
    together(firm, () => {
      told(firm).put({ id })
      if (hasEnded) tellOfLeftovers(firm, account)
      else announceEnd(firm, account, accessUntil)
    })
  }
}

function tellAdministrators(firm: Firm, title: string, body?: string) {
  for (const { account, membership } of colleaguesOf(firm))
    if (isAdminRole(membership.role))
      notify(firm, account.id, { kind: 'info', title, body, href: '/einstellungen/team' })
}

function announceEnd(firm: Firm, { name, email }: Account, accessUntil: string) {
  const until = formatIsoDate(accessUntil)
  tellAdministrators(firm, `Der Zugang von ${name} endet am ${until}`)
  if (!email) return
  keepMail(firm, {
    kind: 'access_ending',
    to: email,
    subject: `Dein Zugang zu ${firm.tenant.name} endet am ${until}`,
  })
}

/** They may lie where nobody else looks. The access may still be prolonged, so nothing passes on by itself. */
function tellOfLeftovers(firm: Firm, { id, name }: Account) {
  if (previewHandover(firm, id).total === 0) return
  const body = 'Was noch offen ist, sieht vielleicht niemand sonst. Übergib es unter „Details“.'
  tellAdministrators(firm, `Der Zugang von ${name} ist beendet`, body)
}
