import type { Kept } from '../core/collection'
import { firmTable } from '../core/session'

export interface Group extends Kept {
  name: string
  userIds: string[]
}

export const groups = firmTable<Group>('groups', { missing: 'Diese Gruppe gibt es nicht mehr.' })
