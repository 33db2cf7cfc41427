import type { Branding } from '../wire/branding'

/** The style variables of a guest page. An accent alone gives none: nothing readable could be drawn on it. */
export function brandStyle(branding: Branding | null | undefined): Record<string, string> {
  if (!branding?.accent || !branding.onAccent) return {}
  return { '--brand-accent': branding.accent, '--brand-on-accent': branding.onAccent }
}
