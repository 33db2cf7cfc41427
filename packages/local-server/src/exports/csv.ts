export type Cell = string | number | null | undefined

/** As German spreadsheets read it. A text from a paper must not become a formula there. */
export function csv(rows: Cell[][]): Buffer {
  const cell = (value: Cell) =>
    typeof value === 'number'
      ? value.toFixed(2).replace('.', ',')
      : `"${(value ?? '').replace(/^[=+\-@\t\r]/, "'$&").replaceAll('"', '""')}"`
  return Buffer.from(`\uFEFF${rows.map((row) => row.map(cell).join(';')).join('\r\n')}\r\n`)
}
