/*
 * Builds files byte by byte and checks which alphabet they are read in: UTF-8, UTF-16, Windows or
 * DOS.
 */
import { expect, it } from 'vitest'
import { readExportedText, readFileText } from './readFileText'

const old = new Blob([Uint8Array.of(0x4d, 0xfc)])

it('reads the alphabet it is told, and for exports the one that fits', async () => {
  expect(await readFileText(old, true)).toBe('Mü')
  // 0xfc alone is no valid UTF-8, so the decoder puts U+FFFD, the sign by which `readExportedText`
  // tries again.
  expect(await readFileText(old)).toBe('M\uFFFD')
  expect(await readExportedText(old)).toBe('Mü')
  expect(await readExportedText(new Blob(['Mü']))).toBe('Mü')
  expect(await readExportedText(new Blob([Uint8Array.of(0xff, 0xfe, 0x4d, 0, 0xfc, 0)]))).toBe('Mü')
})

it.each([
  ['J\x94rg Sch\x84fer, Gro\xe1, \x99zlem', 'Jörg Schäfer, Groß, Özlem'],
  ['M\x81ller', 'Müller'],
  ['Wei\xe1', 'Weiß'],
  ['0143102Gro\xe1\r\n', 'Groß'],
  ['M\x9aLLER', 'MÜLLER'],
  ['0143101\x9anal', 'Ünal'],
  ['\x84Zur Post\x94 Juli\xe1n Gr\xfcn\x99', 'Julián Grün'],
  ['Su\xe1rez, Be\xe1ta, Tom\xe1\x9aov\xe1', 'Suárez, Beáta'],
])('tells the letters of DOS from those of Windows: %j', async (written, read) => {
  // Every letter written here is below 256, so its code is its byte.
  const bytes = Uint8Array.from(written, (letter) => letter.charCodeAt(0))
  expect(await readExportedText(new Blob([bytes]))).toContain(read)
})
