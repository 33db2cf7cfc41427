import { post } from '../post'
import type { SchoolYearImport, SchoolYearPreview } from '@vandrel/shared/wire/persons'
import { usablePage } from '../usableAnswer'

export const schoolYearApi = {
  /** Only shows what would become deadlines until `apply` is set. */
  import: (body: SchoolYearImport) =>
    post<SchoolYearPreview>('/api/schule/schuljahr/import', body, 'same').then(usablePage),
}
