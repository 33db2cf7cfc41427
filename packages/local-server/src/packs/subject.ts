/*
 * Lists the industry packs for a firm, applies one, and shows or switches the single items of a
 * pack. What a pack contains comes from the shared catalogue, while the day of applying and the
 * switches come from the firm's own appliedPacks record, and the answers join the two. Applying
 * and switching pass through requireAdmin first.
 */
import { PACK_IDS, type IndustryPack, type PackFolder } from '@vandrel/shared'
import type { PackApplication, PackItem, PackList, PackSummary } from '@vandrel/shared/wire/packs'
import type { Firm } from '../core/session'
import { requireAdmin, type Call, type Subject } from '../core/subject'
import { readInput } from '../http/input'
import { notFound } from '../http/refusal'
import { applyPack, type PackChanges } from './applyPack'
import { appliedPackIds, appliedPacks, loadPacks, markApplied } from './packs'

export default {
  routes(api) {
    api.get('/packs', async (c) => {
      const items = Object.values(await loadPacks()).map((pack) => describePack(c.var.session, pack))
      return c.json({ items, applied: appliedPackIds(c.var.session) } satisfies PackList)
    })

    api.post('/packs/:id/apply', requireAdmin, async (c) => {
      const pack = await findPack(c)
      // Applying comes before describePack, which reads the firm's record anew for the answer.
      const summary = summaryOf(applyPack(c.var.session, pack))
      return c.json({ pack: describePack(c.var.session, pack), summary } satisfies PackApplication)
    })

    /** The switches are kept, but this server reads no document by a pack's kinds and rules. */
    api.get('/packs/:id/items', async (c) => c.json({ items: itemsOf(c.var.session, await findPack(c)) }))

    api.patch('/packs/:id/items', requireAdmin, async (c) => {
      const { session } = c.var
      // Both waits end before the switches are read. From there to the patch nothing is awaited,
      // so no other request can change them in between.
      const [pack, input] = [await findPack(c), await readInput(c)]
      const items = itemsOf(session, pack)
      const item = items.find(({ kind, key }) => kind === input.text('kind') && key === input.text('key'))
      if (!item) throw notFound('Diese Regel gibt es in dem Paket nicht.')
      // This is the same object as in `items`, so the filter below already sees the new state.
      item.enabled = input.flag('enabled')
      // Stores the whole list anew, so a name that the pack no longer has drops out.
      appliedPacks(session).patch(pack.id, { switchedOff: items.filter((one) => !one.enabled).map(itemName) })
      return c.json(item)
    })
  },

  // The demo firm has arranged its archive itself; applying the pack again adds the rest.
  addDemo: ({ owner }) => markApplied(owner, 'bau'),
} satisfies Subject

/**
 * Goes through the known ids instead of indexing the catalogue with the raw parameter, so an
 * unknown id ends in a 404 before the catalogue is loaded.
 */
async function findPack(c: Call): Promise<IndustryPack> {
  const id = PACK_IDS.find((known) => known === c.req.param('id'))
  if (!id) throw notFound('Dieses Branchenpaket gibt es nicht.')
  return (await loadPacks())[id]
}

/**
 * Counts folders at every depth: one with two children, of which one has a child itself, makes 4.
 * A folder without children ends the descent through the default.
 */
const countFolders = (folders: readonly PackFolder[] = []): number =>
  folders.reduce((sum, { children }) => sum + 1 + countFolders(children), 0)

function describePack(firm: Firm, pack: IndustryPack): PackSummary {
  const appliedAt = appliedPacks(firm).get(pack.id)?.appliedAt ?? null
  return {
    id: pack.id,
    name: pack.name,
    description: pack.description,
    icon: pack.icon,
    applied: appliedAt !== null,
    appliedAt,
    folders: countFolders(pack.folders),
    dropzones: pack.dropzones.length,
    forms: pack.forms.length,
    workflows: pack.workflows.length,
    pendroName: pack.pendro.name,
    skills: [...pack.pendro.skills],
  }
}

/**
 * Gives a list, so that a count of zero adds nothing when spread: 1 gives "1 Spalte", 3 gives "3
 * Spalten".
 */
const counted = (count: number, one: string, many: string) =>
  count === 0 ? [] : [`${count} ${count === 1 ? one : many}`]

function summaryOf({
  folders,
  columns,
  zones,
  forms,
  workflows,
  schedules,
  profiles,
  refiled,
}: PackChanges): string {
  const added = [
    ...counted(folders, 'Ordner', 'Ordner'),
    ...counted(columns, 'Spalte', 'Spalten'),
    ...counted(zones, 'Ablagezone', 'Ablagezonen'),
    ...counted(forms, 'Formular', 'Formulare'),
    ...counted(workflows, 'Ablauf (ausgeschaltet)', 'Abläufe (ausgeschaltet)'),
    ...counted(schedules, 'Zeitplan (ausgeschaltet)', 'Zeitpläne (ausgeschaltet)'),
    ...(profiles > 0 ? ['das Fachwissen'] : []),
  ]
  // Two folders and one column give "Neu: 2 Ordner und 1 Spalte." Refiled documents follow as a
  // sentence of their own, even after "Es war schon alles da."
  return [
    added.length > 0 ? `Neu: ${new Intl.ListFormat('de').format(added)}.` : 'Es war schon alles da.',
    ...counted(refiled, 'Dokument aus dem Eingang einsortiert.', 'Dokumente aus dem Eingang einsortiert.'),
  ].join(' ')
}

const itemName = ({ kind, key }: Pick<PackItem, 'kind' | 'key'>) => `${kind}/${key}`

/**
 * Only what is switched off is stored, so without a stored list everything counts as enabled, and
 * so does an item that joins the pack later.
 */
function itemsOf(firm: Firm, { id, documentTypes, deadlineRules }: IndustryPack): PackItem[] {
  const { switchedOff = [] } = appliedPacks(firm).require(id)
  return [
    ...documentTypes.map(({ key, label, hint = '' }) => ({
      kind: 'doc_type' as const,
      key,
      label,
      detail: hint,
    })),
    ...deadlineRules.map(({ key, title, rule }) => ({
      kind: 'deadline_rule' as const,
      key,
      label: title.replace('{absender}', 'Absender'),
      detail: rule,
    })),
  ].map((item) => ({ ...item, enabled: !switchedOff.includes(itemName(item)) }))
}
