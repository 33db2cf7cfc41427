export const FACES = ['klassisch'] as const

/** Also of faces that are no longer offered, but may be stored. */
export const FACE_LABELS: Readonly<Record<string, string>> = { klassisch: 'Vandrel', eule: 'Vandrel' }

/** Stands for "no colour of its own": the face is then the mascot. */
export const DEFAULT_FACE_COLOR = '#4F46E5'
export const BRAND_YELLOW = '#FFD23F'

export type FaceMood = 'ruhig' | 'denkt' | 'lauscht' | 'freut'
export type FaceKind = 'mascot' | 'svg'

export const isHexColor = (color: string) => /^#[0-9a-f]{6}$/i.test(color)

export const normalizeFaceColor = (color?: string | null): string =>
  color && isHexColor(color) && color.toUpperCase() !== BRAND_YELLOW ? color : DEFAULT_FACE_COLOR

/** Every face is drawn alike, at every size: only the colour decides. */
export const faceRenderKind = (_face: string, color?: string | null): FaceKind =>
  normalizeFaceColor(color) === DEFAULT_FACE_COLOR ? 'mascot' : 'svg'
