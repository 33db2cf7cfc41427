const isHidden = (element: Element) =>
  /display:\s*none|mso-hide:\s*all/i.test(element.getAttribute('style') ?? '')

const COMMENTS = '.MsoCommentReference, [style*="mso-element:comment"]'

/** Takes the cells of hidden columns away. What spans several columns or rows only spans those that are left. */
function removeHiddenCells(table: HTMLTableElement) {
  const hiddenColumns = [...table.querySelectorAll('col')].flatMap((column) =>
    Array<boolean>(column.span).fill(isHidden(column)),
  )
  const rows = [...table.rows]
  const taken = rows.map(() => new Set<number>())
  rows.forEach((row, at) => {
    for (const cell of [...row.cells]) {
      const below = rows.slice(at, at + cell.rowSpan)
      let column = 0
      while (taken[at]!.has(column)) column++
      const columns = Array.from({ length: cell.colSpan }, () => column++)
      below.forEach((_row, down) => columns.forEach((one) => taken[at + down]!.add(one)))
      cell.colSpan = columns.filter((one) => !hiddenColumns[one]).length
      cell.rowSpan = below.filter((one) => !isHidden(one)).length
      if (columns.every((one) => hiddenColumns[one])) cell.remove()
    }
  })
}

/**
 * Spreadsheets and word processors also put on the clipboard what is hidden in them: beside the price, the customer would
 * read what the article has cost, and the court what a colleague thinks of the case.
 */
export function withoutHidden(html: string): string {
  if (!/display:\s*none|mso-hide|MsoComment/i.test(html)) return html
  const page = new DOMParser().parseFromString(html, 'text/html')
  page.querySelectorAll(COMMENTS).forEach((element) => element.remove())
  page.querySelectorAll('table').forEach(removeHiddenCells)
  for (const element of page.querySelectorAll('[style]')) if (isHidden(element)) element.remove()
  return page.body.innerHTML
}
