/** A text as a field of a CSV file. One from a foreign paper must not run as a formula in the spreadsheet. */
export const csvTextField = (text: string) => `"${text.replace(/^[=+\-@\t\r]/, "'$&").replaceAll('"', '""')}"`

/** Finished fields as the text of a file that German spreadsheets open: with byte-order mark and semicolons. */
export const joinCsvFields = (rows: readonly (readonly string[])[]) =>
  `\uFEFF${rows.map((fields) => fields.join(';')).join('\r\n')}\r\n`
