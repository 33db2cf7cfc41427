/*
 * Feeds `decodeXml` bytes whose real encoding may contradict the declared one, and expects the
 * same text back. The declaration itself must come out unchanged.
 */
import { expect, it } from 'vitest'
import { decodeXml } from './decodeXml'

const xml = (encoding: string) => `<?xml version="1.0" encoding="${encoding}"?><a>Müller</a>`
const utf8 = (text: string) => [...new TextEncoder().encode(text)]
/**
 * One byte per sign works as Latin-1, since "ü" has code 252.
 */
const codes = (text: string) => [...text].map((sign) => sign.charCodeAt(0))

// The third row has its high bytes first and no byte-order mark.
it.each([
  ['ISO-8859-1', codes(xml('ISO-8859-1'))],
  ['UTF-16', [0xff, 0xfe, ...codes(xml('UTF-16')).flatMap((code) => [code, 0])]],
  ['UTF-16', codes(xml('UTF-16')).flatMap((code) => [0, code])],
  ['UTF-16', utf8(xml('UTF-16'))],
  ['ISO-8859-1', [0xef, 0xbb, 0xbf, ...utf8(xml('ISO-8859-1'))]],
  ['Keilschrift', utf8(xml('Keilschrift'))],
])('reads file %# that declares %s', (encoding, bytes) => {
  expect(decodeXml(Uint8Array.from(bytes))).toBe(xml(encoding))
})

it.each([utf8, codes])(
  'reads a text that declares nothing, in either alphabet of German offices',
  (write) => {
    expect(decodeXml(Uint8Array.from(write('Schlüssel')))).toBe('Schlüssel')
  },
)
