/*
 * Registers the HTTP routes for forms and hands each request on to the module that does the work.
 * Creating, listing and editing come from the generic collection routes, with a check of the
 * schema running in front of them. A filled-in form goes through `takeSubmission`, which files it
 * as a paper. The sender's federal state is looked up here, because working days depend on its
 * holidays.
 */
import { countWorkdays, federalStateName, todayIso } from '@vandrel/shared'
import type { FormDraft, FormRecord, FormSubmissionAnswer } from '@vandrel/shared/wire/forms'
import { stateOf } from '../absences/rules'
import { collectionRoutes } from '../core/collection'
import type { Subject } from '../core/subject'
import { Input, readInput } from '../http/input'
import { invalid, needsAi } from '../http/refusal'
import { colleaguesOf, isKnownTo } from '../people/colleagues'
import { addDemoForms } from './demoForms'
import { describeForm, forms, isUsableSchema } from './forms'
import { prefillOf } from './prefill'
import { publicFormRoutes, publishingRoutes } from './publicForms'
import { takeSubmission } from './submit'
import { templateFor } from './templateFor'

export default {
  openRoutes: publicFormRoutes,

  routes(api) {
    // Registered before the collection routes so that an unusable schema is refused before
    // anything is stored. A change that doesn't mention `schema`, such as a new name, passes
    // straight through.
    api.on(['POST', 'PATCH', 'PUT'], ['/forms', '/forms/:id'], async (c, next) => {
      const input = await readInput(c)
      if (input.has('schema') && !isUsableSchema(input.part('schema').values)) {
        throw invalid('schema', 'Dieses Formular ist nicht vollständig.')
      }
      await next()
    })
    collectionRoutes(api, '/forms', {
      table: forms,
      defaults: { name: '', description: '', schema: {} as FormRecord['schema'], status: 'active' },
      describe: (row, session) => describeForm(session, row),
    })
    publishingRoutes(api)

    api.get('/forms/people', (c) =>
      c.json(
        colleaguesOf(c.var.session)
          .filter(isKnownTo(c.var.session))
          .map(({ account: { id, name }, membership: { role } }) => ({
            id,
            name,
            role,
          })),
      ),
    )

    api.get('/forms/workdays', (c) => {
      const query = new Input(c.req.query())
      // A missing bound becomes today, so a half-filled range can still be counted.
      const [from, to] = [query.date('from') ?? todayIso(), query.date('to') ?? todayIso()]
      const state = stateOf(c.var.session)
      return c.json({ workdays: countWorkdays(from, to, state), stateName: federalStateName(state) })
    })

    api.get('/forms/:id/prefill', (c) => {
      const { session } = c.var
      const { schema } = forms(session).require(c.req.param('id'))
      return c.json(prefillOf(session, schema, c.req.query('caseId')))
    })

    // A repeated sending gets the same 201 and the same kind of answer as the first: `isRepeated`
    // isn't passed on to the client.
    api.post('/forms/:id/submissions', async (c) => {
      const { session } = c.var
      const form = forms(session).require(c.req.param('id'))
      const sender = { session, state: stateOf(session) }
      const { document, task } = await takeSubmission(sender, form, await readInput(c))
      return c.json({ document, task } satisfies FormSubmissionAnswer, 201)
    })

    // Works without AI: the sentence is compared with the titles of the ready-made forms. If no
    // title shares a long enough word with it, the answer is the one for missing AI, not an empty
    // draft.
    api.post('/forms/generate', async (c) => {
      const sentence = (await readInput(c)).text('prompt', { label: 'Die Beschreibung', max: 2000 })
      const template = await templateFor(sentence)
      if (!template) return needsAi()
      const draft: FormDraft = {
        schema: template,
        explanation: 'Ohne KI nehme ich die Vorlage, deren Name am besten passt.',
      }
      return c.json(draft)
    })
    api.post('/forms/from-document', needsAi)
  },

  demoAfter: ['cases', 'documents', 'notifications', 'shareLinks', 'tasks'],
  addDemo: addDemoForms,
} satisfies Subject
