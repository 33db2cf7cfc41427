/*
 * Keeps the securities of a construction project and works out when each one has to go back. A day
 * entered by hand comes first; otherwise the day is derived from the case's acceptance, and stays
 * null until there is one. The derived day is not saved with the security but worked out on each
 * reading and copied into a linked deadline. Whatever may move that day or close the security
 * therefore has to call keepReturnDeadline afterwards, as adding, returning and a new acceptance
 * do.
 */
import { SECURITY_KIND_LABELS, type SecurityKind } from '@vandrel/shared'
import type { BauSecurity } from '@vandrel/shared/wire/construction'
import { cases, visibleWithCase } from '../cases/cases'
import { firmTable, type Session } from '../core/session'
import type { Api } from '../core/subject'
import { documents } from '../documents/documents'
import { readInput } from '../http/input'
import { invalid } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { acceptances, isVob, keepDeadline, monthsAfter } from './contract'

/**
 * The label and the rule are left out because describeSecurity derives them on reading.
 */
interface StoredSecurity extends Omit<BauSecurity, 'label' | 'returnRule'> {
  caseId: string
  /** As somebody entered it; without one, the day follows from the acceptance. */
  returnDue: string | null
  /**
   * Null until keepReturnDeadline first runs; from then on it points to the deadline to be
   * updated.
   */
  deadlineId: string | null
}

export const securities = firmTable<StoredSecurity>('siteSecurities', {
  missing: 'Diese Bürgschaft gibt es nicht mehr.',
  visibleTo: visibleWithCase,
})

/**
 * Taken from the labels, so a kind that gets a label is accepted by the route at once.
 */
const KINDS = Object.keys(SECURITY_KIND_LABELS) as SecurityKind[]

/** When a security goes back: so many months after the acceptance. */
function ruleOf(session: Session, { kind, caseId }: StoredSecurity): [months: number, rule: string] {
  // For this kind the contract changes only the wording, not the day: it is zero months in both
  // cases.
  if (kind === 'vertragserfuellung')
    return [0, isVob(session, caseId) ? 'Mit der Abnahme (§ 17 Abs. 8 VOB/B).' : 'Mit der Abnahme.']
  if (kind === 'anzahlung') return [0, 'Mit der Abnahme, wenn die Anzahlung verrechnet ist.']
  // All remaining kinds end up here. With an acceptance in March 2031, the security is due in
  // March 2033 under a VOB contract and in March 2036 under any other.
  return isVob(session, caseId)
    ? [24, '2 Jahre nach der Abnahme (§ 17 Abs. 8 VOB/B).']
    : [60, 'Mit dem Ende der Gewährleistung, 5 Jahre nach der Abnahme.']
}

function titleOf({ direction, kind, issuer }: StoredSecurity) {
  const what = direction === 'given' ? 'Bürgschaft zurückfordern' : 'Bürgschaft zurückgeben'
  // An empty issuer is dropped together with its comma, and the whole title is cut to 200
  // characters.
  return `${what}: ${[SECURITY_KIND_LABELS[kind], issuer].filter(Boolean).join(', ')}`.slice(0, 200)
}

/** What an acceptance on a day means for the security. */
export function returnAfter(session: Session, security: StoredSecurity, accepted: string) {
  // Goes by the rule alone and ignores a day entered by hand; returnDayOf checks for that one
  // first.
  const [months, rule] = ruleOf(session, security)
  return { due: monthsAfter(accepted, months), title: titleOf(security), rule }
}

function returnDayOf(session: Session, security: StoredSecurity): string | null {
  if (security.returnDue) return security.returnDue
  const acceptance = acceptances(session).get(security.caseId)
  return acceptance ? returnAfter(session, security, acceptance.date).due : null
}

function describeSecurity(session: Session, security: StoredSecurity): BauSecurity {
  // The stored returnDue is taken out separately because it has two uses: it tells whether the day
  // was entered by hand, and the day from returnDayOf replaces it in the answer.
  const { caseId: _caseId, deadlineId: _deadlineId, returnDue, ...rest } = security
  // A document in the trash is reported as null, though the security keeps its id.
  const document = documents(session).get(rest.documentId)
  return {
    ...rest,
    label: SECURITY_KIND_LABELS[rest.kind],
    returnDue: returnDayOf(session, security),
    returnRule: returnDue ? 'Termin von Hand eingetragen.' : ruleOf(session, security)[1],
    documentId: document && !document.trash ? document.id : null,
  }
}

export const describeSecurities = (session: Session, caseId: string) =>
  securities(session)
    .where('caseId', caseId)
    .map((security) => describeSecurity(session, security))

/** To be called whenever the day of return, or what is known of it, may have changed. */
export function keepReturnDeadline(session: Session, id: string) {
  const security = securities(session).require(id)
  // Reads the security afresh, so changes must be saved before this is called. The due date may be
  // null while no acceptance is known, and a returned security marks its deadline as done.
  const deadlineId = keepDeadline(session, security.deadlineId, {
    title: titleOf(security),
    caseId: security.caseId,
    kind: 'custom',
    dueDate: returnDayOf(session, security),
    status: security.returnedAt ? 'done' : 'open',
  })
  return securities(session).patch(id, { deadlineId })
}

export function addSecurity(
  session: Session,
  values: Pick<StoredSecurity, 'caseId' | 'kind' | 'direction' | 'issuer' | 'amount' | 'returnDue'>,
) {
  // The row has to exist before its deadline can be made, because keepReturnDeadline looks it up
  // by id and then writes the deadline's id back into it.
  const { id } = securities(session).add({ ...values, returnedAt: null, documentId: null, deadlineId: null })
  return keepReturnDeadline(session, id)
}

export function securityRoutes(api: Api) {
  api.get('/bau/projects/:id/securities', (c) => {
    const { id } = cases(c.var.session).require(c.req.param('id'))
    return c.json({ items: describeSecurities(c.var.session, id) })
  })

  api.post('/bau/projects/:id/securities', async (c) => {
    const { session } = c.var
    const { id: caseId } = cases(session).require(c.req.param('id'))
    const input = await readInput(c)
    const { amount = null } = input.values
    // Zero and a missing amount are fine; negative numbers and numeric strings are refused.
    if (amount !== null && !(typeof amount === 'number' && amount >= 0))
      throw invalid('amount', 'Der Betrag ist ungültig.')
    const values = {
      caseId,
      kind: input.oneOf('kind', KINDS),
      direction: input.oneOf('direction', ['given', 'received']),
      issuer: input.optionalText('issuer', { label: 'Der Bürge', max: 200 }) ?? '',
      amount,
      returnDue: input.date('returnDue'),
    }
    const security = logged(session, `Bürgschaft erfasst: ${SECURITY_KIND_LABELS[values.kind]}`, () =>
      addSecurity(session, values),
    )
    return c.json({ security: describeSecurity(session, security) }, 201)
  })

  api.patch('/bau/securities/:id', async (c) => {
    const { session } = c.var
    const { id, returnedAt } = securities(session).require(c.req.param('id'))
    const isReturned = (await readInput(c)).flag('returned')
    const security = logged(
      session,
      isReturned ? 'Bürgschaft zurückgegeben' : 'Bürgschaft wieder offen',
      () => {
        // Reporting the return twice keeps the first time stamp, and reopening clears it. The
        // patch comes first because the next call reads returnedAt to set the deadline's status.
        securities(session).patch(id, {
          returnedAt: isReturned ? (returnedAt ?? new Date().toISOString()) : null,
        })
        return keepReturnDeadline(session, id)
      },
    )
    return c.json({ security: describeSecurity(session, security) })
  })
}
