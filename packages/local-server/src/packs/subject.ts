import { PACK_IDS, PACK_LABELS, type PackId } from '@vandrel/shared'
import type { PackList, PackSummary } from '@vandrel/shared/wire/packs'
import { firmTable, type Firm } from '../core/session'
import { requireAdmin, type Subject } from '../core/subject'
import { notFound } from '../http/refusal'

const PACKS: Record<PackId, [icon: string, description: string]> = {
  bau: ['helmet-safety', 'Baustellen, Lieferscheine, Aufmaße und Mängel.'],
  buero: ['briefcase', 'Rechnungen, Belege und Bescheide für Büro und Buchhaltung.'],
  kanzlei: ['scale-balanced', 'Akten, Fristen und Schriftsätze.'],
  hausverwaltung: ['building', 'Objekte, Einheiten, Schäden und Abrechnungen.'],
  praxis: ['stethoscope', 'Befunde, Verordnungen und die Verwaltung der Praxis.'],
  pflege: ['heart-pulse', 'Klienten, Nachweise und Verordnungen.'],
  schule: ['school', 'Kinder, Elternpost und Einverständnisse.'],
  verwaltung: ['landmark', 'Vorgänge, Anträge und Bescheide.'],
  privat: ['house', 'Verträge, Steuer, Garantien und die Post zu Hause.'],
  elektro: ['plug-circle-bolt', 'Aufträge, Prüfprotokolle und Wartungen.'],
  architektur: ['ruler-combined', 'Projekte, Pläne, Protokolle und Honorare.'],
  kfz: ['car', 'Fahrzeuge, Aufträge und Teile.'],
  apotheke: ['file-medical', 'Lieferungen, Prüfungen und Rückrufe.'],
  spedition: ['truck', 'Frachtbriefe, Abliefernachweise und der Fuhrpark.'],
  versicherungsmakler: ['umbrella', 'Kunden, Policen und Schäden.'],
  immobilienmakler: ['key', 'Objekte, Interessenten und Nachweise.'],
  zeitarbeit: ['user-clock', 'Einsätze, Stundenzettel und Verträge.'],
  sicherheitsdienst: ['user-shield', 'Objekte, Wachbuch und Nachweise.'],
  gebaeudereinigung: ['broom', 'Objekte, Leistungsnachweise und Reklamationen.'],
  vermieter: ['house-chimney', 'Mieter, Mieten und Nebenkosten.'],
}

/** An applied pack opens its trade's screens; this server sets up no folders, forms or workflows for it. */
const appliedPacks = firmTable<{ id: PackId; appliedAt: string }>('packs')

export default {
  routes(api) {
    api.get('/packs', (c) => {
      const items = PACK_IDS.map((id) => describePack(c.var.session, id))
      const applied = items.filter((pack) => pack.applied).map(({ id }) => id)
      return c.json({ items, applied } satisfies PackList)
    })

    api.post('/packs/:id/apply', requireAdmin, (c) => {
      const id = PACK_IDS.find((known) => known === c.req.param('id'))
      if (!id) throw notFound('Dieses Branchenpaket gibt es nicht.')
      applyPack(c.var.session, id)
      const summary = `Die Ansichten für „${PACK_LABELS[id]}“ sind eingeschaltet.`
      return c.json({ pack: describePack(c.var.session, id), summary })
    })
  },

  addDemo: ({ owner }) => applyPack(owner, 'bau'),
} satisfies Subject

function applyPack(firm: Firm, id: PackId) {
  if (!appliedPacks(firm).get(id)) appliedPacks(firm).put({ id, appliedAt: new Date().toISOString() })
}

function describePack(firm: Firm, id: PackId): PackSummary {
  const [icon, description] = PACKS[id]
  const appliedAt = appliedPacks(firm).get(id)?.appliedAt ?? null
  const brings = { folders: 0, dropzones: 0, forms: 0, workflows: 0, pendroName: null, skills: [] }
  return { id, name: PACK_LABELS[id], description, icon, applied: appliedAt !== null, appliedAt, ...brings }
}
