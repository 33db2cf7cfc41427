import { isDeepStrictEqual } from 'node:util'
import type { CustomCardSpec, PinnedTile } from '@vandrel/shared/wire/customCards'
import { userTable, type Session } from '../core/session'
import type { Subject } from '../core/subject'
import { readInput } from '../http/input'
import { readSpec, reckonCustomCard } from './customCards'

interface StoredTile {
  id: string
  spec: CustomCardSpec
}

/** Only the spec is kept: the data is reckoned whenever the tile is shown, with the rights of that moment. */
const tiles = userTable<StoredTile>('tiles', { missing: 'Diese Karte ist nicht mehr angeheftet.' })

const describeTile = (session: Session, { id, spec }: StoredTile): PinnedTile => ({
  id,
  card: { ...reckonCustomCard(session, spec), id: `tile-${id}`, tileId: id },
})

export default {
  guestsMayWrite: ['/cards/custom/run'],

  routes(api) {
    api.post('/cards/custom/run', async (c) =>
      c.json({ card: reckonCustomCard(c.var.session, readSpec(await readInput(c))) }),
    )

    api.get('/cards/tiles', (c) => {
      const { session } = c.var
      const own = tiles(session).list()
      return c.json({ tiles: own.map((tile) => describeTile(session, tile)) })
    })

    api.post('/cards/tiles', async (c) => {
      const { session } = c.var
      const spec = readSpec(await readInput(c))
      // A card in a reopened conversation doesn't know that it is pinned already.
      const same = tiles(session).find((tile) => isDeepStrictEqual(tile.spec, spec))
      return c.json(describeTile(session, same ?? tiles(session).add({ spec })), same ? 200 : 201)
    })

    api.delete('/cards/tiles/:id', (c) => {
      const own = tiles(c.var.session)
      own.remove(own.require(c.req.param('id')).id)
      return c.body(null, 204)
    })
  },
} satisfies Subject
