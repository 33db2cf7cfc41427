import { isApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { ignoring } from '@/platform/failures'

const MOST_ASKED = 8
const MOST_OFFERED = 5

const plain = (name: string) => name.trim().toLowerCase()

/** Contacts for a typed name; the one that stands there already is no suggestion. */
export async function suggestParties(typed: string, signal?: AbortSignal) {
  const parties = await api.parties.list(typed.trim(), signal).catch(ignoring(isApiError))
  return (parties ?? [])
    .slice(0, MOST_ASKED)
    .filter(({ name }) => plain(name) !== plain(typed))
    .slice(0, MOST_OFFERED)
    .map(({ name, kind }) => ({ value: name, label: name, icon: kind === 'person' ? 'user' : 'building' }))
}
