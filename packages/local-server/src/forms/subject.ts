import type { FormRecord } from '@vandrel/shared/wire/forms'
import { collectionRoutes, type Kept } from '../core/collection'
import { firmTable } from '../core/session'
import type { Subject } from '../core/subject'
import { needsAi } from '../http/refusal'
import { colleaguesOf } from '../people/colleagues'

type StoredForm = Kept & Pick<FormRecord, 'name' | 'description' | 'schema' | 'status'>

const forms = firmTable<StoredForm>('forms', { missing: 'Dieses Formular gibt es nicht mehr.' })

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
