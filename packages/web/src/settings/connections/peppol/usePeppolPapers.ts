import type { PeppolCandidate, PeppolMessage } from '@vandrel/shared/wire/connectors'
import { shallowRef } from 'vue'
import { isApiError } from '@/api/errors'
import { connectorsApi } from '@/api/tables/connectorsApi'

/** The invoices that can be sent over the network, and what was sent and received. */
export function usePeppolPapers() {
  const candidates = shallowRef<readonly PeppolCandidate[]>([])
  const messages = shallowRef<readonly PeppolMessage[]>([])
  /** An invoice may be under way without our knowing: the lists must be seen before anything is sent again. */
  let isUnsure = false

  async function load() {
    const [invoices, log] = await Promise.all([
      connectorsApi.peppolCandidates(),
      connectorsApi.peppolMessages(),
    ])
    candidates.value = invoices.items
    messages.value = log.items
    isUnsure = false
  }

  async function send({ invoiceId }: PeppolCandidate, receiverId: string) {
    try {
      const message = await connectorsApi.peppolSend(invoiceId, receiverId)
      messages.value = [message, ...messages.value]
      candidates.value = candidates.value.map((invoice) =>
        invoice.invoiceId === invoiceId ? { ...invoice, sentAt: message.createdAt } : invoice,
      )
    } catch (failure) {
      isUnsure = !isApiError(failure) || failure.status === 0 || failure.status >= 500
      throw failure
    }
  }

  return {
    candidates,
    messages,
    load,
    send,
    /** Before each question whether to send. */
    beSure: async () => {
      if (isUnsure) await load()
    },
  }
}

export type PeppolPapers = ReturnType<typeof usePeppolPapers>
