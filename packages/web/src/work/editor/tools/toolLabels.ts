import { BLOCK_STYLES, type Zoom } from '../model/formatOptions'
import type { StyleId } from './commands'

/** The paragraph styles and the two other kinds of block that the menus list with them. */
export const STYLE_CHOICES: readonly { id: StyleId; label: string }[] = [
  ...BLOCK_STYLES,
  { id: 'blockquote', label: 'Zitat' },
  { id: 'codeBlock', label: 'Code' },
]

export const zoomLabel = (zoom: Zoom) => (zoom === 'fit' ? 'An Breite anpassen' : `${zoom} %`)

export const sizeLabel = (points: number) => String(points).replace('.', ',')
