import { toCents, toEuros, type CostAllocationKey } from '@vandrel/shared'
import type { CollectedCost, OperatingCostBody } from '@vandrel/shared/wire/rental'
import { parseEuroAmount } from '../rentalValues'

/** One kind of cost, as the landlord edits it. */
export interface OperatingCostLine {
  kostenart: string
  betrag: string
  key: CostAllocationKey
  /** So many documents make up the amount; none for a line added by hand. */
  belege: number
}

/** The house and year that cost lines were collected for. */
export interface CollectedFor {
  jahr: number
  objekt: string
  ohneKostenart: number
  ohneBetrag: number
}

export const newLine = (): OperatingCostLine => ({
  kostenart: '',
  betrag: '',
  key: 'wohnflaeche',
  belege: 0,
})

export const lineOfCost = ({ kostenart, cents, belege }: CollectedCost): OperatingCostLine => ({
  ...newLine(),
  kostenart,
  betrag: toEuros(cents).toFixed(2).replace('.', ','),
  belege: belege.length,
})

/**
 * Which typed lines stay beside newly collected ones: all but those of a kind that has got its first bill since, which
 * stands for what was typed. Beside a bill that was there before, a line says what that bill doesn't.
 */
export function typedBeside(
  lines: readonly OperatingCostLine[],
  collectedBefore: readonly OperatingCostLine[],
  collectedNow: readonly OperatingCostLine[],
) {
  return lines.filter((line) => {
    const isOfKind = ({ kostenart }: OperatingCostLine) => kostenart === line.kostenart.trim()
    return line.belege === 0 && (collectedBefore.some(isOfKind) || !collectedNow.some(isOfKind))
  })
}

/** What can't be read counts as nothing. */
export const centsOfLine = ({ betrag }: OperatingCostLine) => toCents(parseEuroAmount(betrag) ?? 0)

export const isUsable = ({ kostenart, betrag }: OperatingCostLine) =>
  !!kostenart.trim() && parseEuroAmount(betrag) !== null

/** Why an amount that was typed would be missing from the statement. A line without one is only left over. */
export function problemOfLines(lines: readonly OperatingCostLine[]): string | undefined {
  const lost = lines.find((line) => line.betrag.trim() && !isUsable(line))
  if (!lost) return undefined
  const name = lost.kostenart.trim()
  return name
    ? `Den Betrag für „${name}“ kann ich nicht lesen. Gib nur die Zahl ein.`
    : `Zum Betrag „${lost.betrag.trim()}“ fehlt die Kostenart.`
}

export const costsOfLines = (lines: readonly OperatingCostLine[]): OperatingCostBody['kosten'] =>
  lines.map((line) => ({ kostenart: line.kostenart.trim(), totalCents: centsOfLine(line), key: line.key }))

/** Null for what is no year of a statement. */
export function readYear(text: string): number | null {
  const year = Number(text)
  return Number.isInteger(year) && year > 2000 && year < 2100 ? year : null
}
