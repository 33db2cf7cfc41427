/*
 * Checks the three-way merge of fields. Each row gives the base, my version and theirs, then the
 * expected merged fields, conflicts and keys taken from theirs.
 */
import { expect, it } from 'vitest'
import { mergeFields } from './mergeFields'

// A key that is absent after the merge was deleted. With null in the base and nothing in mine,
// mine counts as unchanged, so their 3 is taken without a conflict.
it.each([
  ['keeps my change', { a: 1 }, { a: 2 }, { a: 1 }, { a: 2 }, [], []],
  ['takes theirs', { a: 1 }, { a: 1 }, { a: 3 }, { a: 3 }, [], ['a']],
  ['takes their deletion', { a: 1 }, { a: 1 }, {}, {}, [], ['a']],
  ['keeps my deletion', { a: 1 }, {}, { a: 1 }, {}, [], []],
  [
    'reports a conflict and keeps mine',
    { a: 1 },
    { a: 2 },
    { a: 3 },
    { a: 2 },
    [{ key: 'a', mine: 2, theirs: 3 }],
    [],
  ],
  ['sees no conflict in the same change', { a: 1 }, { a: [2] }, { a: [2] }, { a: [2] }, [], []],
  ['counts null as missing', { a: null }, {}, { a: 3 }, { a: 3 }, [], ['a']],
  ['joins what each side added', {}, { a: 1 }, { b: 2 }, { a: 1, b: 2 }, [], ['b']],
  ['reads own fields only', {}, {}, { constructor: 'x' }, { constructor: 'x' }, [], ['constructor']],
])('%s', (_case, base, mine, theirs, merged, conflicts, tookTheirs) => {
  expect(mergeFields(base, mine, theirs)).toEqual({ merged, conflicts, tookTheirs })
})
