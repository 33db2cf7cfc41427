/*
 * Builds the menu bar of the editor pane: six menus, each with a function that makes its entries
 * from one shared set of sources. Values are looked up when a menu's entries are read, so labels,
 * check marks and disabled flags match that moment. Running an entry hands over to an editor
 * command, a document action or a callback of the pane, or writes to one of the view refs.
 * Whatever would change the document is disabled when it isn't editable, while downloads,
 * printing, searching and counting remain.
 */
import { findChildren } from '@tiptap/core'
import type { EditorDocKind } from '@vandrel/shared/wire/editor'
import { toValue, type MaybeRefOrGetter, type Ref } from 'vue'
import { counted, formatInt } from '@/platform/format'
import { useToast } from '@/stores/toasts'
import type { FindMode } from '../floating/useFloatingUi'
import { ALIGN_OPTIONS, BLOCK_STYLES, type Zoom } from '../model/formatOptions'
import type { PositionsStore } from '../model/positions'
import type { PaneSheet, SidePanelId } from '../pane/paneTypes'
import type { DocActions } from '../pane/useDocActions'
import { EDITOR_COMMANDS } from '../tools/commands'
import { isAlive, runFocused, type MaybeEditor } from '../tools/runCommand'
import { readToolbarState } from '../tools/toolbarState'
import { STYLE_CHOICES, zoomLabel } from '../tools/toolLabels'
import { disabledUnless, lazyMenu, SEPARATOR, type EditorMenu, type EditorMenuEntry } from './menuModel'

export type { EditorMenu, EditorMenuEntry }

/**
 * Values that are only read may be plain, a ref or a getter, and pass through `toValue` when
 * needed. `outline`, `panel` and `zoom` have to be refs, because the view menu writes to them.
 */
export interface EditorMenuSources {
  editor: MaybeRefOrGetter<MaybeEditor>
  editable: MaybeRefOrGetter<boolean>
  canDelete: MaybeRefOrGetter<boolean>
  mailable: MaybeRefOrGetter<boolean>
  embedded: MaybeRefOrGetter<boolean>
  kind: MaybeRefOrGetter<EditorDocKind>
  words: MaybeRefOrGetter<number>
  chars: MaybeRefOrGetter<number>
  outline: Ref<boolean>
  panel: Ref<SidePanelId | null>
  zoom: Ref<Zoom>
  positions: Pick<PositionsStore, 'rows'>
  actions: Pick<
    DocActions,
    'newDoc' | 'fileInto' | 'download' | 'copyDoc' | 'print' | 'askDelete' | 'saveNow'
  >
  openSheet: (sheet: PaneSheet) => void
  openAi: () => unknown
  /**
   * The AI panel isn't among these: it is opened with `openAi` and closed by setting `panel` to
   * null.
   */
  togglePanel: (panel: 'comments' | 'details') => void
  openFind: (mode: FindMode) => unknown
  openLink: () => void
  addComment: () => unknown
  pickImage: () => unknown
}

/**
 * When the current zoom isn't one of these steps, no zoom entry is checked.
 */
const MENU_ZOOMS: readonly Zoom[] = [75, 100, 125, 150, 'fit']

/**
 * Each `mark` is used as icon key, as field of the toolbar state and as name of the editor
 * command, so a new one has to exist under the same name in all three. The shortcuts are only
 * shown here.
 */
const MARKS = [
  { mark: 'bold', label: 'Fett', shortcut: 'Strg+B' },
  { mark: 'italic', label: 'Kursiv', shortcut: 'Strg+I' },
  { mark: 'underline', label: 'Unterstrichen', shortcut: 'Strg+U' },
  { mark: 'strike', label: 'Durchgestrichen' },
  { mark: 'sup', label: 'Hochgestellt', shortcut: 'Strg+.' },
  { mark: 'sub', label: 'Tiefgestellt', shortcut: 'Strg+,' },
] as const

/**
 * Decides whether the Excel download has anything to export. One row with a description that isn't
 * blank is enough and spares the walk through the document.
 */
function hasTableData({ editor, positions }: EditorMenuSources): boolean {
  if (positions.rows.some(({ description }) => description.trim())) return true
  const current = toValue(editor)
  // The check for a live editor has to come first, as the source may hold none and `state` is read
  // right after. `findChildren` looks at all depths, so a table inside a quote counts.
  return isAlive(current) && findChildren(current.state.doc, ({ type }) => type.name === 'table').length > 0
}

/**
 * Two blocks are wrapped in `disabledUnless`, and the mail entry stands between them on purpose of
 * its own flag: an issued invoice is read-only but may still be mailed. Wrapping only ever adds a
 * disabled flag, so in an editable letter "Als E-Rechnung ablegen" stays disabled through its own
 * `!isInvoice`.
 */
function fileEntries(sources: EditorMenuSources): EditorMenuEntry[] {
  const { actions, openSheet } = sources
  const editable = toValue(sources.editable)
  const isInvoice = toValue(sources.kind) === 'invoice'
  const isLetter = toValue(sources.kind) === 'letter'
  // The separator belongs to the entry, so an embedded pane drops both and its menu doesn't begin
  // with a line.
  const start: EditorMenuEntry[] = [{ label: 'Neues Dokument', icon: 'file', run: actions.newDoc }, SEPARATOR]
  return [
    ...disabledUnless(editable, [
      ...(toValue(sources.embedded) ? [] : start),
      { label: 'In der Ablage ablegen (PDF)', icon: 'inbox', run: () => actions.fileInto('pdf') },
      {
        label: 'Als E-Rechnung ablegen',
        icon: 'fileXml',
        disabled: !isInvoice,
        run: () => actions.fileInto('xrechnung'),
      },
    ]),
    {
      label: 'Als Mail-Entwurf …',
      icon: 'mail',
      disabled: !toValue(sources.mailable),
      run: () => openSheet('mail'),
    },
    ...disabledUnless(editable, [
      { label: 'Serienbrief …', icon: 'copy', disabled: !isLetter, run: () => openSheet('serial') },
      {
        label: 'Mit Nachweisen ablegen …',
        icon: 'file',
        disabled: !isLetter,
        run: () => openSheet('anlagen'),
      },
    ]),
    SEPARATOR,
    { label: 'PDF herunterladen', icon: 'filePdf', run: () => actions.download('pdf') },
    { label: 'Word herunterladen (.docx)', icon: 'fileWord', run: () => actions.download('docx') },
    {
      label: 'Excel herunterladen (.xlsx)',
      icon: 'fileExcel',
      disabled: !hasTableData(sources),
      // Downloads stay outside the wrapped blocks, since they leave the document as it is; this
      // one depends only on there being a table or a described row.
      run: () => actions.download('xlsx'),
    },
    {
      label: 'E-Rechnung herunterladen (XRechnung)',
      icon: 'fileXml',
      disabled: !isInvoice,
      run: () => actions.download('xrechnung'),
    },
    SEPARATOR,
    { label: 'Kopie erstellen', icon: 'copy', disabled: !editable, run: actions.copyDoc },
    { label: 'Drucken', icon: 'print', shortcut: 'Strg+P', run: actions.print },
    SEPARATOR,
    {
      label: 'Löschen',
      icon: 'trash',
      danger: true,
      disabled: !editable || !toValue(sources.canDelete),
      run: actions.askDelete,
    },
  ]
}

/**
 * The entries keep the editor that was current when they were read. If the pane gets another one,
 * the entries have to be read again before they act on it.
 */
function editEntries(sources: EditorMenuSources): EditorMenuEntry[] {
  const editor = toValue(sources.editor)
  const disabled = !toValue(sources.editable)
  return [
    {
      label: 'Rückgängig',
      icon: 'undo',
      shortcut: 'Strg+Z',
      disabled,
      run: () => EDITOR_COMMANDS.undo(editor),
    },
    {
      label: 'Wiederholen',
      icon: 'redo',
      shortcut: 'Strg+Y',
      disabled,
      run: () => EDITOR_COMMANDS.redo(editor),
    },
    SEPARATOR,
    {
      label: 'Alles auswählen',
      shortcut: 'Strg+A',
      // Has no disabled flag, because it moves only the selection, which a read-only document
      // allows.
      run: () => runFocused(editor, (chain) => chain.selectAll()),
    },
    SEPARATOR,
    { label: 'Suchen', icon: 'search', shortcut: 'Strg+F', run: () => sources.openFind('find') },
    {
      label: 'Suchen und ersetzen',
      icon: 'replace',
      shortcut: 'Strg+H',
      disabled,
      // Opens the same search as the entry above but in replace mode, which edits text and is
      // therefore disabled in a read-only document.
      run: () => sources.openFind('replace'),
    },
  ]
}

/**
 * Takes the refs out of the sources, not their values, so the entries can both read and set them.
 * `editable` plays no part, as nothing here touches the document.
 */
function viewEntries({ outline, panel, zoom, openAi, togglePanel }: EditorMenuSources): EditorMenuEntry[] {
  // Settled when the entries are made, so check mark and action agree: a checked entry closes the
  // panel, an unchecked one calls `openAi`.
  const isAiShown = panel.value === 'ai'
  return [
    { label: 'Gliederung', checked: outline.value, run: () => (outline.value = !outline.value) },
    {
      label: 'Schreibhilfe',
      shortcut: 'Strg+J',
      checked: isAiShown,
      run: isAiShown ? () => (panel.value = null) : openAi,
    },
    { label: 'Kommentare', checked: panel.value === 'comments', run: () => togglePanel('comments') },
    { label: 'Details', checked: panel.value === 'details', run: () => togglePanel('details') },
    { group: 'Zoom' },
    ...MENU_ZOOMS.map((step) => ({
      label: zoomLabel(step),
      checked: zoom.value === step,
      run: () => (zoom.value = step),
    })),
  ]
}

/**
 * The whole menu is wrapped, so a read-only document disables all of it. In an editable one only
 * the comment entry can still be disabled, namely when the toolbar state reports `empty`.
 */
function insertEntries(sources: EditorMenuSources): EditorMenuEntry[] {
  const editor = toValue(sources.editor)
  const { table, positions, taskList, rule, date } = EDITOR_COMMANDS
  return disabledUnless(toValue(sources.editable), [
    { label: 'Bild …', icon: 'image', run: sources.pickImage },
    { label: 'Tabelle 3 × 3', icon: 'table', run: () => table(editor) },
    { label: 'Positionen mit Summen', icon: 'calculator', run: () => positions(editor) },
    { label: 'Link …', icon: 'link', shortcut: 'Strg+K', run: sources.openLink },
    SEPARATOR,
    { label: 'Checkliste', icon: 'squareCheck', run: () => taskList(editor) },
    { label: 'Trennlinie', icon: 'minus', run: () => rule(editor) },
    { label: 'Heutiges Datum', icon: 'calendar', run: () => date(editor) },
    {
      label: 'Kommentar',
      icon: 'comment',
      shortcut: 'Strg+Alt+M',
      disabled: readToolbarState(editor).empty,
      run: sources.addComment,
    },
    SEPARATOR,
    { label: 'Mit KI schreiben …', icon: 'magic', run: sources.openAi },
  ])
}

function formatEntries(sources: EditorMenuSources): EditorMenuEntry[] {
  const editor = toValue(sources.editor)
  // Read once for the whole list, so the check marks of all six marks come from the same editor
  // state.
  const state = readToolbarState(editor)
  const { style, align, indent, clearFormat } = EDITOR_COMMANDS
  // Group headings pass through `disabledUnless` unchanged, having no `run`. A paragraph style
  // gets its shortcut from its place in `STYLE_CHOICES`: the first shows Strg+Alt+0, the next
  // Strg+Alt+1, and those from `BLOCK_STYLES.length` on show none. Reordering the choices
  // therefore changes the hints, though not the keys that the editor listens to.
  return disabledUnless(toValue(sources.editable), [
    { group: 'Text' },
    ...MARKS.map(({ mark, ...names }) => ({
      ...names,
      icon: mark,
      checked: state[mark],
      run: () => EDITOR_COMMANDS[mark](editor),
    })),
    { group: 'Absatzformat' },
    ...STYLE_CHOICES.map(({ id, label }, index) => ({
      label,
      shortcut: index < BLOCK_STYLES.length ? `Strg+Alt+${index}` : undefined,
      run: () => style(editor, id),
    })),
    { group: 'Ausrichtung' },
    ...ALIGN_OPTIONS.map(({ id, label, icon }) => ({ label, icon, run: () => align(editor, id) })),
    SEPARATOR,
    { label: 'Einzug vergrößern', icon: 'indent', shortcut: 'Tab', run: () => indent(editor, 1) },
    { label: 'Einzug verkleinern', icon: 'outdent', shortcut: 'Umschalt+Tab', run: () => indent(editor, -1) },
    {
      label: 'Formatierung löschen',
      icon: 'clearFormat',
      shortcut: 'Strg+\\',
      run: () => clearFormat(editor),
    },
  ])
}

function toolEntries({ editable, words, chars, actions, openAi }: EditorMenuSources): EditorMenuEntry[] {
  const disabled = !toValue(editable)
  // Reads both counts on the click and not when the menu is made, so the toast gives the figures
  // of that moment.
  const tellCounts = () =>
    useToast().info(`${counted(toValue(words), 'Wort', 'Wörter')} · ${formatInt(toValue(chars))} Zeichen`)
  return [
    { label: 'Schreibhilfe', icon: 'magic', shortcut: 'Strg+J', disabled, run: openAi },
    { label: 'Wortzahl', icon: 'calculator', run: tellCounts },
    { label: 'Jetzt speichern', icon: 'save', shortcut: 'Strg+S', disabled, run: actions.saveNow },
  ]
}

/**
 * `entries` is a getter on each menu. Copying a menu with a spread would run it once and freeze
 * the result, so pass the objects on as they are.
 */
export function useEditorMenus(sources: EditorMenuSources): EditorMenu[] {
  return [
    lazyMenu('datei', 'Datei', () => fileEntries(sources)),
    lazyMenu('bearbeiten', 'Bearbeiten', () => editEntries(sources)),
    lazyMenu('ansicht', 'Ansicht', () => viewEntries(sources)),
    lazyMenu('einfuegen', 'Einfügen', () => insertEntries(sources)),
    lazyMenu('format', 'Format', () => formatEntries(sources)),
    lazyMenu('werkzeuge', 'Werkzeuge', () => toolEntries(sources)),
  ]
}
