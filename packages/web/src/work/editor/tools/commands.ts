/*
 * Turns each tool of the editor into a function that takes an editor, perhaps a missing one, and
 * reports whether it did something. Most are built by wrapping chain steps: the editor gets the
 * focus first, then the steps run on one shared transaction, so a later step sees what the earlier
 * ones did and the whole is dispatched at once. Insertions first make room at the caret and, for
 * blocks, end by moving the caret to a place where typing can go on. Undo, redo and links choose
 * their way by the focus or the selection, and the slash menu maps its own ids onto the same
 * functions.
 */
import type { ChainedCommands } from '@tiptap/core'
import { formatIsoDate, todayIso, type TextAlignment } from '@vandrel/shared'
import { nextTick } from 'vue'
import { DEFAULT_FONT_SIZE, type BlockStyle, type TableActionId } from '../model/formatOptions'
import type { SlashItem } from '../model/slashItems'
import { changeIndent, setTextAlign } from '../schema/blockFormat'
import { makeRoom } from '../schema/wholeBlocks'
import {
  dropEmptyTextStyles,
  insertOrFindPositions,
  keepLineBelowTable,
  moveBehindBlock,
} from './commandSteps'
import { normalizeLinkHref } from './linkTarget'
import { focusEditor, isAlive, runFocused, runOnSelectionOrBlock, type MaybeEditor } from './runCommand'

export { focusEditor, runFocused }

export type StyleId = BlockStyle | 'blockquote' | 'codeBlock'

const MAX_ALT_LENGTH = 200

/**
 * The paragraph and heading entries set their block, so choosing one twice keeps it, while quote
 * and code block toggle and a second choice takes them off again.
 */
const STYLE_STEPS: Record<StyleId, (chain: ChainedCommands) => ChainedCommands> = {
  p: (chain) => chain.setParagraph(),
  h1: (chain) => chain.setHeading({ level: 1 }),
  h2: (chain) => chain.setHeading({ level: 2 }),
  h3: (chain) => chain.setHeading({ level: 3 }),
  blockquote: (chain) => chain.toggleBlockquote(),
  codeBlock: (chain) => chain.toggleCodeBlock(),
}

/**
 * `satisfies` keeps the values as literal names, so the chain can be called by them without
 * arguments, and a new table action without an entry here doesn't compile.
 */
const TABLE_STEPS = {
  rowBefore: 'addRowBefore',
  rowAfter: 'addRowAfter',
  colBefore: 'addColumnBefore',
  colAfter: 'addColumnAfter',
  deleteRow: 'deleteRow',
  deleteCol: 'deleteColumn',
  toggleHeader: 'toggleHeaderRow',
  deleteTable: 'deleteTable',
} as const satisfies Record<TableActionId, keyof ChainedCommands>

/** Makes a command of steps that run in the focused editor. */
const command =
  <Args extends unknown[]>(steps: (chain: ChainedCommands, ...args: Args) => ChainedCommands) =>
  (editor: MaybeEditor, ...args: Args) =>
    runFocused(editor, (chain) => steps(chain, ...args))

/** For what stands at the caret: a photo that is marked stays. */
const putting = <Args extends unknown[]>(steps: (chain: ChainedCommands, ...args: Args) => ChainedCommands) =>
  command((chain, ...args: Args) => steps(chain.command(makeRoom), ...args))

const toggleMark = (name: string) => command((chain) => chain.toggleMark(name))

/**
 * `setMark` merges the new attribute into the style already there, so a new colour keeps the size.
 * Setting null can leave a style with neither, which is why the clean-up has to come after it.
 */
const styleText = (chain: ChainedCommands, style: { color: string | null } | { fontSize: string | null }) =>
  chain.setMark('textStyle', style).command(dropEmptyTextStyles)

/** As it stands: inserted as content, a text would be read as HTML. */
const insertText = (chain: ChainedCommands, text: string) =>
  chain.command(({ tr }) => !!tr.insertText(text)).scrollIntoView()

/** Spoken words bring no blanks of their own, and must not stick to the word before. */
const insertDictated = (chain: ChainedCommands, spoken: string) =>
  chain
    .command(({ tr }) => {
      // Reads the transaction's selection, which the step before may have moved. At the start of a
      // block there is no node before, the text is empty and no blank is added. After `Guten`, the
      // word `Tag` goes in as ` Tag `; the word after that finds the closing blank and adds none
      // in front.
      const followsWord = /[^\s(„]$/.test(tr.selection.$from.nodeBefore?.text ?? '')
      return !!tr.insertText(`${followsWord ? ' ' : ''}${spoken} `)
    })
    .scrollIntoView()

/**
 * Takes one of three ways: a target that is no address removes the link, a selection or an
 * existing link gets the new target, and a bare caret gets new linked text. `linkText` counts only
 * in the last case.
 */
function link(editor: MaybeEditor, target: string, linkText = ''): boolean {
  if (!isAlive(editor)) return false
  const href = normalizeLinkHref(target)
  // An emptied field ends here too, since it normalizes to an empty string. Widening to the link's
  // range first lets a caret inside it remove the whole link.
  if (!href) return runFocused(editor, (chain) => chain.extendMarkRange('link').unsetLink())
  if (!editor.state.selection.empty || editor.isActive('link')) {
    return runFocused(editor, (chain) => chain.extendMarkRange('link').setLink({ href }))
  }
  // A mail address is shown without its scheme. After the insertion the link mark is taken off the
  // caret, or the next typed letters would belong to the link; the meta entry keeps automatic
  // linking from acting on this transaction.
  const text = linkText.trim() || href.replace(/^mailto:/i, '')
  return runFocused(editor, (chain) =>
    chain
      .insertContent({ type: 'text', text, marks: [{ type: 'link', attrs: { href } }] })
      .unsetMark('link')
      .setMeta('preventAutolink', true),
  )
}

/** What was typed into a field of the page comes back there: whoever undoes it goes on in that field. */
const inPlace = (step: 'undo' | 'redo') => (editor: MaybeEditor) => {
  // Field and surrounding part are both taken before the step runs, because a field that has been
  // removed can no longer be traced to the part it stood in.
  const field = document.activeElement
  const part = field?.closest('.letter-head, .positions')
  if (!field || !part) return runFocused(editor, (chain) => chain[step]())
  // Half a date is no step yet, and the field's own to undo: the step before it is a change elsewhere.
  const inputType = step === 'undo' ? 'historyUndo' : 'historyRedo'
  // `dispatchEvent` gives false when a listener has called `preventDefault`, which works only on a
  // cancelable event. The field has then undone its own input, and the editor's history must not
  // move as well.
  if (!field.dispatchEvent(new InputEvent('beforeinput', { inputType, cancelable: true }))) return true
  // Runs without `runFocused`, which would pull the focus out of the field.
  const isDone = isAlive(editor) && editor.commands[step]()
  // Whether the field survived shows only after Vue has rendered the step, hence the wait for the
  // next tick.
  void nextTick(() => field.isConnected || goOnBeside(part, editor))
  return isDone
}

/** A row that goes with its step takes the focus along, and the next Ctrl+Z would reach nothing. */
function goOnBeside(part: Element, editor: MaybeEditor) {
  // When the part itself is gone, or has no row left with a textarea, the focus goes to the
  // editor.
  const lastRow = part.isConnected && part.querySelector<HTMLElement>('tr:last-child textarea')
  if (lastRow) lastRow.focus()
  else focusEditor(editor)
}

/** Every tool changes the text through these, so that each works the same wherever it is offered. */
export const EDITOR_COMMANDS = {
  undo: inPlace('undo'),
  redo: inPlace('redo'),

  bold: toggleMark('bold'),
  italic: toggleMark('italic'),
  underline: toggleMark('underline'),
  strike: toggleMark('strike'),
  sup: toggleMark('superscript'),
  sub: toggleMark('subscript'),
  code: toggleMark('code'),
  // The default size is stored as no size at all: 14 becomes `14pt`, while null and the default
  // clear the attribute. With a bare caret the whole block is sized.
  size: (editor: MaybeEditor, points: number | null) =>
    runOnSelectionOrBlock(editor, (chain) =>
      styleText(chain, { fontSize: points === null || points === DEFAULT_FONT_SIZE ? null : `${points}pt` }),
    ),
  color: command((chain, color: string | null) => styleText(chain, { color: color || null })),
  highlight: command((chain, color: string | null) =>
    color ? chain.setMark('highlight', { color }) : chain.unsetMark('highlight'),
  ),
  link,
  clearFormat: command((chain) => chain.unsetAllMarks().clearNodes()),

  style: command((chain, id: StyleId) => STYLE_STEPS[id](chain)),
  // Alignment and indent take the editor itself and not a chain, so the focus is set here by hand;
  // without a living editor the result is false.
  align: (editor: MaybeEditor, align: TextAlignment) => focusEditor(editor) && setTextAlign(editor, align),
  indent: (editor: MaybeEditor, direction: 1 | -1) => focusEditor(editor) && changeIndent(editor, direction),
  bulletList: command((chain) => chain.toggleBulletList()),
  orderedList: command((chain) => chain.toggleOrderedList()),
  taskList: command((chain) => chain.toggleTaskList()),

  text: putting(insertText),
  dictated: putting(insertDictated),
  date: putting((chain, date: Date = new Date()) => insertText(chain, formatIsoDate(todayIso(date)))),
  rule: putting((chain) => chain.insertContent({ type: 'horizontalRule' }).command(moveBehindBlock)),
  table: putting((chain, rows: number = 3, cols: number = 3) =>
    chain.insertTable({ rows, cols, withHeaderRow: true }).command(keepLineBelowTable),
  ),
  tableOp: command((chain, operation: TableActionId) => chain[TABLE_STEPS[operation]]()),
  image: putting((chain, src: string, alt: string = '') =>
    chain
      .insertContent({ type: 'image', attrs: { src, alt: alt.slice(0, MAX_ALT_LENGTH), width: null } })
      .command(moveBehindBlock)
      .scrollIntoView(),
  ),
  imageWidth: command((chain, width: number | null) => chain.updateAttributes('image', { width })),
  positions: command((chain) =>
    chain.command(insertOrFindPositions).command(moveBehindBlock).scrollIntoView(),
  ),
  deleteSelection: command((chain) => chain.deleteSelection()),
}

/**
 * Ids of the menu differ from those of the commands: `code` here means the code block, not the
 * inline mark. An id without an entry makes `runSlashCommand` return false. Only the editor is
 * passed on, so table and date use their defaults.
 */
const SLASH_COMMANDS: Partial<Record<SlashItem['id'], (editor: MaybeEditor) => boolean>> = {
  h1: (editor) => EDITOR_COMMANDS.style(editor, 'h1'),
  h2: (editor) => EDITOR_COMMANDS.style(editor, 'h2'),
  h3: (editor) => EDITOR_COMMANDS.style(editor, 'h3'),
  quote: (editor) => EDITOR_COMMANDS.style(editor, 'blockquote'),
  code: (editor) => EDITOR_COMMANDS.style(editor, 'codeBlock'),
  bullet: EDITOR_COMMANDS.bulletList,
  ordered: EDITOR_COMMANDS.orderedList,
  task: EDITOR_COMMANDS.taskList,
  table: EDITOR_COMMANDS.table,
  positions: EDITOR_COMMANDS.positions,
  rule: EDITOR_COMMANDS.rule,
  date: EDITOR_COMMANDS.date,
}

/** Runs an entry of the slash menu that needs nothing but the editor. */
export const runSlashCommand = (editor: MaybeEditor, id: SlashItem['id']) =>
  SLASH_COMMANDS[id]?.(editor) ?? false
