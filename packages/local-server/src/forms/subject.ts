import type { FormRecord } from '@vandrel/shared/wire/forms'
import { collectionRoutes } from '../core/collection'
import type { Subject } from '../core/subject'
import { needsAi } from '../http/refusal'
import { colleaguesOf } from '../people/colleagues'
import { forms } from './forms'

export default {
  routes(api) {
    collectionRoutes(api, '/forms', {
      table: forms,
      defaults: { name: '', description: '', schema: {} as FormRecord['schema'], status: 'active' },
      describe: (row): FormRecord => ({ ...row, submissions: 0 }),
    })
    api.get('/forms/people', (c) =>
      c.json(
        colleaguesOf(c.var.session).map(({ account: { id, name }, membership: { role } }) => ({
          id,
          name,
          role,
        })),
      ),
    )
    api.post('/forms/generate', needsAi)
    api.post('/forms/from-document', needsAi)
  },
} satisfies Subject
