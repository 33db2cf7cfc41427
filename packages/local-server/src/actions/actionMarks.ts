/*
 * Keeps what each person has made of an action, apart from the action itself. Reading falls back
 * to defaults when nothing is stored, and writing lays the changes over what `marksOf` gives, so a
 * partial change keeps the other marks.
 */
import { userTable, type Session } from '../core/session'

/** What a person has made of an action. */
export interface ActionMarks {
  /** The action's. */
  id: string
  favorite: boolean
  hidden: boolean
  uses: number
  lastUsedAt?: string
}

export const actionMarks = userTable<ActionMarks>('actionMarks')

export const marksOf = (session: Session, id: string): ActionMarks =>
  actionMarks(session).get(id) ?? { id, favorite: false, hidden: false, uses: 0 }

export const mark = (session: Session, id: string, changes: Partial<ActionMarks>) =>
  actionMarks(session).put({ ...marksOf(session, id), ...changes })

export const countUse = (session: Session, id: string) =>
  mark(session, id, { uses: marksOf(session, id).uses + 1, lastUsedAt: new Date().toISOString() })
