/*
 * Checks which offered files still find room beside the attached ones, and which files a paste
 * yields under which names.
 */
import { expect, it } from 'vitest'
import { filesFromClipboard, filesToAttach } from './attachments'

/**
 * The fixed `lastModified` gives two files of the same name the same key, so they count as
 * repeats.
 */
const file = (name: string, type = '') => new File(['x'], name, { type, lastModified: 1 })
const numbered = (from: number, count: number) =>
  Array.from({ length: count }, (_, n) => file(`${from + n}.pdf`))

it('fills up to ten files, and counts no repeat as left out', () => {
  // Of the sixteen offered, 0 to 2 are attached already and the second 14.pdf is a repeat. Twelve
  // are left: 3 to 9 fill the seven free places, and 10 to 14 are the five dropped.
  const { added, droppedCount } = filesToAttach(numbered(0, 3), [...numbered(0, 15), file('14.pdf')])
  expect(added.map(({ name }) => name)).toEqual(numbered(3, 7).map(({ name }) => name))
  expect(droppedCount).toBe(5)
})

it.each([
  [[file('image.png', 'image/png')], ['Bild-20250314-093005.png']],
  [
    [file('blob', 'image/jpeg'), file('Plan.pdf'), file('')],
    ['Bild-20250314-093005-1.jpg', 'Plan.pdf', 'Bild-20250314-093005-3.png'],
  ],
])('names pasted pictures after the moment (%#)', (files, names) => {
  const items = [{ kind: 'string' }, ...files.map((one) => ({ kind: 'file', getAsFile: () => one }))]
  // Each case runs twice, as browsers may hand over a paste in `files` or only in `items`.
  for (const transfer of [{ files }, { files: [], items }]) {
    const paste = (html: string) => {
      const clipboard = { ...transfer, getData: () => html } as unknown as DataTransfer
      return filesFromClipboard(clipboard, new Date(2025, 2, 14, 9, 30, 5)).map(({ name }) => name)
    }
    expect(paste('<img src="https://example.org/a.png">')).toEqual(names)
    expect(paste('<style>td {}</style><td>1.234,50 €</td>')).toEqual([]) // the words themselves are wanted
  }
})
