/*
 * Serves the page that parents open by a link: it shows the rounds that concern their child, takes
 * their answers and lets them report the child sick. Each route first turns the token into a firm
 * and a child by pageOf and then works with these two only, so an id in the path can't lead to
 * another firm. Answers are stored with the round, sick notes as entries in the child's record,
 * and carers are told of a new sick note.
 */
import { formatIsoDate } from '@vandrel/shared'
import type { ParentPageView } from '@vandrel/shared/wire/persons'
import { brandingOf } from '../branding/branding'
import type { Server } from '../core/server'
import type { Firm } from '../core/session'
import type { OpenApi } from '../core/subject'
import { readInput } from '../http/input'
import { invalid, notFound, Refusal } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { appliedPacks } from '../packs/packs'
import { carersOf } from './carers'
import { childBehind } from './parentLinks'
import { entriesOf, recordEntries, type StoredPerson } from './records'
import { letterIn } from './roundMails'
import { answerOf, concerns, newestFirst, returnRounds, setAnswer } from './rounds'

const NAME = { label: 'Dein Name', max: 120 }

function describePage(firm: Firm, child: StoredPerson): ParentPageView {
  const branding = brandingOf(firm)
  // Answered or not, each keeps its place: another button must not slide under the parent's finger.
  const rounds = returnRounds(firm)
    .sorted(newestFirst)
    .filter((round) => concerns(round, child))
  // Name and answer state are all that is told of the child; the record's entries stay out.
  return {
    org: branding.name ?? firm.tenant.name,
    child: child.name,
    items: rounds.map((round) => {
      const { id, kind, title, dueDate, amount } = round
      // The first guardian's language decides which text is shown, also if others open the same
      // link.
      const text = letterIn(round, child.guardians[0]?.lang)
      return { id, kind, title, text, dueDate, amount, status: answerOf(round, child).status }
    }),
    canReportSick: true,
    branding,
  }
}

/** What parents may ask by the link of their child, without an account. It leads to that child alone. */
export function parentRoutes(api: OpenApi, server: Server) {
  function pageOf(token: string) {
    const page = childBehind(server, token)
    // A link stops working as soon as the firm no longer has this pack, with the same 404 as for a
    // wrong token.
    if (!appliedPacks(page.firm).get('schule')) throw notFound()
    return page
  }

  api.get('/eltern/:token', (c) => {
    const { firm, child } = pageOf(c.req.param('token'))
    // The page names a child, so browsers and proxies must not keep a copy, and a reload shows the
    // latest answers.
    c.header('Cache-Control', 'no-store')
    return c.json(describePage(firm, child))
  })

  api.post('/eltern/:token/antwort/:itemId', async (c) => {
    // The body is awaited first. Nothing is awaited between the check of the former answer and
    // setAnswer, so no other request can slip in between.
    const input = await readInput(c)
    const { firm, child } = pageOf(c.req.param('token'))
    const round = returnRounds(firm).require(c.req.param('itemId'))
    // The round exists in the firm, but may be for another group; to these parents it is as if it
    // didn't.
    if (!concerns(round, child)) throw notFound()
    const isConsent = round.kind === 'einverstaendnis'
    // Only consent can be refused. Other rounds, also those about money, can merely be marked as
    // read here.
    const status = input.oneOf('answer', isConsent ? ['zugestimmt', 'abgelehnt'] : ['gelesen'])
    const answeredBy = input.text('name', NAME)
    const former = answerOf(round, child).status
    // The other parent may have been faster. The same answer again is that of a lost reply.
    if (former !== 'offen' && former !== status)
      throw new Refusal(409, 'answered', 'Darauf wurde schon geantwortet. Lade die Seite neu.')
    // A repeated answer changes nothing, so the name given first stays, and the parent still gets
    // the page as usual.
    if (former === 'offen') setAnswer(firm, round, child, { status, answeredBy, via: 'link' })
    return c.json(describePage(firm, child))
  })

  api.post('/eltern/:token/krank', async (c) => {
    const input = await readInput(c)
    const { firm, child } = pageOf(c.req.param('token'))
    const [date, validUntil] = [input.date('from'), input.date('to')]
    // ISO days compare as text. One day alone is allowed, with both dates equal.
    if (!date || !validUntil || validUntil < date) throw invalid('from', 'Der Zeitraum ist ungültig.')
    const reportedBy = input.text('name', NAME)
    // Sending the same period twice, say after a lost reply, makes neither a second entry nor a
    // second round of notices. Periods that merely overlap are both kept.
    const isKnown = entriesOf(firm, child).some(
      (entry) => entry.kind === 'fehlzeit' && entry.date === date && entry.validUntil === validUntil,
    )
    if (!isKnown) {
      recordEntries(firm).add({
        recordId: child.id,
        kind: 'fehlzeit',
        date,
        title: 'Krank gemeldet',
        note: `Von ${reportedBy} über den Eltern-Link`,
        validUntil,
        amount: null,
        status: 'entschuldigt',
        documentId: null,
        data: {},
        deadlineId: null,
        photoMime: null,
        createdBy: reportedBy,
        createdAt: new Date().toISOString(),
      })
      // The Set lets a single day appear once instead of as "02.02.2026 bis 02.02.2026".
      const days = [...new Set([date, validUntil])].map(formatIsoDate).join(' bis ')
      const body = [child.group, days].filter(Boolean).join(' · ')
      for (const userId of carersOf(firm, child.group))
        notify(firm, userId, {
          kind: 'info',
          title: `${child.name} ist krank gemeldet`,
          body,
          href: '/akten',
        })
    }
    // The same reply for a new and for a known report, so that a repeated one looks like a
    // success.
    return c.body(null, 204)
  })
}
