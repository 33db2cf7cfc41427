// Profile roles that the actions of several lists are offered to.

export const LEADER_ROLES = ['inhaber', 'praxisleitung', 'schulleitung', 'amtsleitung'] as const
export const OFFICE_STAFF_ROLES = [
  'buero',
  'assistenz',
  'sachbearbeitung',
  'praxisteam',
  'kanzlei',
  'steuerberatung',
  'hausverwalter',
] as const

export const SITE_LEAD_ROLES = ['bauleiter', 'inhaber'] as const
export const SITE_ROLES = ['monteur', 'bauleiter'] as const

export const LAW_OFFICE_ROLES = ['kanzlei', 'assistenz'] as const

export const OWNER_ROLES = ['inhaber'] as const
export const OWNER_AND_OFFICE_ROLES = ['inhaber', 'buero', 'assistenz', 'sachbearbeitung'] as const
/** Whoever works at the customer's place: there are no roles of their own for drivers, guards or cleaners. */
export const FIELD_ROLES = ['monteur', 'bauleiter'] as const
