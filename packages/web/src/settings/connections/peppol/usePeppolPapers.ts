import type { PeppolCandidate, PeppolMessage } from '@vandrel/shared/wire/connectors'
import { shallowRef } from 'vue'
import { isApiError } from '@/api/errors'
import { connectorsApi } from '@/api/tables/connectorsApi'

/** The invoices that can be sent over the network, and what was sent and received. */
export function usePeppolPapers() {
  const candidates = shallowRef<readonly PeppolCandidate[]>([])
  const messages = shallowRef<readonly PeppolMessage[]>([])
  /** The invoice whose sending got no answer. It may be under way all the same. */
  let unsure: PeppolCandidate | null = null

  async function load() {
    const [invoices, log] = await Promise.all([
      connectorsApi.peppolCandidates(),
      connectorsApi.peppolMessages(),
    ])
    candidates.value = invoices.items
    messages.value = log.items
  }

  async function send(invoice: PeppolCandidate, receiverId: string) {
    const { invoiceId } = invoice
    const message = await connectorsApi.peppolSend(invoiceId, receiverId).catch((failure) => {
      const isRefused = isApiError(failure) && failure.status > 0 && failure.status < 500
      if (!isRefused) unsure = invoice
      throw failure
    })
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
    /** The invoice that was sent though the answer got lost. Asked before each sending, or it would go out twice. */
    async findUnnoticed() {
      if (!unsure) return null
      await load()
      const { invoiceId, sentAt } = unsure
      unsure = null
      return candidates.value.find((one) => one.invoiceId === invoiceId && one.sentAt !== sentAt) ?? null
    },
  }
}

export type PeppolPapers = ReturnType<typeof usePeppolPapers>
