/*
 * Holds the choices for notes: colours, emojis and the templates a page can begin with. The small
 * builders at the end put each template's content together as a document tree once, when the
 * module loads, and `noteTemplateById` hands out those finished objects.
 */
import type { RichTextNode } from './richText'
import { heading, listItem, makeNode, makeText, paragraph, taskItem } from './richTextNodes'

export const NOTE_COLORS = ['yellow', 'violet', 'teal', 'rose', 'gray'] as const

/**
 * Derived from the list, so a new colour is added there alone.
 */
export type NoteColor = (typeof NOTE_COLORS)[number]

export const NOTE_EMOJIS: readonly string[] = [
  '📝',
  '📌',
  '💡',
  '📅',
  '📞',
  '💬',
  '👥',
  '⭐',
  '❤️',
  '🔒',
  '🔑',
  '📎',
  '📷',
  '🧾',
  '📊',
  '🏢',
  '🛠️',
  '☕',
  '⚠️',
  '✏️',
]

/** What a new page of the notes can begin with. */
export interface NoteTemplate {
  /**
   * Has to be unique, since the lookup stops at the first match.
   */
  readonly id: string
  readonly label: string
  readonly icon: string
  /**
   * Empty for the blank page, whose `label` still names it.
   */
  readonly title: string
  readonly content: RichTextNode
}

/**
 * Kept as a constant of its own because it is both an entry of the list and the fallback of the
 * lookup. `page` can be called here, above its definition, only because function declarations are
 * hoisted; an arrow function in a `const` would throw at load.
 */
const BLANK_PAGE: NoteTemplate = {
  id: 'blank',
  label: 'Leere Seite',
  icon: 'file',
  title: '',
  content: page(paragraph()),
}

export const NOTE_TEMPLATES: readonly NoteTemplate[] = [
  BLANK_PAGE,
  {
    id: 'meeting',
    label: 'Besprechung',
    icon: 'comments',
    title: 'Besprechung',
    content: page(
      title('Wer war dabei?'),
      bullets(),
      title('Themen'),
      bullets(),
      title('Beschlossen'),
      paragraph(),
      title('To-dos'),
      todos(''),
    ),
  },
  {
    id: 'site',
    label: 'Baustelle',
    icon: 'helmet-safety',
    title: 'Baustelle',
    content: page(
      title('Ort und Wetter'),
      paragraph(),
      title('Wer war vor Ort?'),
      bullets(),
      title('Erledigt heute'),
      bullets(),
      title('Mängel und Fotos'),
      paragraph(),
      title('To-dos'),
      todos(''),
    ),
  },
  {
    id: 'phone',
    label: 'Telefonnotiz',
    icon: 'phone',
    title: 'Telefonnotiz',
    content: page(
      title('Wer hat angerufen?'),
      paragraph(),
      title('Worum ging es?'),
      paragraph(),
      title('Rückruf / To-dos'),
      todos('Zurückrufen'),
    ),
  },
  {
    id: 'checklist',
    label: 'Checkliste',
    icon: 'list-check',
    title: 'Checkliste',
    content: page(todos('', '', '')),
  },
]

/** The template with this id, or the blank page for an id that nobody knows. */
export function noteTemplateById(id: string): NoteTemplate {
  // Returns the shared template itself, so a caller must copy `content` before changing it, or
  // later pages would begin with the change.
  return NOTE_TEMPLATES.find((template) => template.id === id) ?? BLANK_PAGE
}

function page(...blocks: RichTextNode[]): RichTextNode {
  return makeNode('doc', blocks)
}

function title(text: string): RichTextNode {
  return heading(2, makeText(text))
}

/** A list to go on with. */
function bullets(): RichTextNode {
  return makeNode('bulletList', [listItem()])
}

function todos(...texts: string[]): RichTextNode {
  const items = texts.map((text) => taskItem(false, ...(text ? [makeText(text)] : [])))
  return makeNode('taskList', items)
}
