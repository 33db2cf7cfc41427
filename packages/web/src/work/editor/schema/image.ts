/*
 * A picture node without editable content, whose source, width and alignment are checked when HTML
 * is read and again when it is written, so that attributes set by other means meet the same checks
 * before they reach the page.
 */
import { mergeAttributes, Node } from '@tiptap/core'
import { isAllowedImageSource, safeAlignment } from '../model/safeValues'

/** Percent of the text's width. */
function readWidth(value: unknown): number | null {
  // Text after the number is dropped: "50%" gives 50, but "300px" counts as 300 and is cut to 100.
  // 4 is raised to 10, while "auto", 0 and negative numbers give null.
  const width = Number.parseFloat(String(value))
  return Number.isFinite(width) && width > 0 ? Math.min(Math.max(width, 10), 100) : null
}

/** A picture as a block of its own. */
export const image = Node.create({
  name: 'image',
  group: 'block',
  atom: true,
  draggable: true,
  selectable: true,

  addAttributes: () => ({
    src: { default: null, renderHTML: ({ src }) => (isAllowedImageSource(src) ? { src } : null) },
    alt: { default: '', parseHTML: (element) => element.getAttribute('alt') },
    width: {
      default: null,
      parseHTML: (element) => readWidth(element.style.width || element.dataset.width),
      renderHTML(attrs) {
        const width = readWidth(attrs.width)
        return width === null ? null : { 'data-width': width, style: `width: ${width}%` }
      },
    },
    textAlign: {
      default: null,
      parseHTML: (element) => safeAlignment(element.dataset.align),
      renderHTML: ({ textAlign }) => ({ 'data-align': safeAlignment(textAlign) }),
    },
  }),

  // A refused source makes the rule fail, so the tag yields no picture node.
  parseHTML: () => [
    { tag: 'img[src]', getAttrs: (img) => isAllowedImageSource(img.getAttribute('src')) && {} },
  ],
  renderHTML: ({ HTMLAttributes }) => [
    'img',
    mergeAttributes(HTMLAttributes, { class: 'ed-img', draggable: 'true' }),
  ],
})
