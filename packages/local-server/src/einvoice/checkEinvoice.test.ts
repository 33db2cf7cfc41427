/*
 * Tests the invoice check by damaging one sample invoice in a single place and comparing the rules
 * that object. It also covers which rules apply to which profile, and the reader's speed on an
 * awkward file.
 */
import { expect, it } from 'vitest'
import { sampleInvoice } from '../testing/sampleInvoice'
import { checkEinvoice } from './checkEinvoice'
import { readEinvoice } from './readEinvoice'

const check = (xml: string) => checkEinvoice(readEinvoice(xml)!)

// Each row gives a name, the text to find, its replacement and the exact rules expected. Blanking
// the gross amount yields BR-14 alone, because the sums that need it keep silent.
it.each([
  ['nothing', '', '', []],
  ['a cent in a line', '>0.20<', '>0.21<', ['BR-CO-10']],
  ['the allowance', '>10.30<', '>10.00<', ['BR-CO-13']],
  ['the tax', '>19.00<', '>7.00<', ['BR-CO-15']],
  ['the prepayment', '>20.00<', '>0<', ['BR-CO-16']],
  ['an amount that three rules need', '>119.00<', '><', ['BR-14']],
  ['its end', '</Invoice>', '', ['XML']],
  ['a bare ampersand', 'Glas Mayr', 'Glas & Mayr', ['XML']],
  ['the day', '2026-03-05', '2026-02-30', ['BR-03']],
  ['the buyer reference', 'Küche Hofer', '', ['BR-DE-15']],
  [
    'only a second tax currency',
    '<TaxTotal>',
    '<TaxTotal><TaxAmount>21</TaxAmount></TaxTotal><TaxTotal>',
    [],
  ],
])('finds what is wrong when that is %s', (_, right, wrong, rules) => {
  // With a string to look for, replace changes only the first occurrence.
  const { findings, errors } = check(sampleInvoice.replace(right, wrong))
  // Equal counts prove that every finding is an error and none a warning.
  expect([findings.map(({ rule }) => rule), errors]).toEqual([rules, rules.length])
})

it('holds only an XRechnung to its further rules, and names the rules that it applied', () => {
  const odd = sampleInvoice.replace('>380<', '>393<')
  expect(check(odd)).toMatchObject({ errors: 0, warnings: 1, ruleset: expect.stringContaining('BR-DE-17') })
  // Without this suffix the profile no longer names XRechnung, so the odd type code goes
  // unmentioned.
  const european = check(odd.replace(/#compliant[^<]*/, ''))
  expect(european).toMatchObject({ findings: [], ruleset: expect.not.stringContaining('BR-DE') })
})

it('says so when an invoice is older than the standard that it is held to', () => {
  const old = sampleInvoice.replace(/urn:cen[^<]*/, 'urn:ferd:CrossIndustryDocument:invoice:1p0:basic')
  expect(check(old)).toMatchObject({ errors: 0, findings: [{ level: 'warning', rule: 'Profil' }] })
})

it('is not held up by many elements below a long name', () => {
  // Copying the name for each child would move 500,000 × 20,000 characters, ten billion in all.
  const name = 'n'.repeat(500_000)
  const started = process.cpuUsage()
  readEinvoice(`<Invoice><${name}>${'<a>1</a>'.repeat(20_000)}</${name}></Invoice>`)
  // CPU time comes in microseconds, hence the division; unlike clock time, it doesn't grow while
  // other processes run.
  expect(process.cpuUsage(started).user / 1e6).toBeLessThan(3)
})
