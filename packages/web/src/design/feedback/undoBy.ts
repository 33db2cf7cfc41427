import { attempt } from '@/design/states/useAction'

/** The options of a toast that offers to take its change back. Taking back is a change that may fail, too. */
export const undoBy = (undo: () => Promise<unknown>) => ({
  action: { label: 'Rückgängig', onClick: () => attempt(undo) },
})
