/*
 * Shows cards that lead somewhere: one navigates to a path, the other points at a named element
 * and brings its own hint text.
 */
import type { OpenCardData } from '@vandrel/shared/wire/cards'
import type { CardSamples } from '../sampleKit'

export const samples = {
  screen: {
    card: {
      id: 'screen',
      kind: 'open',
      title: 'Ablage',
      text: 'Dort liegen alle Rechnungen.',
      ui: { action: 'navigate', target: '/ablage' },
    },
  },
  spotlight: {
    card: {
      id: 'spotlight',
      kind: 'open',
      title: 'So hängst Du ein Foto an',
      ui: { action: 'spotlight', target: 'composer', text: 'Hier.' },
    },
  },
} satisfies CardSamples<OpenCardData>
