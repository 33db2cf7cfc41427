/*
 * Checks that everyday German words lead to the expected action in the library of a given trade.
 * Each row runs the real search over the shared action lists, so a change to an action's texts or
 * to the scoring can fail a row here.
 */
import type { PackId } from '@vandrel/shared'
import { ACTIONS_BY_PACK, GENERAL_ACTIONS } from '@vandrel/shared/actions'
import { expect, it } from 'vitest'
import { actionOf } from '@/testing/actions'
import { EMPTY_FILTER } from './actionCategories'
import { filterActions } from './filterActions'

/** What a firm with this pack finds first. */
function firstFound(pack: PackId, q: string): string[] {
  // The order in which the two lists are joined does not matter, as filterActions sorts a search
  // by score and then by title.
  const library = [...ACTIONS_BY_PACK[pack], ...GENERAL_ACTIONS].map((action) => actionOf(action.id, action))
  return filterActions(library, { ...EMPTY_FILTER, q })
    .slice(0, 3)
    .map(({ id }) => id)
}

// Each row names the pack, the words typed and the id to be found. The same words may lead
// elsewhere in another pack: 'Überweisung' finds 'offene-rechnungen' in 'bau', but
// 'praxis-quartalsabrechnung' in 'praxis'.
it.each<[PackId, string, string]>([
  ['bau', 'Spesen', 'reisekosten'],
  ['bau', 'Überweisung', 'offene-rechnungen'],
  ['bau', 'Angebot erstellen', 'angebot-schreiben'],
  ['bau', 'Rechnung stellen', 'rechnung-schreiben'],
  ['bau', 'Kunde zahlt nicht', 'zahlungserinnerung'],
  ['bau', 'Termin vereinbaren', 'termin-eintragen'],
  ['bau', 'Stunden eintragen', 'bau-stundenzettel'],
  ['bau', 'neuer Mitarbeiter', 'neuer-mitarbeiter'],
  ['bau', 'Email', 'mail-schreiben'],
  ['bau', 'Krankschreibung', 'krankmeldung'],
  ['bau', 'BWA', 'einnahmen-ausgaben'],
  ['bau', 'Mangel melden', 'bau-mangel-foto'],
  ['bau', 'Leiter prüfen', 'bau-geraete-fristen'],
  ['kanzlei', 'Stunden eintragen', 'buero-zeit-buchen'],
  ['kanzlei', 'neuer Mandant', 'kanzlei-mandatsaufnahme'],
  ['kanzlei', 'Rechnung schreiben', 'buero-kostennote'],
  ['buero', 'Überweisung', 'buero-zahlungsvorschlag'],
  ['praxis', 'Überweisung', 'praxis-quartalsabrechnung'],
  ['praxis', 'Handschuhe bestellen', 'praxis-material-bestellen'],
  ['praxis', 'Dienstplan', 'praxis-dienstplan'],
  ['praxis', 'Patient erinnern', 'praxis-recall'],
  ['kfz', 'Angebot erstellen', 'kfz-kostenvoranschlag'],
  ['kfz', 'Auto fertig', 'kfz-abholung-melden'],
  ['hausverwaltung', 'Heizung kaputt', 'hv-schadensmeldung'],
  ['hausverwaltung', 'Mieter zahlt nicht', 'hv-mietrueckstand'],
  ['schule', 'Ausflug', 'schule-klassenfahrt'],
  ['verwaltung', 'Bescheid schreiben', 'verw-bescheid-entwurf'],
  ['privat', 'Handyvertrag kündigen', 'privat-vertrag-kuendigen'],
])('with the pack %s, "%s" finds %s', (pack, query, id) => {
  // Any of the first three places will do, so matches may change places among themselves without
  // failing the row.
  expect(firstFound(pack, query)).toContain(id)
})
