/*
 * Serves the rounds in which parents are asked for consent, a receipt or money: listing, creating,
 * ticking off and previewing mails. Rounds are read and stored through returnRounds with the
 * session, and what goes back is built by describeRound or previewMails. The pack check is
 * registered ahead of the routes, as Hono runs handlers in that order. A tick reads the former
 * answer before setAnswer replaces it.
 */
import { isRecord, RETURN_KINDS, type ReturnKind } from '@vandrel/shared'
import type { Api } from '../core/subject'
import { readInput, type Input } from '../http/input'
import { invalid, notFound, notHere, Refusal } from '../http/refusal'
import { requirePack } from '../packs/packs'
import { persons } from './records'
import { previewMails } from './roundMails'
import {
  ANSWERS,
  concerns,
  describeItem,
  describeRound,
  newestFirst,
  returnRounds,
  setAnswer,
} from './rounds'

const LONGEST_LETTER = 10_000
const KINDS = Object.keys(RETURN_KINDS) as ReturnKind[]

/** What a day-care asks the parents of its children for. */
export function roundRoutes(api: Api) {
  api.use('/akten/ruecklaeufe/*', requirePack('schule'))

  api.get('/akten/ruecklaeufe', (c) => {
    const { session } = c.var
    const rounds = returnRounds(session).sorted(newestFirst)
    return c.json({ items: rounds.map((round) => describeRound(session, round)) })
  })

  api.post('/akten/ruecklaeufe', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const round = returnRounds(session).add({
      kind: input.oneOf('kind', KINDS),
      title: input.text('title', { label: 'Der Titel', max: 200 }),
      text: input.optionalText('text', { label: 'Der Brief', max: LONGEST_LETTER }) ?? '',
      dueDate: input.date('dueDate'),
      amount: readAmount(input),
      group: input.optionalText('group', { label: 'Die Gruppe', max: 120 }),
      translations: readTranslations(input),
      createdAt: new Date().toISOString(),
      answers: {},
    })
    return c.json(describeRound(session, round), 201)
  })

  api.post('/akten/ruecklaeufe/:id/abhaken', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const round = returnRounds(session).require(c.req.param('id'))
    const child = persons(session).require(input.text('akteId'))
    // A child outside the round's group, or one that came after its day, is answered as not found.
    if (child.kind !== 'kind' || !concerns(round, child)) throw notFound()
    const status = input.oneOf('status', ['offen', ...ANSWERS[round.kind]])
    // describeItem shows a money letter that the parents have only read as offen, so staff can
    // still tick it as bezahlt. With the stored gelesen here, the check below would refuse that
    // with 409.
    const former = describeItem(round, child)
    // A tick on a page from before must not turn the parents' "no" into a "yes".
    if (former.via === 'link' && ![former.status, status].includes('offen') && former.status !== status)
      throw new Refusal(409, 'answered', 'Die Eltern haben inzwischen geantwortet. Lade die Seite neu.')
    // Going back to offen drops the name, and via becomes null with each tick, so the next tick
    // passes the check above.
    const answeredBy = status === 'offen' ? null : session.account.name
    return c.json(describeRound(session, setAnswer(session, round, child, { status, answeredBy, via: null })))
  })

  api.post('/akten/ruecklaeufe/:id/mails', async (c) => {
    const input = await readInput(c)
    const round = returnRounds(c.var.session).require(c.req.param('id'))
    if (input.values.confirm === true) throw notHere('Dieser Server verschickt keine Mails.')
    const { origin } = new URL(c.req.url)
    return c.json(previewMails(c.var.session, round, { onlyOpen: input.values.onlyOpen === true, origin }))
  })
}

/**
 * A missing amount and null both mean none, while 0 stays an amount. Rounding goes to whole cents:
 * 4.999 becomes 499.9, then 500, then 5.
 */
function readAmount({ values: { amount = null } }: Input): number | null {
  if (amount === null) return null
  if (typeof amount !== 'number' || amount < 0) throw invalid('amount', 'Der Betrag ist ungültig.')
  return Math.round(amount * 100) / 100
}

/**
 * What isn't a record becomes [null], which fails the string test, so one check refuses a wrong
 * shape as well as an overlong letter.
 */
function readTranslations({ values: { translations = {} } }: Input): Record<string, string> {
  const letters = isRecord(translations) ? Object.values(translations) : [null]
  if (!letters.every((letter) => typeof letter === 'string' && letter.length <= LONGEST_LETTER))
    throw invalid('translations', 'Die Übersetzung ist ungültig.')
  return translations as Record<string, string>
}
