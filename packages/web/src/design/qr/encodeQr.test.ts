/*
 * Checks the encoder by fixed mask scores, by the limits of the versions and by reading symbols
 * back. `read` walks a finished symbol in the order in which the data was placed, undoes the mask,
 * separates the interleaved blocks and recomputes their correction before it decodes the text.
 * Masks, patterns and correction come from the encoder's own modules, while placement and
 * interleaving are written out a second time.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { encodeQr, type QrMatrix, qrPath } from './encodeQr'
import QrCode from './QrCode.vue'
import { MASKS, penalty } from './qrMasks'
import { gridWithPatterns } from './qrPatterns'
import { errorCorrection } from './reedSolomon'

// The lowest penalty wins: 358 at index 2 for "abc", 316 at index 3 for the empty text.
it.each([
  ['abc', 2, [500, 453, 358, 575, 382, 404, 379, 635]],
  ['', 3, [415, 645, 393, 316, 361, 393, 429, 452]],
])('takes the mask of "%s" that reads best', (text, best, scores) => {
  expect(MASKS.map((_, mask) => penalty(encodeQr(text, { mask }).modules))).toEqual(scores)
  expect(encodeQr(text)).toMatchObject({ version: 1, size: 21, mask: best })
})

// Lengths at the edge of a version. Version 1 has 16 data codewords, so 128 bits less 4 for the
// mode and 8 for the count leave 14 whole bytes. An "ä" takes two bytes: 106 of them fill 212 of
// the 213 in version 10.
it.each([
  ['a'.repeat(14), 1],
  ['a'.repeat(15), 2],
  ['a'.repeat(122), 7],
  ['a'.repeat(152), 8],
  ['a'.repeat(180), 9],
  ['a'.repeat(213), 10],
  ['ä'.repeat(106), 10],
])('writes "%s" into version %i so that it can be read again', (text, version) => {
  const matrix = encodeQr(text)
  expect(matrix.version).toBe(version)
  expect(matrix.size).toBe(17 + 4 * version)
  expect(read(matrix)).toBe(text)
})

it('refuses what does not fit', () => {
  const message = 'Text zu lang für den QR-Code (höchstens 213 Byte).'
  expect(() => encodeQr('a'.repeat(214))).toThrow(message)
  expect(() => encodeQr('ä'.repeat(107))).toThrow(message)

  const props = { text: 'a'.repeat(214) }
  expect(mount(QrCode, { props }).text()).toBe('')
  expect(mount(QrCode, { props, slots: { error: '{{ params.message }}' } }).text()).toBe(message)
})

it('draws every dark module inside the quiet zone', () => {
  expect(qrPath(encodeQr('abc'))).toMatch(/^M4,4h1v1h-1zM5,4h1v1h-1z/)
  expect(qrPath({ modules: [[false, true]] }, 0)).toBe('M1,0h1v1h-1z')
  expect(mount(QrCode, { props: { text: 'abc' } }).attributes()).toMatchObject({
    width: '120',
    viewBox: '0 0 29 29',
    'aria-label': 'QR-Code',
  })
})

/** Reads a flawless symbol of one or more blocks and checks the error correction of each. */
function read({ version, size, mask, modules }: QrMatrix): string {
  const { isFunction } = gridWithPatterns(version)
  const bits: number[] = []
  // Without column 6, the upright timing pattern, an even number of columns is left to pair: 20
  // for size 21.
  const columns = [...Array(size).keys()].filter((x) => x !== 6).reverse()
  for (let pair = 0; pair < columns.length; pair += 2) {
    const rows = [...Array(size).keys()]
    if (pair % 4 === 0) rows.reverse()
    for (const y of rows) {
      for (const x of columns.slice(pair, pair + 2)) {
        // Comparing with the mask undoes it, since inverting twice gives the first value.
        if (!isFunction[y]![x]) bits.push(Number(modules[y]![x] !== MASKS[mask]!(y, x)))
      }
    }
  }
  // Bits that fill no whole byte are dropped, such as the last 7 of version 2.
  const codewords = bits
    .join('')
    .match(/.{8}/g)!
    .map((byte) => parseInt(byte, 2))

  // Lengths of the data blocks and of the correction of each.
  const [blocks, correction] = {
    1: [[16], 10],
    2: [[28], 16],
    7: [[31, 31, 31, 31], 18],
    8: [[38, 38, 39, 39], 22],
    9: [[36, 36, 36, 37, 37], 22],
    10: [[43, 43, 43, 43, 44], 26],
  }[version] as [number[], number]
  const data = blocks.map((): number[] => [])
  const repair = blocks.map((): number[] => [])
  const stream = codewords.values()
  // Short blocks run out first: in version 8 the last round reads only from the two blocks of 39.
  for (let i = 0; i < Math.max(...blocks); i++) {
    blocks.forEach((length, block) => i < length && data[block]!.push(stream.next().value!))
  }
  for (let i = 0; i < correction; i++) repair.forEach((block) => block.push(stream.next().value!))
  data.forEach((block, i) => expect(errorCorrection(block, correction)).toEqual(repair[i]))

  const content = data
    .flat()
    .map((byte) => byte.toString(2).padStart(8, '0'))
    .join('')
  // The count follows the 4 mode bits and is 8 bits wide, or 16 from version 10.
  const countEnd = version < 10 ? 12 : 20
  const count = parseInt(content.slice(4, countEnd), 2)
  const bytes = content.slice(countEnd, countEnd + 8 * count).match(/.{8}/g) ?? []
  return new TextDecoder().decode(Uint8Array.from(bytes, (byte) => parseInt(byte, 2)))
}
