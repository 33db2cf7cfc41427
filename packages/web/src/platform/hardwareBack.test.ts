/*
 * Checks which step `backButtonPolicy` takes when several would apply, and that of going back,
 * minimizing and opening the chat no second one runs along with it.
 */
import { expect, it, vi } from 'vitest'
import { backButtonPolicy, type BackHandlers } from './hardwareBack'

/**
 * Without changes no earlier step applies, which leaves `goChat`. The mocks are new on each call,
 * so their counts start at zero.
 */
const handlers = (state: Partial<BackHandlers>): BackHandlers => ({
  closeOverlay: () => false,
  closeCanvas: () => false,
  canGoBack: false,
  goBack: vi.fn(),
  isChat: false,
  goChat: vi.fn(),
  minimize: vi.fn(),
  ...state,
})

// The first three rows also allow a later step, so a changed order would give another outcome.
it.each<[string, Partial<BackHandlers>, string]>([
  ['a dialog', { closeOverlay: () => true, closeCanvas: () => true, canGoBack: true }, 'overlay'],
  ['the canvas', { closeCanvas: () => true, canGoBack: true }, 'canvas'],
  ['the history', { canGoBack: true, isChat: true }, 'history'],
  ['the chat', { isChat: true }, 'minimize'],
  ['any other screen', {}, 'chat'],
])('steps back from %s', (_case, state, outcome) => {
  const given = handlers(state)
  expect(backButtonPolicy(given)).toBe(outcome)
  expect(given.goBack).toHaveBeenCalledTimes(outcome === 'history' ? 1 : 0)
  expect(given.minimize).toHaveBeenCalledTimes(outcome === 'minimize' ? 1 : 0)
  expect(given.goChat).toHaveBeenCalledTimes(outcome === 'chat' ? 1 : 0)
})
