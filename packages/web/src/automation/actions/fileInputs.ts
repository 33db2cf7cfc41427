// Apart from `actionInputs`, which the chat can do without at first.
import type { ActionDef, ActionInput } from '@vandrel/shared'

export const isFileInput = ({ kind }: Pick<ActionInput, 'kind'>) => kind === 'photo' || kind === 'file'

/** Guests may enter nothing, and see no conflict or outgoing check of a law office. */
const REFUSED_TO_GUESTS = /^(?:(?:case|folder|tasks),)?confirm|^form|^workflow_draft|^conflict_check|^open/

export const isForGuests = ({ inputs, produces }: Pick<ActionDef, 'inputs' | 'produces'>) =>
  !REFUSED_TO_GUESTS.test(produces.join()) && !inputs.some(isFileInput)
