import type { DocTypeId, FieldDef } from '../documents/documentTypes'
import type { FolderField, SourcePath } from '../folders/folderFields'
import type { FormTemplate } from '../forms/formTemplates'
import type { ProceduralDeadlineId } from '../law/proceduralDeadlines'
import type { Tone } from '../look/tone'
import type { CaseKind } from '../wire/cases'
import type { DataClass } from '../wire/documents'
import type { WorkflowTemplate } from '../workflows/workflowTemplates'
import type { PackFolder } from './packFolders'
import type { PackId } from './packs'
import type { VocabularyTag } from './tagVocabulary'

/** All that sets a firm up for one trade. Applying it creates what is missing and leaves the rest as it is. */
export interface IndustryPack {
  readonly id: PackId
  readonly name: string
  readonly icon: string
  readonly color: Tone
  readonly description: string
  /** How the assistant announces what it has learnt. */
  readonly greeting: string
  readonly pendro: PendroProfile
  readonly vocabulary: readonly VocabularyTag[]
  readonly folders: readonly PackFolder[]
  readonly projects?: PackProjectKit
  readonly dropzones: readonly DropZoneDef[]
  readonly forms: readonly FormTemplate[]
  readonly workflows: readonly WorkflowTemplate[]
  readonly documentTypes: readonly DocumentSubtype[]
  readonly deadlineRules: readonly DeadlineRule[]
  readonly promptHints: PromptHints
  readonly schedules?: readonly PackSchedule[]
  /** Example requests for the chat. */
  readonly suggestions: readonly string[]
}

/** The assistant as a specialist of the trade. */
export interface PendroProfile {
  readonly name: string
  readonly skills: readonly string[]
  /** Addressed to the assistant. */
  readonly instructions: string
}

/** What each project or case of the trade is given. */
export interface PackProjectKit {
  readonly caseKinds: readonly CaseKind[]
  /** The folder under which each gets its own. */
  readonly rootKey: string
  readonly icon: string
  readonly fields: readonly FolderField[]
  /** Their keys may repeat those of the pack's folders. */
  readonly subfolders: readonly PackFolder[]
  readonly dropzones?: readonly DropZoneDef[]
  /** Kept with the case itself, not with its documents. */
  readonly details?: readonly FolderField[]
}

export interface DropZoneDef {
  readonly key: string
  readonly name: string
  readonly icon: string
  readonly color?: Tone
  /** Takes what no rule catches; without it the zone sorts as the inbox does. */
  readonly folderKey?: string
  /** Facts for documents that don't state them. */
  readonly presets?: Readonly<Record<string, string>>
  /** The first that fits holds. */
  readonly rules?: readonly {
    readonly if: { readonly docTypes: readonly DocTypeId[] }
    readonly then: { readonly folderKey: string; readonly tags?: readonly string[] }
  }[]
}

/** A trade's own kind of document. */
export interface DocumentSubtype {
  readonly key: string
  /** Also its tag. */
  readonly label: string
  /** The most likely first. */
  readonly baseTypes: readonly DocTypeId[]
  readonly keywords: readonly string[]
  /** A folder of the pack, or a subfolder of its project kit. */
  readonly folderKey?: string
  readonly hint?: string
  /** Facts to read besides those of the base type. */
  readonly fields?: readonly FieldDef[]
  readonly dataClass?: Exclude<DataClass, 'general'>
}

/** Gives a deadline for each filed document of a subtype. */
export interface DeadlineRule {
  readonly key: string
  /** `{absender}` stands for the document's sender. */
  readonly title: string
  readonly kind: 'reminder' | 'objection' | 'custom' | 'cancellation' | 'payment' | 'appointment'
  readonly documentType: string
  /** The day from which it counts; `@relative` is a period that the document states itself. */
  readonly from: SourcePath
  /** Below zero: before that day. */
  readonly offset: { readonly months?: number; readonly days?: number }
  /** Explains the deadline to the user. */
  readonly rule: string
  readonly basis?: string
  /** A person must check it. */
  readonly review?: boolean
  /** Where a day that is no workday moves. */
  readonly shift?: 'prev_workday' | 'next_workday'
  readonly legal?: ProceduralDeadlineId
  readonly count?: 'no_sundays_holidays'
}

/** What the assistant is told before it reads a document of the trade. */
export interface PromptHints {
  /** The firm, with its article. */
  readonly business: string
  readonly terms: readonly string[]
  readonly classify: readonly string[]
  readonly extract: readonly string[]
}

/** A recurring job that the pack proposes. Weekday 1 is Monday. */
export interface PackSchedule {
  readonly key: string
  readonly name: string
  readonly cadence: { readonly time: string } & (
    | { readonly kind: 'weekdays' }
    | { readonly kind: 'weekly'; readonly weekday: number }
    | { readonly kind: 'monthly'; readonly day: number }
  )
  readonly prompt: string
}

/** A subtype or a rule, which a firm can switch off. The two may have the same key. */
export interface PackItem {
  readonly kind: 'doc_type' | 'deadline_rule'
  readonly key: string
}
