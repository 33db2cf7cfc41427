/** A firm's own look on the pages that people without an account see. */
export interface Branding {
  name: string | null
  /** A data URL of a PNG, JPEG or WebP picture. */
  logo: string | null
  /** `#RRGGBB` */
  accent: string | null
  /** The colour of what is drawn on the accent. */
  onAccent: string | null
}
