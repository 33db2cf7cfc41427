const LAYOUT_MS = 50
/** Some browsers return from `print()` before they have read the page. */
const KEEP_FRAME_MS = 1000

/** Opens the platform's print dialog for a page of its own, so that nothing of the app gets onto the paper. */
export function printHtml(html: string): void {
  const frame = document.createElement('iframe')
  frame.setAttribute('aria-hidden', 'true')
  frame.style.cssText = 'position: fixed; right: 0; bottom: 0; width: 0; height: 0; border: 0'
  document.body.append(frame)

  const { contentDocument: page, contentWindow: view } = frame
  if (!page || !view) return frame.remove()
  page.open()
  page.write(html)
  page.close()

  const print = () => {
    const focused = document.activeElement
    const tabTitle = document.title
    document.title = page.title // browsers print the tab's above each page
    view.focus()
    view.print()
    setTimeout(() => {
      if (document.title === page.title) document.title = tabTitle
      // The focus would go down with the frame, and the next key with it.
      if (document.activeElement === frame && focused instanceof HTMLElement)
        focused.focus({ preventScroll: true })
      frame.remove()
    }, KEEP_FRAME_MS)
  }
  if (page.readyState === 'complete') setTimeout(print, LAYOUT_MS)
  else frame.addEventListener('load', print, { once: true })
}
