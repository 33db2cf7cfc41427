/*
 * Registers the landlord's HTTP routes: contracts, rents, calculators, the yearly tax summary and
 * the saving of letters. Handlers check and read the request, hand the work to the rental modules
 * and shape the answer. The same rent checks serve two callers: under a contract the present rent
 * comes from storage, in the calculators from the request. Handlers that change or end a contract,
 * book a payment or confirm rents refresh the reminder tasks afterwards, because the arrears may
 * have changed.
 */
import { makeNode, makeText, paragraph, toCents, todayIso } from '@vandrel/shared'
import type { RentAccount, RentIncreaseWish } from '@vandrel/shared/wire/rental'
import { refuseIfBooked } from '../billing/payments'
import type { Session } from '../core/session'
import { requireAdmin, type Api, type Call } from '../core/subject'
import { addEditorDoc } from '../editor/editorDocs'
import { Input, readInput } from '../http/input'
import { invalid } from '../http/refusal'
import { requirePack } from '../packs/packs'
import { addReminderTasks, noticeLevel, openRents, updateReminderTasks } from './arrears'
import { adoptDeadlines, moveDeadlines, proposeDeadlines } from './contractDeadlines'
import {
  addContract,
  allContracts,
  changeContract,
  contractsOf,
  describeContract,
  endContract,
  monthOf,
  readContract,
  unchangedSince,
  type StoredContract,
} from './contracts'
import { incomeCsv, incomeIn, incomePdf } from './incomeYear'
import { increaseLetter, indexLetter, reminderLetter } from './letters'
import { accountOf, bookRent, monthAfter, openMonthOf } from './rentAccount'
import { confirmRents, proposeRents, rejectRent, rentSuggestions } from './rentMatches'
import { checkDeposit, checkIndexRent, checkRentIncrease, remarksOn } from './rentRules'

/**
 * Allows the months 01 to 12 only. With this fixed form, months can be compared as plain text.
 */
const MONTH = /^\d{4}-(0[1-9]|1[0-2])$/
const contractIn = (c: Call) => allContracts(c.var.session).require(c.req.param('id'))

export function landlordRoutes(api: Api) {
  // Stands before the routes, so that the checks for admin and pack come ahead of every handler
  // below this path.
  api.use('/vermieter/*', requireAdmin, requirePack('vermieter'))
  contractRoutes(api)
  rentRoutes(api)
  calculatorRoutes(api)

  api.get('/vermieter/steuer/anlage-v', async (c) => {
    // Without a year the previous one is taken, so a call in 2026 reports on 2025.
    const year = c.req.query('jahr') ?? String(Number(todayIso().slice(0, 4)) - 1)
    // Accepts 2000 to 2099. The year later goes into the file name, and this check leaves only
    // digits in it.
    if (!/^20\d\d$/.test(year)) throw invalid('jahr', 'Das Jahr ist ungültig.')
    const summary = incomeIn(c.var.session, year)
    const format = new Input(c.req.query()).oneOf('format', ['json', 'csv', 'pdf'], 'json')
    if (format === 'json') return c.json(summary)
    const file = format === 'csv' ? incomeCsv(summary) : await incomePdf(c.var.session, year, summary)
    return c.body(new Uint8Array(file), 200, {
      'Content-Type': format === 'csv' ? 'text/csv; charset=utf-8' : 'application/pdf',
      'Content-Disposition': `attachment; filename=Anlage-V-${year}.${format}`,
    })
  })

  api.post('/vermieter/entwurf', async (c) => {
    const input = await readInput(c)
    const subject = input.text('betreff', { label: 'Der Betreff', max: 300 })
    const recipient = input.text('empfaenger', { label: 'Der Name', max: 200 })
    const occasion = input.text('anlass', { label: 'Der Anlass', max: 100 })
    const text = input.text('text', { label: 'Der Brief', max: 50_000 })
    // Within a paragraph, single line breaks stay as hard breaks: 'a\nb\n\nc' becomes two
    // paragraphs, the first with one break. The helper is a constant further down, which works
    // because it is called only when a request comes in.
    const { id } = addEditorDoc(c.var.session, {
      title: `${occasion} ${recipient}`,
      kind: 'letter',
      content: contentOf(text),
      meta: { recipient, subject, date: todayIso(), contact: c.var.session.account.name },
      caseId: null,
      isForAdmins: true,
    })
    return c.json({ id }, 201)
  })
}

/** Blank lines part the paragraphs. */
const contentOf = (text: string) =>
  makeNode(
    'doc',
    text
      .split(/\n{2,}/)
      .map((block) =>
        paragraph(
          ...block
            .split('\n')
            .flatMap((line, at) => [
              ...(at > 0 ? [makeNode('hardBreak')] : []),
              ...(line ? [makeText(line)] : []),
            ]),
        ),
      ),
  )

function contractRoutes(api: Api) {
  api.get('/vermieter/vertraege', (c) => c.json({ items: contractsOf(c.var.session).map(describeContract) }))

  api.post('/vermieter/vertraege', async (c) => {
    const contract = addContract(c.var.session, readContract(await readInput(c)))
    // Payments already imported may fit the new contract, so the matching runs again.
    proposeRents(c.var.session)
    return c.json(describeContract(contract), 201)
  })

  api.put('/vermieter/vertraege/:id', async (c) => {
    const details = readContract(await readInput(c))
    const before = contractIn(c)
    // The open month is worked out from the contract as it was, before the change is stored.
    const contract = changeContract(c.var.session, before, details, openMonthOf(c.var.session, before))
    // Deadlines and tasks follow from the stored contract, so both are brought up to date after
    // the change.
    moveDeadlines(c.var.session, contract)
    updateReminderTasks(c.var.session)
    return c.json(describeContract(contract))
  })

  api.delete('/vermieter/vertraege/:id', (c) => {
    endContract(c.var.session, contractIn(c))
    updateReminderTasks(c.var.session)
    return c.body(null, 204)
  })

  api.get('/vermieter/vertraege/:id/mietkonto', (c) => c.json(describeAccount(c.var.session, contractIn(c))))

  api.post('/vermieter/vertraege/:id/zahlung', async (c) => {
    const contract = contractIn(c)
    const { month, amount } = (await readInput(c)).values
    // The type is checked first, as the comparisons need text. Rent can be booked from the month
    // in which the contract begins until twelve months ahead: in 2026-03 the last one is 2027-03.
    const isMonth =
      typeof month === 'string' &&
      MONTH.test(month) &&
      month >= monthOf(contract.beginn) &&
      month <= monthAfter(monthOf(todayIso()), 12)
    if (!isMonth) throw invalid('month', 'In diesem Monat ist keine Miete fällig.')
    // Negative amounts pass, so a booking can be taken back. The negated comparison also refuses
    // NaN, and an amount that comes to zero cents is refused as well.
    if (typeof amount !== 'number' || !(Math.abs(amount) <= 1_000_000) || toCents(amount) === 0)
      throw invalid('amount', 'Der Betrag ist ungültig.')
    bookRent(c.var.session, contract, month, toCents(amount))
    updateReminderTasks(c.var.session)
    return c.body(null, 204)
  })

  api.post('/vermieter/vertraege/:id/mahnung', (c) => {
    const contract = contractIn(c)
    const account = accountOf(c.var.session, contract)
    // Without arrears there is nothing to remind of, so the request ends before a letter is
    // written.
    if (account.arrearsCents === 0) throw invalid('id', 'Alle fälligen Mieten sind da.')
    const entwurf = reminderLetter(c.var.session, contract, account)
    // A suggestion's id ends in a tilde and the contract's id. The tilde belongs to the test, or
    // an id ending in the same characters would match too.
    const mayHavePaid = rentSuggestions(c.var.session).some(({ id }) => id.endsWith(`~${contract.id}`))
    const hinweis = `Sieh erst unter „Erkannte Mieteingänge“ nach: Da wartet eine Zahlung. ${entwurf.hinweis}`
    // The longer hint is spread in last and replaces the letter's own, whose text it carries at
    // its end.
    return c.json({ entwurf: mayHavePaid ? { ...entwurf, hinweis } : entwurf })
  })

  api.post('/vermieter/vertraege/:id/mieterhoehung', async (c) => {
    const contract = contractIn(c)
    const input = await readInput(c)
    const wish = readWish(input)
    const begruendung = input.optionalText('begruendung', { label: 'Die Begründung', max: 1000 }) ?? undefined
    // Rent and date come from the contract and are spread last, so the request cannot override
    // them.
    const ergebnis = checkRentIncrease({ ...wish, ...standOf(contract) })
    // A letter is written only for an increase that passed. Otherwise entwurf is undefined and
    // missing from the JSON, while ergebnis is still sent.
    const entwurf = ergebnis.zulaessig
      ? increaseLetter(c.var.session, contract, ergebnis, { ...wish, begruendung })
      : undefined
    return c.json({ ergebnis, entwurf })
  })

  api.post('/vermieter/vertraege/:id/indexmiete', async (c) => {
    const contract = contractIn(c)
    const indexes = readIndexes(await readInput(c))
    const ergebnis = checkIndexRent({ ...indexes, ...standOf(contract) })
    // The index figures go into the letter as well as into the check, so both rest on the same
    // input.
    const entwurf = ergebnis.zulaessig ? indexLetter(c.var.session, contract, ergebnis, indexes) : undefined
    return c.json({ ergebnis, entwurf })
  })

  api.get('/vermieter/vertraege/:id/fristen', (c) =>
    c.json({ items: proposeDeadlines(c.var.session, contractIn(c)) }),
  )

  api.post('/vermieter/vertraege/:id/fristen', async (c) => {
    const keys = (await readInput(c)).texts('keys')
    return c.json({ created: adoptDeadlines(c.var.session, contractIn(c), keys) })
  })
}

function rentRoutes(api: Api) {
  api.get('/vermieter/miete/offen', (c) => c.json({ items: openRents(c.var.session) }))
  api.get('/vermieter/miete/vorschlaege', (c) => c.json({ items: rentSuggestions(c.var.session) }))
  api.post('/vermieter/miete/abgleich', (c) => c.json({ proposed: proposeRents(c.var.session) }))
  api.post('/vermieter/miete/bestaetigen', async (c) => {
    // Confirming may settle open months, hence the refresh of the tasks below.
    const ids = (await readInput(c)).texts('ids', 1000)
    const confirmed = confirmRents(c.var.session, ids)
    updateReminderTasks(c.var.session)
    return c.json({ confirmed })
  })
  api.post('/vermieter/miete/vorschlaege/:id/ablehnen', (c) => {
    // Must come before the rejection: a suggestion that is already booked is stopped here.
    refuseIfBooked(c.var.session, c.req.param('id'))
    rejectRent(c.var.session, c.req.param('id'))
    return c.body(null, 204)
  })
  api.post('/vermieter/miete/erinnern', (c) => c.json({ created: addReminderTasks(c.var.session) }))
}

function calculatorRoutes(api: Api) {
  api.get('/vermieter/rechner/kaution', (c) => {
    const { kaltmiete, kaution } = c.req.query()
    // A query holds text, and Number('') would be 0. Turning an empty or missing value into NaN
    // makes readAmount refuse it, while a typed '0' still counts as zero.
    const input = new Input({ kaltmiete: Number(kaltmiete || NaN), kaution: Number(kaution || NaN) })
    return c.json(checkDeposit(readAmount(input, 'kaltmiete'), readAmount(input, 'kaution')))
  })

  api.post('/vermieter/rechner/mieterhoehung', async (c) => {
    const input = await readInput(c)
    // Needs no contract: the present rent and its date are read from the body in the same shape
    // that standOf gives.
    return c.json(checkRentIncrease({ ...readWish(input), ...readStand(input) }))
  })

  api.post('/vermieter/rechner/indexmiete', async (c) => {
    const input = await readInput(c)
    return c.json(checkIndexRent({ ...readIndexes(input), ...readStand(input) }))
  })
}

/**
 * Takes numbers from 0 to 1,000,000, both included. Text such as '700' is refused, and so is NaN,
 * which fails both comparisons.
 */
function readAmount({ values }: Input, name: string): number {
  const value = values[name]
  if (typeof value !== 'number' || !(value >= 0 && value <= 1_000_000))
    throw invalid(name, 'Der Betrag ist ungültig.')
  return value
}

/**
 * The rent of three years ago is left out altogether if it was not sent. A comparative rent that
 * is missing or null becomes null, whereas 0 is read as an amount. The cap is 15 only for the
 * number 15, and 20 for anything else.
 */
const readWish = (input: Input): Omit<RentIncreaseWish, 'begruendung'> => ({
  wunsch: readAmount(input, 'wunsch'),
  ...(input.has('vor3Jahren') && { vor3Jahren: readAmount(input, 'vor3Jahren') }),
  vergleichsmiete:
    (input.values.vergleichsmiete ?? null) === null ? null : readAmount(input, 'vergleichsmiete'),
  kappungProzent: input.values.kappungProzent === 15 ? 15 : 20,
})

function readIndexes(input: Input) {
  const [altIndex, neuIndex] = [readAmount(input, 'altIndex'), readAmount(input, 'neuIndex')]
  // readAmount lets zero through, but an index of zero gives no ratio to reckon a rent from.
  if (altIndex === 0 || neuIndex === 0) throw invalid('altIndex', 'Gib beide Indexstände ein.')
  return { altIndex, neuIndex }
}

function readStand(input: Input) {
  const seit = input.date('seit')
  // The start date is required, while zugang may be missing and is then passed on as undefined.
  if (!seit) throw invalid('seit', 'Das Datum fehlt.')
  return { aktuelle: readAmount(input, 'aktuelle'), seit, zugang: input.date('zugang') ?? undefined }
}

/** The rent as it is, and since when. */
const standOf = (contract: StoredContract) => ({
  aktuelle: describeContract(contract).kaltmiete,
  seit: unchangedSince(contract),
})

/**
 * The months and the notice level are taken from one and the same account, so the two cannot
 * contradict each other in the answer.
 */
function describeAccount(session: Session, contract: StoredContract): RentAccount {
  const account = accountOf(session, contract)
  return {
    vertrag: { ...describeContract(contract), ...remarksOn(contract) },
    stand: account.months,
    rueckstand: noticeLevel(contract, account),
  }
}
