import { firstNameOf } from '@vandrel/shared'
import { Extension, type Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { Plugin, PluginKey, Selection, type EditorState, type Transaction } from '@tiptap/pm/state'
import { AddMarkStep, AttrStep, RemoveMarkStep, ReplaceStep, type Step } from '@tiptap/pm/transform'
import { Decoration, DecorationSet } from '@tiptap/pm/view'
import type { EditPresence } from '@vandrel/shared/wire/presence'

/*
 * Whoever has the caret in a top-level block holds it, and nobody else can change it. A lock names its block by
 * number, "p0" being the first, so it doesn't move along when a block is inserted above.
 */

export type BlockLocks = readonly EditPresence['locks'][number][]

interface Range {
  from: number
  to: number
}

export interface LockRange extends Range {
  index: number
  name: string
}

interface GivenLocks {
  locks: BlockLocks
  me: string | null
}

interface LockState extends GivenLocks {
  ranges: LockRange[]
  decorations: DecorationSet
}

export const blockLockKey = new PluginKey<LockState>('blockLock')

/** The id of the top-level block at a position; the boundary between two belongs to the earlier one. */
export function blockIdAt(doc: Node, pos: number): string {
  const $pos = doc.resolve(Math.min(Math.max(pos, 0), doc.content.size))
  return `p${$pos.depth === 0 ? Math.max($pos.index(0) - 1, 0) : $pos.index(0)}`
}

/** The blocks that others hold, in order. Of two locks on a block the first counts. */
function lockRanges(doc: Node, locks: BlockLocks, me: string | null): LockRange[] {
  const foreign = locks.filter(({ userId }) => userId !== me)
  const ranges: LockRange[] = []
  if (foreign.length === 0) return ranges
  doc.forEach((node, from, index) => {
    const lock = foreign.find(({ block }) => block === `p${index}`)
    if (lock) ranges.push({ index, from, to: from + node.nodeSize, name: lock.name || 'Jemand' })
  })
  return ranges
}

function lockDecoration({ from, to, name }: LockRange): Decoration {
  const label = `${firstNameOf(name)} schreibt hier`
  const attrs = { class: 'is-locked-other', 'data-locked-by': label, contenteditable: 'false' }
  return Decoration.node(from, to, attrs, { isLock: true })
}

function lockStateOf(doc: Node, { locks, me }: GivenLocks): LockState {
  const ranges = lockRanges(doc, locks, me)
  return { locks, me, ranges, decorations: DecorationSet.create(doc, ranges.map(lockDecoration)) }
}

/** Steps that change only marks or attributes move nothing, and so have an empty map. */
function rangesOf(step: Step): Range[] {
  if (step instanceof AddMarkStep || step instanceof RemoveMarkStep) return [step]
  if (step instanceof AttrStep) return [{ from: step.pos, to: step.pos + 1 }]
  const ranges: Range[] = []
  step.getMap().forEach((from, to) => ranges.push({ from, to }))
  return ranges
}

/** What a transaction changes, in the positions of the document before it. */
function changedRanges(tr: Transaction): Range[] {
  return tr.steps.flatMap((step, index) => {
    const undoEarlier = tr.mapping.maps
      .slice(0, index)
      .reverse()
      .map((map) => map.invert())
    const before = (pos: number, side: -1 | 1) => undoEarlier.reduce((at, map) => map.map(at, side), pos)
    return rangesOf(step).map(({ from, to }) => ({ from: before(from, -1), to: before(to, 1) }))
  })
}

/** Loading, merging and the assistant set the whole content. So does a key on a selection of everything, which mustn't. */
function setsContent(tr: Transaction, { doc, selection }: EditorState): boolean {
  const replacesAll = tr.steps.some(
    (step) => step instanceof ReplaceStep && step.from === 0 && step.to === doc.content.size,
  )
  if (!replacesAll) return false
  const isSetContent = tr.getMeta('preventUpdate') !== undefined
  const hasSelectedAll =
    !selection.empty &&
    selection.from <= Selection.atStart(doc).from &&
    selection.to >= Selection.atEnd(doc).to
  return isSetContent || !hasSelectedAll
}

/** The last block in this range that somebody else holds. */
export const heldBlockIn = (state: EditorState, { from, to }: Range) =>
  blockLockKey.getState(state)?.ranges.findLast((lock) => from < lock.to && to > lock.from)

function mayApply(tr: Transaction, state: EditorState): boolean {
  if (!tr.docChanged || tr.getMeta(blockLockKey) || !blockLockKey.getState(state)?.ranges.length) return true
  return setsContent(tr, state) || !changedRanges(tr).some((range) => heldBlockIn(state, range))
}

export const blockLock = Extension.create({
  name: 'blockLock',
  addProseMirrorPlugins: () => [
    new Plugin<LockState>({
      key: blockLockKey,
      state: {
        init: (_config, { doc }) => lockStateOf(doc, { locks: [], me: null }),
        apply(tr, held) {
          const given = tr.getMeta(blockLockKey) as GivenLocks | undefined
          return given || tr.docChanged ? lockStateOf(tr.doc, given ?? held) : held
        },
      },
      props: { decorations: (state) => blockLockKey.getState(state)?.decorations },
      filterTransaction: mayApply,
    }),
  ],
})

/** Tells the editor everybody's locks; those of the user `me` have no effect. */
export function setBlockLocks(editor: Editor, locks: BlockLocks, me: string | null) {
  if (editor.isDestroyed) return
  editor.view.dispatch(
    editor.view.state.tr.setMeta(blockLockKey, { locks, me }).setMeta('addToHistory', false),
  )
}

/** The first name of a colleague who is writing, maybe in a block that isn't shown here yet. */
export function writerElsewhere(state: EditorState): string | undefined {
  const { locks, me } = blockLockKey.getState(state)!
  const lock = locks.find(({ userId }) => userId !== me)
  return lock && firstNameOf(lock.name || 'Jemand')
}

/** Whether somebody else holds the node that begins at this position. */
export const isLockedAt = (state: EditorState, pos: number) =>
  !!heldBlockIn(state, { from: pos, to: pos + 1 })
