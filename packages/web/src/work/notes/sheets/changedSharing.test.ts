/*
 * Checks how a choice made in an opened sheet is laid over a sharing that may have changed
 * meanwhile; each case gives the choice, the sharing by now and the wanted result.
 */
import type { NotebookSharing } from '@vandrel/shared/wire/notes'
import { expect, it } from 'vitest'
import { changedSharing } from './changedSharing'

const sharedWith = (people: Record<string, boolean>): NotebookSharing => ({
  visibility: 'shared',
  shares: Object.entries(people).map(([id, canWrite]) => ({ kind: 'user', id, canWrite })),
})
const team: NotebookSharing = { visibility: 'team', shares: [] }
const opened = sharedWith({ emma: true, jonas: true })

// The order of the shares counts: in the first case Emma goes, Robin, added meanwhile, stays, and
// Leyla comes last.
it.each([
  [
    'adds and takes out',
    sharedWith({ jonas: true, leyla: true }),
    sharedWith({ emma: true, jonas: true, robin: false }),
    sharedWith({ jonas: true, robin: false, leyla: true }),
  ],
  [
    'changes who may write',
    sharedWith({ emma: false, jonas: true }),
    opened,
    sharedWith({ emma: false, jonas: true }),
  ],
  ['leaves a wider circle that was set meanwhile', sharedWith({ emma: true }), team, team],
  ['names nobody where the whole team reads', team, opened, team],
])('%s', (_case, chosen, now, wanted) => expect(changedSharing(opened, chosen, now)).toEqual(wanted))
