/*
 * Lists the answer tiers the user can pick, with their German labels and icons, and finds the
 * entry for a value.
 */
import type { ModelTier } from '@vandrel/shared/wire/conversations'

/** How deeply Pendro answers, in the order of the menu. */
export const MODEL_TIERS = [
  { value: 'fast', label: 'Schnell', hint: 'Kurze Antworten, spart Budget', icon: 'bolt' },
  {
    value: 'smart',
    label: 'Gründlich',
    hint: 'Denkt länger nach – für knifflige Fragen',
    icon: 'wand-magic-sparkles',
  },
  {
    value: 'local',
    label: 'Lokal',
    hint: 'Läuft auf Eurem eigenen Rechner, wenn eingerichtet',
    icon: 'server',
  },
  {
    value: 'complex',
    label: 'Komplex',
    hint: 'Gründlichste Stufe – für große Entwürfe und schwierige Fälle',
    icon: 'star',
  },
] as const satisfies { value: ModelTier; label: string; hint: string; icon: string }[]

/**
 * Takes any value: an unknown or missing one gives the first entry, `fast`, so reordering the list
 * also changes the fallback.
 */
export const modelTierOption = (value: unknown) =>
  MODEL_TIERS.find((tier) => tier.value === value) ?? MODEL_TIERS[0]
