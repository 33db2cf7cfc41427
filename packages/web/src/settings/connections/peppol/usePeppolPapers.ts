import type { PeppolCandidate, PeppolMessage } from '@vandrel/shared/wire/connectors'
import { shallowRef } from 'vue'
import { connectorsApi } from '@/api/tables/connectorsApi'

/** The invoices that can be sent over the network, and what was sent and received. */
export function usePeppolPapers() {
  const candidates = shallowRef<readonly PeppolCandidate[]>([])
  const messages = shallowRef<readonly PeppolMessage[]>([])

  async function load() {
    const [invoices, log] = await Promise.all([
      connectorsApi.peppolCandidates(),
      connectorsApi.peppolMessages(),
    ])
    candidates.value = invoices.items
    messages.value = log.items
  }

  async function send({ invoiceId }: PeppolCandidate, receiverId: string) {
    const message = await connectorsApi.peppolSend(invoiceId, receiverId)
    messages.value = [message, ...messages.value.filter(({ id }) => id !== message.id)]
    if (message.status === 'failed')
      throw new Error(`Die Rechnung wurde nicht zugestellt. ${message.error ?? ''}`.trim())
    candidates.value = candidates.value.map((one) =>
      one.invoiceId === invoiceId ? { ...one, sentAt: message.createdAt } : one,
    )
  }

  return {
    candidates,
    messages,
    load,
    send,
    /**
     * Whether it has gone out since it was shown: by a colleague, or though the answer got lost. Asked before each sending,
     * or the customer would get it twice.
     */
    async wasSentSince({ invoiceId, sentAt }: PeppolCandidate) {
      await load()
      return candidates.value.some((one) => one.invoiceId === invoiceId && one.sentAt !== sentAt)
    },
  }
}

export type PeppolPapers = ReturnType<typeof usePeppolPapers>
