import { parseAmount } from '@vandrel/shared'
import type { TextLine } from './pdfReader'

export interface Sum {
  amount: number
  line: TextLine
}

export type InvoiceSums = Record<'total_net' | 'total_tax' | 'total_gross', Sum>

/** A whole number with cents, German, English or Swiss: no part of a date or of a longer number, and no percentage. */
const AMOUNT =
  /-?(?<!\d[.,'’]?)(?:\d{1,3}(?:\.\d{3})+,|\d{1,3}(?:,\d{3})+\.|\d{1,3}(?:['’]\d{3})+[.,]|\d+[.,])\d{2}(?![.,]?\d|\s?%)/g

const TAX = /steuer|\b(?:ust|mwst|vat)\b/i
const TOTAL = /brutto|gesamt|summe|total|betrag|zu zahlen|\binkl/i
/** „Summe ohne USt.“ is a total, but not that of the tax. */
const BESIDE_TAX = /netto|brutto|rabatt|nachlass|abschl|zuschl|\b(?:ohne|inkl|exkl|excl)\b/i
/** No value added tax is higher. */
const HIGHEST_RATE = 0.3
/** No invoice has more rates. */
const MAX_RATES = 4
/** The sums stand at the end, and comparing more of them would take long. */
const MAX_LINES = 300

export const amountsIn = (text: string) => (text.match(AMOUNT) ?? []).flatMap((one) => parseAmount(one) ?? [])

/** „142,80 € inkl. 22,80 € MwSt.“ names the first. */
export const lastAmountIn = (text: string) =>
  amountsIn(text.replace(/(?<=\d[.,]\d\d\D*)\b(?:inkl|darin|davon|enthält).*/i, '')).at(-1)

/** As people write and edit it. */
export const asWritten = (amount: number) => amount.toFixed(2).replace('.', ',')

const inCents = (amount: number) => Math.round(amount * 100)

/**
 * Net, tax and gross that add up: that proves them, whatever a paper calls them. The largest count, since the others
 * are those of single positions or rates.
 */
export function findSums(lines: readonly TextLine[]): InvoiceSums | null {
  const priced = lines
    .filter(({ text }) => /\d[.,]\d\d/.test(text))
    .slice(-MAX_LINES)
    .map((line) => ({ line, amounts: amountsIn(line.text) }))
    .filter(({ amounts }) => amounts.length > 0)
  const found = [...sumsInOneLine(priced), ...sumsOfSeveralLines(priced)].filter(isPlausible)
  const sizeOf = ({ total_gross }: InvoiceSums) => Math.abs(total_gross.amount)
  return found.sort((a, b) => sizeOf(b) - sizeOf(a))[0] ?? null
}

interface PricedLine {
  line: TextLine
  amounts: number[]
}

function isPlausible({ total_net: { amount: net }, total_tax: { amount: tax } }: InvoiceSums) {
  return net * tax > 0 && tax / net < HIGHEST_RATE
}

/** „Netto 100,00 MwSt. 19,00 Brutto 119,00“, also as the last row of a table with such columns. */
function sumsInOneLine(priced: readonly PricedLine[]): InvoiceSums[] {
  return priced.flatMap(({ line, amounts }) => {
    const [net = 0, tax = 0, gross = 0] = amounts.slice(-3)
    if (inCents(net) + inCents(tax) !== inCents(gross)) return []
    return {
      total_net: { amount: net, line },
      total_tax: { amount: tax, line },
      total_gross: { amount: gross, line },
    }
  })
}

/** A total that is the tax and some other amount of the paper. */
function sumsOfSeveralLines(priced: readonly PricedLine[]): InvoiceSums[] {
  const sums = priced.map(({ line, amounts }): Sum => ({ line, amount: amounts.at(-1)! }))
  const isTax = ({ line }: Sum) => TAX.test(line.text) && !BESIDE_TAX.test(line.text)
  const others = sums.filter((sum) => !isTax(sum))
  const nets = withTotals(others.filter(({ line }) => /netto/i.test(line.text)))
  const byAmount = new Map([...nets, ...others].map((sum) => [inCents(sum.amount), sum]))
  const taxes = withTotals(sums.filter(isTax))
  return others
    .filter(({ line }) => TOTAL.test(line.text))
    .flatMap((total_gross) =>
      taxes.flatMap((total_tax) => {
        const total_net = byAmount.get(inCents(total_gross.amount) - inCents(total_tax.amount))
        return total_net ? { total_net, total_tax, total_gross } : []
      }),
    )
}

/** The nets and taxes of several rates often stand below each other, without their sum. */
function withTotals(rates: readonly Sum[]): Sum[] {
  return rates.flatMap((_, first) => {
    let amount = 0
    return rates
      .slice(first, first + MAX_RATES)
      .map((rate) => ({ line: rate.line, amount: (amount += rate.amount) }))
  })
}
