/*
 * Ties each kind of card to the component that draws it, a label and a few traits. The glob
 * collects the component files, `byFileName` finds the loader for a file name, and `entry` uses
 * that one loader both for drawing and for fetching ahead. `cardEntry` looks up a kind that can't
 * be relied on, and `preloadCard` builds on it.
 */
import type { CardKind } from '@vandrel/shared'
import { defineAsyncComponent, type Component } from 'vue'
import { byFileName } from '@/platform/byFileName'
import { ignoring, isLoadFailure } from '@/platform/failures'

/** What a host can tell a card beyond its record. Each kind takes at most one of them. */
export type CardFlag = 'busy' | 'compact' | 'expanded'

export interface CardEntry {
  /** Fetches its code when it is first drawn. */
  component: Component
  /**
   * This is the loader that `component` uses too, so code fetched ahead is already there when the
   * card is drawn.
   */
  load: () => Promise<Component>
  label: string
  wide?: true
  flag?: CardFlag
}

/**
 * Without `eager`, each match is a function that imports its file on demand. Vite reads the
 * pattern at build time, so it must stay a literal. A component is found only if its name ends in
 * `Card` or `CardView`.
 */
const loaderOf = byFileName(import.meta.glob<Component>('./**/*{Card,CardView}.vue'))

function entry(file: string, label: string, traits?: Pick<CardEntry, 'wide' | 'flag'>): Readonly<CardEntry> {
  const load = loaderOf(file)
  return Object.freeze({ component: defineAsyncComponent(load), load, label, ...traits })
}

/**
 * The `Record` type demands an entry for each `CardKind`, so a new kind doesn't compile until it
 * is listed here. Freezing is shallow, which is why `entry` freezes its result as well.
 */
export const CARD_REGISTRY: Readonly<Record<CardKind, Readonly<CardEntry>>> = Object.freeze({
  briefing: entry('BriefingCard', 'Überblick', { wide: true }),
  documents: entry('DocumentsCard', 'Dokumente', { flag: 'compact' }),
  document: entry('DocumentCard', 'Dokument'),
  capture: entry('CaptureCard', 'Erfassung'),
  deadlines: entry('DeadlinesCard', 'Fristen'),
  tasks: entry('TasksCard', 'Aufgaben'),
  confirm: entry('ConfirmCardView', 'Bestätigung', { flag: 'busy' }),
  choice: entry('ChoiceCard', 'Rückfrage'),
  chart: entry('ChartCard', 'Diagramm'),
  table: entry('TableCard', 'Tabelle', { flag: 'expanded' }),
  form: entry('FormCard', 'Formular'),
  form_draft: entry('FormDraftCard', 'Formular-Vorschlag'),
  workflow_draft: entry('WorkflowDraftCard', 'Ablauf-Vorschlag'),
  draft: entry('DraftCard', 'Entwurf'),
  mail_draft: entry('MailDraftCard', 'Mail-Entwurf'),
  folder: entry('FolderCard', 'Ordner'),
  case: entry('CaseAnswerCard', 'Projekt'),
  mails: entry('MailsCard', 'Mails'),
  events: entry('EventsCard', 'Kalender'),
  notice: entry('NoticeCard', 'Hinweis'),
  suggestions: entry('SuggestionsCard', 'Vorschläge'),
  capabilities: entry('CapabilitiesCard', 'Fähigkeiten', { wide: true }),
  actions: entry('ActionsCard', 'Aktionen', { wide: true }),
  request: entry('RequestCard', 'Rückfrage'),
  open: entry('OpenCard', 'Zeig’s mir'),
  guide: entry('GuideCard', 'Hilfe'),
  diagram: entry('DiagramCard', 'Schaubild', { flag: 'expanded' }),
  compare: entry('CompareCard', 'Vergleich', { flag: 'expanded' }),
  plan: entry('PlanCard', 'Plan'),
  absences: entry('AbsencesCard', 'Abwesenheiten', { wide: true }),
  risk: entry('RiskCard', 'Warnkarte'),
  conflict_check: entry('ConflictCheckCard', 'Kollisionsprüfung'),
  workflow_runs: entry('WorkflowRunsCard', 'Offene Abläufe'),
  automations: entry('AutomationsCard', 'Automationen'),
  todo_draft: entry('TodoDraftCard', 'To-do-Vorschlag'),
  custom: entry('CustomCard', 'Eigene Karte'),
})

/** The kind comes from the server, so it may be anything, `constructor` too. */
export const cardEntry = (kind: unknown): Readonly<CardEntry> | undefined =>
  typeof kind === 'string' && Object.hasOwn(CARD_REGISTRY, kind) ? CARD_REGISTRY[kind as CardKind] : undefined

/** Fetches the code of a kind that is about to be shown. When that fails, drawing the card tries again. */
export async function preloadCard(kind: unknown) {
  // For an unknown kind the optional chain skips `load` and `catch` together, so nothing is
  // fetched and nothing throws.
  await cardEntry(kind)?.load().catch(ignoring(isLoadFailure))
}
