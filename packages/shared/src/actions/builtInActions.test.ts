/*
 * Checks how the catalogue's lists are joined per trade and how a single built-in action is looked
 * up by its id. The joining runs on a few small actions laid over the catalogue, with the real
 * table of shared ids, so the expected lists change when that table does. The lookup is tested
 * only with ids that must not be found.
 */
import { describe, expect, it } from 'vitest'
import { PACK_ACTION_LISTS } from './actionCatalogue'
import type { ActionDef } from './actions'
import { assembleActionsByPack, builtInActionById } from './builtInActions'
import type { PackId } from '../packs/packs'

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
  // The lists named here replace those of the catalogue because they come after the spread. The
  // action for buero and kanzlei together has a list of its own and is written down once.
  const byPack = assembleActionsByPack({
    ...PACK_ACTION_LISTS,
    bau: [action('bau-geraete-fristen', 'bau'), action('bau-fotodoku', 'bau'), action('bau-kran', 'bau')],
    buero: [action('buero-post-scannen', 'buero')],
    bueroUndKanzlei: [action('mandat', 'buero', 'kanzlei')],
    kanzlei: [action('klage', 'kanzlei')],
    elektro: [action('elektro-pruefung', 'elektro')],
  })
  const idsOf = (pack: PackId) => byPack[pack].map(({ id }) => id)

  it('offers each trade its own actions, then those it shares', () => {
    // The joint list comes after the trade's own actions for buero but before them for kanzlei, so
    // "mandat" is last here and first in the next line.
    expect(idsOf('buero')).toEqual(['buero-post-scannen', 'mandat'])
    expect(idsOf('kanzlei')).toEqual(['mandat', 'klage'])
    // The order of the borrowed ids is that of the shared table; bau itself lists these two the
    // other way round. "bau-kran" stays away because it is not shared.
    expect(idsOf('elektro')).toEqual(['elektro-pruefung', 'bau-fotodoku', 'bau-geraete-fristen'])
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
    const offered = Object.values(byPack)
      .flat()
      .filter((entry) => entry.id === id)
    // Branches are compared as text, so their order counts: the action's own trade first, then the
    // borrowing ones in the order of PACK_IDS.
    expect(new Set(offered.map((entry) => entry.branches.toString()))).toEqual(new Set([branches.toString()]))
  })
})

// "eigen-1" has the prefix kept for actions that users define. "constructor" would be found as an
// inherited property if the lookup used a plain object instead of a Map.
it.each(['', 'eigen-1', 'constructor'])('knows no built-in action "%s"', (id) => {
  expect(builtInActionById(id)).toBeNull()
})
