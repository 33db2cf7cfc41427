import type { CustomCardData, CustomCardSpec, PinnedTile } from '@vandrel/shared/wire/customCards'
import { apiRequest } from '../client'
import { path } from '../path'
import { usableList, usableRecord } from '../usableAnswer'

/** Cards that the assistant composed. Only their spec is sent: the server reckons the data. */
export const customCardApi = {
  run: (spec: CustomCardSpec) =>
    apiRequest<{ card: CustomCardData }>('POST', '/api/cards/custom/run', { body: { spec } }).then(
      (answer) => ({
        card: usableRecord(answer?.card),
      }),
    ),
  tiles: (signal?: AbortSignal) =>
    apiRequest<{ tiles: PinnedTile[] }>('GET', '/api/cards/tiles', { signal }).then((answer) => ({
      tiles: usableList(answer?.tiles),
    })),
  pin: (spec: CustomCardSpec) =>
    apiRequest<Pick<PinnedTile, 'id'>>('POST', '/api/cards/tiles', { body: { spec } }).then(usableRecord),
  unpin: (tileId: string) => apiRequest('DELETE', path`/api/cards/tiles/${tileId}`),
}
