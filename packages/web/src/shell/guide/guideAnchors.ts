import { guideSpotById } from '@vandrel/shared'

/** Ids come from the assistant's answers, too: only a registered one becomes a selector. */
export const guideSelector = (id: string): string | null =>
  guideSpotById(id) ? `[data-guide="${id}"]` : null

export function isVisibleAnchor(element: Element): boolean {
  const { width, height } = element.getBoundingClientRect()
  const { visibility, display } = getComputedStyle(element)
  return width > 0 && height > 0 && visibility !== 'hidden' && display !== 'none'
}

/** The mark that leads to a place without an element of its own. */
function standInFor(id: string): string | null {
  if (id === 'nav-ablaeufe' || id === 'nav-zeitplan') return 'nav-automationen'
  const isInSideNav = (id.startsWith('nav-') && id !== 'nav-new-chat') || id === 'profile-menu'
  return isInSideNav && !document.getElementById('side-nav') ? 'views' : null // the phone's one button for all
}

/** The desk and the phone may each have an element with the same mark: the one that shows counts. */
export function findGuideAnchor(id: string): Element | null {
  const selector = guideSelector(id)
  if (!selector) return null
  const shown = [...document.querySelectorAll(selector)].find(isVisibleAnchor)
  const standIn = shown ? null : standInFor(id)
  return shown ?? (standIn ? findGuideAnchor(standIn) : null)
}

/** A screen that was just navigated to needs a moment to draw its marks. */
export async function waitForGuideAnchor(id: string, limitMs = 1500, stepMs = 60, signal?: AbortSignal) {
  const end = Date.now() + limitMs
  let found = findGuideAnchor(id)
  while (!found && Date.now() < end && !signal?.aborted) {
    await new Promise((resume) => setTimeout(resume, stepMs))
    found = findGuideAnchor(id)
  }
  return found
}
