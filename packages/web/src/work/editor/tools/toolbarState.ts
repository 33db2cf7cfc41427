/*
 * Reads the formatting at the selection into one flat record of plain values and keeps a reactive
 * copy of it for the tools. The copy is read again when another editor is given and after each
 * transaction, and only fields whose value differs notify what depends on them. Without a living
 * editor the defaults are read, so the tools can be drawn before it exists.
 */
import type { Editor } from '@tiptap/core'
import { redoDepth, undoDepth } from '@tiptap/pm/history'
import { looseText, POSITIONS_NODE } from '@vandrel/shared'
import { shallowReactive, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { DEFAULT_FONT_SIZE, HIGHLIGHT_COLORS } from '../model/formatOptions'
import type { StyleId } from './commands'
import { onTransaction } from './editorEvents'
import { isAlive, type MaybeEditor } from './runCommand'

/** The formatting at the selection. */
export interface ToolbarState {
  /**
   * False while there is no living editor; the other fields then hold their defaults.
   */
  ready: boolean
  bold: boolean
  italic: boolean
  underline: boolean
  strike: boolean
  sup: boolean
  sub: boolean
  code: boolean
  style: StyleId
  /** In points. */
  size: number
  color: string
  highlight: string
  align: string
  list: 'task' | 'ordered' | 'bullet' | ''
  link: string
  inTable: boolean
  image: boolean
  /** In percent of the text's width. */
  imageWidth: number | null
  positions: boolean
  canUndo: boolean
  canRedo: boolean
  /**
   * Concerns the selection, not the document: true at a bare caret.
   */
  empty: boolean
}

export const DEFAULT_TOOLBAR_STATE: Readonly<ToolbarState> = {
  ready: false,
  bold: false,
  italic: false,
  underline: false,
  strike: false,
  sup: false,
  sub: false,
  code: false,
  style: 'p',
  size: DEFAULT_FONT_SIZE,
  color: '',
  highlight: '',
  align: 'left',
  list: '',
  link: '',
  inTable: false,
  image: false,
  imageWidth: null,
  positions: false,
  canUndo: false,
  canRedo: false,
  empty: true,
}

/**
 * Also reported for a highlight that carries no colour of its own.
 */
export const MARKER_YELLOW = HIGHLIGHT_COLORS[0]!

/**
 * CSS sets 96 pixels equal to 72 points, so 16 pixels are 12 points.
 */
const POINTS_PER_PIXEL = 0.75

/** Points, to the nearest half; null for what is no size. */
export function parseFontSize(text: unknown): number | null {
  // A number without a unit counts as points. `15px` gives 11.25 and is rounded to 11.5. Text that
  // doesn't match leaves `number` undefined, the product becomes NaN, and the comparison below
  // turns that, like zero, into null.
  const [, number, unit] = /^([\d.]+)\s*(pt|px)?$/i.exec(looseText(text)) ?? []
  const points = Number(number) * (unit?.toLowerCase() === 'px' ? POINTS_PER_PIXEL : 1)
  return points > 0 ? Math.round(points * 2) / 2 : null
}

/**
 * Headings are looked for first, then code before quote, so a code block inside a quote shows as
 * code.
 */
function styleAt(editor: Editor): StyleId {
  const level = ([1, 2, 3] as const).find((level) => editor.isActive('heading', { level }))
  if (level) return `h${level}`
  return (['codeBlock', 'blockquote'] as const).find((name) => editor.isActive(name)) ?? 'p'
}

export function readToolbarState(editor: MaybeEditor): ToolbarState {
  if (!isAlive(editor)) return { ...DEFAULT_TOOLBAR_STATE }
  const is = (name: string) => editor.isActive(name)
  const attribute = (name: string, key: string): unknown => editor.getAttributes(name)[key]
  const style = styleAt(editor)
  const image = is('image')
  // The alignment is an attribute of the block, so it has to be read from the node type that is
  // active; quoted text is read from its paragraph.
  const aligned = image ? 'image' : style.startsWith('h') ? 'heading' : 'paragraph'
  // An image without a width gives 0 or NaN, and both end as null.
  return {
    ready: true,
    bold: is('bold'),
    italic: is('italic'),
    underline: is('underline'),
    strike: is('strike'),
    sup: is('superscript'),
    sub: is('subscript'),
    code: is('code'),
    style,
    size: parseFontSize(attribute('textStyle', 'fontSize')) ?? DEFAULT_FONT_SIZE,
    color: looseText(attribute('textStyle', 'color')),
    highlight: is('highlight') ? looseText(attribute('highlight', 'color')) || MARKER_YELLOW : '',
    align: looseText(attribute(aligned, 'textAlign')) || 'left',
    list: (['task', 'ordered', 'bullet'] as const).find((kind) => is(`${kind}List`)) ?? '',
    link: is('link') ? looseText(attribute('link', 'href')) : '',
    inTable: is('table'),
    image,
    imageWidth: (image && Number(attribute('image', 'width'))) || null,
    positions: is(POSITIONS_NODE),
    canUndo: undoDepth(editor.state) > 0,
    canRedo: redoDepth(editor.state) > 0,
    empty: editor.state.selection.empty,
  }
}

/** Reactive field by field: a key that changes no formatting draws no tool again. */
export function useToolbarState(editor: MaybeRefOrGetter<MaybeEditor>): Readonly<ToolbarState> {
  // The same object is kept for good and only its fields are overwritten, so callers may hold on
  // to it. Shallow is enough because no value is an object.
  const state = shallowReactive({ ...DEFAULT_TOOLBAR_STATE })
  const read = () => void Object.assign(state, readToolbarState(toValue(editor)))
  // Fills the state at once, as the first transaction may be long in coming, and resets it when
  // the editor goes away.
  watch(() => toValue(editor), read, { immediate: true })
  onTransaction(editor, read)
  return state
}
