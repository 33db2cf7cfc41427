import type {
  CreatedShareLink,
  ShareLink,
  ShareLinkCheck,
  ShareLinkRequest,
  ShareResourceType,
} from '@vandrel/shared/wire/shareLinks'
import { apiRequest } from '../client'
import { path } from '../path'
import { anew, inList, post } from '../post'
import { publicOrigin } from '../serverAddress'
import { usableList } from '../usableAnswer'

/** The full address of a link's path, as its recipient gets it. */
export const shareLinkUrl = (linkPath: string, origin = publicOrigin()) => `${origin}${linkPath}`

/** Links for people outside the firm, as the firm sees them. */
export const shareLinksApi = {
  check: (resourceType: ShareResourceType, resourceId: string, signal?: AbortSignal) =>
    apiRequest<ShareLinkCheck>('GET', '/api/share-links/check', {
      query: { resourceType, resourceId },
      signal,
    }),
  list: (resourceType: ShareResourceType, resourceId: string, signal?: AbortSignal) =>
    apiRequest<ShareLink[]>('GET', '/api/share-links', { query: { resourceType, resourceId }, signal }).then(
      usableList,
    ),
  /** The address is told only here. `known` are the links so far. */
  create(body: ShareLinkRequest, known: readonly ShareLink[]) {
    const { resourceType, resourceId, recipientLabel, mode } = body
    const links = () => shareLinksApi.list(resourceType, resourceId)
    return post<CreatedShareLink>(
      '/api/share-links',
      body,
      anew(inList(links, { recipientLabel, mode, state: 'active', uses: 0 }, known), ({ id }) =>
        shareLinksApi.revoke(id),
      ),
    )
  },
  revoke: (linkId: string): Promise<ShareLink> =>
    post<ShareLink>(path`/api/share-links/${linkId}/revoke`, undefined, 'same'),
  access: (linkId: string, signal?: AbortSignal) =>
    apiRequest('GET', path`/api/share-links/${linkId}/access`, { signal }),
}
