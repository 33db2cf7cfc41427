/*
 * Marks for background colour, text colour and size, lowered and raised text, and the anchors of
 * comments. Colours and sizes are checked both on reading and on writing, so a refused value never
 * gets into a style. Text style and comments are both written as spans, which their parse rules
 * tell apart by style and data attribute.
 */
import { Mark, mergeAttributes } from '@tiptap/core'
import { safeColor, safeFontSize } from '../model/safeValues'

export const highlight = Mark.create({
  name: 'highlight',
  addAttributes: () => ({
    color: {
      default: null,
      parseHTML: (element) => safeColor(element.dataset.color) ?? safeColor(element.style.backgroundColor),
      // `color: inherit` keeps the text's own colour, since browsers give `mark` one by default.
      renderHTML({ color }) {
        return (
          safeColor(color) && { 'data-color': color, style: `background-color: ${color}; color: inherit` }
        )
      },
    },
  }),
  parseHTML: () => [{ tag: 'mark' }],
  renderHTML: ({ HTMLAttributes }) => ['mark', HTMLAttributes, 0],
})

const colorOf = (element: HTMLElement) => safeColor(element.style.color)
const fontSizeOf = (element: HTMLElement) => safeFontSize(element.style.fontSize)

export const textStyle = Mark.create({
  name: 'textStyle',
  addAttributes: () => ({
    color: {
      default: null,
      parseHTML: colorOf,
      renderHTML: ({ color }) => (safeColor(color) ? { style: `color: ${color}` } : null),
    },
    fontSize: {
      default: null,
      parseHTML: fontSizeOf,
      renderHTML: ({ fontSize }) => (safeFontSize(fontSize) ? { style: `font-size: ${fontSize}` } : null),
    },
  }),
  // Other rules may still match the same span, as `consuming` is false; a span with neither a
  // valid colour nor size gets no mark here.
  parseHTML: () => [
    { tag: 'span', consuming: false, getAttrs: (span) => (colorOf(span) || fontSizeOf(span) ? {} : false) },
  ],
  renderHTML: ({ HTMLAttributes }) => ['span', HTMLAttributes, 0],
})

/**
 * Each excludes the other, so setting one takes the other away.
 */
const shiftedText = (name: string, tag: string) =>
  Mark.create({
    name,
    excludes: 'subscript superscript',
    parseHTML: () => [{ tag }],
    renderHTML: () => [tag, 0],
  })

export const subscript = shiftedText('subscript', 'sub')
export const superscript = shiftedText('superscript', 'sup')

/** The anchor of a comment, whose record lies in the document's meta. Comments may overlap. */
export const comment = Mark.create({
  name: 'comment',
  inclusive: false,
  excludes: '',
  keepOnSplit: false,
  clearable: false, // it is no formatting
  addAttributes: () => ({
    id: {
      default: null,
      parseHTML: (element) => element.dataset.commentId || null,
      // The attribute is written even without an id, since the parse rule needs it; an empty one
      // is read back as null.
      renderHTML: ({ id }) => ({ 'data-comment-id': id ?? '' }),
    },
  }),
  parseHTML: () => [{ tag: 'span[data-comment-id]' }],
  renderHTML: ({ HTMLAttributes }) => ['span', mergeAttributes(HTMLAttributes, { class: 'ed-comment' }), 0],
})
