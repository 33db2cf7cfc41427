/** A firm of the user or the private space. */
export interface SpaceEntry {
  tenantId: string
  kind: 'company' | 'personal'
  name: string
  current: boolean
  home: boolean
}

export interface SpaceList {
  items: SpaceEntry[]
  currentTenantId: string | null
  hasPersonal: boolean
}

export interface SpaceOverviewItem {
  tenantId: string
  myTasks?: number
  myOverdue?: number
  newDocuments?: number
}
