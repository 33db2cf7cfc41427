import { post } from '../post'
import type { TableFile } from '@vandrel/shared/wire/figureCards'
import { usableRecord } from '../usableAnswer'

/** The server writes the spreadsheet from the cells as they are shown. */
export const exportTableXlsx = (title: string | undefined, columns: string[], rows: string[][]) =>
  post<TableFile>('/api/editor/table-xlsx', { ...(title && { title }), columns, rows }, 'same').then(
    usableRecord,
  )
