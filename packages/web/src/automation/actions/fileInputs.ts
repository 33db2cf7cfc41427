// Apart from `actionInputs`, which the chat can do without at first.
import type { ActionInput } from '@vandrel/shared'

export const isFileInput = ({ kind }: Pick<ActionInput, 'kind'>) => kind === 'photo' || kind === 'file'

/** Guests may hand in no files. */
export const isForGuests = ({ inputs }: { inputs: readonly Pick<ActionInput, 'kind'>[] }) =>
  !inputs.some(isFileInput)
