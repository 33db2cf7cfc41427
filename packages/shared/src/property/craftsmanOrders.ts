/**
 * Labels the states of an order; the status type follows the keys.
 */
export const CRAFTSMAN_ORDER_STATUS_LABELS = {
  beauftragt: 'Beauftragt',
  erledigt: 'Erledigt',
  abgerechnet: 'Abgerechnet',
  storniert: 'Storniert',
} as const

export type CraftsmanOrderStatus = keyof typeof CRAFTSMAN_ORDER_STATUS_LABELS
