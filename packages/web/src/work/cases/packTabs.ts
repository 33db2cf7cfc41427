import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { defineAsyncComponent, type Component } from 'vue'
import { byFileName } from '@/platform/byFileName'

/** What a project's screen gives a trade's tab. The tab emits `changed` after it has written. */
export interface PackTabProps {
  caseId: string
  canWrite: boolean
  /** The project's documents; for `BauTab` only. */
  documents?: readonly DocumentSummary[]
}

const LOADERS = byFileName(import.meta.glob<Component>('../../trades/*/{BauTab,KanzleiTab}.vue'))

/** The tab in the trade's file of this name; without such a file the place shows nothing. */
export function packTab(name: 'BauTab' | 'KanzleiTab'): Component | null {
  const load = LOADERS.get(name)
  return load ? defineAsyncComponent(load) : null
}
