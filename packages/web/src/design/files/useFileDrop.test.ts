/*
 * Fires drags at a bare element and checks which files `useFileDrop` hands on, which it refuses,
 * and when `dragging` is true. The folder test also covers the toast that leads to the import,
 * which has to outlast the toasts that follow it.
 */
import { describe, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { useToast } from '@/stores/toasts'
import { tellRefused } from '@/stores/uploads/tellRefused'
import { dragEvent, fireDrag } from '@/testing/drags'
import { useFileDrop, type FileDropOptions } from './useFileDrop'

const pdf = new File([''], 'RECHNUNG.PDF')
/**
 * Has no ending, so only its type can match, while the PDF has no type and matches by its ending
 * alone.
 */
const photo = new File([''], 'foto', { type: 'image/PNG' })
const note = new File([''], 'notiz.txt', { type: 'text/plain' })

function dropTarget(options: Partial<FileDropOptions> = {}) {
  const element = document.createElement('div')
  const target = ref<HTMLElement | null>(element)
  const onFiles = vi.fn()
  const onReject = vi.fn()
  // The watcher runs at once inside the scope, so the listeners are in place before the first drag
  // without waiting for a tick.
  const { dragging } = effectScope().run(() => useFileDrop(target, { onFiles, onReject, ...options }))!
  return { element, target, dragging, onFiles, onReject }
}

describe('useFileDrop', () => {
  it('leaves folders to the import, and says so beside what was refused', () => {
    const { element, onFiles } = dropTarget()
    const item = (isDirectory: boolean) => ({ kind: 'file', webkitGetAsEntry: () => ({ isDirectory }) })
    const drop = dragEvent('drop', { files: [new File([''], 'Ablage 2019'), pdf] })
    // Items and files are matched by position: the first is the folder, the second the PDF.
    Object.assign(drop.dataTransfer!, { items: [item(true), item(false)] })
    element.dispatchEvent(drop)
    expect(onFiles.mock.calls).toEqual([[[pdf]]])
    // A second drop dismisses the hint of the first before it shows its own, so one remains.
    element.dispatchEvent(drop)
    expect(useToast().toasts).toHaveLength(1)
    // Three more toasts come after the hint, which must still be the first in the list.
    tellRefused('Plan.dwg', 'Dieses Dateiformat wird nicht unterstützt.')
    tellRefused('Pläne.pdf', 'Die Datei ist zu groß (höchstens 50 MB).')
    useToast().info('Bitte kurz prüfen – Prospekt', { action: { label: 'Ansehen', onClick: () => {} } })
    expect(useToast().toasts[0]?.text).toContain('Alte Ablage importieren')
  })

  it.each([
    ['', [pdf, photo, note], []],
    [' .pdf, image/* ,', [pdf, photo], [note]],
    ['text/plain', [note], [pdf, photo]],
  ])('sorts the files by the list "%s"', (accept, accepted, rejected) => {
    const { element, onFiles, onReject } = dropTarget({ accept })
    fireDrag(element, 'drop', { files: [pdf, photo, note] })
    const names = (files: File[] = []) => files.map(({ name }) => name)
    // A callback is not called with an empty list, so a missing call counts as no names.
    expect(names(onFiles.mock.lastCall?.[0])).toEqual(names(accepted))
    expect(names(onReject.mock.lastCall?.[0])).toEqual(names(rejected))
  })

  it('keeps dragging while the pointer crosses a child', () => {
    const { element, dragging } = dropTarget()
    // The depth goes 1, 2, 1 and is still above zero; the next leave brings it to 0.
    for (const type of ['dragenter', 'dragenter', 'dragleave']) fireDrag(element, type, { files: [pdf] })
    expect(dragging.value).toBe(true)
    fireDrag(element, 'dragleave', { files: [pdf] })
    expect(dragging.value).toBe(false)
  })

  it('leaves dragged text alone', () => {
    const { element, dragging } = dropTarget()
    expect(fireDrag(element, 'dragenter', { data: { 'text/plain': 'x' } }).defaultPrevented).toBe(false)
    expect(dragging.value).toBe(false)
  })

  it('lets go of an element that is no longer the target', async () => {
    const { element, target, dragging, onFiles } = dropTarget()
    fireDrag(element, 'dragenter', { files: [pdf] })
    target.value = null
    // The watcher cleans up after the flush: it removes the listeners and sets the depth back to
    // 0.
    await nextTick()
    expect(dragging.value).toBe(false)
    fireDrag(element, 'drop', { files: [pdf] })
    expect(onFiles).not.toHaveBeenCalled()
  })
})
