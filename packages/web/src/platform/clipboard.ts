/** Puts a text on the clipboard and says whether it arrived there. */
export const copyText = async (text: string): Promise<boolean> =>
  (await writeClipboard(text)) || copySelection(text)

async function writeClipboard(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    return false // not offered on this page, or refused
  }
}

/** The old way, which also works where the clipboard is closed to pages. */
function copySelection(text: string): boolean {
  const focused = document.activeElement
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true
  field.style.cssText = 'position: fixed; top: 0; opacity: 0'
  // In an open dialog the rest of the page can't be selected.
  const host = focused?.closest('dialog, [role=dialog]') ?? document.body
  host.append(field)
  try {
    field.focus({ preventScroll: true })
    field.select()
    return document.execCommand('copy')
  } catch {
    return false
  } finally {
    field.remove()
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true })
  }
}

/** Spreadsheets and notebooks add a picture of what is copied to its words; a copied picture brings nothing but itself. */
export function holdsText(data: DataTransfer | null): boolean {
  const { body } = new DOMParser().parseFromString(data?.getData('text/html') ?? '', 'text/html')
  for (const style of body.querySelectorAll('style')) style.remove()
  return body.textContent.trim() !== ''
}
