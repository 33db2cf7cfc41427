import type { IconDefinition } from './iconTable'

export interface IconFrame {
  viewBox: string
  /** Width of the box divided by its height. */
  aspect: number
  paths: { d: string; opacity?: number }[]
}

/** Share of its box that a drawing may fill. */
const MOST_HEIGHT = 0.875
const MOST_WIDTH = 0.96

const twoDecimals = (value: number) => Math.round(value * 100) / 100

/** Frames a drawing so that all icons of a size look equally large. */
export function iconViewBox({ width, height, path }: IconDefinition, fixedWidth = true): IconFrame {
  const boxHeight = Math.max(height / MOST_HEIGHT, width / MOST_WIDTH)
  const boxWidth = fixedWidth ? boxHeight : width + (boxHeight - height)
  const left = (width - boxWidth) / 2
  const top = (height - boxHeight) / 2
  const paths = typeof path === 'string' ? [path] : path
  return {
    viewBox: [left, top, boxWidth, boxHeight].map(twoDecimals).join(' '),
    aspect: boxWidth / boxHeight,
    paths: paths.map((d, index) => (index === 0 && paths.length > 1 ? { d, opacity: 0.4 } : { d })),
  }
}

export interface IconMeasures {
  width?: number | string
  height: number | string
  style?: { width: string }
}

/** Width and height of the drawn element; `size` is the height in pixels or any CSS length. */
export function iconMeasures(size: number | string, fixedWidth: boolean, aspect: number): IconMeasures {
  if (fixedWidth) return { width: size, height: size }
  if (typeof size === 'number') return { width: twoDecimals(size * aspect), height: size }
  return { height: size, style: { width: `calc(${size} * ${aspect.toFixed(4)})` } }
}
