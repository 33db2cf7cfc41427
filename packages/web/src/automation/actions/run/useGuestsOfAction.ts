import type { ActionDef } from '@vandrel/shared'
import { useProjectGuestReaders } from '@/work/presence/guestReaders'
import { isForGuests } from '../fileInputs'

/** Names the guests of the chosen project where an action files or enters something, which most only look at. */
export const useGuestsOfAction = (
  action: () => Pick<ActionDef, 'inputs' | 'produces'> | null,
  values: () => Readonly<Record<string, unknown>>,
) =>
  useProjectGuestReaders(() => {
    const running = action()
    const field = running?.inputs.find(({ kind }) => kind === 'project')
    const chosen = field && values()[field.key]
    return typeof chosen === 'string' && chosen && running && !isForGuests(running) ? chosen : null
  })
