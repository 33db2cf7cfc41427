import { expect, it } from 'vitest'
import { readExportedText, readFileText } from './readFileText'

const old = new Blob([Uint8Array.of(0x4d, 0xfc)])

it('reads the alphabet it is told, and for exports the one that fits', async () => {
  expect(await readFileText(old, true)).toBe('Mü')
  expect(await readFileText(old)).toBe('M\uFFFD')
  expect(await readExportedText(old)).toBe('Mü')
  expect(await readExportedText(new Blob(['Mü']))).toBe('Mü')
  expect(await readExportedText(new Blob([Uint8Array.of(0xff, 0xfe, 0x4d, 0, 0xfc, 0)]))).toBe('Mü')
})
