/*
 * Checks which colours turn the mascot into a drawn face, and how a conversation's accent is
 * reserved, claimed and stored.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { faceRenderKind } from './face'

// The yellow is recognised in lower case too, and a valid colour with text after it does not count
// as one.
it.each([
  [undefined, 'mascot'],
  ['blue', 'mascot'],
  ['#ffd23f', 'mascot'],
  ['#12AB34;background:url(x)', 'mascot'],
  ['#12AB34', 'svg'],
])('draws the colour %s as %s', (color, kind) => {
  expect(faceRenderKind('klassisch', color)).toBe(kind)
})

/**
 * A fresh import reads `localStorage` again, as a restart does.
 */
async function startApp() {
  vi.resetModules()
  return import('./conversationAccents')
}

beforeEach(() => localStorage.clear())

it('lets a new conversation keep the colour of the empty chat, also after a restart', async () => {
  const accents = await startApp()
  const shown = accents.conversationAccent()
  expect(accents.claimConversationAccent('new')).toBe(shown)

  const next = accents.rerollNextAccent()
  // A second claim finds the stored accent and leaves the newly reserved one for the next
  // conversation.
  expect(accents.claimConversationAccent('new')).toBe(shown)
  expect(accents.nextConversationAccent()).toBe(next)
  expect((await startApp()).conversationAccent('new')).toBe(shown)
})

it('gives a conversation without a usable stored colour the one of its id', async () => {
  localStorage.setItem('vandrel.chatColors', JSON.stringify({ a: 'gruen', b: 'beere' }))
  const { conversationAccent } = await startApp()
  expect([conversationAccent('a'), conversationAccent('b')]).toEqual(['sonne', 'beere']) // "a" hashes to …220
})
