/*
 * Offers the form draft and answers saving it with a record that carries the draft's title and
 * schema.
 */
import type { CardSamples } from '../sampleKit'
import { draft, leave } from './form'

export const samples = {
  proposed: {
    card: draft,
    answers: { 'POST /api/forms': { ...leave, id: 'regie', name: draft.schema.title, schema: draft.schema } },
  },
} satisfies CardSamples
