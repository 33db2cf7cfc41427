/*
 * Runs one nested mail through readMail and compares the text and the enclosures. It covers
 * encoded headers, an HTML body in Latin-1, a picture and a PDF.
 */
import { expect, it } from 'vitest'
import { readMail } from './readMail'

it('reads a mail as its program has saved it, with the bill in it but not the picture of its signature', () => {
  // The subject is folded over two lines and encoded in two ways, while „Büro“ stands there as
  // plain UTF-8. A soft line break splits „Grüße“ right before an encoded letter.
  const mail = [
    'From: =?utf-8?Q?J=C3=B6rg_Huber?= <huber@werkzeug.example>',
    'To: Büro <buero@kessler.example>',
    'Date: Wed, 30 Dec 2026 23:30:00 +0000',
    'Subject: =?utf-8?B?UmVjaG51bmcgZsO8cg==?=',
    ' =?utf-8?Q?_Dezember?=',
    'Content-Type: multipart/mixed; boundary="out"',
    '',
    '--out',
    'Content-Type: multipart/alternative; boundary=in',
    '',
    '--in',
    'Content-Type: text/html; charset=iso-8859-1',
    'Content-Transfer-Encoding: quoted-printable',
    '',
    '<style>p{}</style><p>Sch=F6ne Gr=',
    '=FC=DFe &amp; Dank</p><p>Huber</p>',
    '--in--',
    '--out',
    'Content-Type: image/png; name="logo.png"',
    'Content-ID: <logo>',
    'Content-Transfer-Encoding: base64',
    '',
    'AAAA',
    '--out',
    'Content-Type: application/pdf; name="Rechnung 77.pdf"',
    'Content-Disposition: attachment',
    'Content-Transfer-Encoding: base64',
    '',
    'JVBERg==',
    '--out--',
  ].join('\r\n')
  const { text, enclosures } = readMail(Buffer.from(mail))
  // 23:30 UTC on 30 December is expected as the 31st, the local day.
  expect(text).toBe(
    'Von: Jörg Huber <huber@werkzeug.example>\nAn: Büro <buero@kessler.example>\nDatum: 31.12.2026\nBetreff: Rechnung für Dezember\n\n' +
      'Schöne Grüße & Dank\nHuber\n\nAnlagen: Rechnung 77.pdf',
  )
  // The logo is missing here because it is an image with a Content-ID.
  expect(enclosures).toEqual([
    { name: 'Rechnung 77.pdf', mime: 'application/pdf', bytes: Buffer.from('%PDF') },
  ])
})
