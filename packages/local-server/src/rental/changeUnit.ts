/*
 * Saves new details of a flat and, if the tenant or the move-out day changes, brings the contract
 * into line first. The order matters: moveOut may set a new end, from which the deadlines and
 * reminder tasks are then worked out.
 */
import type { HvUnit } from '@vandrel/shared/wire/rental'
import { together, type Session } from '../core/session'
import { updateReminderTasks } from './arrears'
import { moveDeadlines } from './contractDeadlines'
import { contractsOfUnit, moveOut } from './contracts'
import { units, type UnitDetails } from './units'

/** The contract and its deadlines go along when a tenant moves out. */
export const changeUnit = (session: Session, before: HvUnit, details: UnitDetails): HvUnit =>
  together(session, () => {
    if (details.mieter !== before.mieter || details.auszug !== before.auszug) {
      moveOut(session, before, details)
      // Read again after moveOut, so that the deadlines follow the end just stored.
      for (const contract of contractsOfUnit(session, before.id)) moveDeadlines(session, contract)
      updateReminderTasks(session)
    }
    return units(session).patch(before.id, details)
  })
