/*
 * Decides which floating part is open over the editor: the bubble for a selection, the link form,
 * the slash menu or the find bar. The first three share one way of being placed, and an open slash
 * menu or link form keeps the bubble away. Each part is open as long as its state is not null. The
 * functions returned here are to be called when the selection or the text changes; they read the
 * editor afresh each time and open nothing in one that can't be written in.
 */
import type { Editor } from '@tiptap/core'
import { POSITIONS_NODE } from '@vandrel/shared'
import { computed, ref, shallowRef, toValue, watch, type MaybeRefOrGetter, type Ref } from 'vue'
import type { AnchorTarget } from '@/design/overlays/anchor'
import type { Placement } from '@/design/overlays/placeFloating'
import { useAnchoredPosition } from '@/design/overlays/useAnchoredPosition'
import { useDismissLayer } from '@/design/overlays/useDismissLayer'
import type { SlashItem } from '../model/slashItems'
import { isAlive, type MaybeEditor } from '../tools/runCommand'
import { fallbackPoint, rectOfRange } from './anchors'
import { useSlashMenu } from './useSlashMenu'

export type FindMode = 'find' | 'replace'

export interface BubbleState {
  mode: 'text' | 'image'
  from: number
  to: number
}

/**
 * The editor, the flag and the host may be refs or getters, so they are read with `toValue` at
 * each use and may change while the composable lives.
 */
export interface FloatingUiOptions {
  editor: MaybeRefOrGetter<MaybeEditor>
  editable: MaybeRefOrGetter<boolean>
  /** The body of the pane. */
  host: MaybeRefOrGetter<HTMLElement | null | undefined>
  runSlash: (id: SlashItem['id']) => unknown
}

export type FloatingUi = ReturnType<typeof useFloatingUi>

const GAP_PX = 8

/** A picture stays selected under a sheet or a panel, and its bubble would float on top of that. */
function isLeftForOverlay({ view }: Editor): boolean {
  // The ending "dialog" covers the roles `dialog` and `alertdialog`.
  const overlay = document.activeElement?.closest('[role$="dialog"], [role="complementary"]')
  // An overlay that contains the editor itself doesn't count, or an editor inside a dialog would
  // never show a bubble.
  return !!overlay && !overlay.contains(view.dom)
}

function bubbleFor(editor: Editor): BubbleState | null {
  const { empty, from, to } = editor.state.selection
  if (empty || isLeftForOverlay(editor)) return null
  const mode = editor.isActive('image') ? 'image' : 'text'
  // Text needs the focus in the editor and a place outside the positions node. An image needs
  // neither, which is why overlays are checked separately above.
  if (mode === 'text' && (!editor.isFocused || editor.isActive(POSITIONS_NODE))) return null
  // A selection that can't be measured gives null, so the bubble has no need of a fallback place.
  return rectOfRange(editor, from, to) && { mode, from, to }
}

/** Which of the parts that float over the page is open, and where it stands. */
export function useFloatingUi({ editor, editable, host, runSlash }: FloatingUiOptions) {
  const find = ref<FindMode | null>(null)
  const link = shallowRef<{ pos: number } | null>(null)
  const bubble = shallowRef<BubbleState | null>(null)

  // Both the pane's flag and the editor's own must allow writing; whoever gets null does nothing.
  function writableEditor() {
    const current = toValue(editor)
    return isAlive(current) && toValue(editable) && current.isEditable ? current : null
  }

  const slashMenu = useSlashMenu(writableEditor, runSlash)
  const { slash } = slashMenu

  // Ties one state to its element and style. The anchor is worked out from the current state and
  // editor at each call, and is null once the state is empty or the text can't be written in.
  function usePlace<State>(
    state: Ref<State | null>,
    placement: Placement,
    anchorOf: (editor: Editor, state: State) => AnchorTarget | null | undefined,
  ) {
    const element = shallowRef<HTMLElement | null>(null)
    function anchor() {
      const current = state.value && writableEditor()
      return current ? anchorOf(current, state.value!) : null
    }
    const { style } = useAnchoredPosition(anchor, element, {
      placement,
      offset: GAP_PX,
      open: () => !!state.value,
    })
    return { element, style }
  }

  // The link form and the slash menu are already open when they are placed, so they get a point
  // near the top of the pane if the text position can't be measured.
  const below = (current: Editor, pos: number) => rectOfRange(current, pos) ?? fallbackPoint(toValue(host))
  const places = {
    bubble: usePlace(bubble, 'top-start', (current, { from, to }) => rectOfRange(current, from, to)),
    link: usePlace(link, 'bottom-start', (current, { pos }) => below(current, pos)),
    slash: usePlace(slash, 'bottom-start', (current, { from }) => below(current, from)),
  }

  // A press beside the page moves no caret, and would leave the menu standing.
  const isSlashOpen = computed({ get: () => !!slash.value, set: () => (slash.value = null) })
  useDismissLayer(isSlashOpen, [places.slash.element])

  const closeBubble = () => void (bubble.value = null)
  const closeLink = () => void (link.value = null)

  // The find bar is left out, since it isn't tied to a place in the text: it stays open when
  // `editable` changes, and only `closeFloating` closes it.
  function closeAnchored() {
    bubble.value = link.value = slash.value = null
  }

  // The slash menu and the link form would write into a text that has been locked meanwhile.
  watch(() => toValue(editable), closeAnchored)

  function closeFloating() {
    closeAnchored()
    find.value = null
  }

  function updateBubble() {
    const current = writableEditor()
    // Worked out anew on each call, so an empty selection or a lost focus also closes the bubble.
    bubble.value = current && !slash.value && !link.value ? bubbleFor(current) : null
  }

  function openLink() {
    const current = writableEditor()
    if (!current) return
    closeBubble()
    // The start of the selection is stored as it is now; the form is placed below that position.
    link.value = { pos: current.state.selection.from }
  }

  function checkSlash() {
    slashMenu.checkSlash()
    // The bubble may already be open when the slash menu appears, and the two must not overlap.
    if (slash.value) closeBubble()
  }

  // The spread has to come first: `checkSlash` below replaces the menu's own, which would leave
  // the bubble open.
  return {
    ...slashMenu,
    find,
    link,
    bubble,
    places,
    checkSlash,
    updateBubble,
    openLink,
    closeLink,
    closeBubble,
    closeFloating,
  }
}
