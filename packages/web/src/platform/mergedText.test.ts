/*
 * Merges twice with one `tried` list: the first result stays in it, so `theirs` is not added a
 * second time.
 */
import { expect, it } from 'vitest'
import { mergedText } from './mergedText'

it('leaves out what was taken out of both texts, for instance because they were too long together', () => {
  const tried: string[] = []
  const both = mergedText('Leim\nmine', 'Leim\ntheirs', 'Leim', tried)
  expect(both).toBe('Leim\nmine\ntheirs')
  expect(mergedText('Leim\nmine', 'Leim\ntheirs\nlater', 'Leim', tried)).toBe('Leim\nmine\nlater')
})
