import type { RouteLocationRaw } from 'vue-router'

export interface ActionMenuItem {
  /** Unique in the list; told when the entry is chosen. */
  key: string
  label: string
  icon?: string
  description?: string
  danger?: boolean
  disabled?: boolean
  to?: RouteLocationRaw
  /** A hint to the key that does the same. */
  kbd?: string
}
