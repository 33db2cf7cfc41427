/*
 * Shows a guide with steps, a product tour without them, and a text-only version, all drawn from
 * one card.
 */
import type { GuideCardData } from '@vandrel/shared/wire/cards'
import type { CardSamples } from '../sampleKit'

const card: GuideCardData = {
  id: 'guide',
  kind: 'guide',
  title: 'Einen Beleg erfassen',
  pageId: 'erfassen',
  intro: 'Das geht am schnellsten mit dem Telefon.',
  steps: [
    { text: 'Tipp auf „Erfassen“.', anchor: 'nav-erfassen' },
    { text: 'Halte die Kamera über den Beleg, bis der Rahmen ruhig steht. Ich schneide ihn selbst zu.' },
    { text: 'Prüf kurz, was ich gelesen habe.' },
  ],
  related: [{ id: 'zonen', title: 'Ablagezonen' }],
}

/**
 * Only the first step has an anchor. Cutting it off with `slice(1)` leaves two steps that point at
 * nothing on the screen.
 */
export const samples = {
  withTour: { card },
  productTour: {
    card: { ...card, title: 'Vandrel kennenlernen', pageId: 'rundgang', steps: [], related: [] },
  },
  onlyText: { card: { ...card, intro: undefined, steps: card.steps.slice(1), related: undefined } },
} satisfies CardSamples
