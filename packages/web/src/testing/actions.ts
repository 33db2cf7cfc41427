/*
 * Builds a complete library action for tests. The id doubles as the title, and given fields
 * override the defaults.
 */
import type { LibraryAction } from '@vandrel/shared/wire/actions'

export const actionOf = (id: string, fields: Partial<LibraryAction> = {}): LibraryAction => ({
  id,
  title: id,
  description: '',
  icon: 'bolt',
  category: 'schreiben',
  branches: 'all',
  inputs: [],
  produces: [],
  offline: false,
  schedulable: false,
  favorite: false,
  hidden: false,
  custom: false,
  editable: false,
  shared: false,
  uses: 0,
  ...fields,
})
