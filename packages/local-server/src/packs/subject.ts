import { PACK_IDS, type IndustryPack, type PackId } from '@vandrel/shared'
import { PACKS } from '@vandrel/shared/packs'
import type { PackList, PackSummary } from '@vandrel/shared/wire/packs'
import { firmTable, type Firm } from '../core/session'
import { requireAdmin, type Subject } from '../core/subject'
import { notFound } from '../http/refusal'

/** An applied pack opens its trade's screens; this server sets up no folders, forms or workflows for it. */
const appliedPacks = firmTable<{ id: PackId; appliedAt: string }>('packs')

export default {
  routes(api) {
    api.get('/packs', (c) => {
      const items = PACK_IDS.map((id) => describePack(c.var.session, PACKS[id]))
      const applied = items.filter((pack) => pack.applied).map(({ id }) => id)
      return c.json({ items, applied } satisfies PackList)
    })

    api.post('/packs/:id/apply', requireAdmin, (c) => {
      const id = PACK_IDS.find((known) => known === c.req.param('id'))
      if (!id) throw notFound('Dieses Branchenpaket gibt es nicht.')
      applyPack(c.var.session, id)
      const summary = `Die Ansichten für „${PACKS[id].name}“ sind eingeschaltet. Ordner, Formulare und Abläufe legt der Server auf diesem Rechner nicht an.`
      return c.json({ pack: describePack(c.var.session, PACKS[id]), summary })
    })
  },

  addDemo: ({ owner }) => applyPack(owner, 'bau'),
} satisfies Subject

function applyPack(firm: Firm, id: PackId) {
  if (!appliedPacks(firm).get(id)) appliedPacks(firm).put({ id, appliedAt: new Date().toISOString() })
}

function describePack(firm: Firm, pack: IndustryPack): PackSummary {
  const appliedAt = appliedPacks(firm).get(pack.id)?.appliedAt ?? null
  return {
    id: pack.id,
    name: pack.name,
    description: pack.description,
    icon: pack.icon,
    applied: appliedAt !== null,
    appliedAt,
    folders: pack.folders.length,
    dropzones: pack.dropzones.length,
    forms: pack.forms.length,
    workflows: pack.workflows.length,
    pendroName: pack.pendro.name,
    skills: [...pack.pendro.skills],
  }
}
