import type { Subject } from '../core/subject'
import { tenants } from '../core/tenants'
import { documents } from '../documents/documents'
import { queueReading } from './reader'

export default {
  resume(server) {
    for (const tenant of tenants(server).list()) {
      const firm = { server, tenant }
      for (const { id } of documents(firm).where('status', 'processing')) queueReading(firm, id)
    }
  },
} satisfies Subject
