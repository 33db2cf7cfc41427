/*
 * The tests feed short German business papers as plain text to `findFacts` and compare the values
 * it reads with those a person would take from the page. One helper turns text into lines and the
 * found facts into a plain object, and all the tests go through it with the same reading firm. The
 * first test reads a whole invoice, the table after it takes one narrow question per row, and the
 * last one pins the clock, since a deadline can depend on the day of reading. Rows are independent
 * of each other; just the fake clock is shared state and has to be put back.
 */
import { expect, it, vi } from 'vitest'
import { findFacts } from './findFacts'

/**
 * The texts below repeat these three values on purpose, so a change here has to be made there,
 * too. A line counts as the firm's own if it contains the name in any case, which makes
 * "Tischlerei Kessler GmbH" own as well. The name alone does not make the firm the sender of a
 * bill: the tax number, the VAT id with no second one beside it, or a return line such as
 * "Tischlerei Kessler · Gerbergasse 7 · 74348 Lauffen" must be there, too. Spaces in the numbers
 * do not matter, and lines with words like "Ihre" or "Kunde" do not count for them.
 */
const own = { name: 'Tischlerei Kessler', vatId: 'DE123456789', taxNumber: '215/5123/4567' }
/**
 * Takes the document type first because it decides which fields are looked for: the same sentence
 * can give `due_date` on a bill and `payment_due` on a notice. A notice is also searched for
 * `reply_by`, which is borrowed from the fields of a letter. That is why rows of type "bescheid"
 * may expect a key that otherwise belongs to "brief".
 */
const valuesOf = (docType: string, text: string) => {
  // Trimming matters because several patterns are tied to the start of a line, such as the one for
  // "Bad Urach, den 2. Januar 2027", and template texts are indented. Without boxes, a column is
  // known just by the order of words. Under "Bestelldatum Rechnungsdatum Fällig am" stand three
  // days; the second of three headings takes the second day from the right, 28.12.2026. An empty
  // text still gives one line, with nothing in it. Line breaks carry meaning: "Gelegenheit zur
  // Stellungnahme" and "bis zum 15.01.2027." are joined for a second try because the first line
  // has no full stop.
  const lines = text.split('\n').map((line) => ({ text: line.trim(), page: 1, box: null }))
  // Keeps key and value and drops the rest, so no test here notices a change in confidence or in
  // the line that a value is credited to. Those do differ by route: 0.8 for a value beside its
  // label, 0.65 for one below its heading, 0.6 for a date taken without any label. A field with no
  // value yields no fact at all, so it is absent from the object and not null. Of two facts with
  // one key the later would win; `findFacts` itself drops a fact whose key has been reckoned anew.
  return Object.fromEntries(findFacts(docType, lines, own).map(({ key, value }) => [key, value]))
}

// Checks that the ways of finding a value work side by side on one page. The sums are sought
// together before the single fields and take precedence over a label. The IBAN is found by its
// shape, since no value of that type is read from behind a label, and it keeps its spaces as
// printed. The due date is printed nowhere and has to be reckoned.
it('reads an invoice as it is printed', () => {
  // The first line names the reading firm and would pass as a letterhead by its "GmbH", yet
  // nothing here shows the bill to be its own, so that line is skipped and the next firm becomes
  // the sender. The spaced "·" ends the name there; without it the street would be part of the
  // value. The line with "Zahlbar" is dense on purpose: it holds a term in days, a date and a
  // rate, and the date belongs to the discount, not to the term.
  const invoice = `Tischlerei Kessler GmbH, Gerbergasse 7
    Brandner Holzhandel GmbH · Sägewerkstraße 14
    Rechnung Nr. 2026-1187
    Datum: 10. März 2026
    Summe netto 1.357,30
    Umsatzsteuer 19 % 257,89
    Gesamtbetrag: 1.615,19 €
    Zahlbar innerhalb von 30 Tagen, bis 20.03.2026 mit 2 % Skonto
    IBAN DE02 1203 0000 0000 2020 51`
  // Amounts lose their thousands point and currency sign but keep the decimal comma, and dates
  // become year, month, day. The three sums agree: 1357,30 + 257,89 = 1615,19. The due date is 30
  // days after the invoice date: 21 days lead from 10 March to 31 March, nine more to 9 April.
  // 20.03.2026 must therefore turn up as `skonto_date` alone. There is no `currency`, because that
  // field is filled just for foreign money on a paper that names no euros.
  expect(valuesOf('rechnung', invoice)).toEqual({
    sender: 'Brandner Holzhandel GmbH',
    invoice_number: '2026-1187',
    invoice_date: '2026-03-10',
    total_net: '1357,30',
    total_tax: '257,89',
    total_gross: '1615,19',
    due_date: '2026-04-09',
    skonto_date: '2026-03-20',
    skonto_percent: '2',
    iban: 'DE02 1203 0000 0000 2020 51',
  })
})

// A row holds the end of the test's title, the document type, the text and the full result. Many
// texts contain a rival value that must lose, so shortening one can empty it of its point. For
// objections, a month counts from four days after the notice date: 05.01.2031 leads to 09.01. and
// so to 09.02.2031. Where the text counts from "Zustellung", nothing is added: 28.12.2030 gives
// 28.01.2031. These rows run on the real clock, and the notice of 2021 expects no deadline at all,
// so a new row about objecting needs a day still to come.
it.each([
  [
    'the thousands of a Swiss bill',
    'rechnung',
    "Rechnungsdatum 30.12.2026\nGesamtbetrag 2'450.00",
    { invoice_date: '2026-12-30', total_gross: '2450,00' },
  ],
  [
    "what a year's electricity still costs",
    'rechnung',
    'Rechnungsdatum 02.01.2027\nBruttobetrag 4.298,76 €\nabzüglich Abschläge 3.960,00 €\nZu zahlender Betrag 338,76 €',
    { invoice_date: '2027-01-02', total_gross: '4298,76', amount_due: '338,76' },
  ],
  [
    'what a final bill still asks for after its part payments',
    'rechnung',
    'Datum: 10.12.2026\nGesamtbetrag brutto 9.758,00 €\nabzgl. Abschlagsrechnung vom 02.10.2026 -4.760,00 €\nRestbetrag 4.998,00 €',
    { invoice_date: '2026-12-10', total_gross: '9758,00', amount_due: '4998,00' },
  ],
  [
    'the whole sum of a bill that takes its part payments off before the tax',
    'rechnung',
    'Datum: 10.12.2026\nabzgl. Abschlag netto 4.000,00 €\nRestbetrag 4.200,00 €\n19 % MwSt. 798,00 €\nRechnungsbetrag 4.998,00 €',
    { invoice_date: '2026-12-10', total_net: '4200,00', total_tax: '798,00', total_gross: '4998,00' },
  ],
  [
    'the rest with its tax in it, to be paid some days after the bill',
    'rechnung',
    'Datum: 10.12.2026\nGesamtbetrag brutto 9.758,00 €\nabzgl. Anzahlung 4.760,00 €\nRestbetrag 4.998,00 € (darin 798,00 € MwSt.), 14 Tage nach Rechnungserhalt',
    { invoice_date: '2026-12-10', total_gross: '9758,00', amount_due: '4998,00' },
  ],
  [
    'that nothing is left of a bill that was paid ahead',
    'rechnung',
    'Datum: 10.12.2026\nGesamtbetrag brutto 500,00 €\nabzgl. Anzahlung -500,00 €\nRestbetrag 0,00 €',
    { invoice_date: '2026-12-10', total_gross: '500,00', amount_due: '0,00' },
  ],
  [
    'the whole sum of a bill that is paid in two parts',
    'rechnung',
    'Datum: 10.12.2026\nGesamtbetrag brutto 2.380,00 €\nDie Hälfte ist sofort ohne Abzug fällig.\nRestbetrag 1.190,00 €',
    { invoice_date: '2026-12-10', total_gross: '2380,00', due_date: '2026-12-10' },
  ],
  [
    'the sum of a first part, not the rest that another bill will ask for',
    'rechnung',
    'Datum: 10.12.2026\nRechnungsbetrag Anzahlung 3.570,00 €\nRestbetrag nach Lieferung 8.330,00 €',
    { invoice_date: '2026-12-10', total_gross: '3570,00' },
  ],
  [
    'the day of a corrected bill, not that of the former one',
    'rechnung',
    'Diese Rechnung ersetzt unsere Rechnung vom 29.03.2027.\nRechnungsdatum: 12.04.2027',
    { invoice_date: '2027-04-12' },
  ],
  [
    'the whole sum as owed, not what is left with a discount',
    'rechnung',
    'Rechnungsdatum 11.01.2027\nGesamtbetrag 1.190,00 €\nBis 25.01.2027 mit 2 % Skonto, zu zahlender Betrag 1.166,20 €',
    { invoice_date: '2027-01-11', total_gross: '1190,00', skonto_percent: '2', skonto_date: '2027-01-25' },
  ],
  [
    'the day of a corrected bill that names the former one first',
    'rechnung',
    'Rechnungskorrektur zur Rechnung vom 11.01.2027\nDatum: 15.01.2027',
    { invoice_date: '2027-01-15' },
  ],
  [
    'the day of a credit note, not that of its bill',
    'gutschrift',
    'Zu unserer Rechnung RE-88123 vom 16.12.2026\nGutschriftsdatum: 07.01.2027',
    { invoice_date: '2027-01-07' },
  ],
  [
    'the day of a credit note beside its place',
    'gutschrift',
    'Kappeln, 07.01.2027\nzu unserer Rechnung vom 16.12.2026',
    { invoice_date: '2027-01-07' },
  ],
  [
    'until when a reminder waits, not since when',
    'mahnung',
    'Datum: 28.12.2026\nDie Rechnung war am 15.12.2026 fällig.\nBitte begleichen Sie sie bis zum 10.01.2027.',
    { due_date: '2027-01-10' },
  ],
  [
    'until when a reminder waits that threatens with the next one, and what it asks for',
    'mahnung',
    'Datum: 21.12.2026\nÜberweisen Sie den offenen Betrag von 248,00 €\nbitte bis 05.01.2027. Zahlen Sie bis 05.01.2027, sonst folgt ein Mahnbescheid.',
    { due_date: '2027-01-05', amount_due: '248,00' },
  ],
  [
    'until when a bill is to be paid whose sentence goes on in the next line',
    'rechnung',
    'Rechnungsdatum 21.12.2026\nLieferdatum 15.12.2026\nBitte überweisen Sie den Betrag auf das Konto unten\nbis zum 10.01.2027.',
    { invoice_date: '2026-12-21', due_date: '2027-01-10' },
  ],
  [
    'the rate of a discount whose name stands in the next line',
    'rechnung',
    'Rechnungsdatum 28.12.2026\nZahlbar bis 27.01.2027, bei Zahlung bis 04.01.2027 abzüglich 2 %\nSkonto.',
    { invoice_date: '2026-12-28', due_date: '2027-01-27', skonto_date: '2027-01-04', skonto_percent: '2' },
  ],
  [
    'no day of the next sentence as the one to pay by',
    'rechnung',
    'Rechnungsdatum 21.12.2026\nBitte überweisen Sie den Rechnungsbetrag auf das unten\nangegebene Konto. Die Gewährleistung läuft bis 21.12.2031.',
    { invoice_date: '2026-12-21' },
  ],
  [
    'what a reminder asks for with its fee',
    'mahnung',
    'Rechnung Nr. 815\nOffener Betrag 119,00 €\nMahngebühr 5,00 €\nZu zahlen 124,00 €',
    { invoice_number: '815', amount_due: '124,00', fee: '5,00' },
  ],
  [
    'the sum of a reminder whose invoices differ by just its fee',
    'mahnung',
    'Rechnung A 95,00 €\nRechnung B 100,00 €\nMahngebühr 5,00 €\nZu zahlen 200,00 €',
    { amount_due: '200,00', fee: '5,00' },
  ],
  [
    'until when one may object to a notice that names only a month',
    'bescheid',
    'Finanzamt Köln\nDatum 05.01.2031\nBitte zahlen Sie bis spätestens 10.02.2031.\nSie können Einspruch einlegen. Die Frist beträgt\neinen Monat.',
    {
      sender: 'Finanzamt Köln',
      notice_date: '2031-01-05',
      payment_due: '2031-02-10',
      objection_deadline: '2031-02-09',
    },
  ],
  [
    'the two weeks that a court gives',
    'bescheid',
    'Mahnbescheid\nDatum: 05.01.2031\nSie können innerhalb von zwei Wochen seit Zustellung\nzahlen oder Widerspruch erheben.',
    { notice_date: '2031-01-05', objection_deadline: '2031-01-19' },
  ],
  [
    'the day itself where the notice names it',
    'bescheid',
    'Datum 05.01.2031\nSie können bis zum 12.02.2031 Einspruch einlegen, also binnen eines Monats.',
    { notice_date: '2031-01-05', objection_deadline: '2031-02-12' },
  ],
  [
    'no day to pay as one to object',
    'bescheid',
    'Datum 05.01.2031\nBitte zahlen Sie bis zum 12.03.2031. Ein Einspruch schiebt das nicht auf.\nEr ist binnen eines Monats einzulegen.',
    { notice_date: '2031-01-05', payment_due: '2031-03-12', objection_deadline: '2031-02-09' },
  ],
  [
    'until when a fine is to be transferred, which is no day to object by',
    'bescheid',
    'Datum 05.01.2031\nBitte überweisen Sie den Betrag unter Angabe des Kassenzeichens\nbis zum 28.01.2031, auch wenn Sie Einspruch einlegen.\nDas ist innerhalb von zwei Wochen nach Zustellung möglich. Ein Einspruch hemmt nichts.',
    { notice_date: '2031-01-05', payment_due: '2031-01-28', objection_deadline: '2031-01-19' },
  ],
  [
    'until when a fee is to be transferred to an account, and not until when it is for',
    'bescheid',
    'Datum 05.01.2031\nVom 01.01.2031 bis 31.12.2031 sind 486,00 € zu zahlen.\nDer Beitrag ist bis zum 28.02.2031 auf das unten\ngenannte Konto zu überweisen.',
    { notice_date: '2031-01-05', payment_due: '2031-02-28' },
  ],
  [
    'no day to pay that stands right above how to object',
    'bescheid',
    'Datum 08.01.2031\nZahlbar bis 17.02.2031\nGegen diesen Bescheid ist der Einspruch binnen eines Monats zulässig.',
    { notice_date: '2031-01-08', payment_due: '2031-02-17', objection_deadline: '2031-02-12' },
  ],
  [
    'no objection to a notice of an old archive',
    'bescheid',
    'Datum 05.01.2021\nWiderspruch innerhalb eines Monats',
    { notice_date: '2021-01-05' },
  ],
  [
    'until when a letter waits for an answer',
    'brief',
    'Datum 21.12.2026\nWir setzen Ihnen eine Frist bis zum 15.01.2027.',
    { letter_date: '2026-12-21', reply_by: '2027-01-15' },
  ],
  [
    'until when an offer is wanted, not when the work ends',
    'brief',
    'Datum 21.12.2026\nBitte geben Sie Ihr Angebot bis zum 15.01.2027 ab. Gebaut wird bis 30.04.2027.',
    { letter_date: '2026-12-21', reply_by: '2027-01-15' },
  ],
  [
    'a day to answer that stands on the next line',
    'brief',
    'Datum 21.12.2026\nSie erhalten Gelegenheit zur Stellungnahme\nbis zum 15.01.2027.',
    { letter_date: '2026-12-21', reply_by: '2027-01-15' },
  ],
  [
    'until when questions are to be answered',
    'brief',
    'Datum 19.01.2027\nBitte beantworten Sie uns folgende Fragen bis zum 29.01.2027:',
    { letter_date: '2027-01-19', reply_by: '2027-01-29' },
  ],
  [
    'until when an office asks for papers, not how long it is closed',
    'brief',
    'Datum 21.12.2026\nWir bitten um Verständnis, dass wir bis 06.01.2027 geschlossen haben.\nWir bitten um Vorlage der Satzung mit allen Anlagen bis spätestens 22.01.2027.',
    { letter_date: '2026-12-21', reply_by: '2027-01-22' },
  ],
  [
    'until when the use of a grant is to be proved',
    'bescheid',
    'Datum 21.12.2026\nWir bewilligen 24.000,00 €. Der Verwendungsnachweis ist bis zum 30.06.2027 vorzulegen.',
    { notice_date: '2026-12-21', reply_by: '2027-06-30' },
  ],
  [
    'until when an insolvent customer’s creditors are to come forward',
    'bescheid',
    'Datum 28.12.2026\nDie Gläubiger werden aufgefordert, ihre Forderungen bis zum 08.02.2027 beim Insolvenzverwalter anzumelden.',
    { notice_date: '2026-12-28', reply_by: '2027-02-08' },
  ],
  [
    'until when an office wants defects mended',
    'bescheid',
    'Datum 21.12.2026\nDie Mängel sind bis zum 15.01.2027 zu beseitigen.',
    { notice_date: '2026-12-21', reply_by: '2027-01-15' },
  ],
  [
    'until when a private customer wants a repair mended',
    'brief',
    'Datum 21.12.2026\nIch fordere Sie auf, den Mangel bis zum 15.01.2027 zu beseitigen.',
    { letter_date: '2026-12-21', reply_by: '2027-01-15' },
  ],
  [
    'until when somebody is to be sent for',
    'brief',
    'Datum 21.12.2026\nBitte lassen Sie den Riss bis Freitag, den 15.01.2027 beheben.',
    { letter_date: '2026-12-21', reply_by: '2027-01-15' },
  ],
  [
    'no day to answer in what a firm promises to mend, nor in its wishes',
    'brief',
    'Datum 21.12.2026\nWir bemühen uns, den Riss bis 15.01.2027 zu beheben.\nLassen Sie es sich gut gehen, wir sind bis 06.01.2027 im Urlaub.',
    { letter_date: '2026-12-21' },
  ],
  [
    'until when a customer wants a defect mended, not how long it has been there or is under warranty',
    'maengelanzeige',
    'Gewährleistung bis 13.05.2028, Mängel sind zu beheben\nDie Gewährleistung läuft bis 13.05.2028. Bitte beheben Sie alles.\nGewährleistung bis 13.05.2028\nFrist: 14 Tage\nDatum 21.12.2026\nVom 14.12. bis 18.12.2026 fiel die Heizung aus. Wir fordern Sie auf, das\nbis zum 15.01.2027 zu beseitigen.',
    { reported_date: '2026-12-21', fix_by: '2027-01-15' },
  ],
  [
    'until when figures are to be sent',
    'brief',
    'Datum 28.12.2026\nBitte übermitteln Sie uns den Lohnnachweis für das Jahr 2026 bis spätestens 16.02.2027.',
    { letter_date: '2026-12-28', reply_by: '2027-02-16' },
  ],
  [
    'until when a lease runs, not when it was signed',
    'vertrag',
    'Das Mietverhältnis läuft bis zum 31.01.2030 und kann mit einer Frist\nvon sechs Monaten zum Ende der Laufzeit gekündigt werden. Köln, den 15.12.2026',
    { end_date: '2030-01-31', cancellation_deadline: '2029-07-31' },
  ],
  [
    'until when a contract is to be cancelled that would go on, not a job on trial',
    'vertrag',
    'Zwei Wochen vor Ablauf der Probezeit. Preise werden einen Monat vor Vertragsende angekündigt. Die Laufzeit bis 31.12.2030 verlängert sich um ein Jahr, wenn nicht\nspätestens 6 Wochen vor Ablauf gekündigt wird.',
    { end_date: '2030-12-31', cancellation_deadline: '2030-11-19' },
  ],
  [
    'until when a gym’s contract is to be cancelled, by the end of its term in months',
    'vertrag',
    'Garantielaufzeit bis 31.05.2031\nVertragslaufzeit: 24 Monate, bis 28.02.2030\nKündigungsfrist: 1 Monat zum Ende der Laufzeit',
    {
      end_date: '2030-02-28',
      notice_period: '1 Monat zum Ende der Laufzeit',
      cancellation_deadline: '2030-01-28',
    },
  ],
  [
    'until when a phone’s contract is to be cancelled, by the end of its shortest term',
    'vertrag',
    'Ende der Mindestlaufzeit: 15.03.2030\nDer Vertrag ist spätestens einen Monat vor Ablauf zu kündigen.',
    { end_date: '2030-03-15', cancellation_deadline: '2030-02-14' },
  ],
  [
    'until when an insurance is to be cancelled',
    'vertrag',
    'Versicherungsablauf: 15.03.2030, 12 Uhr\nDer Vertrag verlängert sich um jeweils ein Jahr, wenn er nicht spätestens einen Monat vor Ablauf gekündigt wird.',
    { end_date: '2030-03-15', cancellation_deadline: '2030-02-14' },
  ],
  [
    'until when an insurance is to be cancelled whose first day stands beside the last',
    'vertrag',
    'Vertragsdauer: 01.05.2029 – 01.05.2030\nEr verlängert sich, sofern er nicht mit einer Frist von drei Monaten zum Ablauf gekündigt wird.',
    { end_date: '2030-05-01', cancellation_deadline: '2030-01-30' },
  ],
  [
    'no day to cancel a leased car that is only to be returned',
    'vertrag',
    'Leasinggeber: Neckar Leasing GmbH\nLaufzeit bis 31.12.2030. Er endet, ohne dass es einer Kündigung bedarf; die Rückgabe ist vier Wochen vor Vertragsende zu vereinbaren.',
    { counterparty: 'Neckar Leasing GmbH', end_date: '2030-12-31' },
  ],
  [
    'no end of a lease that may always be ended',
    'vertrag',
    'Kündigung mit drei Monaten zum Ende des Monats.\nKöln, den 15.12.2026',
    {},
  ],
  [
    'until when an office waits for a form',
    'bescheid',
    'Datum 21.12.2026\nIch bitte Sie, die Erklärung bis zum 31.01.2027 abzugeben.',
    { notice_date: '2026-12-21', reply_by: '2027-01-31' },
  ],
  [
    'no holidays for a day to answer',
    'brief',
    'Datum 21.12.2026\nBitte beachten Sie: Wir haben bis 06.01.2027 geschlossen.\nSie erhalten unsere Antwort bis zum 15.01.2027.',
    { letter_date: '2026-12-21' },
  ],
  [
    'no holidays that are told of in the sentence after',
    'brief',
    'Datum 21.12.2026\nVielen Dank für Ihre Rückmeldung. Wir sind vom 23.12. bis 06.01.2027 im Urlaub.',
    { letter_date: '2026-12-21' },
  ],
  [
    'whom a customer owes, on a reminder of our own',
    'mahnung',
    'Tischlerei Kessler\nSteuernummer 215/5123/4567\nLenz GmbH\nMahnung',
    { sender: 'Tischlerei Kessler' },
  ],
  [
    'a tax office on its reminder, which shows our tax number, too',
    'mahnung',
    'Landesfinanzkasse Daun\nTischlerei Kessler\nSteuernummer 215/5123/4567\nMahnung',
    { sender: 'Landesfinanzkasse Daun' },
  ],
  [
    'the day behind the place as an invoice’s own, not that of its delivery note',
    'rechnung',
    'Lieferschein 4711 vom 22.12.2026\nBad Urach, den 2. Januar 2027',
    { delivery_note_number: '4711', invoice_date: '2027-01-02' },
  ],
  [
    'until when a letter waits that leaves out the year, not when the visit is',
    'brief',
    'Datum 21.12.2026\nDie Begehung ist am 12.01.2027. Rückmeldung bitte bis 08.01.',
    { letter_date: '2026-12-21', reply_by: '2027-01-08' },
  ],
  [
    'the day of a notice in a row of headings, not that of our letter, and until when one may go to court',
    'bescheid',
    'Ihre Nachricht vom Unser Zeichen Datum\n10.11.2030 34-12 28.12.2030\nGegen diesen Bescheid kann innerhalb eines Monats nach Zustellung\nKlage erhoben werden.',
    { notice_date: '2030-12-28', objection_deadline: '2031-01-28' },
  ],
  [
    'each of three days below its own heading',
    'rechnung',
    'Bestelldatum Rechnungsdatum Fällig am\n01.12.2026 28.12.2026 11.01.2027',
    { invoice_date: '2026-12-28', due_date: '2027-01-11' },
  ],
  [
    'no day for a bill that only says until when to pay',
    'rechnung',
    'Gesamtbetrag 59,00 EUR\nBitte zahlen Sie bis 15.01.2027.',
    { total_gross: '59,00', due_date: '2027-01-15' },
  ],
  ['a value below its heading', 'rechnung', 'Rechnungsdatum\n05.03.2026', { invoice_date: '2026-03-05' }],
  [
    'each of two dates in a line by its own words',
    'rechnung',
    'Rechnungsdatum 05.03.2026, fällig am 19.03.2026',
    { invoice_date: '2026-03-05', due_date: '2026-03-19' },
  ],
  [
    'the total, not the tax that it includes',
    'rechnung',
    'Rechnungsbetrag 142,80 € inkl. 22,80 € MwSt.',
    { total_gross: '142,80' },
  ],
  ['the net sum never as the total', 'rechnung', 'Summe netto 100,00', { total_net: '100,00' }],
  [
    'the number of a delivery note with its letters',
    'lieferschein',
    'Lieferschein-Datum: 05.12.2026\nLieferschein-Nr.: LS-501',
    { delivery_date: '2026-12-05', delivery_note_number: 'LS-501' },
  ],
  ['a plain number never as an amount', 'quittung', 'Summe 12 Artikel', {}],
  ['a date never as an amount', 'quittung', 'Summe 7,50 am 31.02.2026', { total_gross: '7,50' }],
  ['an English amount whole', 'rechnung', 'Gesamtbetrag 1,234.56', { total_gross: '1234,56' }],
  [
    'the money of a foreign invoice',
    'rechnung',
    'Gesamtbetrag CHF 1200.50',
    { total_gross: '1200,50', currency: 'CHF' },
  ],
  [
    'euros where francs are only mentioned',
    'rechnung',
    'Gesamtbetrag 100,00 EUR\nentspricht 94,00 CHF',
    { total_gross: '100,00' },
  ],
  ['a rate never as the tax', 'rechnung', 'MwSt. 19,00 %', {}],
  [
    'letters of every language in a number',
    'rechnung',
    'Rechnung Nr. ÖS-2026-77',
    { invoice_number: 'ÖS-2026-77' },
  ],
  [
    'the date of the invoice, not that of the order',
    'rechnung',
    'Bestell-Datum: 01.03.2026\nRechnung gemäß Bestellung vom 02.03.2026\nHandelsrechnung Nr. 12 vom 05.03.2026',
    { invoice_number: '12', invoice_date: '2026-03-05' },
  ],
  [
    'sums that add up, whatever else is called a total',
    'rechnung',
    `Menge Produkt MwSt. Preis Gesamtbetrag
      2 Eiche 19 % 50,00 100,00
      1 Buch 7 % 50,00 50,00
      Gesamtbetrag der Zuschläge 5,80
      Rechnungssumme ohne USt. 150,00
      USt. 7 % 3,50
      USt. 19 % 19,00
      Summe inkl. USt. 172,50
      Erhaltene Anzahlung 100,00`,
    { total_net: '150,00', total_tax: '22,50', total_gross: '172,50' },
  ],
  [
    'the sums of two rates that only the total adds up',
    'rechnung',
    'Netto 7 %: 149,60\nMwSt. 7 %: 10,47\nNetto 19 %: 200,00\nMwSt. 19 %: 38,00\nGesamtbetrag: 398,07',
    { total_net: '349,60', total_tax: '48,47', total_gross: '398,07' },
  ],
  [
    'sums in the columns of a table',
    'rechnung',
    'Netto USt. Endbetrag\n20,00 3,80 23,80\n100,00 19,00 119,00',
    { total_net: '100,00', total_tax: '19,00', total_gross: '119,00' },
  ],
  ['no first position for a total', 'rechnung', 'Menge Gesamtbetrag\n2 Bretter 100,00', {}],
  [
    'an invoice of our own as ours',
    'rechnung',
    'Tischlerei Kessler\nHotel Elbblick GmbH\nUSt-IdNr. DE123456789',
    { sender: 'Tischlerei Kessler', vat_id: 'DE123456789' },
  ],
  [
    'an invoice of our own by the line above the customer’s address',
    'rechnung',
    'Tischlerei Kessler\nTischlerei Kessler · Gerbergasse 7 · 74348 Lauffen\nHotel Elbblick GmbH\nHafenstr. 1',
    { sender: 'Tischlerei Kessler' },
  ],
  [
    'our tax number on the invoice of another for no sign of ours',
    'rechnung',
    'Tischlerei Kessler\nBrandner GmbH\nIhre USt-IdNr. DE123456789',
    { sender: 'Brandner GmbH', vat_id: 'DE123456789' },
  ],
  [
    'nor where theirs stands beside it',
    'rechnung',
    'Tischlerei Kessler\nUSt-IdNr. DE123456789\nBrandner GmbH\nUSt-IdNr. DE 987 654 321',
    { sender: 'Brandner GmbH', vat_id: 'DE123456789' },
  ],
  [
    'nor on a bill from abroad, which has to show it',
    'rechnung',
    'Van Dijk B.V.\nTischlerei Kessler\nVAT no. DE123456789\nVAT no. NL812345678B01',
    { vat_id: 'DE123456789' },
  ],
  [
    'what a tax office writes under our number for its own',
    'brief',
    'Tischlerei Kessler\nFinanzamt Köln-Mitte\nSteuernummer 215/5123/4567',
    { sender: 'Finanzamt Köln-Mitte' },
  ],
  ['nothing in nothing', 'rechnung', '', {}],
])('takes %s', (_case, docType, text, expected) => {
  // Equality is checked on the whole object, so each row also says what must not be found: "Summe
  // 12 Artikel" expects `{}` and fails as soon as 12 is read as a total. A label widened for one
  // field can thus break rows about another. Expected sums may be printed nowhere: with two tax
  // rates, 149,60 + 200,00 gives the net 349,60 and 10,47 + 38,00 the tax 48,47, and the two
  // together meet the printed 398,07. `_case` serves the title alone, where it replaces `%s`.
  expect(valuesOf(docType, text)).toEqual(expected)
})

// Stands outside the table because the result depends on today as well as on the text. An old
// notice gets no objection deadline, but one whose end fell on a weekend must not lose it on the
// Monday after.
it('names the time to object of a notice also when a weekend has just put its end off', () => {
  // The clock has to be set before the text is read. 22 March 2027 is a Monday, and a time without
  // a zone is taken as local, so it is nine in the morning wherever the test runs. Just `Date` is
  // faked; timeouts and the like go on as usual. Days without a year need no such help if the
  // letter is dated: "bis 08.01." in a letter of 21.12.2026 becomes 2027-01-08, since the first
  // full date in the text is used as today.
  vi.useFakeTimers({ now: new Date('2027-03-22T09:00'), toFake: ['Date'] })
  // The second line names a term but no day, so there is nothing to read off, and the deadline can
  // come just from the notice date and the month. If a date stood in the same sentence, that day
  // would be taken instead, as in the row with "bis zum 12.02.2031 Einspruch".
  const notice = 'Datum 17.02.2027\nEinspruch binnen eines Monats'
  // Four days after 17 February is the 21st, and a month on is 21 March 2027, a Sunday. The fake
  // today is already one day past it, yet the deadline is still expected, and as the reckoned
  // Sunday, not moved to the Monday. `toMatchObject` lets other facts of the notice, such as its
  // date, stand beside it unchecked.
  expect(valuesOf('bescheid', notice)).toMatchObject({ objection_deadline: '2027-03-21' })
  // Fake time outlives the test that sets it, so the real clock is put back here; a test added
  // below would otherwise still read its texts in March 2027.
  vi.useRealTimers()
})
