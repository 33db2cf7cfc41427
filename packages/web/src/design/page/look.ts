/*
 * Carries the page's appearance between the query string and an element. One function turns the
 * query into preferences and an accent, one writes them back, and the last resolves the
 * preferences against the system's settings and sets the result on the root it is given.
 */
import {
  appearanceAttrs,
  normalizeAppearance,
  readAppearanceValue,
  type AppearancePrefs,
} from '@vandrel/shared'
import { prefersReducedMotion } from '@/platform/environment'

/** How the page shows the kit; it stands in the address, so a look can be passed on. */
export interface Look {
  prefs: AppearancePrefs
  accent: string
}

export function readLook(query: URLSearchParams): Look {
  const wanted = [...query].map(([key, text]) => [
    key,
    readAppearanceValue(key as keyof AppearancePrefs, text),
  ])
  return { prefs: normalizeAppearance(Object.fromEntries(wanted)), accent: query.get('accent') ?? 'sonne' }
}

export function writeLook({ prefs, accent }: Look, query: URLSearchParams) {
  const { theme, contrast, textScale } = prefs
  // Parameters other than these four stay in the query as they are.
  for (const [key, value] of Object.entries({ theme, contrast, textScale, accent }))
    query.set(key, String(value))
}

export function applyLook({ prefs, accent }: Look, root: HTMLElement) {
  const { textScale, ...attributes } = appearanceAttrs(prefs, {
    prefersDark: matchMedia('(prefers-color-scheme: dark)').matches,
    prefersMoreContrast: matchMedia('(prefers-contrast: more)').matches,
    prefersReducedMotion: prefersReducedMotion(),
  })
  for (const [name, value] of Object.entries(attributes)) {
    // A null has to remove the attribute, or the one from an earlier look would stay.
    if (value === null) root.removeAttribute(name)
    else root.setAttribute(name, value)
  }
  root.style.setProperty('--text-scale', textScale)
  root.dataset.accent = accent
}
