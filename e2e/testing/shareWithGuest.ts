import type { APIRequestContext } from '@playwright/test'

/**
 * Opens a folder of the demo firm to its guest, who sees nothing else of the firm's projects and letters, or to those of
 * another role instead.
 */
export async function shareWithGuest(api: APIRequestContext, folderName: string, to = 'guest') {
  const folders: { id: string; name: string }[] = await (await api.get('/api/folders')).json()
  const people: { id: string; role: string }[] = await (await api.get('/api/forms/people')).json()
  const { id } = folders.find(({ name }) => name === folderName)!
  const chosen = people.filter(({ role }) => role === to).map((person) => person.id)
  await api.put(`/api/folders/${id}/rights`, { data: { mode: 'people', people: chosen } })
}
