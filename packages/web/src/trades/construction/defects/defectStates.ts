import type { Tone } from '@vandrel/shared'
import type { BauDefectStatus } from '@vandrel/shared/wire/construction'

interface Step {
  to: BauDefectStatus
  label: string
}

const ACCEPT: Step = { to: 'accepted', label: 'Abnehmen' }

/** How each state of a defect looks, what a person may do next, and what they read once it is reached. */
export const DEFECT_STATES: Record<
  BauDefectStatus,
  { label: string; tone: Tone; steps: Step[]; reached: string }
> = {
  open: {
    label: 'offen',
    tone: 'yellow',
    steps: [{ to: 'fixed', label: 'Beseitigt' }, ACCEPT],
    reached: 'Wieder offen.',
  },
  fixed: { label: 'beseitigt', tone: 'ink', steps: [ACCEPT], reached: 'Als beseitigt markiert.' },
  accepted: {
    label: 'abgenommen',
    tone: 'gray',
    steps: [{ to: 'open', label: 'Wieder öffnen' }],
    reached: 'Abgenommen – die Frist ist erledigt.',
  },
}
