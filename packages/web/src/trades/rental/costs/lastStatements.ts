import { shallowRef } from 'vue'
import { onSessionEnd } from '@/api/session'
import type { OperatingCostLine } from './costLines'

/** The house and year that cost lines were collected for. */
export interface CollectedFor {
  jahr: number
  objekt: string
  ohneKostenart: number
  ohneBetrag: number
}

/** What the last statements were made from: each letter leads into the editor, and back here for the next one. */
export const lastStatements = shallowRef<{ collected: CollectedFor; lines: OperatingCostLine[] } | null>(null)
onSessionEnd(() => (lastStatements.value = null))
