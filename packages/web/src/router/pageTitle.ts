/** The title of the shown screen in the browser's tab and history. */
export function setPageTitle(title?: string | null) {
  document.title = title ? `${title} – Vandrel` : 'Vandrel'
}
