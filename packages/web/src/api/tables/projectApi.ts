import { cutText } from '@vandrel/shared'
import type { CaseConversation, CaseDetailValues } from '@vandrel/shared/wire/cases'
import { apiRequest } from '../client'
import { path } from '../path'
import { usableList } from '../usableAnswer'
import { teamApi } from './teamApi'

const CHANNEL_NAME_MAX = 80

/** What only a project's own screen asks. */
export const projectApi = {
  conversations: (caseId: string, signal?: AbortSignal) =>
    apiRequest<CaseConversation[]>('GET', path`/api/cases/${caseId}/conversations`, {
      signal,
      isListed: true,
    }).then(usableList),
  /** Replaces all of them: a field left out is emptied. */
  saveDetails: (caseId: string, details: CaseDetailValues) =>
    apiRequest('PATCH', path`/api/cases/${caseId}`, { body: { meta: { details } } }),
  /** The project's channel, made when there is none yet. */
  teamChannel: (caseId: string, name: string) =>
    teamApi.createChannel({ kind: 'project', name: cutText(name, CHANNEL_NAME_MAX), caseId }),
}
