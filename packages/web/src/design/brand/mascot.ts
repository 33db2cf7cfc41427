/* The assistant's head in a box of 64 units. His face and the brand mark are both drawn from it. */

export const MASCOT_TILE = { x: 4, y: 3, width: 56, height: 52, radius: 15, lip: 3.5 } as const
export const MASCOT_EYE = { y: 18.5, width: 7.6, height: 13 } as const
export const MASCOT_EYE_X = [19.4, 37] as const
export const MASCOT_TIE_WINGS = [
  'M27.8 48.6C23.2 44.8 18.6 42.4 15.8 44.4C14.2 46.6 14.2 55.6 15.8 57.8C18.6 59.8 23.2 57.4 27.8 53.6Z',
  'M36.2 48.6C40.8 44.8 45.4 42.4 48.2 44.4C49.8 46.6 49.8 55.6 48.2 57.8C45.4 59.8 40.8 57.4 36.2 53.6Z',
] as const
export const MASCOT_TIE_FOLD = 'M20.7 47.6Q18.5 51.1 20.7 54.6M43.3 47.6Q45.5 51.1 43.3 54.6'
export const MASCOT_TIE_KNOT = { x: 26.9, y: 46.4, width: 10.2, height: 9.4, radius: 3.4 } as const
export const MASCOT_GLOSS = 'M18 6.6H46'

const { lip, radius: tileRadius, ...tileBox } = MASCOT_TILE
const { radius: knotRadius, ...knotBox } = MASCOT_TIE_KNOT

/** The same shapes as the attributes of a `<rect>`. */
export const MASCOT_RECTS = {
  tile: { ...tileBox, rx: tileRadius },
  lip: { ...tileBox, y: tileBox.y + lip, rx: tileRadius },
  eyes: MASCOT_EYE_X.map((x) => ({ ...MASCOT_EYE, x, rx: MASCOT_EYE.width / 2 })),
  knot: { ...knotBox, rx: knotRadius },
}
