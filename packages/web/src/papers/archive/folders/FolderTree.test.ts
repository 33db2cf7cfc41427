/*
 * Drives the folder tree with simulated drags and clicks. One half checks which event a drop on a
 * given row emits, the other which folders unfold, by a resting drag or by the selection, and what
 * of that is stored in `localStorage`.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { endDrag } from '@/papers/widgets/zones/dragPayload'
import { fireDrag, type DragLoad } from '@/testing/drags'
import { sampleTree } from '@/testing/folders'
import FolderTree from './FolderTree.vue'

const OPEN_KEY = 'zandro.ablage.open'
const files = [new File([], 'scan.pdf')]
const docs = { data: { 'application/x-zandro-docs': '["d1"]' } }
const folder = (id: string) => ({ data: { 'application/x-zandro-folder': id } })

// The tree stores its open folders there, so one test would otherwise unfold rows in the next.
beforeEach(() => localStorage.clear())
afterEach(() => {
  vi.useRealTimers()
  endDrag()
})

function showTree(props: { activeId?: string; canWrite?: boolean } = {}) {
  const tree = mount(FolderTree, { props: { nodes: sampleTree(), activeId: null, ...props } })
  // Searches anew at each call, by the row's whole text. A folder inside a folded one has no row
  // and gives undefined.
  const row = (name: string) =>
    tree.findAll('.tree-row, .tree-head').find((found) => found.text() === name)?.element
  return { tree, row }
}

describe('dropping', () => {
  it.each<[string, DragLoad, string, Record<string, unknown[]>]>([
    ['documents', docs, 'Verträge', { dropDocs: ['Verträge', ['d1']] }],
    ['documents', docs, 'Alle Dokumente', {}],
    ['documents', docs, 'Offen', {}],
    ['files', { files }, 'Bau', { dropFiles: ['Bau', files] }],
    ['files', { files }, 'Ordner', { dropFiles: [null, files] }],
    ['a subfolder', folder('Hofer'), 'Ordner', { dropFolder: ['Hofer', null] }],
    ['a top folder', folder('Bau'), 'Alle Dokumente', {}],
    ['a folder', folder('Bau'), 'Verträge', { dropFolder: ['Bau', 'Verträge'] }],
  ])('%s (%#)', (_what, load, target, told) => {
    const { tree, row } = showTree()
    fireDrag(row(target)!, 'drop', load)
    // Keeps the tree's own drop events with the arguments of their first emission. An empty object
    // therefore means that the row took nothing; a null target stands for the top level, as when
    // files land on "Ordner".
    const drops = Object.entries(tree.emitted()).filter(([event]) => /^drop[A-Z]/.test(event))
    expect(Object.fromEntries(drops.map(([event, [args]]) => [event, args]))).toEqual(told)
  })

  it('takes no documents from a guest', () => {
    // A browser allows a drop only where `dragover` was default-prevented, so false means refused.
    expect(fireDrag(showTree({ canWrite: false }).row('Bau')!, 'dragover', docs).defaultPrevented).toBe(false)
  })
})

describe('unfolding', () => {
  it('opens a folder that a drag rests on, although the row before is left only afterwards', async () => {
    vi.useFakeTimers()
    const { row } = showTree()
    fireDrag(row('Verträge')!, 'dragover', docs)
    // Browsers enter the new row before they leave the old one. The late `dragleave` of "Verträge"
    // must not stop the wait that has begun on "Bau".
    fireDrag(row('Bau')!, 'dragenter', docs)
    fireDrag(row('Verträge')!, 'dragleave', docs)
    await vi.advanceTimersByTimeAsync(650)
    expect(row('Hofer')).toBeDefined()

    // The drag leaves "Hofer" before its wait is over and moves back to "Bau". Two seconds later
    // "Bau" must still be open, as "Hofer" is visible, and "Hofer" still folded, as "Fotos" is
    // not.
    fireDrag(row('Hofer')!, 'dragover', docs)
    fireDrag(row('Hofer')!, 'dragleave', docs)
    fireDrag(row('Bau')!, 'dragover', docs)
    await vi.advanceTimersByTimeAsync(2000)
    expect([!!row('Hofer'), !!row('Fotos')]).toEqual([true, false])
  })

  it('opens the way to the selected folder, and remembers it with the next toggle', async () => {
    const { tree, row } = showTree({ activeId: 'Fotos' })
    await nextTick()
    expect(row('Fotos')).toBeDefined()
    // Unfolding for the selection alone writes nothing.
    expect(localStorage.getItem(OPEN_KEY)).toBeNull()
    await tree.get('[aria-label="Hofer zuklappen"]').trigger('click')
    // "Bau" was opened only by the selection, yet it is stored once "Hofer" is folded by hand.
    expect(localStorage.getItem(OPEN_KEY)).toBe('["Bau"]')
  })
})
