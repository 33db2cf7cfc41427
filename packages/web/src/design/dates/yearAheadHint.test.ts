import { expect, it } from 'vitest'
import { yearAheadHint } from './yearAheadHint'

it.each([
  ['2027-12-28', 'Das ist erst im Dezember 2027. War der letzte gemeint? Dann schreib das Jahr dazu.'],
  ['2027-06-30', undefined],
  ['2029-12-31', undefined],
  [null, undefined],
])('says of %s, entered in January, whether a year ahead is meant', (day, hint) =>
  expect(yearAheadHint(day, '2027-01-04')).toBe(hint),
)
