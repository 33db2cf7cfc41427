/*
 * Keeps a firm's AI allowances and the requests for more, and works out what each person may use.
 * One record holds the rules and the values for single persons, while requests are records of
 * their own, tied to a month. monthlyOf finds the standing value, limitOf adds this month's
 * grants, and the quota, the admin view and the refusal build on these two. Null means no limit of
 * one's own and 0 means cut off, so the two must never be told apart by truthiness. Spending is
 * reported as 0 throughout, which leaves 0 as the only limit that blocks.
 */
import { AI_BUDGET_LIMITS, AI_WARN_PERCENTS, COMPLEX_ACCESS_LEVELS, todayIso } from '@vandrel/shared'
import type {
  AiBudgetAdmin,
  AiBudgetPolicy,
  AiBudgetRules,
  AiQuota,
  PersonAiLimits,
  PersonAiUsage,
  TierOffer,
} from '@vandrel/shared/wire/aiPlan'
import { everybody, firmTable, type Firm, type Session, ownerAndAdmins } from '../core/session'
import type { Demo } from '../core/subject'
import { accounts, isAdminRole, type Membership } from '../core/tenants'
import type { Input } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { colleaguesOf, findColleague } from '../people/colleagues'

/** What a firm gets each month: 5,000 requests. */
const POOL_EUR = 20

export const BY_RULE: TierOffer = { label: 'Feste Regeln', estimateEurPerAnswer: 0 }
export const NOTHING_SPENT = 'Auf diesem Rechner antwortet Pendro nach festen Regeln. Das kostet nichts.'
const CUT_OFF = 'Für Dich ist in diesem Monat kein KI-Kontingent vorgesehen.'

/**
 * A missing field follows DEFAULTS. For defaultPersonEur, a stored null is a choice too and
 * differs from a missing one.
 */
interface StoredBudget extends Partial<AiBudgetRules> {
  id: string
  /** What was set for single persons, by their ids. */
  people?: Record<string, PersonAiLimits>
}

/**
 * Requests do not expire by a change of status: one left open simply stops counting once its month
 * is over, because readers compare the month. The amount stays 0 until it is granted.
 */
interface StoredRequest {
  id: string
  userId: string
  note: string
  status: 'open' | 'granted' | 'refused'
  /** Holds for this month only. */
  month: string
  addEur: number
}

/** One record per firm, under the firm's id. */
const budgets = firmTable<StoredBudget>('aiBudget', { visibleTo: everybody })
const requests = firmTable<StoredRequest>('aiRequests', {
  missing: 'Diese Anfrage gibt es nicht mehr.',
  visibleTo: ownerAndAdmins,
})

const DEFAULTS: AiBudgetRules = {
  defaultPersonEur: null,
  limitMode: 'soft',
  warnPercent: 80,
  complexFor: 'everyone',
  autoComplex: false,
  showAnswerCost: false,
  splitEvenly: false,
}

const thisMonth = () => todayIso().slice(0, 7)

/** Budgets begin anew with the German month. */
function nextMonth(): string {
  // The text counts months from 1 and Date counts from 0, so the number passed on unchanged
  // already means the following month. For December, 12 rolls over to January of the next year.
  const [year = 0, month = 0] = thisMonth().split('-').map(Number)
  return new Date(year, month, 1).toISOString()
}

/**
 * Whether the firm set its own value is judged before the defaults are laid under it: afterwards a
 * chosen null and the default null look the same.
 */
function rulesOf(firm: Firm) {
  const { id: _id, people = {}, ...rules } = budgets(firm).get(firm.tenant.id) ?? { id: '' }
  return { people, rules: { ...DEFAULTS, ...rules }, hasOwnValue: rules.defaultPersonEur !== undefined }
}

const countActive = (firm: Firm) =>
  colleaguesOf(firm).filter(({ membership }) => takesPart(membership)).length
/**
 * The last day of access still counts. ISO days can be compared as text because their order is the
 * same.
 */
const takesPart = ({ role, accessUntil }: Membership) =>
  role !== 'guest' && (!accessUntil || accessUntil >= todayIso())

function policyOf(firm: Firm): AiBudgetPolicy {
  const { rules, hasOwnValue } = rulesOf(firm)
  return {
    ...rules,
    poolEur: POOL_EUR,
    personSource: hasOwnValue ? 'tenant' : 'server',
    activePeople: countActive(firm),
  }
}

/** Euros for each month; null shares the firm's. */
function monthlyOf(firm: Firm, { userId, role }: Pick<Membership, 'userId' | 'role'>): number | null {
  const { people, rules } = rulesOf(firm)
  // With four active people the 20 euros give 5 each. Guests are neither counted nor given a
  // share, and the lower bound of 1 prevents a division by zero.
  const share = rules.splitEvenly && role !== 'guest' ? POOL_EUR / Math.max(1, countActive(firm)) : null
  // A single value wins over the even share, and that over the default. With `??` a single 0
  // holds, while null passes on to the next.
  return people[userId]?.monthlyEur ?? share ?? rules.defaultPersonEur
}

/** Euros in this month, what was granted on request included; null shares the firm's. */
function limitOf(firm: Firm, member: Pick<Membership, 'userId' | 'role'>): number | null {
  const monthly = monthlyOf(firm, member)
  // Must come before the sum: null + 5 is 5 in JavaScript, so a grant would turn no limit into a
  // limit.
  if (monthly === null) return null
  const granted = requests(firm).list(
    (one) => one.userId === member.userId && one.month === thisMonth() && one.status === 'granted',
  )
  // A monthly 2 with 5 granted gives 7. Next month the grant no longer matches the month, and 2
  // holds again.
  return granted.reduce((sum, { addEur }) => sum + addEur, monthly)
}

function mayUseComplex(firm: Firm, { userId, role }: Pick<Membership, 'userId' | 'role'>): boolean {
  const { people, rules } = rulesOf(firm)
  const byRule = rules.complexFor === 'everyone' || (rules.complexFor === 'admins' && isAdminRole(role))
  // A single false holds against a rule that would allow it; only null or a missing value leaves
  // it to the rule.
  return people[userId]?.complexAllowed ?? byRule
}

const asMember = ({ account, role }: Session) => ({ userId: account.id, role })

/**
 * The sentence for whoever may not ask Pendro this month. Nothing is ever spent here, so only those without any
 * allowance are at their limit.
 */
export const allowanceRefusal = (session: Session) =>
  limitOf(session, asMember(session)) === 0 ? CUT_OFF : null

/**
 * The month is part of the test, so a request nobody decided last month doesn't stop a new one.
 */
const openRequestOf = (firm: Firm, userId: string) =>
  requests(firm).find((one) => one.userId === userId && one.status === 'open' && one.month === thisMonth())

/**
 * What the signed-in person sees of the allowance. canRequestMore needs a limit, no open request
 * this month and a role other than guest; askForMore relies on the same answer, so display and
 * route agree.
 */
export function quotaOf(session: Session): AiQuota {
  const { rules } = rulesOf(session)
  const limitEur = limitOf(session, asMember(session))
  // Since nothing is spent, the percentage follows from the limit alone: null gives null, 2 gives
  // 0, and 0 gives 100.
  const cutOff = limitEur === 0
  const openRequest = openRequestOf(session, session.account.id)
  const deciders = colleaguesOf(session).filter(({ membership }) => isAdminRole(membership.role))
  return {
    person: {
      spentEur: 0,
      limitEur,
      percent: limitEur === null ? null : cutOff ? 100 : 0,
      state: cutOff ? 'soft_exceeded' : 'ok',
    },
    company: { percent: null, state: 'ok' },
    warnPercent: rules.warnPercent,
    resetsAt: nextMonth(),
    blockedBy: cutOff ? 'person' : null,
    message: cutOff ? CUT_OFF : null,
    note: NOTHING_SPENT,
    admins: deciders.map(({ account }) => account.name),
    canRequestMore: limitEur !== null && !openRequest && session.role !== 'guest',
    openRequestId: openRequest?.id ?? null,
    fast: BY_RULE,
    complex: { ...BY_RULE, allowed: false, blockedReason: null },
    showAnswerCost: rules.showAnswerCost,
  }
}

export function budgetOf(firm: Firm): AiBudgetAdmin {
  const { people } = rulesOf(firm)
  return {
    policy: policyOf(firm),
    company: { spentEur: 0, limitEur: POOL_EUR, percent: 0, byTier: { fast: 0, complex: 0 } },
    people: colleaguesOf(firm).map(({ account, membership }): PersonAiUsage => {
      // Includes this month's grants and serves only the percentage. Someone with a monthly 0 and
      // 5 granted is listed with 0 euros but at 0 percent.
      const limitEur = limitOf(firm, membership)
      // Missing for people without single values. The sources below test with `== null`, so a
      // single 0 still counts as set for the person.
      const own = people[account.id]
      return {
        userId: account.id,
        name: account.name,
        role: membership.role,
        answers: 0,
        spentEur: 0,
        // Without what was granted: administrators change this value, and it holds for every month.
        limitEur: monthlyOf(firm, membership),
        limitSource: own?.monthlyEur == null ? 'tenant' : 'person',
        percent: limitEur === null ? null : limitEur === 0 ? 100 : 0,
        complexAllowed: mayUseComplex(firm, membership),
        complexSource: own?.complexAllowed == null ? 'tenant' : 'person',
      }
    }),
    requests: requests(firm)
      .list(({ month }) => month === thisMonth())
      .map(({ id, userId, note, status }) => {
        // A request outlives its account, so the name needs a substitute.
        const name = accounts(firm.server).get(userId)?.name ?? 'Nicht mehr im Team'
        return { id, name, note, status }
      }),
    history: [],
    rate: { usdEur: 0.92, note: 'fester Kurs dieses Servers' },
    priceVersion: 'ohne KI',
    resetsAt: nextMonth(),
  }
}

/**
 * Merges at the top level only: whoever passes `people` replaces the whole map and must carry over
 * the entries that should stay.
 */
function keep(firm: Firm, changes: Partial<StoredBudget>) {
  const { id } = firm.tenant
  budgets(firm).put({ ...budgets(firm).get(id), ...changes, id })
}

/**
 * Stores only what was sent, and only after all of it has been read, so one invalid field changes
 * nothing. A default sent as null is kept as the firm's own choice.
 */
export function changeRules(firm: Firm, input: Input) {
  const changes: Partial<AiBudgetRules> = {}
  if (input.has('defaultPersonEur')) changes.defaultPersonEur = readEuros(input, 'defaultPersonEur')
  if (input.has('limitMode')) changes.limitMode = input.oneOf('limitMode', ['soft', 'hard'])
  if (input.has('warnPercent')) changes.warnPercent = readWarnPercent(input)
  if (input.has('complexFor')) changes.complexFor = input.oneOf('complexFor', COMPLEX_ACCESS_LEVELS)
  for (const name of ['autoComplex', 'showAnswerCost', 'splitEvenly'] as const) {
    if (input.has(name)) changes[name] = input.flag(name)
  }
  keep(firm, changes)
}

/** Takes the place of every single value, and of the even split. */
export function setEveryone(firm: Firm, input: Input) {
  const { people } = rulesOf(firm)
  // Only the euros are cleared; what was set for a person about complex answers stays.
  const remaining = Object.entries(people).map(([userId, own]) => [userId, { ...own, monthlyEur: null }])
  keep(firm, {
    defaultPersonEur: readEuros(input, 'monthlyEur'),
    splitEvenly: false,
    people: Object.fromEntries(remaining),
  })
}

/**
 * Sets both values at once: a field left out of the body becomes null and clears what was set
 * before.
 */
export function setPerson(firm: Firm, userId: string, input: Input) {
  const { account } = findColleague(firm, userId)
  const limits: PersonAiLimits = {
    monthlyEur: readEuros(input, 'monthlyEur'),
    complexAllowed: input.values.complexAllowed == null ? null : input.flag('complexAllowed'),
  }
  // The other people's entries are spread in first, because keep would otherwise drop them.
  keep(firm, { people: { ...rulesOf(firm).people, [account.id]: limits } })
}

export function askForMore(session: Session, input: Input) {
  const { id: userId, name } = session.account
  // Refuses guests and people without a limit as well as those with an open request this month.
  if (!quotaOf(session).canRequestMore) {
    throw new Refusal(409, 'nothing_to_ask', 'Du hast schon gefragt, oder Dein Kontingent hat keine Grenze.')
  }
  const note = input.optionalText('note', { label: 'Die Nachricht', max: 500 }) ?? ''
  requests(session).add({ userId, note, status: 'open', month: thisMonth(), addEur: 0 })
  for (const { account, membership } of colleaguesOf(session)) {
    // An administrator can be the one who asks, and is then not notified of the own request.
    if (!isAdminRole(membership.role) || account.id === userId) continue
    notify(session, account.id, {
      kind: 'approval',
      title: `${name} bittet um mehr KI-Kontingent`,
      href: '/einstellungen/ki-abo',
    })
  }
}

export function decideRequest(firm: Firm, id: string, input: Input) {
  const { userId, status } = requests(firm).require(id)
  // Checked first, so that a second decision neither changes the amount nor sends another notice.
  if (status !== 'open') throw new Refusal(409, 'decided', 'Diese Anfrage ist schon entschieden.')
  const isGranted = input.flag('grant')
  const addEur = isGranted ? readEuros(input, 'addEur') : 0
  // Catches both a missing amount and 0. The request stays open, so the decision can be sent
  // again.
  if (isGranted && !addEur) throw invalid('addEur', 'Der Betrag fehlt.')
  requests(firm).patch(id, { status: isGranted ? 'granted' : 'refused', addEur: addEur ?? 0 })
  notify(firm, userId, {
    kind: 'info',
    title: isGranted ? 'Du hast mehr KI-Kontingent für diesen Monat' : 'Mehr KI-Kontingent wurde abgelehnt',
    href: '/einstellungen/ki',
  })
}

/** A colleague with an allowance of his own, who would like more. */
export function addDemoBudget({ owner, member }: Demo) {
  const userId = member.account.id
  keep(owner, { people: { [userId]: { monthlyEur: 2, complexAllowed: null } } })
  const note = 'Ich schreibe diese Woche die Angebote für die Küche Hofer.'
  // Leaves the demo member with an open request, so asking again is refused until someone decides
  // it.
  requests(owner).add({ userId, note, status: 'open', month: thisMonth(), addEur: 0 })
}

/**
 * Missing and null both come back as null, and what that means is left to the caller. Both ends of
 * the range are allowed. The range test is negated as a whole so that NaN, which fails both
 * comparisons, is refused too.
 */
function readEuros(input: Input, name: string): number | null {
  const value = input.values[name] ?? null
  if (value === null) return null
  if (typeof value !== 'number' || !(value >= 0 && value <= AI_BUDGET_LIMITS.maxPersonEur)) {
    throw invalid(name, 'Der Betrag ist ungültig.')
  }
  return value
}

function readWarnPercent(input: Input): AiBudgetRules['warnPercent'] {
  // Compared strictly, so a threshold sent as text is refused.
  const percent = AI_WARN_PERCENTS.find((one) => one === input.values.warnPercent)
  if (!percent) throw invalid('warnPercent', 'Diese Schwelle gibt es nicht.')
  return percent
}
