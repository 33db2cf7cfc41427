/*
 * Turns a CSV list of flats and tenants into units, or only tells what would happen to each row.
 * The columns are found by their headers, then each row is matched to the records of its flat by
 * dates and names. A flat can have several records, one for each tenant, so the match decides
 * between updating one and adding another. Preview and take-over share the same path and differ
 * only in the writing and the wording.
 */
import { addDays, normalizeSearchText, parseDateText, parseLooseAmount } from '@vandrel/shared'
import type { BridgeImportAnswer, PropertyRow } from '@vandrel/shared/wire/bridges'
import { together, type Session } from '../core/session'
import { invalid } from '../http/refusal'
import { readCsv } from '../imports/readCsv'
import { changeUnit } from '../rental/changeUnit'
import { tenantOf, units, type UnitDetails } from '../rental/units'

/** How the programs of property managers call their columns. */
const HEADERS = {
  objekt: /^(objekt|liegenschaft|adresse|wirtschaftseinheit)/i,
  einheit: /^(einheit|wohnung|nutzeinheit|whg|lage)/i,
  mieter: /^(mieter|bewohner|name|nutzer)/i,
  email: /^e-?mail/i,
  flaeche: /^(wohn|nutz)?fl(ä|ae)che/i,
  personen: /^personen/i,
  mea: /^(mea|miteigentum)/i,
  einzug: /^(einzug|(miet|vertrags)beginn)/i,
  auszug: /^(auszug|(miet|vertrags)ende)/i,
} as const

/** "Mieter-Nr." often stands beside "Mieter". */
const IS_NUMBER = /(nr\.?|nummer)$/i

/**
 * A new unit starts from this, so whatever the list leaves out is null and not undefined.
 */
const NOTHING: Omit<UnitDetails, 'objekt' | 'einheit'> = {
  mieter: null,
  email: null,
  flaeche: null,
  personen: null,
  mea: null,
  einzug: null,
  auszug: null,
}

/**
 * What belongs to the person and must not pass to the next tenant. Area and ownership share belong
 * to the flat and stay.
 */
const OTHER_TENANT = { email: null, personen: null, einzug: null, auszug: null }

/**
 * "Familie Berg" leaves only the surname, which "Berg, Jana" has too. An empty flat leaves no
 * words and so matches nobody, not even another empty flat.
 */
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
    // A header that ends in "Nr." is taken only if no other fits: of "Mieter-Nr." and "Mieter" the
    // second wins, wherever it stands.
    const named = columns.findIndex((column) => header.test(column) && !IS_NUMBER.test(column))
    return named >= 0 ? named : columns.findIndex((column) => header.test(column))
  }
  const places = Object.entries(HEADERS).map(([key, header]) => [key, columnOf(header)] as const)
  if (!table || columnOf(HEADERS.objekt) < 0 || columnOf(HEADERS.einheit) < 0)
    throw invalid('content', 'Ich brauche eine CSV-Datei mit den Spalten Objekt und Einheit.')

  const errors: string[] = []
  const rows = together(session, () =>
    table.rows.flatMap(({ line, cells }): PropertyRow[] => {
      // A missing column has the place -1 and yields no cell. It drops out here like an empty
      // cell, so neither can erase a known value.
      const given = Object.fromEntries(
        places.filter(([, at]) => cells[at]?.trim()).map(([key, at]) => [key, cells[at]!.trim()]),
      )
      const { objekt, einheit } = given
      if (!objekt || !einheit) {
        errors.push(`Zeile ${line}: Objekt oder Einheit fehlt.`)
        return []
      }
      const [flaeche, personen] = [parseLooseAmount(given.flaeche), parseLooseAmount(given.personen)]
      const mea = parseLooseAmount(given.mea)
      const [einzug, auszug] = [parseDateText(given.einzug ?? ''), parseDateText(given.auszug ?? '')]
      // From here on given.mieter tells whether the list says anything about the tenant, and
      // mieter what it means: "Leerstand" is given, but stands for null.
      const mieter = tenantOf(given.mieter ?? null)
      const flat = units(session)
        .where('objekt', objekt)
        .filter((unit) => unit.einheit === einheit)
      // Who had moved out before is somebody else, also with the same first name.
      const isBefore = (end: string | null, start: string | null) => !!end && !!start && end < start
      // ISO dates compare correctly as text. A tenancy until 2026-10-31 is left out for a row from
      // 2026-11-01; a missing date rules nothing out.
      const then = flat.filter((unit) => !isBefore(unit.auszug, einzug) && !isBefore(auszug, unit.einzug))
      const own = then.find((unit) => isSameTenant(unit.mieter, mieter)) ?? then.find((unit) => !unit.mieter)
      // Until then, the costs are the former tenant's.
      const isNext = !own && !!given.mieter && !!(einzug ?? auszug)
      // Without a name or without dates there is no telling a next tenant, so the flat's last
      // record is updated.
      const known = own ?? (isNext ? undefined : flat.at(-1))
      // The order matters: the former tenant's details are cleared first, then the row's own
      // values go on top. Amounts are compared with null, so that a 0 counts as given.
      const details = {
        ...(known && given.mieter && !isSameTenant(known.mieter, mieter) && OTHER_TENANT),
        ...(given.email && { email: given.email }),
        ...(given.mieter && { mieter }),
        objekt,
        einheit,
        ...(flaeche !== null && { flaeche }),
        ...(personen !== null && { personen }),
        ...(mea !== null && { mea }),
        ...(einzug && { einzug }),
        ...(auszug && { auszug }),
      }
      if (apply) {
        // Only a tenancy that began earlier and has no end is closed, on the day before: a move-in
        // on 2027-01-16 ends it on 2027-01-15. A record without a start counts as earlier.
        const former = isNext && einzug && flat.find((unit) => !unit.auszug && (unit.einzug ?? '') < einzug)
        if (former) changeUnit(session, former, { ...former, auszug: addDays(einzug, -1) })
        if (known) changeUnit(session, known, { ...known, ...details })
        else units(session).add({ ...NOTHING, ...details })
      }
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
