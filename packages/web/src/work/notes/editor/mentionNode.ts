/*
 * Defines the inline chip by which a note refers to a person or record. It is an atom, so the
 * editor treats it as one piece, and its attributes pass through HTML by way of data attributes
 * and the visible text.
 */
import { Node } from '@tiptap/core'
import { NO_ACCESS_LABEL } from '@vandrel/shared'

/**
 * Not rendered by Tiptap itself: renderHTML below writes the attributes under their data names.
 */
const attribute = <Value>(fallback: Value, parseHTML: (element: HTMLElement) => Value) => ({
  default: fallback,
  parseHTML,
  rendered: false,
})

/** A person or record that the text refers to. */
export const mention = Node.create({
  name: 'mention',
  group: 'inline',
  inline: true,
  atom: true,
  selectable: true,

  addAttributes: () => ({
    kind: attribute<string | null>(null, ({ dataset }) => dataset.kind ?? null),
    id: attribute<string | null>(null, ({ dataset }) => dataset.id ?? null),
    label: attribute('', ({ textContent }) => (textContent ?? '').replace(/^@/, '')),
    noAccess: attribute(false, (element) => element.hasAttribute('data-no-access')),
  }),

  parseHTML: () => [{ tag: 'span[data-mention]' }],
  renderHTML: ({ node: { attrs } }) => [
    'span',
    {
      'data-mention': '',
      'data-kind': attrs.kind,
      'data-id': attrs.id,
      'data-no-access': attrs.noAccess ? '' : null,
      class: attrs.noAccess ? 'mention-chip is-locked' : 'mention-chip',
      title: attrs.noAccess ? NO_ACCESS_LABEL : `${attrs.label} öffnen`,
    },
    `@${attrs.noAccess ? NO_ACCESS_LABEL : attrs.label}`,
  ],
  renderText: ({ node }) => `@${node.attrs.label}`,
})
