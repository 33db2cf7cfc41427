// `@vandrel/shared/actions`: too large for the barrel, so that only what lists or fills actions loads it.
import type { ActionDef } from '../actions'
import { actionsById, assembleActionsByPack } from '../assembleActions'
import { ARCHITECTURE_ACTIONS } from './architectureActions'
import { BUILDING_CLEANING_ACTIONS } from './buildingCleaningActions'
import { CARE_ACTIONS } from './careActions'
import { CAR_WORKSHOP_ACTIONS } from './carWorkshopActions'
import { CONSTRUCTION_ACTIONS } from './constructionActions'
import { ELECTRICAL_ACTIONS } from './electricalActions'
import { ESTATE_AGENT_ACTIONS } from './estateAgentActions'
import { GENERAL_ACTIONS } from './generalActions'
import { HAULAGE_ACTIONS } from './haulageActions'
import { INSURANCE_BROKER_ACTIONS } from './insuranceBrokerActions'
import { LANDLORD_ACTIONS } from './landlordActions'
import { LAW_FIRM_ACTIONS } from './lawFirmActions'
import { MANDATE_ACTIONS } from './mandateActions'
import { MEDICAL_PRACTICE_ACTIONS } from './medicalPracticeActions'
import { OFFICE_ACTIONS } from './officeActions'
import { PHARMACY_ACTIONS } from './pharmacyActions'
import { PRIVATE_HOUSEHOLD_ACTIONS } from './privateHouseholdActions'
import { PROPERTY_MANAGEMENT_ACTIONS } from './propertyManagementActions'
import { PUBLIC_ADMINISTRATION_ACTIONS } from './publicAdministrationActions'
import { SCHOOL_ACTIONS } from './schoolActions'
import { SECURITY_SERVICE_ACTIONS } from './securityServiceActions'
import { TEMPORARY_STAFFING_ACTIONS } from './temporaryStaffingActions'

/**
 * Exported on its own because these actions are not handed to assembleActionsByPack; whoever shows
 * a trade its full choice has to combine both lists, as the lookup below does.
 */
export { GENERAL_ACTIONS }

/**
 * The mandate actions also open the `kanzlei` list, so a change to one of them reaches both
 * trades. Here they follow the office actions, there they precede the law firm's.
 */
export const OFFICE_PACK_ACTIONS: readonly ActionDef[] = [...OFFICE_ACTIONS, ...MANDATE_ACTIONS]

/** The actions each trade is offered, its own first. */
export const ACTIONS_BY_PACK = assembleActionsByPack({
  bau: CONSTRUCTION_ACTIONS,
  buero: OFFICE_PACK_ACTIONS,
  kanzlei: [...MANDATE_ACTIONS, ...LAW_FIRM_ACTIONS],
  hausverwaltung: PROPERTY_MANAGEMENT_ACTIONS,
  praxis: MEDICAL_PRACTICE_ACTIONS,
  pflege: CARE_ACTIONS,
  schule: SCHOOL_ACTIONS,
  verwaltung: PUBLIC_ADMINISTRATION_ACTIONS,
  privat: PRIVATE_HOUSEHOLD_ACTIONS,
  elektro: ELECTRICAL_ACTIONS,
  architektur: ARCHITECTURE_ACTIONS,
  kfz: CAR_WORKSHOP_ACTIONS,
  apotheke: PHARMACY_ACTIONS,
  spedition: HAULAGE_ACTIONS,
  versicherungsmakler: INSURANCE_BROKER_ACTIONS,
  immobilienmakler: ESTATE_AGENT_ACTIONS,
  zeitarbeit: TEMPORARY_STAFFING_ACTIONS,
  sicherheitsdienst: SECURITY_SERVICE_ACTIONS,
  gebaeudereinigung: BUILDING_CLEANING_ACTIONS,
  vermieter: LANDLORD_ACTIONS,
})

/**
 * Built once when the module loads, and only after ACTIONS_BY_PACK exists. One action can sit in
 * several packs, for instance the mandate actions under `buero` and `kanzlei`; keying by id leaves
 * a single entry for it. A Map keeps insertion order, so spreading the general actions first is
 * what puts them at the head of ALL_BUILT_IN_ACTIONS.
 */
const BUILT_IN_ACTIONS = actionsById([...GENERAL_ACTIONS, ...Object.values(ACTIONS_BY_PACK).flat()])

/** Every built-in action once, those for everybody first. */
export const ALL_BUILT_IN_ACTIONS: readonly ActionDef[] = [...BUILT_IN_ACTIONS.values()]

/**
 * Turns the Map's undefined for an unknown id into null, so callers have one value to test for.
 * Ids that are not built in, such as 'eigen-1', end here as null too.
 */
export const builtInActionById = (id: string): ActionDef | null => BUILT_IN_ACTIONS.get(id) ?? null
