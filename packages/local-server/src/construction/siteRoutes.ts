/*
 * Serves the overview of a building site, its position, its weather and its diary. Handlers look
 * up the case through the session first or while building the answer, check day or month, and
 * leave the diary's content to other modules. The position is stored with the address valid at
 * that time, and siteOf compares the two on each reading, so overview and weather drop it together
 * once the address changes.
 */
import { parseIsoDay } from '@vandrel/shared'
import type { BauOverview, BauSite } from '@vandrel/shared/wire/construction'
import { cases, visibleWithCase } from '../cases/cases'
import { firmTable, type Session } from '../core/session'
import type { Api, Call } from '../core/subject'
import { readInput, type Input } from '../http/input'
import { invalid, needsAi, notHere } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { acceptances, detailsOf } from './contract'
import { countDefects } from './defects'
import { describeDay, diaryOf, saveDay } from './diary'
import { fileMonth } from './diaryPaper'
import { describeNotices } from './notices'
import { describeSecurities } from './securities'

/** Where a site lies, under the project's id, and what its address was then. */
const sites = firmTable<BauSite & { id: string; address?: string }>('sites', { visibleTo: visibleWithCase })

/**
 * A missing address becomes '', so that it can be stored and compared like any other.
 */
const addressOf = (session: Session, caseId: string) => detailsOf(session, caseId).baustelle ?? ''

/** A position that was taken in the wrong place goes with the next change of the address. */
function siteOf(session: Session, caseId: string): BauSite | null {
  const { id: _id, address, ...site } = sites(session).get(caseId) ?? { id: '' }
  // A row without a stored address is compared with the current one itself and so stays valid. A
  // differing address hides the position without deleting it; if the old address comes back, so
  // does the position.
  return 'lat' in site && (address ?? addressOf(session, caseId)) === addressOf(session, caseId) ? site : null
}

const caseOf = (c: Call) => cases(c.var.session).require(c.req.param('id'))

function dateOf(c: Call): string {
  const date = c.req.param('date') ?? ''
  // Also refuses days that fit the pattern but don't exist, such as 2031-02-30.
  if (!parseIsoDay(date)) throw invalid('date', 'Das Datum ist ungültig.')
  return date
}

function checkMonth(month: unknown): string {
  // Needs two digits from 01 to 12: 2031-03 passes, while 2031-3 and 2031-13 don't. The type check
  // comes first because the value may come straight from a request body.
  if (typeof month !== 'string' || !/^\d{4}-(0[1-9]|1[0-2])$/.test(month))
    throw invalid('month', 'Bitte wähle einen Monat.')
  return month
}

function readSite(input: Input): BauSite {
  const { lat, lng } = input.values
  // Strings are refused, and so is NaN, as no comparison with it holds. The limits themselves are
  // allowed.
  const isWithin = (value: unknown, most: number): value is number =>
    typeof value === 'number' && Math.abs(value) <= most
  if (!isWithin(lat, 90) || !isWithin(lng, 180)) throw invalid('lat', 'Der Standort ist ungültig.')
  return {
    lat,
    lng,
    label: input.text('label', { label: 'Der Name des Standorts', max: 200 }),
    source: input.optionalText('source', { max: 40 }) ?? 'manual',
  }
}

/** The building site itself: where it lies, and its diary. */
export function siteRoutes(api: Api) {
  api.get('/bau/projects/:id', (c) => {
    const { session } = c.var
    const { id } = caseOf(c)
    const { vertragsart = null } = detailsOf(session, id)
    return c.json({
      contract: vertragsart,
      abnahme: acceptances(session).get(id) ?? null,
      defects: countDefects(session, id),
      site: siteOf(session, id),
      siteText: addressOf(session, id),
      diaryDays: diaryOf(session, id).map(({ date }) => date),
      securities: describeSecurities(session, id),
      notices: describeNotices(session, id),
    } satisfies BauOverview)
  })

  api.put('/bau/projects/:id/site', async (c) => {
    const { session } = c.var
    const { id } = caseOf(c)
    const site = readSite(await readInput(c))
    // The current address goes into the row with the position, as siteOf needs it to notice a
    // later change.
    logged(session, 'Standort der Baustelle gespeichert', () =>
      sites(session).put({ id, ...site, address: addressOf(session, id) }),
    )
    return c.json({ site })
  })

  api.get('/bau/projects/:id/weather', (c) => {
    // The two cases differ for the caller: with a position the report is refused, without one the
    // answer is a plain null.
    if (siteOf(c.var.session, caseOf(c).id)) throw notHere('Dieser Server bekommt keinen Wetterbericht.')
    return c.json({ weather: null })
  })

  api.get('/bau/projects/:id/diary', (c) => {
    const { session } = c.var
    const { id } = caseOf(c)
    // A request without a month fails the check, so this list covers one month at a time.
    const days = diaryOf(session, id, checkMonth(c.req.query('month')))
    return c.json({ items: days.map(({ date }) => describeDay(session, id, date)) })
  })

  api.post('/bau/projects/:id/diary/export', async (c) => {
    const month = checkMonth((await readInput(c)).values.month)
    return c.json(await fileMonth(c.var.session, caseOf(c).id, month), 201)
  })

  api.get('/bau/projects/:id/diary/:date', (c) =>
    c.json({ entry: describeDay(c.var.session, caseOf(c).id, dateOf(c)) }),
  )

  api.put('/bau/projects/:id/diary/:date', async (c) =>
    c.json(saveDay(c.var.session, caseOf(c).id, dateOf(c), await readInput(c))),
  )

  api.post('/bau/diary/dictate', needsAi)
}
