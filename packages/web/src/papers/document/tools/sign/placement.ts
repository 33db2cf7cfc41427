import { clamp } from '@/papers/widgets/evidence/geometry'

/** The signature's top left corner and its width, in fractions of the page. */
export interface Placement {
  x: number
  y: number
  width: number
}

export const FIRST_PLACEMENT: Placement = { x: 0.55, y: 0.78, width: 0.3 }

const LOWEST = 0.97

/** Keeps the signature on the page, whether it was moved or grew. */
export const onPage = ({ x, y, width }: Placement): Placement => ({
  x: clamp(x, 0, 1 - width),
  y: clamp(y, 0, LOWEST),
  width,
})
