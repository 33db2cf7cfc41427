import type { Fact } from '@vandrel/shared/wire/documents'

/** A text that the reader is sure of; `given` makes it what a test needs. */
export const sampleFact = (key: string, valueText: string, given?: Partial<Fact>): Fact => ({
  id: key,
  key,
  label: '',
  valueType: 'text',
  valueText,
  valueNum: null,
  valueDate: null,
  status: 'proposed',
  source: 'ai',
  confidence: 1,
  page: null,
  bbox: null,
  quote: null,
  ...given,
})
