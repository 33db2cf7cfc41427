/*
 * Keeps one branding record per firm and completes it through brandingFrom on reading; onAccent is
 * left out of the stored fields.
 */
import { brandingFrom } from '@vandrel/shared'
import type { Branding } from '@vandrel/shared/wire/branding'
import { everybody, firmTable, type Firm } from '../core/session'

const brandings = firmTable<Omit<Branding, 'onAccent'> & { id: 'branding' }>('branding', {
  visibleTo: everybody,
})

/** The firm's look on the pages of people without an account. */
export function brandingOf(firm: Firm): Branding {
  // Before anything is saved, all three are null, and brandingFrom still gives a complete result.
  const { name = null, logo = null, accent = null } = brandings(firm).get('branding') ?? {}
  return brandingFrom({ name, logo, accent })
}

export const saveBranding = (firm: Firm, branding: Omit<Branding, 'onAccent'>) =>
  brandings(firm).put({ id: 'branding', ...branding })
