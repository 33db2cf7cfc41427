/*
 * Holds classifyText to sample papers, given as lines of German text or as a bare file name. The
 * samples matter most where two types share their words, because there the headline, or a rule
 * that comes after the scoring, has to decide.
 */
import { expect, it } from 'vitest'
import { classifyText } from './classify'

// Many rows differ from a neighbour in one detail. 'Mahnung' as a headline makes a reminder, but
// 'Mahnung in Verzug.' is the rest of a broken sentence and leaves an invoice. The bank statement
// has the line 'Mahnung 4711', which looks like such a headline, yet only a paper that scored best
// as invoice or letter can be turned into a reminder. With no lines at all nothing scores, and
// 'sonstiges' remains.
it.each([
  ['rechnung', ['Muster GmbH', 'Rechnung', 'Rechnungsnummer 1', 'Umsatzsteuer 19 %']],
  ['mahnung', ['Mahnung', 'zu unserer Rechnung 17 vom 3. März, Rechnungsnummer 17, Umsatzsteuer']],
  ['mahnung', ['Zahlungserinnerung', 'Rechnungsnummer: 17', 'Rechnungsdatum: 03.03.2026', 'Zahlbar sofort']],
  ['mahnung', ['Zahlungserinnerung Rechnung Nr. 17', 'Rechnungsdatum: 03.03.2026', 'Zahlbar sofort']],
  [
    'mahnung',
    ['1. Mahnung', 'Rechnung Nr. 17 vom 03.03.2026', 'Rechnungsdatum 03.03.2026', 'zahlbar sofort'],
  ],
  ['mahnung', ['Zahlungserinnerung', 'Sehr geehrter Herr Brand,', 'Mit freundlichen Grüßen']],
  ['rechnung', ['Rechnung Nr. 17', 'Nach 30 Tagen sind Sie auch ohne', 'Mahnung in Verzug.']],
  ['rechnung', ['Rechnung Nr. 17', 'Nach 30 Tagen sind Sie auch ohne', 'Mahnung (§ 286 BGB) in Verzug.']],
  ['rechnung', ['Rechnung Nr. 17', 'Bitte zahlen Sie pünktlich, um eine', 'Mahnung zu vermeiden.']],
  ['rechnung', ['Schlussrechnung Nr. 7', 'Bestellung: 4711', 'Bestellnummer 4711', 'Lieferschein-Nr. 12']],
  ['rechnung', ['Elektro Volk e. K.', 'Steuernummer 12/345/67890', '2. Abschlagsrechnung']],
  [
    'kontoauszug',
    ['Kontoauszug 12/2026', 'Alter Kontostand 900,00', 'Sägen-Lang e. K. -153,75', 'Mahnung 4711'],
  ],
  ['angebot', ['Kostenvoranschlag Nr. 31', 'Umsatzsteuer 19 %', 'USt-IdNr. DE1', 'Zahlbar in 14 Tagen']],
  ['rechnung', ['Rechnungsnummer: 17', 'Kostenvoranschlag vom 03.03.2026', 'Umsatzsteuer 19 %']],
  ['auftragsbestaetigung', ['Auftragsbestätigung', 'Kostenvoranschlag vom 03.03.2026']],
  ['quittung', ['Baumarkt', 'Kassenbon', 'Summe EUR 12,00', 'bar bezahlt']],
  [
    'bescheid',
    [
      'Betreff: Ihr Antrag',
      'Sehr geehrte Frau Kessler,',
      'Mit freundlichen Grüßen',
      'Rechtsbehelfsbelehrung',
    ],
  ],
  [
    'bescheid',
    ['Sehr geehrte Frau Kessler,', 'Gegen diesen Bescheid können', 'Sie klagen.', 'Mit freundlichen Grüßen'],
  ],
  ['brief', ['Sehr geehrte Frau Kessler,', 'Mit freundlichen Grüßen']],
  ['brief', ['Sehr geehrter Herr Brand,', 'uns fehlt noch die Rechnung.', 'Mit freundlichen Grüßen']],
  ['rechnung', ['Sehr geehrter Herr Brand,', 'ich stelle in Rechnung: EUR 59,95', 'Mit freundlichen Grüßen']],
  ['rechnung', ['Ihre Rechnung', 'Sehr geehrter Herr Brand,', 'siehe Seite 2', 'Mit freundlichen Grüßen']],
  [
    'bescheid',
    [
      'Sehr geehrter Herr Brand,',
      'Gegen diesen Bescheid ist Widerspruch zulässig.',
      'Mit freundlichen Grüßen',
    ],
  ],
  ['sonstiges', ['Mangelware', 'Angebotene Ware']], // words inside other words say nothing
  ['sonstiges', []],
])('takes it for %s', (docType, lines) => {
  // The confidence isn't compared, so the weights may change as long as the same type wins.
  expect(classifyText(lines).docType).toBe(docType)
})

// A hyphen after the type's name is allowed unless 'nr', 'nummer' or 'datum' follows, which would
// point to another paper.
it.each(['Lieferschein Brandner.jpg', 'Lieferschein-Brandner.jpg'])(
  'also reads a file name: %s',
  (fileName) => {
    // Without any text, the name of the file is the one headline: it scores 4, and 0.45 + 4 × 0.08
    // gives a confidence of 0.77.
    expect(classifyText([], fileName).docType).toBe('lieferschein')
  },
)
