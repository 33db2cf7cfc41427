/*
 * Prints documents to HTML, parses the result and compares the texts found by selectors, so markup
 * may change as long as classes and wording hold. The first group covers address, firm and dates,
 * the second the table of positions with its sums and notes. Totals come from the real shared
 * calculation, which makes the amounts a check of both together.
 */
import { computePositionTotals, REVERSE_CHARGE_NOTE, SMALL_BUSINESS_NOTE } from '@vandrel/shared'
import type { EditorDocMeta, StoredPosition } from '@vandrel/shared/wire/editor'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { letterHtml, type PrintInput } from './letterHtml'

/**
 * Two at 50 make 100,00 € net, the figure that most of the sums below start from.
 */
const SHELF: StoredPosition = { description: 'Regal', quantity: 2, unit: '', unitPrice: 50 }
const FIRM = {
  name: 'Holz & Söhne',
  street: 'Weg 1',
  zip: '74348',
  city: 'Lauffen',
  phone: '071',
  iban: 'DE02',
}

/** Prints a document and gives the texts of whatever a selector finds. */
function printed(meta: EditorDocMeta, input: Partial<PrintInput> = {}) {
  // Totals are worked out from the same meta that is printed, so a case has to give only the meta.
  // `input` is spread last and can replace any of the defaults.
  const html = letterHtml({
    title: 'Titel',
    kind: 'invoice',
    meta,
    letterhead: FIRM,
    html: '<p>Davor</p><div data-positions="">Positionen</div><p>Danach</p>',
    positions: computePositionTotals(meta.positions, meta.vatRate),
    ...input,
  })
  // `textContent` would swallow line breaks, so each one becomes a "|" before parsing. No-break
  // spaces are turned into plain ones below, which lets the expected amounts be typed normally.
  const page = new DOMParser().parseFromString(html.replaceAll('<br>', '|'), 'text/html')
  return (selector: string) =>
    [...page.querySelectorAll(selector)].map((one) => one.textContent.replaceAll('\u00a0', ' '))
}

// Clock and time zone are set in one test only, but would carry over to the later ones without
// this.
afterEach(() => void vi.useRealTimers().unstubAllEnvs())

describe('the head', () => {
  it.each<[string, EditorDocMeta['recipient']]>([
    ['a text', ' Anna <b>\nWeg 2\n74072 Heilbronn '],
    ['a list', ['Anna <b>', 'Weg 2', '74072 Heilbronn']],
    ['parts', { name: 'Anna <b>', street: 'Weg 2', zip: '74072', city: 'Heilbronn' }],
  ])('puts an address given as %s into the window', (_case, recipient) => {
    // All three forms have to give the same single paragraph, with blanks trimmed. "<b>" has to
    // come out as text, which shows that the address is escaped.
    expect(printed({ recipient })('.addr p')).toEqual(['Anna <b>|Weg 2|74072 Heilbronn'])
  })

  it('names what is known of the firm and the document', () => {
    const texts = printed({
      number: 'RE-1',
      dueDate: '2026-03-26',
      serviceDate: '2026-03-09',
      validUntil: '2026-04-01',
      date: '2026-03-12',
    })
    // `validUntil` is given but not listed for an invoice, and the document's own date appears in
    // the date line instead.
    expect(texts('dt')).toEqual(['Rechnungs-Nr.', 'Fällig am', 'Leistungsdatum'])
    expect(texts('dd')).toEqual(['RE-1', '26.03.2026', '09.03.2026'])
    expect(texts('.ret, .date, .subject, footer')).toEqual([
      'Holz & Söhne · Weg 1 · 74348 Lauffen',
      'Lauffen, 12.03.2026',
      'Titel',
      'Holz & Söhne · Weg 1 · 74348 Lauffen · IBAN DE02',
    ])
  })

  it('gives a note without recipient, firm or date only the day here and its subject', () => {
    vi.stubEnv('TZ', 'Europe/Berlin')
    // Half past midnight in Berlin is still 23:30 on 11 March in UTC, so a day taken from UTC
    // would print 11.03.2026.
    vi.setSystemTime('2026-03-12T00:30+01:00')
    const texts = printed({ number: '7', subject: ' Einkauf ' }, { kind: 'note', letterhead: null })
    expect(texts('header, .addr, .date, .subject, footer')).toEqual(['12.03.2026', 'Einkauf'])
  })
})

// Without a given rate 19 % applies. With a second shelf at 7 % the net is 200, the taxes are 19
// and 7, and the total is 226. A paid partial invoice is taken off the gross: 119 - 59,50 leaves
// 59,50.
describe('the positions', () => {
  it.each<[string, EditorDocMeta, string[], string[]]>([
    ['one rate', { vatRate: 7 }, ['100,00 €', '7,00 €', '107,00 €'], []],
    ['§ 13b', { reverseCharge: true }, ['100,00 €', '0,00 €', '100,00 €'], [REVERSE_CHARGE_NOTE]],
    ['§ 19', { smallBusiness: true }, ['100,00 €', '0,00 €', '100,00 €'], [SMALL_BUSINESS_NOTE]],
    [
      'a row with its own rate',
      { positions: [SHELF, { ...SHELF, vatRate: 7 }] },
      ['200,00 €', '19,00 €', '7,00 €', '226,00 €'],
      [],
    ],
    [
      'a partial invoice paid',
      { deductions: [{ number: 'AR-1', date: null, net: 50, vat: 9.5, gross: 59.5 }] },
      ['100,00 €', '19,00 €', '119,00 €', '-59,50 €', '59,50 €'],
      ['Abschlag AR-1: 50,00 € netto und 9,50 € USt.'],
    ],
    ['no price', { positions: [{ ...SHELF, unitPrice: null }] }, [], []],
  ])('add up with %s', (_case, meta, amounts, note) => {
    const texts = printed({ positions: [SHELF], ...meta })
    expect([texts('.sums .r'), texts('.note')]).toEqual([amounts, note])
  })

  // The exact product is 0,125 × 800,004 = 100,0005, and only the amount is rounded; quantity and
  // price keep their three decimals. "$&" stands for the matched text in a replacement string of
  // `String.replace`, so a description put in that way would come out changed.
  it('show the figures that were multiplied, and any description as it is', () => {
    const texts = printed({
      positions: [{ description: 'Eiche $& <i>', quantity: 0.125, unit: 'm³', unitPrice: 800.004 }],
    })
    expect(texts('.pos td')).toEqual(['1', 'Eiche $& <i>', '0,125', 'm³', '800,004 €', '100,00 €'])
    expect(texts('main > p')).toEqual(['Davor', 'Danach'])
  })

  it('never stand inside an attribute that looks like their place', () => {
    // The `alt` text contains a lookalike of the placeholder. If the table were put there, its
    // quotes could end the attribute and the script text behind it would turn into an element.
    // Only the real `div` may be replaced, hence no script and exactly one table.
    const html = '<img alt="<div data-positions></div><script>1</script>"><div data-positions=""></div>'
    const texts = printed({ positions: [SHELF] }, { html })
    expect([texts('script'), texts('main > .pos').length]).toEqual([[], 1])
  })

  it('have no column for units when none has one, and no table when there are none', () => {
    expect(printed({ positions: [SHELF] })('.pos th')).not.toContain('Einheit')
    // The placeholder goes together with its own text, so "Positionen" doesn't show up between the
    // two paragraphs.
    expect(printed({})('main')).toEqual(['DavorDanach'])
  })
})
