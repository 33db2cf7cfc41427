/*
 * Holds the German instructions for the assistant and picks those that fit the situation.
 * `aiActionsFor` chooses the actions on offer by selection and kind of document, while
 * `aiStartPrompt` puts together the request for a first draft. Everything here is constant data or
 * a pure function; sending the text is left to the caller.
 */
import type { EditorDocKind } from '@vandrel/shared/wire/editor'
import type { EditorIconKey } from './formatOptions'

export interface AiAction {
  id: string
  label: string
  icon: EditorIconKey
  /** What the assistant is told. */
  instruction: string
}

/**
 * These instructions speak of "den Text" and so make sense only with a selected passage to
 * rewrite.
 */
export const SELECTION_AI_ACTIONS: readonly AiAction[] = [
  {
    id: 'improve',
    label: 'Verbessern',
    icon: 'magic',
    instruction:
      'Verbessere Stil, Klarheit, Rechtschreibung und Grammatik. Inhalt und Bedeutung bleiben gleich.',
  },
  {
    id: 'shorter',
    label: 'Kürzen',
    icon: 'compress',
    instruction: 'Kürze den Text auf das Wesentliche, etwa auf die Hälfte.',
  },
  {
    id: 'longer',
    label: 'Ausführlicher',
    icon: 'expand',
    instruction: 'Formuliere den Text ausführlicher und konkreter, ohne Fakten zu erfinden.',
  },
  {
    id: 'formal',
    label: 'Förmlicher',
    icon: 'userTie',
    instruction: 'Formuliere den Text förmlich und geschäftlich (Sie-Form).',
  },
  {
    id: 'simple',
    label: 'Einfacher',
    icon: 'feather',
    instruction: 'Formuliere den Text in einfacher, gut verständlicher Sprache.',
  },
  {
    id: 'list',
    label: 'Als Liste',
    icon: 'listUl',
    instruction: 'Fasse den Text als übersichtliche Aufzählung zusammen.',
  },
  { id: 'english', label: 'Englisch', icon: 'language', instruction: 'Übersetze den Text ins Englische.' },
]

/**
 * These need no selection: they refer to the whole document or to the place where the new text
 * will stand.
 */
export const INSERT_AI_ACTIONS: readonly AiAction[] = [
  {
    id: 'continue',
    label: 'Weiterschreiben',
    icon: 'penNib',
    instruction:
      'Schreibe an dieser Stelle sinnvoll weiter (ein bis zwei Absätze), passend zu Ton und Inhalt des Dokuments.',
  },
  {
    id: 'summary',
    label: 'Zusammenfassung',
    icon: 'alignLeft',
    instruction:
      'Schreibe eine kurze Zusammenfassung des ganzen Dokuments (3–5 Sätze) mit der Überschrift „Zusammenfassung“.',
  },
  {
    id: 'steps',
    label: 'Nächste Schritte',
    icon: 'squareCheck',
    instruction:
      'Leite aus dem Dokument die nächsten Schritte ab, als Checkliste (- [ ] …) mit Verantwortlich/Termin als Platzhalter.',
  },
  {
    id: 'outline',
    label: 'Gliederung',
    icon: 'listOl',
    instruction: 'Schlage eine sinnvolle Gliederung mit Überschriften (##) und je einem Stichpunkt vor.',
  },
]

/**
 * Kinds without an entry, such as `report` or `note`, get just the general actions.
 */
export const KIND_AI_ACTIONS: Partial<Record<EditorDocKind, readonly AiAction[]>> = {
  offer: [
    {
      id: 'offer-intro',
      label: 'Einleitung zum Angebot',
      icon: 'penNib',
      instruction:
        'Schreibe eine freundliche, kurze Einleitung zu diesem Angebot (Dank für die Anfrage, worum es geht). Sie-Form.',
    },
    {
      id: 'offer-plan',
      label: 'Zahlungsplan',
      icon: 'calculator',
      instruction:
        'Ergänze einen Zahlungsplan nach Baufortschritt (Abschläge in Prozent) als kurze Liste. Erfinde keine Beträge.',
    },
  ],
  invoice: [
    {
      id: 'invoice-note',
      label: 'Zahlungshinweis',
      icon: 'coins',
      instruction:
        'Schreibe einen kurzen, freundlichen Zahlungshinweis für diese Rechnung (Frist, Verwendungszweck mit Rechnungsnummer). Sie-Form.',
    },
  ],
  letter: [
    {
      id: 'letter-close',
      label: 'Freundlicher Schluss',
      icon: 'handshake',
      instruction:
        'Schreibe einen freundlichen, kurzen Schlusssatz für diesen Brief (vor der Grußformel). Sie-Form.',
    },
  ],
}

/**
 * A selection outweighs the kind: its seven actions are the same everywhere. Without one, the
 * kind's own come first, so an offer gets 2 + 4 = 6 and a note the 4 general ones. The selection
 * list is returned as it is, not copied, hence the readonly type.
 */
export function aiActionsFor(hasSelection: boolean, kind: EditorDocKind): readonly AiAction[] {
  return hasSelection ? SELECTION_AI_ACTIONS : [...(KIND_AI_ACTIONS[kind] ?? []), ...INSERT_AI_ACTIONS]
}

/**
 * Limits only what the user typed, in UTF-16 units; the task in front of it comes on top.
 */
const LONGEST_REQUEST = 1500

/**
 * `ofWhat` must be in the genitive, as in "dieses Briefs", to fit the sentence. The letterhead is
 * named because the printed letter already shows address, date and subject above the text, where a
 * repetition would appear twice.
 */
const letterTask = (ofWhat: string) =>
  `Schreibe den Text ${ofWhat} von der Anrede bis zur Grußformel. Briefkopf, Anschrift, Datum und Betreff stehen schon im Briefkopf – wiederhole sie nicht.`

/**
 * The text must not compete with the table, whose figures are computed from the positions.
 */
const NO_PRICES =
  'Beträge und Positionen stehen in einer eigenen Tabelle – nenne keine Preise, die nicht im Auftrag stehen.'

/**
 * Only the kinds written as letters are listed; the others fall back to `OTHER_TASK`, which asks
 * for headings in place of salutation and closing.
 */
const DRAFT_TASKS: Partial<Record<EditorDocKind, string>> = {
  letter: letterTask('dieses Briefs'),
  offer: `${letterTask('dieses Angebots')} ${NO_PRICES}`,
  invoice: `${letterTask('dieser Rechnung')} ${NO_PRICES}`,
}

const OTHER_TASK =
  'Schreibe den vollständigen Text für dieses Dokument, gegliedert mit Überschriften (##) wo es hilft. Keine Titelzeile – der Titel steht schon oben.'

/** Asks for the first draft of a document that somebody described in a sentence. */
export function aiStartPrompt(kind: EditorDocKind, request: string): string {
  // Trimmed before the cut, so that leading blanks use up none of the 1500 characters.
  return `${DRAFT_TASKS[kind] ?? OTHER_TASK} Auftrag: ${request.trim().slice(0, LONGEST_REQUEST)}`
}
