/*
 * Opens folders of the sample tree by id: "Fotos" has no subfolders and so shows those of "Hofer",
 * while an unknown id gives no row.
 */
import { expect, it } from 'vitest'
import { sampleTree } from '@/testing/folders'
import { folderPath } from '../folderPath'
import { subfolderRow } from './folderChipRows'

it.each([
  ['Verträge', undefined, undefined],
  ['gone', undefined, undefined],
  ['Bau', 'Bau', undefined],
  ['Hofer', 'Hofer', 'Bau'],
  ['Fotos', 'Hofer', 'Hofer'],
])('in %s lists the subfolders of %s and leads up to %s', (open, owner, up) => {
  const row = subfolderRow(folderPath(sampleTree(), open))
  expect([row?.owner.id, row?.up?.id]).toEqual([owner, up])
})
