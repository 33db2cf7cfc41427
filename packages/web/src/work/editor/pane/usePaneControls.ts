/*
 * Wires the keys, menus and buttons of an editor pane to the document it shows, and holds which
 * side panel and which sheet is open. Since one ref holds the panel and another the sheet, opening
 * a panel replaces the one before. Shortcuts, slash items and menus share functions such as openAi
 * and openFind, so a change there shows in several places. Saving, downloading and deleting go
 * through useDocActions, which is handed the open document and the print function. It must be
 * called during a component's setup, because it registers mount and unmount hooks.
 */
import { DRAFT_WATERMARK } from '@vandrel/shared'
import type { Letterhead } from '@vandrel/shared/wire/editor'
import { nextTick, onMounted, onUnmounted, ref, toRef, watch, type Ref } from 'vue'
import { useFloatingUi, type FindMode } from '../floating/useFloatingUi'
import type { MoreKey } from '../header/moreItems'
import { useEditorMenus } from '../header/useEditorMenus'
import { letterHtml } from '../letter/letterHtml'
import { printHtml } from '../letter/printHtml'
import { positionTotals } from '../model/positions'
import type { SlashItem } from '../model/slashItems'
import { EDITOR_COMMANDS, runSlashCommand } from '../tools/commands'
import type EditorSidePanel from './EditorSidePanel.vue'
import { pickImage } from './pageInput'
import { historyKeyOf, paneShortcutOf, type PaneShortcut } from './paneShortcuts'
import type { PaneSheet, SidePanelId } from './paneTypes'
import { useDocActions } from './useDocActions'
import type { OpenDoc } from './useOpenDoc'
import { useViewPrefs } from './viewPrefs'

/**
 * The refs to elements and components are null until those are rendered, so they are read when a
 * key or button needs them, not during setup.
 */
interface PaneSurroundings {
  embedded: Readonly<Ref<boolean>>
  letterhead: Readonly<Ref<Letterhead | null>>
  loadLetterhead: (signal: AbortSignal) => Promise<void>
  body: Readonly<Ref<HTMLElement | null>>
  sidePanel: Readonly<Ref<InstanceType<typeof EditorSidePanel> | null>>
  findBar: Readonly<Ref<{ focus: () => void } | null>>
  onDeleted: (id: string) => void
}

/** What the pane's menus, buttons and keys do, and which of its panels and sheets are open. */
export function usePaneControls(open: OpenDoc, pane: PaneSurroundings) {
  const { editor, doc, editable, positions, liveTables } = open
  const { zoom, outline: showsOutline } = useViewPrefs()
  const panel = ref<SidePanelId | null>(null)
  const sheet = ref<PaneSheet | null>(null)
  const finalizeAsk = ref(0)

  // Whoever is told of a comment looks for it at once, on a page that may stand open since before it was written.
  watch(panel, (shown) => {
    // Not while the assistant writes: showing a newer text goes through `apply` in useOpenDoc,
    // which ends the live draft.
    if (shown === 'comments' && !open.liveDraft.live.value) void doc.lookAgain()
  })

  // runSlash here and print below are hoisted function declarations. As const arrows further down
  // they would throw during setup.
  const floating = useFloatingUi({ editor: toRef(() => editor), editable, host: pane.body, runSlash })
  const actions = useDocActions({
    ...open,
    finalizeAsk,
    showDetails: () => (panel.value = 'details'),
    // Read from the page at the moment of asking: the label of the first date marked invalid, or
    // null if there is none.
    unreadDate: () =>
      pane.body.value?.querySelector('.ink-date [aria-invalid=true]')?.getAttribute('aria-label') ?? null,
    loadLetterhead: pane.loadLetterhead,
    print,
    onDeleted: pane.onDeleted,
  })

  const addImage = () => void pickImage(editor)
  const openSheet = (id: PaneSheet) => (sheet.value = id)
  const togglePanel = (id: SidePanelId) => (panel.value = panel.value === id ? null : id)
  // Closing works at once, while opening goes through openAi and so does nothing in a document
  // that can't be edited.
  const toggleAi = () => (panel.value === 'ai' ? (panel.value = null) : openAi())

  // The panel's component exists only after Vue has rendered the change, hence the wait for
  // nextTick before its ref is read. The result may still be null, so callers use `?.`.
  async function showPanel(id: SidePanelId) {
    floating.closeBubble()
    panel.value = id
    await nextTick()
    return pane.sidePanel.value
  }

  async function openAi() {
    if (!editable.value) return
    const aiPanel = (await showPanel('ai'))?.aiPanel
    aiPanel?.capture()
    aiPanel?.focus()
  }

  async function addComment() {
    const side = await showPanel('comments')
    side?.commentsPanel?.add()
  }

  // Asking again while the bar is open switches its mode and gives it the focus back. If the bar
  // isn't rendered yet, its ref is null and the focus call does nothing.
  function openFind(mode: FindMode) {
    floating.find.value = mode
    pane.findBar.value?.focus()
  }

  function print() {
    printHtml(
      letterHtml({
        title: open.titleText.value,
        kind: doc.kind,
        meta: open.snapshot()?.meta ?? open.meta,
        letterhead: pane.letterhead.value,
        html: editor.getHTML(),
        positions: positionTotals(positions.rows, positions.vatRate),
        watermark: open.isBillingKind.value ? DRAFT_WATERMARK : null,
      }),
    )
  }

  // Items that need the pane, such as its AI panel or the table picker, are handled here. The rest
  // only need the editor.
  function runSlash(id: SlashItem['id']) {
    if (id === 'ai') void openAi()
    else if (id === 'image') addImage()
    else if (id === 'liveTable') liveTables.openPicker()
    else if (id === 'liveRefresh') void liveTables.refresh(false)
    else runSlashCommand(editor, id)
  }

  // The Record type demands an action for each key, so a new MoreKey doesn't compile until it has
  // one here.
  const moreActions: Record<MoreKey, () => unknown> = {
    'file-pdf': () => actions.fileInto('pdf'),
    'file-xrechnung': () => actions.fileInto('xrechnung'),
    mail: () => openSheet('mail'),
    serial: () => openSheet('serial'),
    anlagen: () => openSheet('anlagen'),
    'dl-pdf': () => actions.download('pdf'),
    'dl-docx': () => actions.download('docx'),
    'dl-xrechnung': () => actions.download('xrechnung'),
    comments: () => showPanel('comments'),
    find: () => openFind('find'),
    copy: actions.copyDoc,
    delete: actions.askDelete,
  }

  const shortcuts: Record<PaneShortcut, () => unknown> = {
    save: actions.saveNow,
    find: () => openFind('find'),
    replace: () => openFind('replace'),
    print: actions.print,
    ai: openAi,
    link: floating.openLink,
    comment: addComment,
  }

  function onKeydown(event: KeyboardEvent) {
    const shortcut = paneShortcutOf(event)
    // Without a shortcut or a loaded document the browser keeps the key, so preventDefault comes
    // only after this check.
    if (!shortcut || !doc.doc) return
    event.preventDefault()
    shortcuts[shortcut]()
  }

  /** Just opened, nothing has the focus yet, and the browser would print the screen. Beside a conversation, it may. */
  function onUnfocusedKeydown(event: KeyboardEvent) {
    const isPrint = event.target === document.body && paneShortcutOf(event) === 'print'
    if (isPrint && !pane.embedded.value) onKeydown(event)
  }
  onMounted(() => window.addEventListener('keydown', onUnfocusedKeydown))
  // The window outlives the pane, so a listener left behind would go on answering the print key
  // for a closed document.
  onUnmounted(() => window.removeEventListener('keydown', onUnfocusedKeydown))

  function onPageKeydown(event: KeyboardEvent) {
    const step = historyKeyOf(event)
    // While the assistant writes, canEditText is false and undo and redo are not run from here.
    if (!step || !open.canEditText.value) return
    event.preventDefault()
    EDITOR_COMMANDS[step](editor)
  }

  const menus = useEditorMenus({
    editor: toRef(() => editor),
    editable: open.canEditText,
    canDelete: toRef(doc, 'canDelete'),
    mailable: open.mailable,
    embedded: pane.embedded,
    kind: toRef(doc, 'kind'),
    outline: showsOutline,
    panel,
    zoom,
    words: open.words,
    chars: open.chars,
    positions,
    actions,
    openSheet,
    openAi,
    togglePanel,
    openFind,
    openLink: floating.openLink,
    addComment,
    pickImage: addImage,
  })

  return {
    zoom,
    showsOutline,
    panel,
    sheet,
    finalizeAsk,
    floating,
    actions,
    menus,
    togglePanel,
    toggleAi,
    openAi,
    addComment,
    addImage,
    openFind,
    runMore: (key: MoreKey) => moreActions[key](),
    onKeydown,
    onPageKeydown,
  }
}
