/*
 * Writes each diff line as one sign, "." for unchanged, "+" for added and "-" for deleted, so that
 * in the folded text a digit can only be the count of a skipped run.
 */
import type { DiffLine } from '@vandrel/shared/wire/documentRecord'
import { expect, it } from 'vitest'
import { foldDiffLines } from './foldDiffLines'

const OPS: Record<string, DiffLine['op']> = { '.': 'same', '+': 'add', '-': 'del' }

it.each([
  ['..........+..........', '8..+..8'],
  ['+....', '+..2'],
  ['....-.', '2..-.'],
  ['+.....-', '+..1..-'],
  ['+....-', '+....-'],
  ['.....', '5'],
  ['', ''],
])('folds %j to %j', (signs, folded) => {
  const lines = foldDiffLines([...signs].map((text) => ({ op: OPS[text]!, text })))
  expect(lines.map((line) => (line.op === 'skip' ? line.count : line.text)).join('')).toBe(folded)
})
