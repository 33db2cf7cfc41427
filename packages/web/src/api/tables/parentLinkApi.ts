import type { ParentAnswer, ParentPageView, SickReport } from '@vandrel/shared/wire/persons'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usablePage } from '../usableAnswer'

/** A child's page for its parents. Whoever is signed in here stays so, and sends nothing of it along. */
export const parentLinkApi = {
  view: (token: string, signal?: AbortSignal) =>
    apiRequest<ParentPageView>('GET', path`/api/eltern/${token}`, { auth: false, signal }).then(usablePage),
  /** The page as it is after the answer. */
  answer: (token: string, itemId: string, body: ParentAnswer) =>
    post<ParentPageView>(path`/api/eltern/${token}/antwort/${itemId}`, body, 'same', { auth: false }).then(
      usablePage,
    ),
  sick: (token: string, body: SickReport) =>
    post<unknown>(path`/api/eltern/${token}/krank`, body, 'same', { auth: false }),
}
