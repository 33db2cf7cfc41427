/*
 * Runs a card's spec on the server and keeps chosen specs as pinned tiles, which are listed and
 * removed by their id. Both reading calls rebuild the answer, so that its inner part is checked.
 */
import type { CustomCardData, CustomCardSpec, PinnedTile } from '@vandrel/shared/wire/customCards'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usableList, usableRecord } from '../usableAnswer'

/** Cards that the assistant composed. Only their spec is sent: the server reckons the data. */
export const customCardApi = {
  // With no answer at all, `usableRecord` gets undefined and decides what follows.
  run: (spec: CustomCardSpec) =>
    post<{ card: CustomCardData }>('/api/cards/custom/run', { spec }, 'same').then((answer) => ({
      card: usableRecord(answer?.card),
    })),
  tiles: (signal?: AbortSignal) =>
    apiRequest<{ tiles: PinnedTile[] }>('GET', '/api/cards/tiles', { signal }).then((answer) => ({
      tiles: usableList(answer?.tiles),
    })),
  pin: (spec: CustomCardSpec) =>
    post<Pick<PinnedTile, 'id'>>('/api/cards/tiles', { spec }, 'same').then(usableRecord),
  unpin: (tileId: string) => apiRequest('DELETE', path`/api/cards/tiles/${tileId}`),
}
