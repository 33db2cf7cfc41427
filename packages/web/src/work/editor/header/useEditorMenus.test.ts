/*
 * Checks which menu entries can be used under given circumstances, such as a read-only document,
 * another kind or an embedded pane. A helper builds the menus from an editable letter with changes
 * laid over it and returns the labels that aren't disabled. The shorter list for narrow panes is
 * checked beside the menus, as both have to agree on what a read-only document allows.
 */
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { editorWith } from '@/testing/richText'
import { newPositionRow } from '../model/positions'
import { editorExtensions } from '../schema/extensions'
import { moreItemsFor } from './moreItems'
import { useEditorMenus, type EditorMenuSources } from './useEditorMenus'

function offeredWith(changes: Partial<EditorMenuSources>, html = '<p>Eiche</p>') {
  // One mock serves as every action, since these tests look at what is offered and don't run any
  // entry.
  const run = vi.fn()
  const menus = useEditorMenus({
    editor: editorWith(editorExtensions(), html),
    editable: true,
    canDelete: true,
    mailable: true,
    embedded: false,
    kind: 'letter',
    words: 1,
    chars: 5,
    outline: ref(false),
    panel: ref(null),
    zoom: ref(100),
    positions: { rows: [] },
    actions: {
      newDoc: run,
      fileInto: run,
      download: run,
      copyDoc: run,
      print: run,
      askDelete: run,
      saveNow: run,
    },
    openSheet: run,
    openAi: run,
    togglePanel: run,
    openFind: run,
    openLink: run,
    addComment: run,
    pickImage: run,
    ...changes,
  })
  // The view menu is left out because its entries change only what the pane shows, whatever the
  // document allows. Separators and group headings have no `run` and drop out too.
  return menus
    .filter(({ id }) => id !== 'ansicht')
    .flatMap(({ entries }) =>
      entries.flatMap((entry) => ('run' in entry && !entry.disabled ? entry.label : [])),
    )
}

it('offers nothing that changes a read-only document', () => {
  expect(offeredWith({ editable: false, mailable: false, kind: 'invoice' })).toEqual([
    'PDF herunterladen',
    'Word herunterladen (.docx)',
    'E-Rechnung herunterladen (XRechnung)',
    'Drucken',
    'Alles auswählen',
    'Suchen',
    'Wortzahl',
  ])
  // `comments` appears here but not above, because its menu entry belongs to the view menu that
  // the helper skips.
  expect(
    moreItemsFor('invoice', { editable: false, mailable: false }).flatMap(({ key, disabled }) =>
      disabled ? [] : key,
    ),
  ).toEqual(['dl-pdf', 'dl-docx', 'dl-xrechnung', 'comments', 'find'])
})

/**
 * The description decides whether a row counts as table data: "Theke" makes the Excel download
 * available, while a single blank is trimmed away and doesn't.
 */
const withRow = (description: string) => ({ positions: { rows: [{ ...newPositionRow(), description }] } })

// The table inside a blockquote makes sure that the search for tables goes below the top level of
// the document.
it.each<[string, boolean, Partial<EditorMenuSources>, string?]>([
  ['Excel herunterladen (.xlsx)', true, withRow('Theke')],
  ['Excel herunterladen (.xlsx)', false, withRow(' ')],
  ['Excel herunterladen (.xlsx)', true, {}, '<blockquote><table><tr><td>a</td></tr></table></blockquote>'],
  ['Serienbrief …', true, {}],
  ['Löschen', true, {}],
  ['Löschen', false, { canDelete: false }],
  ['Serienbrief …', false, { kind: 'invoice' }],
  ['Als E-Rechnung ablegen', false, {}],
  ['Neues Dokument', false, { embedded: true }],
  ['Kommentar', false, {}],
])('"%s" is offered: %s (%#)', (label, isOffered, changes, html) => {
  expect(offeredWith(changes, html).includes(label)).toBe(isOffered)
})

// `mailable` stays true from the defaults while `editable` is false, so this fails if the mail
// entry is ever moved into a group that read-only disables.
it('mails what is issued, though it can no longer be changed', () => {
  expect(offeredWith({ editable: false, kind: 'invoice' })).toContain('Als Mail-Entwurf …')
  expect(
    moreItemsFor('invoice', { editable: false, mailable: true }).find(({ key }) => key === 'mail'),
  ).toMatchObject({
    disabled: false,
  })
})
