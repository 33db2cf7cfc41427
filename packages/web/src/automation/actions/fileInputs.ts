// Apart from `actionInputs`, which the chat can do without at first.
import type { ActionDef, ActionInput } from '@vandrel/shared'

export const isFileInput = ({ kind }: Pick<ActionInput, 'kind'>) => kind === 'photo' || kind === 'file'

/** Guests may hand in no files, and can't say yes to what an action is only there to enter. */
export const isForGuests = ({ inputs, produces }: Pick<ActionDef, 'inputs' | 'produces'>) =>
  produces[0] !== 'confirm' && !inputs.some(isFileInput)
