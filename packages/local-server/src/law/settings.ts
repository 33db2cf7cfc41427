/*
 * Holds what a law firm has set for its deadlines and answers who counts as a professional there.
 * The stored record is read anew on each call, with defaults until something is saved. The list of
 * professionals is worked out from roles, settings and current colleagues together, and it decides
 * both who may act and whether the four-eyes check may be switched off.
 */
import type { LawFirmSettings, LawFirmSettingsInput } from '@vandrel/shared/wire/law'
import { companyOf } from '../company/company'
import { everybody, firmTable, type Firm, type Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { forbidden, Refusal } from '../http/refusal'
import { colleaguesOf, stillHere } from '../people/colleagues'
import type { ReckoningRules } from './reckon'

/** One record per firm, under the firm's id. */
const stored = firmTable<LawFirmSettingsInput & { id: string }>('lawSettings', { visibleTo: everybody })

/**
 * Used as a whole while no record exists; a stored record isn't filled up from here field by
 * field.
 */
const DEFAULTS: LawFirmSettingsInput = {
  fourEyes: true,
  vorfristDays: 7,
  outgoingCheckTime: '16:30',
  lawyerIds: [],
}

export function lawSettingsOf(firm: Firm): LawFirmSettingsInput {
  const { id: _id, ...settings } = stored(firm).get(firm.tenant.id) ?? { id: '', ...DEFAULTS }
  return settings
}

/** The firm's professionals who still work there. */
export function lawyerIdsOf(firm: Firm, { lawyerIds } = lawSettingsOf(firm)): string[] {
  // Admins belong to it without being listed. A listed id whose person has left drops out, though
  // it may still stand in the settings.
  return colleaguesOf(firm)
    .filter(({ account, membership }) => isAdminRole(membership.role) || lawyerIds.includes(account.id))
    .flatMap(({ account }) => stillHere(firm, account.id) ?? [])
}

export const isLawyer = (session: Session) => lawyerIdsOf(session).includes(session.account.id)

export function requireLawyer(session: Session) {
  if (!isLawyer(session)) throw forbidden('Das dürfen nur Berufsträger.')
}

export function saveLawSettings(firm: Firm, settings: LawFirmSettingsInput) {
  // Counts with the settings about to be saved: switching the check off while naming a second
  // professional in the same request is refused.
  if (!settings.fourEyes && lawyerIdsOf(firm, settings).length > 1) {
    throw new Refusal(
      409,
      'four_eyes_needed',
      'Ihr seid mehrere Berufsträger: Dafür muss die Vier-Augen-Prüfung an sein.',
    )
  }
  // The `id` comes last, so nothing in `settings` can move the record to another key.
  stored(firm).put({ ...settings, id: firm.tenant.id })
}

export function describeLawSettings(session: Session): LawFirmSettings {
  const settings = lawSettingsOf(session)
  return {
    ...settings,
    canEdit: isAdminRole(session.role),
    isLawyer: isLawyer(session),
    fourEyesHint: settings.fourEyes
      ? null
      : 'Die Vier-Augen-Prüfung ist aus. Prüf jede Frist selbst ein zweites Mal am Schriftstück.',
  }
}

export function reckoningRules(firm: Firm): ReckoningRules {
  return { state: companyOf(firm).state ?? 'DE', vorfristDays: lawSettingsOf(firm).vorfristDays }
}
