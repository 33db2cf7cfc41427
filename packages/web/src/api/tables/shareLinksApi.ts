import type {
  CreatedShareLink,
  ShareLink,
  ShareLinkCheck,
  ShareLinkRequest,
  ShareResourceType,
} from '@vandrel/shared/wire/shareLinks'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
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
  create: (body: ShareLinkRequest) => post<CreatedShareLink>('/api/share-links', body, 'same'),
  revoke: (linkId: string) => post<ShareLink>(path`/api/share-links/${linkId}/revoke`, undefined, 'same'),
  access: (linkId: string, signal?: AbortSignal) =>
    apiRequest('GET', path`/api/share-links/${linkId}/access`, { signal }),
}
