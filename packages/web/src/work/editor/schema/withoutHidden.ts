const isHidden = (element: Element) =>
  /display:\s*none|mso-hide:\s*all/i.test(element.getAttribute('style') ?? '')

/**
 * Spreadsheets and word processors also put on the clipboard what is hidden in them: beside the price, the customer would
 * read what the article has cost.
 */
export function withoutHidden(html: string): string {
  if (!/display:\s*none|mso-hide/i.test(html)) return html
  const page = new DOMParser().parseFromString(html, 'text/html')
  for (const table of page.querySelectorAll('table')) {
    const hiddenColumns = [...table.querySelectorAll('col')].flatMap((column) =>
      Array<boolean>(column.span).fill(isHidden(column)),
    )
    for (const { cells } of table.rows) {
      let column = 0
      for (const cell of [...cells]) {
        if (hiddenColumns[column] && cell.colSpan === 1) cell.remove()
        column += cell.colSpan
      }
    }
  }
  for (const element of page.querySelectorAll('[style]')) if (isHidden(element)) element.remove()
  return page.body.innerHTML
}
