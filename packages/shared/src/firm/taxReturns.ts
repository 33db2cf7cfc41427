/** The yearly returns that a tax office prepares, in the order of its lists. */
export const TAX_RETURN_LABELS = Object.freeze({
  est: 'Einkommensteuererklärung',
  ust: 'Umsatzsteuererklärung',
  gewst: 'Gewerbesteuererklärung',
  kst: 'Körperschaftsteuererklärung',
} as const)

export type TaxReturn = keyof typeof TAX_RETURN_LABELS
