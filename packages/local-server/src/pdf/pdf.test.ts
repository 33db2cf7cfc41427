/*
 * Runs the PDF tools on small sample files and reads the results back, by their text, the places
 * of words, their form fields or their raw bytes. Pages are edited, split, stamped and signed by
 * direct calls, without the checks that requests pass through. The later tests cover forms,
 * refusals with their German wording, and the letters written from blocks.
 */
import { PDFDocument } from '@cantoo/pdf-lib'
import { createCanvas } from '@napi-rs/canvas'
import type { DocumentStamp } from '@vandrel/shared/wire/documentTools'
import { expect, it, vi } from 'vitest'
import { pagesIn, sampleForm, samplePdf } from '../testing/sampleFiles'
import { fillForm, readForm } from './formFields'
import { burnStamps, signPdf } from './marks'
import { editPages, splitPages, surveyPages } from './pages'
import { suggestCuts } from './suggestions'
import { writeLetters } from './writeLetters'

vi.setConfig({ testTimeout: 30_000 })

const textsIn = async (bytes: Uint8Array) => (await pagesIn(bytes)).map(({ text }) => text)
/**
 * The name has letters that the standard Helvetica can't show, so this stamp also tests their
 * replacement.
 */
const stamp: DocumentStamp = {
  id: '1',
  kind: 'paid',
  label: 'Bezahlt',
  date: '2026-03-05',
  byName: 'Şule Aydın',
  page: 1,
  x: 0.6,
  y: 0.2,
}

it('turns pages by their old number, orders them and appends others', async () => {
  // Page 3 is meant as numbered before the reordering. It comes first in the result, and page 2,
  // missing from the order, is dropped.
  const ops = [{ op: 'rotate' as const, page: 3, degrees: 90 }]
  const { bytes } = await editPages(
    samplePdf('eins', 'zwei', 'drei'),
    { order: [3, 1], ops },
    samplePdf('Anhang'),
  )
  expect(await pagesIn(bytes)).toMatchObject([
    { text: 'drei', turn: 90 },
    { text: 'eins', turn: 0 },
    { text: 'Anhang', turn: 0 },
  ])
})

it('leaves nothing of a deleted page in the file, and keeps the form of the others', async () => {
  const { bytes } = await editPages(samplePdf('offen', 'geheim'), { order: [1], ops: [] })
  // Searches the raw file for the word in hex digits. That "offen" is found shows that the search
  // works, so the absence of "geheim" means something.
  const holds = (word: string) => Buffer.from(bytes).includes(Buffer.from(word).toString('hex'))
  expect([holds('offen'), holds('geheim')]).toEqual([true, false])

  const front = await editPages(await sampleForm(), { order: [1], ops: [] })
  const { fields } = await readForm(front.bytes)
  expect(fields.map(({ name }) => name)).toEqual(['Firma', 'Kennzeichen', 'Eilig', 'Dauer', 'Aktenzeichen'])
})

it('drops blank pages from a stack, but never a page that only has no text', async () => {
  const stack = await PDFDocument.load(samplePdf('eins', '', 'drei', 'Seite 1 von 2'))
  // Page 5 has a circle but no text. It must not count as blank, unlike page 2, on which nothing
  // is drawn.
  stack.addPage().drawCircle()
  const bytes = await stack.save()
  const { pageCount, blankPages } = await surveyPages(bytes)
  // Page 2 is blank, so a new document is guessed at 3; page 4 says "Seite 1 von 2", so another is
  // guessed there.
  expect(suggestCuts(pageCount, blankPages, await textsIn(bytes)).points).toEqual([
    { startsAt: 3, reason: 'blank' },
    { startsAt: 4, reason: 'page_restart' },
  ])
  // Cuts before 2, 3 and 5 make the parts 1, 2, 3 to 4 and 5. The second holds only the blank page
  // and gives no file, hence three results.
  const parts = await splitPages(bytes, [2, 3, 5], 'Stapel')
  expect(await Promise.all(parts.map((part) => textsIn(part.bytes)))).toEqual([
    ['eins'],
    ['drei', 'Seite 1 von 2'],
    [''],
  ])

  // With the clock a minute on, a time of creation written into the parts would make their bytes
  // differ.
  vi.setSystemTime(Date.now() + 60_000)
  const again = await splitPages(bytes, [2, 3, 5], 'Stapel') // after a lost answer: the firm has these files
  vi.useRealTimers()
  expect(again).toEqual(parts)
})

it.each([0, 90, 180, 270])(
  'stamps and signs a page turned by %i° where the reader saw it',
  async (degrees) => {
    // The turn by 0° leaves the page as it is and serves as the measure for the others.
    const { bytes } = await editPages(samplePdf('Brief'), {
      order: [1],
      ops: [{ op: 'rotate', page: 1, degrees }],
    })
    const signed = await signPdf(bytes, { page: 1, x: 0.2, y: 0.7, width: 0.3 }, 'Miriam Kessler', 'heute')
    const [page] = await pagesIn(await burnStamps(signed, 'application/pdf', [stamp]))
    // One digit allows a deviation of less than 0.05. Sizes follow the shown width, so the share
    // of the height that a text takes changes when a page lies on its side.
    const near = (value: number) => expect.closeTo(value, 1)
    expect(page?.words).toContainEqual({ text: 'Miriam Kessler', x: near(0.2), y: near(0.75) })
    expect(page?.words).toContainEqual({ text: 'Bezahlt', x: near(0.62), y: near(0.23) })
    expect(page?.text).toContain('05.03.2026 Sule Aydin')
  },
)

it('makes a PDF of a stamped photo', async () => {
  const photo = await createCanvas(40, 60).encode('jpeg')
  // The list has a single entry, so this also checks that the photo gives just one page.
  expect(await textsIn(await burnStamps(photo, 'image/jpeg', [stamp]))).toEqual([
    expect.stringContaining('Bezahlt'),
  ])
})

it('fills a form, and burns the values in when asked', async () => {
  // The "ı" is accepted here because the field stays a field; the same letter is refused below
  // when the values are burned in.
  const values = { Firma: 'Aydın & Söhne', Eilig: true, Dauer: 'Ein Jahr' }
  const { fields } = await readForm(await fillForm(await sampleForm(), values, false))
  expect(Object.fromEntries(fields.map(({ name, value }) => [name, value]))).toMatchObject(values)

  const flat = await fillForm(await sampleForm(), { Firma: 'Müller' }, true)
  // Burning in leaves no field behind, so the value has to turn up in the text of the page.
  expect((await readForm(flat)).fields).toEqual([])
  expect((await textsIn(flat))[0]).toContain('Müller')
})

// Each row sets a single field, so the refusal can only come from that value.
it.each([
  [{ Aktenzeichen: '1' }, 'lässt sich nicht ausfüllen'],
  [{ Kennzeichen: 'viel zu lang dafür' }, 'Höchstens 12 Zeichen'],
  [{ Dauer: 'Für immer' }, 'passt nicht'],
  [{ Firma: 'Aydın' }, 'nicht einbrennen'],
])('refuses to burn in %o', async (values, words) => {
  await expect(fillForm(await sampleForm(), values, true)).rejects.toThrow(words)
})

it('says in German that a file is damaged or a page is not there', async () => {
  await expect(surveyPages(Buffer.from('%PDF-1.4 kaputt'))).rejects.toThrow('beschädigt')
  await expect(editPages(samplePdf('eins'), { order: [1, 2], ops: [] })).rejects.toThrow(
    'Diese Seite gibt es',
  )
})

/**
 * The smallest letter that can be written; the tests below add only what they need.
 */
const list = {
  title: 'Liste',
  firm: { name: 'Kessler', address: '', contact: '' },
  window: null,
  dateLine: '',
  subject: 'Liste',
  blocks: [],
  footer: '',
  watermark: null,
}

it('keeps the rows of a long table whole under its repeated head, and names as they are written', async () => {
  const rows = Array.from({ length: 60 }, (_, at) => [`${at + 1}`, 'Ayşe\nYıldırım\nŁódź'])
  const { bytes, texts } = await writeLetters([
    { ...list, blocks: [{ kind: 'table', hasHead: true, rows: [['Pos.', 'Name'], ...rows] }] },
  ])
  // Gives one more than the number of finds, which doesn't matter where two counts are compared.
  const count = (text: string, word: string) => text.split(word).length
  expect(texts.length).toBeGreaterThan(2)
  for (const text of texts.slice(1)) expect(text).toMatch(/^Pos\. Name\n\d+ Ayşe\n/)
  // "Ayşe" opens the name in a row and "Łódź" ends it. A row torn by a page break would leave the
  // two counts unequal.
  for (const text of texts) expect(count(text, 'Ayşe')).toBe(count(text, 'Łódź'))
  // Read from the PDF itself, not from the texts that came with it, and without white space, as
  // the lines of a cell may be read back apart.
  expect((await textsIn(bytes))[1]!.replace(/\s/g, '')).toContain('AyşeYıldırımŁódź')
})

it('holds the typeface once for all letters of a series', async () => {
  const [one, many] = [await writeLetters([list]), await writeLetters(Array.from({ length: 5 }, () => list))]
  expect(many.pages).toHaveLength(5)
  // With a typeface for each letter, five letters would come to far more than twice the size of
  // one.
  expect(many.bytes.length).toBeLessThan(2 * one.bytes.length)
})
