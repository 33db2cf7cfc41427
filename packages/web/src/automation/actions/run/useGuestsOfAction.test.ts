/*
 * Checks for which project an action's guests are looked up: the one chosen in its project field,
 * or none where the action only shows something.
 */
import type { ActionInputKind, CardKind } from '@vandrel/shared'
import { expect, it, vi } from 'vitest'
import { useGuestsOfAction } from './useGuestsOfAction'

// The mock runs the getter at once and returns its result, so the assertions see the project id
// itself, or null.
vi.mock('@/work/presence/guestReaders', () => ({
  useProjectGuestReaders: (project: () => unknown) => project(),
}))

const inputOf = (kind: ActionInputKind) => ({ kind, key: kind, label: kind, required: true })

it.each<[string, ActionInputKind, CardKind[], string | null]>([
  ['files a photo', 'photo', ['capture'], 'kueche'],
  ['enters a task', 'text', ['confirm', 'tasks'], 'kueche'],
  ['only shows something', 'text', ['documents'], null],
])('looks for the guests of the chosen project where an action %s', (_what, kind, produces, project) => {
  const action = { inputs: [inputOf(kind), inputOf('project')], produces }
  expect(
    useGuestsOfAction(
      () => action,
      () => ({ project: 'kueche' }),
    ),
  ).toBe(project)
  // An empty choice is a string too, yet it names no project and must give null for every kind of
  // action.
  expect(
    useGuestsOfAction(
      () => action,
      () => ({ project: '' }),
    ),
  ).toBe(null)
})
