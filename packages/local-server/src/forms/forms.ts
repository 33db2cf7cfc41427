import type { FormRecord } from '@vandrel/shared/wire/forms'
import type { Kept } from '../core/collection'
import { firmTable } from '../core/session'
import type { FromPack } from '../packs/packs'

type StoredForm = Kept & FromPack & Pick<FormRecord, 'name' | 'description' | 'schema' | 'status'>

export const forms = firmTable<StoredForm>('forms', { missing: 'Dieses Formular gibt es nicht mehr.' })
