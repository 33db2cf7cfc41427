/**
 * The rooms of `packages/web/src` in their one order, from the ground up. A file imports from its own room and from
 * the rooms before it. What two rooms need moves down; where a lower room needs a higher one, that one hands it in.
 */
export const ROOMS = [
  'platform',
  'api',
  'offline',
  'stores',
  'design',
  'mentions',
  'router',
  'pwa',

  'entry',
  'navigation',
  'notifications',
  'pendro/voice',
  'work/presence',
  'papers/scanner',
  'work/absences',

  'pendro/ask',
  'settings/frame',
  'work/calendar',
  'automation/actions',

  'papers/widgets',

  'papers/capture',
  'work/tasks',
  'work/editor',
  'work/mail',
  'automation/forms',
  'automation/workflows',

  'papers/archive',
  'papers/document',
  'work/notes',

  'trades/construction',
  'trades/law',
  'trades/persons',
  'trades/inventory',
  'trades/pharmacy',
  'trades/rental',
  'trades/haulage',
  'trades/bank',
  'trades/tax',
  'trades/mailroom',

  'pendro/cards',

  'pendro/chat',
  'work/today',
  'work/team',
  'work/cases',
  'settings/personal',
  'settings/firm',
  'settings/people',
  'settings/operator',
  'settings/ai',
  'settings/connections',

  'shell',
  'App.vue',
  'start.ts',
  'main.ts',

  'testing', // helpers of tests: they may use every room, and no room may use them
]

/** The room of a path below `packages/web/src`; `undefined` when it lies in none. */
export const roomOf = (path) => ROOMS.find((room) => path === room || path.startsWith(`${room}/`))
