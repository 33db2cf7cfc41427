import type { MyPersonSettings } from '@vandrel/shared/wire/people'
import { everybody, firmTable, type Firm } from '../core/session'

/** How colleagues reach each other; the id is the person's. */
type PersonSettings = MyPersonSettings & { id: string }

export const personSettings = firmTable<PersonSettings>('personSettings', { visibleTo: everybody })

export const settingsOf = (firm: Firm, id: string): PersonSettings =>
  personSettings(firm).get(id) ?? { id, digestMail: false, standInId: null }
