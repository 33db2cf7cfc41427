/*
 * Refuses requests to read handwriting, and on resume goes through the tenants one by one and
 * queues a reading for each document whose status is still 'processing'.
 */
import type { Subject } from '../core/subject'
import { tenants } from '../core/tenants'
import { documents } from '../documents/documents'
import { notHere } from '../http/refusal'
import { queueReading } from './reader'

export default {
  routes(api) {
    api.post('/handwriting/read', () => {
      throw notHere('Handschrift kann dieser Server nicht lesen.')
    })
  },

  resume(server) {
    for (const tenant of tenants(server).list()) {
      const firm = { server, tenant }
      for (const { id } of documents(firm).where('status', 'processing')) queueReading(firm, id)
    }
  },
} satisfies Subject
