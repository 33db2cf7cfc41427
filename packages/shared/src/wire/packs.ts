import type { PackItem as PackItemName } from '../packs/packTypes'

export interface PackSummary {
  id: string
  name: string
  description: string
  icon: string
  applied: boolean
  appliedAt: string | null
  /** How many of each the pack brings. */
  folders: number
  dropzones: number
  forms: number
  workflows: number
  /** The specialist knowledge that it brings. */
  pendroName: string | null
  skills: string[]
}

export interface PackList {
  items: PackSummary[]
  /** Ids of the packs that the firm has applied. */
  applied: string[]
}

export interface PackApplication {
  pack: PackSummary
  /** What was created, in German. */
  summary: string
}

/** A kind of document or a deadline rule of an applied pack, with its switch. */
export interface PackItem extends PackItemName {
  label: string
  detail: string
  enabled: boolean
}
