/*
 * Serves the list of automations, the switch that pauses them all, the templates and the settings
 * for automatic starts. Handlers that change something write first and then answer with the state
 * read anew, so the client gets what is now stored. Pausing and resuming share one function, which
 * also starts what was missed in between.
 */
import type { AutomationTemplate } from '@vandrel/shared/wire/automations'
import type { WorkflowAutoStart } from '@vandrel/shared/wire/conversations'
import { newlyKept } from '../core/collection'
import type { Session } from '../core/session'
import { requireAdmin, type Call, type Subject } from '../core/subject'
import { isAdminRole } from '../core/tenants'
import { readInput } from '../http/input'
import { forbidden, notFound } from '../http/refusal'
import { describeWorkflow } from '../workflows/describeWorkflow'
import { startMissed } from '../workflows/runs'
import { workflows } from '../workflows/workflows'
import { overviewOf } from './overview'
import { automationSettings, changeAutomationSettings } from './settings'
import { TEMPLATES } from './templates'

/** What runs by itself, seen together. */
export default {
  routes(api) {
    api.get('/automations', (c) => c.json(overviewOf(c.var.session)))
    api.post('/automations/pause', requireAdmin, (c) => setPaused(c, true))
    api.post('/automations/resume', requireAdmin, (c) => setPaused(c, false))

    api.get('/automations/templates', (c) =>
      c.json(
        Object.entries(TEMPLATES).map(([id, { name, description }]): AutomationTemplate => ({
          id,
          name,
          description,
        })),
      ),
    )
    api.post('/automations/templates/:id', (c) => {
      const { session } = c.var
      const id = c.req.param('id')
      // Own keys only: an id such as "constructor" would otherwise find something inherited from
      // Object and pass for a template.
      const template = Object.hasOwn(TEMPLATES, id) ? TEMPLATES[id] : undefined
      if (!template) throw notFound('Diese Vorlage gibt es nicht.')
      // Spread order matters: `enabled: false` comes after the template, so a new workflow starts
      // switched off whatever the template says.
      const workflow = workflows(session).add({ ...template, enabled: false, ...newlyKept() })
      return c.json(describeWorkflow(workflow, session), 201)
    })

    api.get('/chat/workflow-autostart', (c) => c.json(autoStartOf(c.var.session)))
    api.put('/chat/workflow-autostart', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const own = session.account.id
      if (input.has('company')) {
        // Thrown before anything is written, so a member who sends both fields changes neither.
        if (!isAdminRole(session.role)) throw forbidden()
        changeAutomationSettings(session, { autoStart: input.flag('company') })
      }
      if (input.has('optedOut')) {
        // The own id is taken out first and then added again if wanted, so opting out twice leaves
        // it in the list once.
        const others = automationSettings(session).optedOut.filter((id) => id !== own)
        changeAutomationSettings(session, { optedOut: input.flag('optedOut') ? [...others, own] : others })
      }
      return c.json(autoStartOf(session))
    })
  },
} satisfies Subject

function setPaused(c: Call, paused: boolean) {
  const { session } = c.var
  // Read before the change below, which sets it to null on resuming; startMissed needs the old
  // time.
  const { pausedAt } = automationSettings(session)
  const now = new Date().toISOString()
  // A second pause keeps the time of the first, so that resuming covers the whole gap. The
  // settings are written before startMissed, which thus runs when the pause is already over.
  changeAutomationSettings(session, { paused, pausedAt: paused ? (pausedAt ?? now) : null })
  if (!paused && pausedAt) startMissed(session, pausedAt)
  return c.json(overviewOf(session))
}

function autoStartOf(session: Session): WorkflowAutoStart {
  const { autoStart, optedOut } = automationSettings(session)
  return {
    canManage: isAdminRole(session.role),
    company: autoStart,
    optedOut: optedOut.includes(session.account.id),
  }
}
