import { OPERATING_COST_CATEGORIES } from '@vandrel/shared'
import type { CollectedCost } from '@vandrel/shared/wire/rental'
import type { Session } from '../core/session'
import { euroAmount } from '../documents/facts'
import { isNamed } from './contracts'
import { centsOfPaper, houseOf, papersOfYear, valueOf } from './housePapers'

/** What the papers of a house say of its costs in a year, by the kinds of the ordinance and in their order. */
export function collectCosts(session: Session, year: string, objekt: string) {
  const isHouse = isNamed(objekt)
  const papers = papersOfYear(session, year).filter((document) => isHouse(houseOf(session, document)))
  const gruppen = OPERATING_COST_CATEGORIES.flatMap(({ nr, label }): CollectedCost[] => {
    if (nr === null) return [] // no tenant pays those
    const own = papers.filter((document) => valueOf(document, 'betrkv') === label)
    if (own.length === 0) return []
    const cents = own.reduce((sum, document) => sum + centsOfPaper(session, document), 0)
    return [{ kostenart: label.replace(/^\d+ /, ''), cents, belege: own.map(({ id }) => id) }]
  })
  const withoutAmount = new Set(
    papers.filter((document) => euroAmount(document) === null).map(({ id }) => id),
  )
  return {
    gruppen,
    ohneKostenart: papers.filter((document) => !valueOf(document, 'betrkv')).length,
    ohneBetrag: gruppen.flatMap(({ belege }) => belege).filter((id) => withoutAmount.has(id)).length,
  }
}
