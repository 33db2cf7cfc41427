/** The disk, the user's share of it or the largest size of a file is used up. */
const FULL = ['ENOSPC', 'EDQUOT', 'EFBIG']

export const STORAGE_FULL = 'Der Speicher ist voll. Schaffe Platz und versuche es noch einmal.'

export const isStorageFull = (error: unknown) =>
  error instanceof Error && FULL.includes((error as NodeJS.ErrnoException).code ?? '')
