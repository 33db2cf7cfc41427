/** A rental unit. */
export interface HvUnit {
  id: string
  /** Name of the property. */
  objekt: string
  /** Name of the unit within its property. */
  einheit: string
  /** `null` while it is vacant. */
  mieter: string | null
  email: string | null
  /** Square metres. */
  flaeche: number | null
  personen: number | null
  /** Co-ownership share. */
  mea: number | null
  einzug: string | null
  auszug: string | null
}
