import type { ChatChannel, DeliveryTestResult } from '@vandrel/shared/wire/connectors'
import { useToast } from '@/stores/toasts'

/* What webhooks and channels of a chat have in common: chosen events are delivered to an address. */

export const eventOptions = (events: Record<string, string>) =>
  Object.entries(events).map(([value, label]) => ({ value, label }))

export const eventLabels = (events: Record<string, string>, chosen: readonly string[]) =>
  chosen.map((event) => events[event] ?? event).join(', ')

export const deliveryState = ({ active, lastError }: Pick<ChatChannel, 'active' | 'lastError'>) =>
  [active ? 'aktiv' : 'pausiert', lastError].filter(Boolean).join(' · ')

export function tellDelivery({ ok, error }: DeliveryTestResult) {
  if (ok) useToast().success('Probe kam an.')
  else useToast().error(`Probe kam nicht an: ${error || 'unbekannt'}`)
}
