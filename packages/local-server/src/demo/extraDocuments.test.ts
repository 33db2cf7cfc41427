/*
 * Starts a server with 120 extra documents and expects the owner's total to exceed 120, as the
 * copies join their patterns.
 */
import { expect, it } from 'vitest'
import { startTestServer } from '../testing/startTestServer'

it('makes a large archive of copies, also of papers without a page picture', async () => {
  const server = await startTestServer({ extraDocuments: 120 })
  try {
    const call = await server.callerFor('owner')
    expect((await call('GET', '/documents')).body.total).toBeGreaterThan(120)
  } finally {
    await server.stop()
  }
})
