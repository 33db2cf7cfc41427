import type { TableFile } from '@vandrel/shared/wire/figureCards'
import { apiRequest } from '../client'
import { usableRecord } from '../usableAnswer'

/** The server writes the spreadsheet from the cells as they are shown. */
export const exportTableXlsx = (title: string | undefined, columns: string[], rows: string[][]) =>
  apiRequest<TableFile>('POST', '/api/editor/table-xlsx', {
    body: { ...(title && { title }), columns, rows },
  }).then(usableRecord)
