/*
 * Lets the user keep mail rules, try them out and run them. Saved and tried rules are read by the
 * same `readRule` and judged by the same `objection`, so a trial follows the conditions of a real
 * run. The trial only reports, while the sync passes the work to `applyRules`, which files.
 */
import type { MailRuleTestResult, MailSyncResult } from '@vandrel/shared/wire/mail'
import type { Api } from '../core/subject'
import { readInput } from '../http/input'
import { mailRules, mails, requireMailbox } from './mailbox'
import { applyRules, objection, readRule, rulesOf } from './rules'

const TESTED_MAILS = 25

export function ruleRoutes(api: Api) {
  api.get('/mail/rules', (c) => c.json(rulesOf(c.var.session)))

  api.post('/mail/rules', async (c) => {
    const body = readRule(await readInput(c))
    // A new rule goes last and so has the least say. The 0 covers an empty list: the first rule
    // gets 1, and after 1 and 4 comes 5.
    const position = 1 + Math.max(0, ...rulesOf(c.var.session).map((rule) => rule.position))
    return c.json(mailRules(c.var.session).add({ ...body, matchCount: 0, position }), 201)
  })

  api.patch('/mail/rules/:id', async (c) => {
    const input = await readInput(c)
    const { id } = mailRules(c.var.session).require(c.req.param('id'))
    // A body with a name is read as a complete rule, and fields left out are not kept from the old
    // one. Without a name only the switch is changed.
    const changes = input.has('name') ? readRule(input) : { enabled: input.flag('enabled') }
    return c.json(mailRules(c.var.session).patch(id, changes))
  })

  api.delete('/mail/rules/:id', (c) => {
    const { id } = mailRules(c.var.session).require(c.req.param('id'))
    mailRules(c.var.session).remove(id)
    return c.body(null, 204)
  })

  /** Tries a rule that isn't saved yet, or else all enabled ones, on the newest mails. */
  api.post('/mail/rules/test', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    requireMailbox(session)
    const draft = input.has('rule') ? readRule(input.part('rule')) : null
    const rules = draft ? [draft] : rulesOf(session).filter(({ enabled }) => enabled)
    const newest = mails(session)
      .list()
      .toSorted((one, other) => other.receivedAt.localeCompare(one.receivedAt))
      .slice(0, TESTED_MAILS)
    const items = newest.map((mail) => {
      // The first rule without an objection wins, as in `applyRules`.
      const rule = rules.find((one) => objection(one, mail) === null)
      // Only a draft can give its own objection. Several saved rules may each fail for a different
      // reason, so they share one general sentence.
      const reason = rule
        ? 'würde abgelegt'
        : ((draft && objection(draft, mail)) ?? 'keine eingeschaltete Regel passt')
      const { subject, from, receivedAt } = mail
      return {
        subject,
        from: from.name || from.address,
        receivedAt,
        ruleName: rule?.name ?? '',
        isDraftRule: !!draft && !!rule,
        reason,
      }
    })
    // Mails without a matching rule carry an empty `ruleName`, which is what sets them apart here.
    const hits = items.filter(({ ruleName }) => ruleName).length
    const note = `${hits} von ${items.length} Mails würden abgelegt. Das war nur eine Probe.`
    return c.json({ note, items } satisfies MailRuleTestResult)
  })

  api.post('/mail/sync', (c) => c.json(applyRules(c.var.session) satisfies MailSyncResult))
}
