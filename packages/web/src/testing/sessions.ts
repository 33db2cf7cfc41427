import type { AuthSession } from '@vandrel/shared/wire/session'
import { onTestFinished, vi } from 'vitest'

export const sessionOf = (userId: string, tenantId = 'firm'): AuthSession => ({
  token: `token of ${userId} in ${tenantId}`,
  user: { id: userId, name: userId, email: `${userId}@example.org`, role: 'member' },
  tenant: { id: tenantId, name: tenantId, slug: tenantId },
})

/** Holds back the answer to the next request, below the road, so that a session can end while it is under way. */
export function holdNextAnswer() {
  let respond: (response: Response) => void
  const response = new Promise<Response>((resolve) => (respond = resolve))
  const fetch = vi.spyOn(globalThis, 'fetch')
  onTestFinished(() => fetch.mockRestore())
  const asked = new Promise<void>((resolve) => {
    fetch.mockImplementationOnce(() => {
      resolve()
      return response
    })
  })
  return { asked, answer: (body: unknown) => respond(Response.json(body)) }
}
