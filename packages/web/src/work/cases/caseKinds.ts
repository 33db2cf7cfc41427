/*
 * Turns a case's kind, status and counts into what the screens show: label, icon, tone, summary
 * line and hint. Kinds and statuses may come from a newer server, so lookups fall back instead of
 * failing. The functions hold no state; labels come from `caseKindLabel`, shared with the
 * navigation.
 */
import { TRADE_CASE_KINDS, type PackId, type Tone } from '@vandrel/shared'
import type { CaseKind, CaseRecord, CaseStatus } from '@vandrel/shared/wire/cases'
import { counted } from '@/platform/format'
import { caseKindLabel } from '@/router/navViews'

const KIND_LOOKS = new Map<string, { icon: string; tone: Tone }>([
  ['project', { icon: 'helmet-safety', tone: 'teal' }],
  ['case', { icon: 'folder-open', tone: 'violet' }],
  ['person', { icon: 'user', tone: 'yellow' }],
  ['object', { icon: 'building', tone: 'teal' }],
  ['tax_year', { icon: 'landmark', tone: 'rose' }],
])
const FOLDER = { icon: 'folder', tone: 'gray' } as const

export const caseKindMeta = (kind: string) => ({
  label: caseKindLabel(kind),
  ...(KIND_LOOKS.get(kind) ?? FOLDER),
})

/**
 * `satisfies` rejects a misspelt kind, but does not notice when a new one is absent from this
 * list.
 */
export const CASE_KIND_OPTIONS = (
  ['project', 'case', 'object', 'person', 'tax_year', 'other'] satisfies CaseKind[]
).map((value) => ({ value, label: caseKindLabel(value) }))

/** What to know of a new project's kind: nobody can change it later. */
export function newKindHint(kind: CaseKind | null, packs: readonly string[]): string | undefined {
  // Comes first, so it applies whatever kind is chosen, even none yet, and whatever other packs
  // there are.
  if (packs.includes('kanzlei')) return 'Ein Mandat legst Du im Fristenbuch an, mit Kollisionsprüfung.'
  // A pack without an entry adds nothing. If no pack adds a kind, there is nothing to advise and
  // the next line returns.
  const kinds = new Set(packs.flatMap((id) => TRADE_CASE_KINDS[id as PackId] ?? []))
  if (kind !== 'project' || kinds.size === 0 || kinds.has(kind)) return
  const names = [...kinds].map((one) => `„${caseKindLabel(one)}“`)
  // Joins the names the German way, as in „A“, „B“ oder „C“.
  const choice = new Intl.ListFormat('de', { type: 'disjunction' }).format(names)
  return `Ordner und Angaben Deiner Branche gibt es nur mit ${choice}. Später lässt sich das nicht ändern.`
}

/** In the order in which they are offered. */
export const CASE_STATUS_LABELS: Readonly<Record<CaseStatus, string>> = {
  active: 'Aktiv',
  done: 'Erledigt',
  archived: 'Archiv',
}

export function caseCountSummary(
  { documentCount, openDeadlines }: Pick<CaseRecord, 'documentCount' | 'openDeadlines'>,
  withDeadlines = true,
) {
  const documents = counted(documentCount, 'Dokument', 'Dokumente')
  if (!withDeadlines || openDeadlines <= 0) return documents
  return `${documents} · ${counted(openDeadlines, 'offene Frist', 'offene Fristen')}`
}

export function countCasesByStatus(cases: readonly Pick<CaseRecord, 'status'>[]): Record<CaseStatus, number> {
  const counts = { active: 0, done: 0, archived: 0 }
  // The type promises three statuses, but another may arrive; without `?? 0` its count would be
  // NaN.
  for (const { status } of cases) counts[status] = (counts[status] ?? 0) + 1
  return counts
}
