import type { RecordKind } from '@vandrel/shared'
import type { TabItem } from '@/design/frame/ETabs.vue'

interface RecordsTabItem extends TabItem {
  value: RecordsTab
  icon: string
  /** Only for firms that keep such records. */
  kind?: RecordKind
}

export type RecordsTab = 'akten' | 'faellig' | 'ruecklauf' | 'geld' | 'ordner' | 'loeschen'

const TABS: readonly RecordsTabItem[] = [
  { value: 'akten', label: 'Akten', icon: 'folder-open' },
  { value: 'faellig', label: 'Fällig', icon: 'hourglass-half' },
  { value: 'ruecklauf', label: 'Rückläufe', icon: 'children', kind: 'kind' },
  { value: 'geld', label: 'Geld je Familie', icon: 'coins', kind: 'kind' },
  { value: 'ordner', label: 'Nachweisordner', icon: 'clipboard-check', kind: 'klient' },
  { value: 'loeschen', label: 'Löschfristen', icon: 'trash-can' },
]

export const offeredTabs = (kinds: readonly RecordKind[], isAdmin: boolean) =>
  TABS.filter(({ value, kind }) => (kind ? kinds.includes(kind) : value !== 'loeschen' || isAdmin))

/** The tab that an address names; also one that isn't offered, so that a link says why it shows nothing. */
export const readTab = (wanted: unknown): RecordsTab =>
  TABS.find(({ value }) => value === wanted)?.value ?? 'akten'
