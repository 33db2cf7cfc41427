/*
 * Lets administrators list, start and close onboardings over HTTP, and gives the demo firm one of
 * its own. The handlers only read and check the input; starting, closing and describing are left
 * to the functions in onboardings. The demo goes the same way through startOnboarding and then
 * ticks off a task of the result, so it names folders and tasks as what has to come before it.
 */
import { addDays, todayIso } from '@vandrel/shared'
import { requireAdmin, type Subject } from '../core/subject'
import { readInput } from '../http/input'
import { invalid } from '../http/refusal'
import { tasks } from '../tasks/tasks'
import { closeOnboarding, describeOnboarding, onboardings, startOnboarding } from './onboardings'

export default {
  routes(api) {
    api.get('/onboardings', requireAdmin, (c) => {
      const { session } = c.var
      // Turned round, so the entry that list() gives last comes first in the answer.
      const items = onboardings(session).list().reverse()
      return c.json({ items: items.map((onboarding) => describeOnboarding(session, onboarding)) })
    })

    api.post('/onboardings', requireAdmin, async (c) => {
      const input = await readInput(c)
      const personName = input.text('personName', { label: 'Der Name', max: 120 })
      const startDate = input.date('startDate')
      // input.date can come back empty, and an onboarding can't start without its first day.
      if (!startDate) throw invalid('startDate', 'Der erste Arbeitstag fehlt.')
      const email = input.optionalText('email', { label: 'Die E-Mail-Adresse', max: 200 })
      const wantsLink = input.flag('uploadLink')
      return c.json(startOnboarding(c.var.session, { personName, startDate, email, wantsLink }), 201)
    })

    api.post('/onboardings/:id/close', requireAdmin, (c) =>
      c.json(closeOnboarding(c.var.session, c.req.param('id'))),
    )
  },

  demoAfter: ['folders', 'tasks'],
  addDemo({ admin }) {
    // Counted from today, so the first day lies 20 days ahead whenever the demo is built.
    const startDate = addDays(todayIso(), 20)
    const { onboarding } = startOnboarding(admin, {
      personName: 'Tom Wiegand',
      startDate,
      email: 'tom.wiegand@post.example',
      wantsLink: true,
    })
    // The onboarding is read again for its task ids; the `!` below counts on there being at least
    // one.
    const [first] = onboardings(admin).require(onboarding.id).taskIds
    tasks(admin).patch(first!, { status: 'done', closedAt: new Date().toISOString() })
  },
} satisfies Subject
