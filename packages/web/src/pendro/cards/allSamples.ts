import { CARD_KINDS } from '@vandrel/shared'
import type { CardSamples } from './sampleKit'

const files = import.meta.glob<{ samples?: CardSamples }>('./samples/*.ts', { eager: true })

const everySample = Object.values(files).flatMap(({ samples = {} }) =>
  Object.entries(samples).map(([name, sample]) => ({ name, ...sample })),
)

/** The samples of every kind that has some, in the order of the kinds. */
export const SAMPLES_BY_KIND = CARD_KINDS.map((kind) => ({
  kind,
  samples: everySample.filter(({ card }) => card.kind === kind),
})).filter(({ samples }) => samples.length > 0)
