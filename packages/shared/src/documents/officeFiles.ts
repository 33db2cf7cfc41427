export const DOCX_MIME = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document'
export const XLSX_MIME = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

/** A Word or Excel file: it is edited outside the app and comes back as a new version. */
export const isOfficeMime = (mime: string | null | undefined) => mime === DOCX_MIME || mime === XLSX_MIME
