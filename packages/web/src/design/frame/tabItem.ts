export interface TabItem {
  /** Unique among the tabs. */
  value: string
  label: string
  icon?: string
  count?: number
  disabled?: boolean
}
