/** The pages that people agree to when they sign up. */
export const LEGAL_PAGE_PATHS = {
  agb: '/rechtliches/agb',
  avv: '/rechtliches/avv',
  datenschutz: '/rechtliches/datenschutz',
  widerruf: '/rechtliches/widerruf',
} as const
