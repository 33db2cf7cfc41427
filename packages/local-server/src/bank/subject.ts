/*
 * Serves the bank pages: the overview of matches and open items, the import of statement files,
 * and the decisions on single bookings. An upload runs through readFile, which finds the format,
 * and keep, which stores the bookings and then looks for what they pay. Reading the overview is
 * refused to guests, and the routes that change something require an admin. The overview is
 * computed anew for each request from bookings, invoices and rejections, so a decision shows up
 * the next time it is loaded. Online access to banks is answered with a refusal that points to the
 * upload.
 */
import type { BankImportCounts, BankImportResult, BankOverview } from '@vandrel/shared/wire/bank'
import { decodeXml, formatEur, toEuros } from '@vandrel/shared'
import { refuseIfBooked } from '../billing/payments'
import { refuseGuests, requireAdmin, type Subject } from '../core/subject'
import type { Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { readInput } from '../http/input'
import { invalid, notHere } from '../http/refusal'
import { proposeRents } from '../rental/rentMatches'
import { bankSettings, bookings, importStatements, saveBankSettings, statements } from './bookings'
import { assignBooking, confirmMatches } from './decisions'
import { addDemoBookings } from './demoBookings'
import { bookPaidBills } from './paidByHand'
import {
  describeMatch,
  describeOpenItem,
  findMatches,
  openBookings,
  openInvoices,
  rejectedMatches,
} from './matching'
import { isSameParty, paidInVain } from './returnedMoney'
import type { Statement } from './statements/booking'
import { readCamt } from './statements/readCamt'
import { mappingOf, previewCsv, readCsvStatement } from './statements/readCsvStatement'
import { readMt940 } from './statements/readMt940'

/**
 * The limit applies to the base64 text, which takes four characters for three bytes: 14,000,000
 * characters hold a file of about 10.5 million bytes.
 */
const FILE = { label: 'Die Datei', max: 14_000_000 }
const NO_BANKS = 'Dieser Server hat keinen Zugang zu Banken. Lade die Umsätze als Datei hoch.'

export default {
  routes(api) {
    api.get('/bank', refuseGuests('Buchungen'), (c) => c.json(overviewOf(c.var.session)))

    api.post('/bank/import', requireAdmin, async (c) => {
      const input = await readInput(c)
      const fileName = input.text('fileName', { label: 'Der Dateiname' })
      const text = decodeXml(Buffer.from(input.text('contentBase64', FILE), 'base64'))
      return c.json(readFile(c.var.session, fileName, text, input.values))
    })

    api.post('/bank/matches/confirm', requireAdmin, async (c) => {
      const input = await readInput(c)
      // Without the field no warning counts as accepted; confirmMatches gets an empty list.
      const accepted = input.has('acceptWarnings') ? input.texts('acceptWarnings', 1000) : []
      return c.json(confirmMatches(c.var.session, input.texts('ids', 1000), accepted))
    })

    api.post('/bank/matches/:id/reject', requireAdmin, (c) => {
      // The id of a match begins with the id of its booking, followed by "~". The rejection is
      // stored under the whole id, so it concerns this one pairing and not the booking. Both
      // checks stand before put, so nothing is stored if one of them throws.
      const [bookingId] = c.req.param('id').split('~')
      bookings(c.var.session).require(bookingId)
      refuseIfBooked(c.var.session, c.req.param('id'))
      rejectedMatches(c.var.session).put({ id: c.req.param('id') })
      return c.body(null, 204)
    })

    api.post('/bank/transactions/:id/assign', requireAdmin, async (c) => {
      const { session } = c.var
      const booking = bookings(session).require(c.req.param('id'))
      return c.json(assignBooking(session, booking, (await readInput(c)).text('documentId')))
    })

    api.post('/bank/transactions/:id/ignore', requireAdmin, (c) => {
      const rows = bookings(c.var.session)
      // The booking is flagged, not deleted.
      rows.patch(rows.require(c.req.param('id')).id, { hidden: true })
      return c.body(null, 204)
    })

    api.put('/bank/settings', requireAdmin, async (c) => {
      const input = await readInput(c)
      // A missing field and an explicit null both mean no limit, while 0 is a valid amount. The
      // settings are saved as a whole, so a request that leaves the field out clears a limit set
      // before.
      const { fourEyesAbove = null } = input.values
      const isAmount = typeof fourEyesAbove === 'number' && fourEyesAbove >= 0
      if (fourEyesAbove !== null && !isAmount) throw invalid('fourEyesAbove', 'Der Betrag ist ungültig.')
      const datevAccount = input.optionalText('datevAccount', { label: 'Das Konto', max: 20 })
      saveBankSettings(c.var.session, { fourEyesAbove, datevAccount })
      return c.body(null, 204)
    })

    const refuse = () => {
      throw notHere(NO_BANKS)
    }
    api.get('/bank/institutions', refuse)
    api.post('/bank/connections', refuse)
    api.post('/bank/connections/:id/refresh', refuse)
    api.post('/bank/connections/:id/sync', refuse)
  },

  addDemo: ({ admin }) => addDemoBookings(admin),
  demoAfter: ['documents'],
} satisfies Subject

/** What is paid without an invoice may be a colleague's wage: only those who decide see it. */
function overviewOf(session: Session): BankOverview {
  const canDecide = isAdminRole(session.role)
  // Fetched once and used twice, so that suggestions and open items rest on the same invoices.
  const invoices = openInvoices(session)
  const matches = findMatches(session, invoices)
  const matched = new Set(matches.map(({ booking }) => booking.id))
  const inVain = paidInVain(session)
  return {
    suggestions: matches.map(describeMatch),
    unmatched: openBookings(session)
      .filter(({ id, cents }) => !matched.has(id) && (canDecide || cents > 0))
      .map(({ id, day, cents, name, purpose, currency }) => {
        // The open part can be smaller than the booking. If 300 € of 1,000 € are left, the amount
        // shown is 300 and the hint names the 1,000.
        const whole = bookings(session).require(id).cents // as the bank shows it
        // A product below zero means opposite signs: money that came back for a payment made, or
        // the reverse. Day and party must agree as well.
        const undone = inVain.find(
          ({ booking, returned }) =>
            returned === day && booking.cents * cents < 0 && isSameParty(name, booking.name ?? ''),
        )
        const hints = [
          undone && `„${undone.invoice.title}“ gilt noch als bezahlt.`,
          cents !== whole && `Rest von ${formatEur(toEuros(Math.abs(whole)))}.`,
          currency && `Betrag in ${currency}.`,
        ]
        return {
          id,
          bookingDate: day,
          amount: toEuros(cents),
          counterpartyName: name,
          purpose: [...hints, purpose].filter(Boolean).join(' '),
        }
      }),
    openItems: invoices.map((invoice) => describeOpenItem(session, invoice)),
    statements: statements(session)
      .list()
      .toReversed()
      .map(({ fileName, count }) => ({ fileName, count })),
    aggregator: { available: false, connections: [] },
    settings: bankSettings(session),
    canDecide,
  }
}

/** A table needs its columns explained first; the other formats say themselves what they hold. */
function readFile(
  session: Session,
  fileName: string,
  text: string,
  { previewOnly, mapping }: Readonly<Record<string, unknown>>,
): BankImportResult {
  // A mapping is sent for tables alone, so with one the other two readers are skipped. Without it
  // CAMT is tried first, then MT940.
  const known = mapping === undefined ? (readCamt(text) ?? readMt940(text)) : null
  // A recognised format is imported right here, whatever previewOnly says, as there are no columns
  // to ask about.
  if (known) return keep(session, fileName, known)
  const csv = previewOnly === true ? previewCsv(text) : null
  if (csv) return { csv }
  // A table without a mapping is not guessed at: unless a preview was asked for, it ends in the
  // refusal below.
  const table = mapping === undefined ? null : readCsvStatement(text, mappingOf(mapping))
  if (table) return keep(session, fileName, [table])
  throw invalid(
    'contentBase64',
    'Das ist kein Kontoauszug, den ich lesen kann. Ich lese CAMT, MT940 und CSV.',
  )
}

function keep(session: Session, fileName: string, read: Statement[]): BankImportCounts {
  // Checked before anything is stored. An empty list of statements is refused too, since every()
  // is true for it.
  if (read.every(({ lines }) => lines.length === 0))
    throw invalid('contentBase64', 'In dieser Datei stehen keine Buchungen, die ich lesen kann.')
  const { added, duplicates } = importStatements(session, fileName, read)
  bookPaidBills(session)
  proposeRents(session)
  const fresh = new Set(added.map(({ id }) => id))
  // Counted after the two calls above, so it reflects what they leave open. Matches of older
  // bookings are not counted, as the answer is about this upload.
  const suggestions = findMatches(session).filter(({ booking }) => fresh.has(booking.id)).length
  const unread = read.reduce((sum, statement) => sum + statement.unread, 0)
  // Spreading false adds nothing, so unread is present only when it is above zero.
  return { added: added.length, duplicates, suggestions, ...(unread > 0 && { unread }) }
}
