import { normalizeSearchText, parseLooseAmount } from '@vandrel/shared'
import type { BridgeImportAnswer, PropertyRow } from '@vandrel/shared/wire/bridges'
import { together, type Session } from '../core/session'
import { invalid } from '../http/refusal'
import { readCsv } from '../imports/readCsv'
import { tenantOf, units, type UnitDetails } from '../rental/units'

/** How the programs of property managers call their columns. */
const HEADERS = {
  objekt: /^(objekt|liegenschaft|adresse|wirtschaftseinheit)/i,
  einheit: /^(einheit|wohnung|nutzeinheit|whg|lage)/i,
  mieter: /^(mieter|bewohner|name|nutzer)/i,
  email: /^e-?mail/i,
  flaeche: /^(wohn|nutz)?fl(ä|ae)che/i,
  personen: /^personen/i,
} as const

/** "Mieter-Nr." often stands beside "Mieter". */
const IS_NUMBER = /(nr\.?|nummer)$/i

const NOTHING: Omit<UnitDetails, 'objekt' | 'einheit'> = {
  mieter: null,
  email: null,
  flaeche: null,
  personen: null,
  mea: null,
  einzug: null,
  auszug: null,
}

const OTHER_TENANT = { email: null, personen: null, einzug: null, auszug: null }

const namesIn = (tenant: string | null) =>
  normalizeSearchText(tenant ?? '')
    .split(/\P{L}+/u)
    .filter((word) => word.length > 2 && !['familie', 'herr', 'frau'].includes(word))

/** Programs write "Berg, Jana" or "Familie Berg". */
const isSameTenant = (one: string | null, other: string | null) =>
  namesIn(one).some((name) => namesIn(other).includes(name))

/** Takes over a list of units and tenants, or tells what it would do. Known units are brought up to date. */
export function importProperties(
  session: Session,
  text: string,
  apply: boolean,
): BridgeImportAnswer<PropertyRow> {
  const table = readCsv(text)
  const columns = table?.columns ?? []
  const columnOf = (header: RegExp) => {
    const named = columns.findIndex((column) => header.test(column) && !IS_NUMBER.test(column))
    return named >= 0 ? named : columns.findIndex((column) => header.test(column))
  }
  const places = Object.entries(HEADERS).map(([key, header]) => [key, columnOf(header)] as const)
  if (!table || columnOf(HEADERS.objekt) < 0 || columnOf(HEADERS.einheit) < 0)
    throw invalid('content', 'Ich brauche eine CSV-Datei mit den Spalten Objekt und Einheit.')

  const errors: string[] = []
  const rows = together(session, () =>
    table.rows.flatMap(({ line, cells }): PropertyRow[] => {
      const given = Object.fromEntries(
        places.filter(([, at]) => cells[at]?.trim()).map(([key, at]) => [key, cells[at]!.trim()]),
      )
      const { objekt, einheit } = given
      if (!objekt || !einheit) {
        errors.push(`Zeile ${line}: Objekt oder Einheit fehlt.`)
        return []
      }
      const [flaeche, personen] = [parseLooseAmount(given.flaeche), parseLooseAmount(given.personen)]
      const known = units(session)
        .where('objekt', objekt)
        .find((unit) => unit.einheit === einheit)
      const mieter = tenantOf(given.mieter ?? null)
      const details = {
        ...(known && given.mieter && !isSameTenant(known.mieter, mieter) && OTHER_TENANT),
        ...given,
        ...(given.mieter && { mieter }),
        objekt,
        einheit,
        ...(flaeche !== null && { flaeche }),
        ...(personen !== null && { personen }),
      }
      if (apply && known) units(session).patch(known.id, details)
      else if (apply) units(session).add({ ...NOTHING, ...details })
      const action = known
        ? apply
          ? 'aktualisiert'
          : 'wird aktualisiert'
        : apply
          ? 'angelegt'
          : 'wird angelegt'
      return [{ objekt, einheit, mieter: mieter ?? '', flaeche, action }]
    }),
  )
  return { rows, errors, review: null }
}
