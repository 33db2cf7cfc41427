/*
 * Reads and sets the rights of a folder. `setFolder` sends the rule itself as the body and answers
 * with the resulting rights, while `setProject` sends user ids to the separate members endpoint.
 */
import type { FolderRights, FolderRule } from '@vandrel/shared/wire/folders'
import { apiRequest } from '../client'
import { path } from '../path'
import { usableRecord } from '../usableAnswer'

/** Who may see a folder. */
export const folderRightsApi = {
  folder: (folderId: string, signal?: AbortSignal) =>
    apiRequest<FolderRights>('GET', path`/api/folders/${folderId}/rights`, { signal }).then(usableRecord),
  setFolder: (folderId: string, rule: FolderRule) =>
    apiRequest<FolderRights>('PUT', path`/api/folders/${folderId}/rights`, { body: rule }).then(usableRecord),
  setProject: (folderId: string, userIds: string[]) =>
    apiRequest('PUT', path`/api/folders/${folderId}/members`, { body: { userIds } }),
}
