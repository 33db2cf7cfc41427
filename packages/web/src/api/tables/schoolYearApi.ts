import type { SchoolYearImport, SchoolYearPreview } from '@vandrel/shared/wire/persons'
import { apiRequest } from '../client'
import { usablePage } from '../usableAnswer'

export const schoolYearApi = {
  /** Only shows what would become deadlines until `apply` is set. */
  import: (body: SchoolYearImport) =>
    apiRequest<SchoolYearPreview>('POST', '/api/schule/schuljahr/import', { body }).then(usablePage),
}
