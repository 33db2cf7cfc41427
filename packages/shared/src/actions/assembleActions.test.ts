/*
 * Runs assembleActionsByPack on a few small actions while the real table of shared ids stays in
 * force. The first group of checks covers which ids each trade ends up with and in what order; the
 * second covers the branches written on each copy of an action.
 */
import { describe, expect, it } from 'vitest'
import type { ActionDef } from './actions'
import { assembleActionsByPack, type ActionsByPack } from './assembleActions'
import { PACK_IDS, type PackId } from '../packs/packs'

function action(id: string, ...branches: PackId[]): ActionDef {
  return {
    id,
    branches,
    title: id,
    icon: 'file',
    category: 'schreiben',
    description: '',
    inputs: [],
    prompt: '',
    produces: [],
    offline: false,
    schedulable: false,
  }
}

describe('assembleActionsByPack', () => {
  const mandate = action('mandat', 'buero', 'kanzlei')
  // Each trade needs a list, even an empty one, because the function maps over the list of every
  // id in PACK_IDS. The lists named below replace the empty ones, since they come after the
  // spread.
  const byPack = assembleActionsByPack({
    ...(Object.fromEntries(PACK_IDS.map((pack) => [pack, [] as readonly ActionDef[]])) as ActionsByPack),
    bau: [action('bau-geraete-fristen', 'bau'), action('bau-fotodoku', 'bau'), action('bau-kran', 'bau')],
    buero: [action('buero-post-scannen', 'buero'), mandate],
    kanzlei: [mandate, action('klage', 'kanzlei')],
    elektro: [action('elektro-pruefung', 'elektro')],
  })
  const idsOf = (pack: PackId) => byPack[pack].map(({ id }) => id)

  it('offers each trade its own actions, then those it shares', () => {
    expect(idsOf('buero')).toEqual(['buero-post-scannen', 'mandat'])
    expect(idsOf('kanzlei')).toEqual(['mandat', 'klage'])
    // Borrowed actions follow the order of the trade's shared ids, not that of the lender: bau
    // lists the Fristen action before the Fotodoku one. A shared id for which no lender here has
    // an action is dropped.
    expect(idsOf('elektro')).toEqual(['elektro-pruefung', 'bau-fotodoku', 'bau-geraete-fristen'])
    // One trade can borrow from several lenders, here from buero and bau.
    expect(idsOf('kfz')).toEqual(['buero-post-scannen', 'bau-geraete-fristen'])
    expect(idsOf('vermieter')).toEqual(['buero-post-scannen'])
    expect(idsOf('praxis')).toEqual([])
  })

  it.each([
    ['bau-kran', ['bau']],
    ['bau-fotodoku', ['bau', 'elektro', 'architektur']],
    [
      'bau-geraete-fristen',
      [
        'bau',
        'elektro',
        'kfz',
        'apotheke',
        'spedition',
        'versicherungsmakler',
        'immobilienmakler',
        'zeitarbeit',
        'sicherheitsdienst',
        'gebaeudereinigung',
      ],
    ],
  ])('names every trade that offers %s', (id, branches) => {
    // An action that is shared sits in several lists, so this gathers one entry per trade that
    // offers it.
    const offered = Object.values(byPack)
      .flat()
      .filter((entry) => entry.id === id)
    // Equal strings collapse in the set, so it has one member only if all copies name the same
    // trades in the same order. An id found nowhere would leave the set empty and fail.
    expect(new Set(offered.map((entry) => entry.branches.toString()))).toEqual(new Set([branches.toString()]))
  })
})
