/*
 * Sums up a pack's contents in one line, with counts of zero written out too.
 */
import type { PackSummary } from '@vandrel/shared/wire/packs'

export const packCountsLine = ({
  folders,
  dropzones,
  forms,
  workflows,
}: Pick<PackSummary, 'folders' | 'dropzones' | 'forms' | 'workflows'>) =>
  `${folders} Ordner · ${dropzones} Ablagezonen · ${forms} Formulare · ${workflows} Abläufe`
