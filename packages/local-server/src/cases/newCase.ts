import type { IndustryPack } from '@vandrel/shared'
import { together, type Firm } from '../core/session'
import { setUpProject } from '../packs/projectFolders'
import { cases, type StoredCase } from './cases'

/**
 * Adds a project with all that the firm's trades give to one. Read the packs with `packsOf` first: the change itself
 * must not wait.
 */
export function addCase(
  firm: Firm,
  packs: readonly IndustryPack[],
  details: Pick<StoredCase, 'kind' | 'name' | 'number'> & Partial<StoredCase>,
): StoredCase {
  return together(firm, () => {
    const added = cases(firm).add({ status: 'active', createdAt: new Date().toISOString(), ...details })
    setUpProject(firm, packs, added)
    return added
  })
}
