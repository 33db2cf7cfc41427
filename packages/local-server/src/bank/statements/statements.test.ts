/*
 * Feeds short handwritten statements to the three readers, for CAMT XML, MT940 and CSV, and
 * compares what comes out. The readers share one result: a day as ISO text, signed whole cents
 * with outgoing money below zero, a name, an IBAN and a purpose. A text in the wrong format gives
 * null instead of an error, so a caller can try one reader after the other. CSV takes two steps
 * here: previewCsv proposes a mapping of columns, and readCsvStatement needs that mapping to read
 * the lines.
 */
import { expect, it } from 'vitest'
import { parseWrittenDay } from '@vandrel/shared'
import type { Statement } from './booking'
import { readCamt } from './readCamt'
import { previewCsv, readCsvStatement } from './readCsvStatement'
import { readMt940 } from './readMt940'

/**
 * The amount carries no sign; the side, DBIT or CRDT, decides it. Callers that give no status get
 * a booked entry.
 */
const entry = (amount: string, side: string, status = 'BOOK', details = '') =>
  `<Ntry><Amt Ccy="EUR">${amount}</Amt><CdtDbtInd>${side}</CdtDbtInd><Sts>${status}</Sts>
   <BookgDt><Dt>2026-03-10</Dt></BookgDt><NtryDtls>${details}</NtryDtls></Ntry>`
const payment = (side: string, name: string, purpose: string) =>
  `<TxDtls><RltdPties><${side}><Nm>${name}</Nm></${side}></RltdPties><RmtInf><Ustrd>${purpose}</Ustrd></RmtInf></TxDtls>`

it('reads the booked entries of an XML statement, with who was on the other side', () => {
  // Three cases in one statement: a debit of 668.77 becomes -66877 cents. A collective credit with
  // two payers gets no name, because neither stands for the whole sum, while both purposes are
  // joined. The pending entry is missing from the lines.
  const xml = `<Document xmlns="urn:iso:std:iso:20022:tech:xsd:camt.053.001.08"><BkToCstmrStmt><Stmt>
    <Acct><Id><IBAN>DE02120300000000202051</IBAN></Id></Acct>
    ${entry('668.77', 'DBIT', 'BOOK', payment('Cdtr', 'Lackwerk Süd', 'RE 77120'))}
    ${entry('9520', 'CRDT', 'BOOK', payment('Dbtr', 'Dr. Lindner', 'Rechnung') + payment('Dbtr', 'Hofer', 'Rest'))}
    ${entry('5.00', 'DBIT', 'PDNG')}</Stmt></BkToCstmrStmt></Document>`
  const [statement] = readCamt(xml)!
  expect(statement!.account).toBe('DE02120300000000202051')
  expect(statement!.lines).toEqual([
    { day: '2026-03-10', cents: -66877, name: 'Lackwerk Süd', iban: null, purpose: 'RE 77120' },
    { day: '2026-03-10', cents: 952000, name: null, iban: null, purpose: 'Rechnung Rest' },
  ])
  expect(readCamt('<html></html>')).toBeNull()
})

it('reads MT940 with its broken lines, reversals, and days that no calendar has', () => {
  // The first :61: has 30 February as its value date, so the entry date 0301 gives the day; the R
  // after D belongs to the currency, not to a reversal. RC does reverse a credit and turns 204,88
  // negative. In the last one, entry date 0102 after a value date in December 2025 falls into
  // 2026. In :86:, the piece after ?20 fills its 27 characters and runs on without a space, while
  // shorter pieces get one. The name broken across two lines is put together again.
  const text = [
    ':20:STARTUMS',
    ':25:12345678/1020304050',
    ':60F:C260227EUR1200,00',
    ':61:2602300301DR6,5N024NONREF',
    ':86:805?00ENTGELT?20Entgelt für die Kontoführun?21g im Februar?22Rechnung?232026-1187?24vom 1.2.?3012345678?32Neckar',
    'bank?33 AG',
    ':61:2512311231RC204,88NRTINONREF',
    ':61:2512310102C10,NTRFNONREF',
    ':62F:C260301EUR1194,00',
    '-',
  ].join('\r\n')
  expect(readMt940(text)![0]!.lines).toEqual([
    {
      day: '2026-03-01',
      cents: -650,
      name: 'Neckarbank AG',
      iban: null,
      purpose: 'Entgelt für die Kontoführung im Februar Rechnung 2026-1187 vom 1.2.',
    },
    { day: '2025-12-31', cents: -20488, name: null, iban: null, purpose: '' },
    { day: '2026-01-02', cents: 1000, name: null, iban: null, purpose: '' },
  ])
  expect(readMt940('Liebe Grüße\n:20: Uhr')).toBeNull()
})

it('finds the head of a bank’s table below its remarks, and the sign of an amount wherever it stands', () => {
  // The remark above the head must not be taken for it. The row whose day is "offen" yields no
  // line, and amounts under Soll become negative.
  const text =
    'Konto;DE12\n\nBuchungstag;Empfänger;Verwendungszweck;Soll;Haben\n10.03.26;Café;Kaffee;3,20;\noffen;Bar;;1,00;\n11.03.26;Hofer;Rest;;1.250,00\n'
  const { mapping, sample } = previewCsv(text)!
  expect(mapping).toEqual({
    Buchungstag: 'bookingDate',
    Empfänger: 'name',
    Verwendungszweck: 'purpose',
    Soll: 'debit',
    Haben: 'credit',
  })
  expect(sample[0]).toEqual(['10.03.26', 'Café', 'Kaffee', '3,20', ''])
  expect(readCsvStatement(text, mapping)!.lines.map(({ day, cents }) => [day, cents])).toEqual([
    ['2026-03-10', -320],
    ['2026-03-11', 125000],
  ])
  // Here the sign stands in a column of its own: S makes 99,00 negative, H leaves 50,00 positive.
  const marked = 'Datum;Betrag;S/H\n10.03.2026;99,00;S\n10.03.2026;50,00;H'
  expect(readCsvStatement(marked, previewCsv(marked)!.mapping)!.lines.map(({ cents }) => cents)).toEqual([
    -9900, 5000,
  ])
  // The column with S and H has a blank heading, so it must be found by its content. The opening
  // balance in the last row is no booking and would otherwise add 10.000,00.
  const unnamed =
    'Buchungstag;Verwendungszweck;Umsatz; \n10.03.2026;Leim;45,90;S\n10.03.2026;Hofer;596,19;H\n01.03.2026;Anfangssaldo;10.000,00;H'
  expect(readCsvStatement(unnamed, previewCsv(unnamed)!.mapping)!.lines.map(({ cents }) => cents)).toEqual([
    -4590, 59619,
  ])
  expect(previewCsv('nur ein Satz')).toBeNull()

  // The balance row has as many cells as the real head. The account holder's own IBAN stays out of
  // the mapping, since it says nothing about the other side.
  const withBalance = 'Saldo;1.000,00;EUR\n\nBuchung;IBAN Kontoinhaber;Betrag\n31.12.2026;DE12;-5,00'
  expect(previewCsv(withBalance)!.mapping).toEqual({ Buchung: 'bookingDate', Betrag: 'amount' })
})

it('leaves out bookings to come: they are in the next statement again, and would pay twice', () => {
  // Pending rows do not count as unread either, so nobody is told of lines that failed.
  const text =
    'Datum;Betrag;Info\n04.01.2027;-5,00;Umsatz vorgemerkt\n04.01.2027;-6,00;Vorgemerkt\n04.01.2027;-7,00;Umsatz gebucht'
  const { lines, unread } = readCsvStatement(text, previewCsv(text)!.mapping)!
  expect([lines.map(({ cents }) => cents), unread]).toEqual([[-700], 0])
})

it('takes the firm’s own account for nobody else’s, and finds the year of a day without one', () => {
  // The day lacks a year and borrows it from the value date next to it. 31.12. with a value date
  // of 02.01.2025 must become 2024, not 2025.
  const text =
    'IBAN Auftragskonto;Buchungstag;Valutadatum;Name Zahlungsbeteiligter;IBAN Zahlungsbeteiligter;Betrag\n' +
    'DE02120300000000202051;22.12.;23.12.2024;Hofer;DE89370400440532013000;10,00\n' +
    'DE02120300000000202051;31.12.;02.01.2025;Hofer;DE89370400440532013000;20,00\n'
  expect(readCsvStatement(text, previewCsv(text)!.mapping)!.lines).toMatchObject([
    { day: '2024-12-22', iban: 'DE89370400440532013000', name: 'Hofer' },
    { day: '2024-12-31' },
  ])
  // Without a second date the result depends on today, so the expectation is computed, not written
  // down.
  const withoutYear = 'Datum;Name;Betrag\n22.12.;Hofer;10,00'
  const [line] = readCsvStatement(withoutYear, previewCsv(withoutYear)!.mapping)!.lines
  expect(line!.day).toBe(parseWrittenDay('22.12.', 'past'))
})

it('notes where an amount is in other money than euros', () => {
  const currencies = (statements: Statement[]) => statements[0]!.lines.map(({ currency }) => currency)
  // String replace changes the first match, so the first entry alone is in CHF. Euros are left
  // undefined, not named.
  const xml = `<Document><BkToCstmrStmt><Stmt>${entry('5', 'CRDT').replace('EUR', 'CHF')}${entry('5', 'CRDT')}</Stmt></BkToCstmrStmt></Document>`
  expect(currencies(readCamt(xml)!)).toEqual(['CHF', undefined])
  // A :61: line names no full currency; it comes from the opening balance in :60F:.
  expect(currencies(readMt940(':25:1\n:60F:C260227USD1,00\n:61:2602270227C5,00NTRF')!)).toEqual(['USD'])
  const table = 'Datum;Betrag;Währung\n10.03.2026;5,00;CHF\n10.03.2026;5,00;EUR'
  expect(currencies([readCsvStatement(table, previewCsv(table)!.mapping)!])).toEqual(['CHF', undefined])
})
