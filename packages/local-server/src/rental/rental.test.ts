/*
 * Runs the landlord's routes against one started test server, from contracts, payments and bank
 * statements to reminders and tax, and tests the rent rules directly at the end. The server and
 * its data are shared by all tests and nothing is reset between them, so each test looks up its
 * own records by id, tenant, flat or amount, or compares before and after. Most contracts start
 * two months before the current one, so the expected accounts hold three months whenever the tests
 * run. Payments get in either by hand or through an imported statement, whose suggestions then
 * have to be confirmed.
 */
import { addDays, addMonths, formatEur, formatIsoDate, todayIso } from '@vandrel/shared'
import type { HvUnit, RentAccount, RentalContract, RentSuggestion } from '@vandrel/shared/wire/rental'
import type { BankTransaction } from '@vandrel/shared/wire/bank'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'
import { checkDeposit, checkIndexRent, checkRentIncrease } from './rentRules'

let server: TestServer
let landlord: Archive
beforeAll(async () => {
  server = await startTestServer()
  landlord = await archiveOf(server, 'director')
})
afterAll(() => server.stop())

/**
 * Read once when the tests load, and the base of all relative months below.
 */
const thisMonth = todayIso().slice(0, 7)
/**
 * Gives the first day of a month; a negative number reaches ahead, so monthsAgo(-1) is the first
 * of next month.
 */
const monthsAgo = (months: number) => addMonths(`${thisMonth}-01`, -months)
/**
 * Hands back the body alone, so a refusal shows up as an error object in it. Tests that need the
 * status use call directly.
 */
const send = async (method: string, path: string, body?: object) =>
  (await landlord.call(method, `/vermieter${path}`, body)).body
/**
 * Details come last and override the defaults. Those make 700.10 + 100 = 800.10 a month, which is
 * the 80_010 cents expected throughout.
 */
const rentOut = (details: object): Promise<RentalContract> =>
  send('POST', '/vertraege', {
    ...{ objekt: 'Bachgasse 5', einheit: 'Mitte', mieter: 'Olga Stern', beginn: monthsAgo(2) },
    ...{ kaltmiete: 700.1, vorauszahlung: 100, kaution: null, mietart: 'fest', kautionGetrennt: false },
    ...details,
  })
const accountOf = (id: string): Promise<RentAccount> => landlord.get(`/vermieter/vertraege/${id}/mietkonto`)
/**
 * Undefined once nothing is open for the contract, which some tests rely on.
 */
const openRent = async (id: string) =>
  (await landlord.get('/vermieter/miete/offen')).items.find(
    ({ contractId }: { contractId: string }) => contractId === id,
  )

/** Reads a statement in which this came in today: name, purpose, amount and IBAN. */
async function receive(...bookings: string[]) {
  // Each booking is "name;purpose;amount;IBAN" with a decimal comma; the day is put in front here.
  // Payments without an IBAN still need the last semicolon to fill the column.
  const day = formatIsoDate(todayIso())
  const table = ['Tag;Wer;Text;Euro;Konto', ...bookings.map((booking) => `${day};${booking}`)].join('\n')
  // The mapping ties the made-up column headings to the fields of a booking.
  await landlord.call('POST', '/bank/import', {
    fileName: 'a.csv',
    contentBase64: Buffer.from(table).toString('base64'),
    mapping: { Tag: 'bookingDate', Wer: 'name', Text: 'purpose', Euro: 'amount', Konto: 'iban' },
  })
}

it('reckons what a tenant owes to the cent, and writes it into the reminder', async () => {
  const { id } = await rentOut({ einheit: 'Reminder' })
  const month = monthsAgo(2).slice(0, 7)
  // Pays a part of the oldest month: 800.10 - 300.05 leaves 500.05 open.
  await send('POST', `/vertraege/${id}/zahlung`, { month, amount: 300.05 })

  const { stand } = await accountOf(id)
  expect(stand[0]).toMatchObject({ month, sollCents: 80_010, istCents: 30_005, offenCents: 50_005 })
  expect(stand[0]!.ueberfaellig).toBe(true)
  // Whether the current month is overdue depends on the day the test runs, so the expected sum is
  // built from the months flagged as overdue and not written down as a number.
  const late = stand.filter(({ ueberfaellig }) => ueberfaellig)
  const cents = late.reduce((sum, { offenCents }) => sum + offenCents, 0)
  expect((await openRent(id)).offen).toBe(cents / 100)
  const { entwurf } = await send('POST', `/vertraege/${id}/mahnung`)
  // Formatted amounts may hold a no-break space before the euro sign; it is replaced so that plain
  // text can be compared.
  expect(entwurf.text.replaceAll('\u00a0', ' ')).toContain('500,05 € (300,05 € von 800,10 € sind da)')

  // Contracts of other tests are reminded too, so the first count is open. The second run must
  // create nothing, as the tasks are there already.
  expect(await send('POST', '/miete/erinnern')).toMatchObject({ created: expect.any(Number) })
  expect(await send('POST', '/miete/erinnern')).toEqual({ created: 0 })
})

it('ends the task to remind a tenant once the rent has come, and names until then what is still open', async () => {
  const { id } = await rentOut({ einheit: 'Erinnert', mieter: 'Nele Spät', beginn: monthsAgo(1) })
  await send('POST', '/miete/erinnern')
  const pay = (amount: number) =>
    send('POST', `/vertraege/${id}/zahlung`, { month: monthsAgo(1).slice(0, 7), amount })
  // Finds the task by the tenant's name at the end of its title, so the name must not be used for
  // another contract.
  const task = async () =>
    (await landlord.get('/tasks')).find(({ title }: { title: string }) => title.endsWith('Nele Spät'))
  // Leaves 500.00 of last month open. The amount is then read from the server, since this month's
  // rent may be overdue as well.
  await pay(300.1)
  const { offen } = await openRent(id)
  expect((await task()).detail).toContain(formatEur(offen))
  // Both payments together make 1600.20, two rents of 800.10, so nothing is open even when this
  // month is already due.
  await pay(1300.1)
  expect(await task()).toBeUndefined()
})

it('makes a contract once, though it is sent again', async () => {
  const home = { einheit: 'Einmal' }
  await rentOut(home)
  // The second request gets an error instead of the first contract, and the list is then checked
  // for a single entry.
  expect(await rentOut(home)).toMatchObject({ error: { message: expect.stringContaining('gibt es schon') } })
  const { items }: { items: RentalContract[] } = await landlord.get('/vermieter/vertraege')
  expect(items.filter(({ einheit }) => einheit === home.einheit)).toHaveLength(1)
})

it('leaves what was owed before as it was when the rent changes, and keeps the size of the flat', async () => {
  const { id, unitId, ...contract } = await rentOut({ einheit: 'Erhöht', flaeche: 61.5, personen: 2 })
  // The monthly total is not sent back, so the new one can only come from the changed rent and the
  // advance.
  const { monatsmiete: _sum, ...terms } = contract
  const since = { letzteErhoehung: monthsAgo(0), kaltmiete: 750.1 }
  // Sends null for size and persons, as a form without these fields might; the values of the flat
  // must survive that.
  await send('PUT', `/vertraege/${id}`, {
    ...terms,
    ...since,
    unitId,
    flaeche: null,
    personen: null,
    email: null,
  })

  // Only this month carries the new sum, 750.10 + 100 = 850.10; the two before keep 800.10.
  expect((await accountOf(id)).stand.map(({ sollCents }) => sollCents)).toEqual([80_010, 80_010, 85_010])
  const { items } = await landlord.get('/hv/units')
  const unit = items.find((one: { id: string }) => one.id === unitId)
  expect(unit).toMatchObject({ flaeche: 61.5, personen: 2, mieter: 'Olga Stern' })
})

it('corrects a new rent for its own months alone, and brings none forward that is still to come', async () => {
  const { id, unitId, ...terms } = await rentOut({ einheit: 'Berichtigt' })
  // Sends the terms of the start each time with another rent and day, and returns what is owed for
  // each month, oldest first.
  const owedAfter = async (kaltmiete: number, letzteErhoehung: string) => {
    await send('PUT', `/vertraege/${id}`, { ...terms, unitId, kaltmiete, letzteErhoehung })
    return (await accountOf(id)).stand.map(({ sollCents }) => sollCents)
  }
  // From last month on 750 + 100 = 850 is due. The next call corrects the rent for the same day,
  // so 860 replaces it in both months and the oldest stays untouched.
  expect(await owedAfter(750, monthsAgo(1))).toEqual([80_010, 85_000, 85_000])
  expect(await owedAfter(760, monthsAgo(1))).toEqual([80_010, 86_000, 86_000])
  // Moving the same rent to this month must give last month its old 800.10 back.
  expect(await owedAfter(760, monthsAgo(0))).toEqual([80_010, 80_010, 86_000])
  // A day two months ahead lies outside the account, so no sum may change yet, neither on entering
  // that rent nor on correcting it.
  expect(await owedAfter(790, monthsAgo(-2))).toEqual([80_010, 80_010, 86_000])
  expect(await owedAfter(795, monthsAgo(-2))).toEqual([80_010, 80_010, 86_000])
})

// The last two columns are the euros paid for this month before the change and those owed after
// it. Advances rise by 30: a month paid at the old sum stays at 1244, an open one rises to 1020,
// and one paid with exactly the new sum of 930 takes that sum.
it.each([
  ['from the next month on where this one is paid', 'Familie Hartung', 1244, 1244],
  ['for this month where it is open', 'Clara Wolf', 0, 1020],
  ['for this month where the new sum has come', 'Mehmet Aksoy', 930, 930],
])('asks for a higher advance %s', async (_when, tenant, paid, owed) => {
  const { items }: { items: RentalContract[] } = await landlord.get('/vermieter/vertraege')
  // These tenants are not made by rentOut; they belong to the data the test server starts with.
  const { id, ...terms } = items.find(({ mieter }) => mieter === tenant)!
  if (paid) await send('POST', `/vertraege/${id}/zahlung`, { month: thisMonth, amount: paid })
  await send('PUT', `/vertraege/${id}`, { ...terms, vorauszahlung: terms.vorauszahlung + 30 })
  expect((await accountOf(id)).stand.at(-1)).toMatchObject({ month: thisMonth, sollCents: owed * 100 })
})

it('finds a rent among the bookings, books it once, and takes it from the bank’s list', async () => {
  // The contract has the IBAN in groups of four and the statement has it without spaces, so a
  // match shows that spaces do not count.
  const { id } = await rentOut({
    einheit: 'Bank',
    mieter: 'Viktor Lenz',
    mieterIban: 'DE12 5001 0517 0648 4898 90',
  })
  await receive('V. Lenz;Miete;800,10;DE12500105170648489890')
  const found = async () =>
    (await landlord.get('/vermieter/miete/vorschlaege')).items.find(
      ({ mieter }: RentSuggestion) => mieter === 'Viktor Lenz',
    ) as RentSuggestion | undefined
  const suggestion = (await found())!
  expect(suggestion).toMatchObject({
    amount: 800.1,
    month: thisMonth,
    reasons: expect.arrayContaining(['IBAN stimmt', 'Betrag stimmt']),
  })

  // Asks for the reminder anew each time, because its hint about a waiting payment has to vanish
  // with the confirmation.
  const hintAtReminder = async () => (await send('POST', `/vertraege/${id}/mahnung`)).entwurf.hinweis
  const ids = [suggestion.id]
  expect(await hintAtReminder()).toContain('Da wartet eine Zahlung')
  expect(await send('POST', '/miete/bestaetigen', { ids })).toEqual({ confirmed: 1 })
  expect(await hintAtReminder()).not.toContain('Da wartet eine Zahlung')
  // Confirming again books nothing, and a booked suggestion can no longer be turned down either.
  expect(await send('POST', '/miete/bestaetigen', { ids })).toEqual({ confirmed: 0 })
  expect(await send('POST', `/miete/vorschlaege/${suggestion.id}/ablehnen`)).toMatchObject({
    error: { code: 'already_booked' },
  })
  expect(await found()).toBeUndefined()
  const { unmatched } = await landlord.get('/bank')
  expect(
    unmatched.map(({ counterpartyName }: { counterpartyName: string }) => counterpartyName),
  ).not.toContain('V. Lenz')
  // One rent of 800.10 in the whole account proves that the second confirmation added no money.
  const paid = (await accountOf(id)).stand.reduce((sum, { istCents }) => sum + istCents, 0)
  expect(paid).toBe(80_010)
})

it('says at a rent from the bank that its month was entered by hand meanwhile, and leaves it unticked', async () => {
  const { id } = await rentOut({ einheit: 'Doppelt', mieter: 'Rosa Quint' })
  // No IBAN here: the match rests on name, purpose and amount.
  await receive('Rosa Quint;Miete;800,10;')
  const offered = async () =>
    (await landlord.get('/vermieter/miete/vorschlaege')).items.find(
      ({ mieter }: RentSuggestion) => mieter === 'Rosa Quint',
    ) as RentSuggestion
  // 0.8 is the line these tests draw between a suggestion that may be ticked beforehand and one
  // the landlord has to decide on.
  expect((await offered()).confidence).toBeGreaterThanOrEqual(0.8)
  await send('POST', `/vertraege/${id}/zahlung`, { month: thisMonth, amount: 800.1 })
  // Looks once at the suggestion as it stands and once after a new search, since the doubt must
  // hold in both cases.
  for (const search of [false, true]) {
    if (search) await send('POST', '/miete/abgleich') // then it is proposed for another month
    const { confidence, reasons } = await offered()
    expect(confidence).toBeLessThan(0.8)
    expect(reasons).toContain('aber vielleicht ist diese Miete schon eingetragen')
  }
  await send('POST', `/vertraege/${id}/zahlung`, { month: thisMonth, amount: -800.1 }) // it was another tenant's
  // 800.10 and -800.10 leave nothing paid for the month, so after a new search the doubt has to be
  // gone.
  await send('POST', '/miete/abgleich')
  expect((await offered()).confidence).toBeGreaterThanOrEqual(0.8)
})

it('shows a letter to a tenant only to those who may see the rents, also once it is filed', async () => {
  const letter = { betreff: 'Miete', empfaenger: 'Rosa Quint', anlass: 'Zahlungserinnerung', text: '800 €' }
  const { id } = await send('POST', '/entwurf', letter)
  const staff = await archiveOf(server, 'staff')
  // Returns the statuses of landlord and staff in this order. A 404 for the staff does not even
  // tell them that the letter exists.
  const seen = (path: string) =>
    Promise.all([landlord, staff].map(async (by) => (await by.call('GET', path)).status))
  expect(await seen(`/editor-docs/${id}`)).toEqual([200, 404])
  // Exporting makes a second record, a document of its own, which needs the same protection as the
  // draft.
  const { document } = (await landlord.call('POST', `/editor-docs/${id}/export`, {})).body
  expect(await seen(`/documents/${document.id}`)).toEqual([200, 404])
  expect(await seen(`/editor-docs/${id}`)).toEqual([200, 404])
})

it('still finds a rent that was tidied away at the bank, where it has no bill', async () => {
  await rentOut({ einheit: 'Bank', mieter: 'Ida Falk' })
  await receive('Ida Falk;Miete;800,10;')
  const { unmatched } = await landlord.get('/bank')
  const { id } = unmatched.find(({ counterpartyName }: BankTransaction) => counterpartyName === 'Ida Falk')
  // Takes the booking out of the bank's open items; the search for rents must not depend on it
  // being there.
  await landlord.call('POST', `/bank/transactions/${id}/ignore`)
  const { items }: { items: RentSuggestion[] } = await landlord.get('/vermieter/miete/vorschlaege')
  expect(items.map(({ mieter }) => mieter)).toContain('Ida Falk')
})

it('leaves a flat in its house, however its new contract spells it', async () => {
  const { id } = await rentOut({ einheit: 'Dach links', mieter: 'Tom Alt' })
  await send('DELETE', `/vertraege/${id}`)
  // House and flat differ from the first contract in capitals only. The unit found by the new id
  // must still have the old spelling, so no second flat came into being.
  const { unitId } = await rentOut({ objekt: 'bachgasse 5', einheit: 'dach links', mieter: 'Tom Neu' })
  const { items }: { items: HvUnit[] } = await landlord.get('/hv/units')
  expect(items.find((unit) => unit.id === unitId)).toMatchObject({
    objekt: 'Bachgasse 5',
    einheit: 'Dach links',
  })
})

it('moves the deadlines in the calendar with the end of a tenancy, and drops them with it', async () => {
  const contract = await rentOut({ einheit: 'Umzug', ende: addDays(todayIso(), 60) })
  const path = `/vertraege/${contract.id}`
  const due = async () => {
    const all: Deadline[] = await landlord.get('/deadlines')
    // Picks the deadline for the end of the tenancy by its title, so the one for the handover does
    // not count here.
    return all.flatMap(({ title, dueDate }) => (title.startsWith('Mietende: Umzug') ? dueDate : []))
  }
  await send('POST', `${path}/fristen`, { keys: ['mietende', 'uebergabe'] })
  // First moves the end from 60 to 30 days ahead, then takes it away; one deadline must follow and
  // then none be left.
  for (const ende of [addDays(todayIso(), 30), null]) {
    await send('PUT', path, { ...contract, ende })
    expect(await due()).toEqual(ende ? [ende] : [])
  }
})

it('offers no rent whose direct debit came back', async () => {
  await rentOut({ einheit: 'Lastschrift', mieter: 'Selma Arslan' })
  const offered = async () =>
    (await landlord.get('/vermieter/miete/vorschlaege')).items.filter(
      ({ mieter }: RentSuggestion) => mieter === 'Selma Arslan',
    ).length
  await receive('Selma Arslan;Einzug Miete;800,10;')
  // Makes sure that the rent was offered at first; otherwise the 0 after the returned debit would
  // prove nothing.
  expect(await offered()).toBe(1)
  await receive('Selma Arslan;Ruecklastschrift;-800,10;')
  expect(await offered()).toBe(0)
})

it('tells the garage of a tenant from the flat by its rent, and asks where that fits neither', async () => {
  const tenant = { mieter: 'Hanna Brinkmann', mieterIban: 'DE02120300000000202051' }
  // Both contracts have the same tenant and IBAN, so only the amount can tell them apart: 800.10
  // for the flat, 60 for the garage.
  await rentOut({ ...tenant, einheit: 'Wohnung' })
  await rentOut({ ...tenant, einheit: 'Garage', kaltmiete: 60, vorauszahlung: 0 })
  const from = (euros: string) => `Hanna Brinkmann;Miete;${euros};${tenant.mieterIban}`
  await receive(from('60,00'), from('860,10'))

  const { items }: { items: RentSuggestion[] } = await landlord.get('/vermieter/miete/vorschlaege')
  const found = items.filter(({ mieter }) => mieter === tenant.mieter)
  const confidenceOf = (euros: number) => found.find(({ amount }) => amount === euros)!.confidence
  expect(found.find(({ amount }) => amount === 60)!.einheit).toBe('Garage')
  expect(confidenceOf(60)).toBeGreaterThanOrEqual(0.8)
  // 860.10 is the sum of both rents and equals neither, so it stays below the line and is left to
  // the landlord.
  expect(confidenceOf(860.1)).toBeLessThan(0.8)
})

it('finds, unticked, the rents that a tenant pays at once: they were reminded of them', async () => {
  const { id } = await rentOut({ einheit: 'Zwei', mieter: 'Ilka Storm' })
  // 1600.20 is twice 800.10, and the name comes with the surname first.
  await receive('Storm, Ilka;Mieten Dezember und Januar;1600,20;')
  const { items }: { items: RentSuggestion[] } = await landlord.get('/vermieter/miete/vorschlaege')
  const found = items.find(({ mieter }) => mieter === 'Ilka Storm')!
  expect(found.confidence).toBeLessThan(0.8)
  await send('POST', '/miete/bestaetigen', { ids: [found.id] })
  // Drops the months without a payment, so the test asks for two full rents but not for which of
  // the three months.
  const paid = (await accountOf(id)).stand.map(({ istCents }) => istCents).filter(Boolean)
  expect(paid).toEqual([80_010, 80_010])
})

it('finds what a tenant pays at once for a flat and a garage, and counts it for both', async () => {
  // Both contracts start this month, so each account has a single month and the 860.10 can only be
  // 60.00 + 800.10.
  const tenant = { mieter: 'Ivan Petrović', beginn: monthsAgo(0) }
  const garage = await rentOut({ ...tenant, einheit: 'Garage 2', kaltmiete: 60, vorauszahlung: 0 })
  const flat = await rentOut({ ...tenant, einheit: '2. OG' })
  // The statement turns the name round and has c for ć; both must still match.
  await receive('Petrovic Ivan;Wohnung + Garage;860,10;')
  const { items }: { items: RentSuggestion[] } = await landlord.get('/vermieter/miete/vorschlaege')
  const found = items.find(({ mieter }) => mieter === tenant.mieter)!
  expect(found.confidence).toBeLessThan(0.8)
  await send('POST', '/miete/bestaetigen', { ids: [found.id] })
  // An array in toMatchObject must have the same length too, so this also checks that there is
  // just one month.
  for (const { id } of [garage, flat]) expect((await accountOf(id)).stand).toMatchObject([{ offenCents: 0 }])
})

it('ends no contract because a list writes its tenant’s name another way, and another day of moving in', async () => {
  const flat = { objekt: 'Listenweg 1', einheit: 'EG' }
  const { id } = await rentOut({ ...flat, mieter: 'Jana Berg', beginn: monthsAgo(2) })
  // The same tenant with the surname first and a move-in 14 days later. Taken for somebody new,
  // this row would end the running contract.
  const row = [flat.objekt, flat.einheit, 'Berg, Jana', formatIsoDate(addDays(monthsAgo(2), 14))].join(';')
  const content = `Objekt;Einheit;Mieter;Einzug\n${row}`
  await landlord.call('POST', '/bruecken/hv/import', { format: 'csv', content, apply: true })
  const { items }: { items: RentalContract[] } = await landlord.get('/vermieter/vertraege')
  expect(items.find((one) => one.id === id)).toMatchObject({ ende: null })
})

it('counts two rents of a flat for the flat, also where its tenant has a garage', async () => {
  const tenant = { mieter: 'Milan Dvorak', beginn: monthsAgo(1) }
  const flat = await rentOut({ ...tenant, einheit: '5. OG', mieterIban: 'DE02500105170137075030' })
  await rentOut({ ...tenant, einheit: 'Garage 5', kaltmiete: 60, vorauszahlung: 0 })
  // 1600.20 is two rents of the flat; flat and garage for two months would be 1720.20. With the
  // garage left out, both months of the flat come out at zero.
  await receive('Milan Dvorak;Miete Wohnung;1600,20;DE02500105170137075030')
  const { items }: { items: RentSuggestion[] } = await landlord.get('/vermieter/miete/vorschlaege')
  const found = items.find(({ mieter }) => mieter === tenant.mieter)!
  await send('POST', '/miete/bestaetigen', { ids: [found.id] })
  expect((await accountOf(flat.id)).stand.map(({ offenCents }) => offenCents)).toEqual([0, 0])
})

it('leaves what is too much with its tenant where a namesake lives in the house', async () => {
  const rent = { mieter: 'Familie Yilmaz', beginn: monthsAgo(0) }
  // Two tenants with the same name in one house, told apart by their IBAN alone.
  const payer = await rentOut({ ...rent, einheit: '3. OG', mieterIban: 'DE02700100800030876808' })
  const namesake = await rentOut({ ...rent, einheit: '4. OG', mieterIban: 'DE02370502990000684712' })
  await receive('Familie Yilmaz;Miete;1600,20;DE02700100800030876808')
  const { items }: { items: RentSuggestion[] } = await landlord.get('/vermieter/miete/vorschlaege')
  const found = items.find(({ mieter }) => mieter === rent.mieter)!
  await send('POST', '/miete/bestaetigen', { ids: [found.id] })
  // Of the 1600.20 one rent is used and 800.10 stays as credit, hence the negative sum. The
  // namesake still owes the full month.
  expect((await accountOf(payer.id)).stand).toMatchObject([{ offenCents: -80_010 }])
  expect((await accountOf(namesake.id)).stand).toMatchObject([{ offenCents: 80_010 }])
})

it('finds, unticked, what others pay for a tenant, but not for the tenant who is only called alike', async () => {
  // These names share just a part with the others: Marie with Lisa-Marie, and Familie with the
  // Familie Krahl in a purpose below.
  await rentOut({ einheit: 'Vorname', mieter: 'Marie Kolb' })
  await rentOut({ einheit: 'Amt', mieter: 'Lisa-Marie Hofmann' })
  await rentOut({ einheit: 'Familie', mieter: 'Familie Perović' })
  // Only the first booking has the tenant's full name in its purpose. The second shares the word
  // Familie, the third a surname on an invoice, and neither is enough.
  await receive(
    'Jobcenter Lauffen;BG 4711 Hofmann Lisa-Marie KdU 02.2027;450,00;',
    'Inge Krahl;Miete Familie Krahl;450,00;',
    'Inge Krahl;Rechnung 17 Hofmann;450,00;',
  )
  const { items }: { items: RentSuggestion[] } = await landlord.get('/vermieter/miete/vorschlaege')
  const found = items.filter(({ amount }) => amount === 450)
  // The array must match in length, so the other two bookings of 450 are proved to be left out.
  // zahler keeps who really paid.
  expect(found).toMatchObject([{ mieter: 'Lisa-Marie Hofmann', zahler: 'Jobcenter Lauffen' }])
  expect(found[0]!.confidence).toBeLessThan(0.8)
})

it('finds the rent that is paid after a reminder, but takes no running costs for one', async () => {
  const tenant = { mieter: 'Ole Voss', mieterIban: 'DE88100900001234567892' }
  await rentOut({ ...tenant, einheit: 'Erinnert' })
  const from = (purpose: string, euros: string) => `Ole Voss;${purpose};${euros};${tenant.mieterIban}`
  // All five come from the tenant's IBAN, so the purpose decides. Nachzahlung alone rules nothing
  // out, but with Nebenkosten the booking is no rent, even if Miete stands there as well.
  await receive(
    from('Nachzahlung Miete', '800,10'),
    from('Mietnachzahlung', '700,00'),
    from('Miete Februar Nachzahlung', '600,00'),
    from('Nachzahlung Nebenkosten', '120,00'),
    from('Miete, Nachzahlung Nebenkosten', '130,00'),
  )
  const { items }: { items: RentSuggestion[] } = await landlord.get('/vermieter/miete/vorschlaege')
  const found = items.filter(({ mieter }) => mieter === tenant.mieter)
  // sort without a function compares as text, which gives the right order for these three amounts.
  expect(found.map(({ amount }) => amount).sort()).toEqual([600, 700, 800.1])
})

it('counts a part of a rent for the oldest month that is open', async () => {
  const tenant = { mieter: 'Ida Moll', mieterIban: 'DE02500105170137075030' }
  await rentOut({ ...tenant, einheit: 'Teil' })
  // 200.00 is less than one rent and the purpose names no month, while three months are open.
  await receive(`Ida Moll;Miete Rest;200,00;${tenant.mieterIban}`)
  const { items }: { items: RentSuggestion[] } = await landlord.get('/vermieter/miete/vorschlaege')
  expect(items.find(({ mieter }) => mieter === tenant.mieter)!.month).toBe(monthsAgo(2).slice(0, 7))
})

it('takes the day of an old contract for no month of rent, and asks for no rent from before its entry', async () => {
  const tenant = { mieter: 'Emil Kranz', mieterIban: 'DE02300209000106531065' }
  const { id } = await rentOut({ ...tenant, einheit: 'Alt', beginn: '2022-04-01' })
  // The date in the purpose is the start of the contract and must not be read as the month paid
  // for.
  await receive(`Emil Kranz;Miete laut Vertrag vom 01.04.2022;800,10;${tenant.mieterIban}`)
  const { items }: { items: RentSuggestion[] } = await landlord.get('/vermieter/miete/vorschlaege')
  expect(items.find(({ mieter }) => mieter === tenant.mieter)!.month).toBe(thisMonth)

  await send('POST', `/vertraege/${id}/zahlung`, { month: '2023-05', amount: 800.1 })
  // A month from before the entry appears once something is booked for it, yet the months between
  // stay out.
  expect((await accountOf(id)).stand.map(({ month }) => month)).toEqual(['2023-05', thisMonth])
  await send('POST', `/vertraege/${id}/zahlung`, { month: '2023-05', amount: -800.1 })
  // Payments of 800.10 and -800.10 cancel out, and the month disappears again instead of staying
  // as owed.
  expect((await accountOf(id)).stand.map(({ month }) => month)).toEqual([thisMonth])
})

it('counts the advances of two rents that were paid at once, and those of the contract as long as none is booked', async () => {
  // A house of its own, so this flat is the only one to share the costs and bears all 500.00.
  const { id } = await rentOut({ objekt: 'Bachgasse 7', flaeche: 50 })
  const account = () =>
    send('POST', '/nebenkosten/entwurf', {
      ...{ objekt: 'Bachgasse 7', from: monthsAgo(2), to: addDays(monthsAgo(-1), -1) },
      kosten: [{ kostenart: 'Grundsteuer', totalCents: 50_000, key: 'wohnflaeche' }],
    })
  // Nothing is booked yet, so the advances come from the contract: 3 * 100.00 = 300.00, with a
  // remark that payments are missing.
  expect(await account()).toMatchObject({
    abrechnungen: [{ vorausQuelle: 'vertrag', vorausCents: 30_000 }],
    pruefen: expect.stringContaining('Nicht jede Miete ist gebucht'),
  })
  // 1600.20 booked on the oldest month covers two rents and so two advances of 100.00. The 30.05
  // for this month counts in full as an advance, which makes 230.05.
  for (const [months, amount] of [
    [2, 1600.2],
    [0, 30.05],
  ] as const)
    await send('POST', `/vertraege/${id}/zahlung`, { month: monthsAgo(months).slice(0, 7), amount })
  // 500.00 - 230.05 leaves 269.95 to pay.
  expect(await account()).toMatchObject({
    abrechnungen: [{ vorausQuelle: 'gezahlt', vorausCents: 23_005, saldoCents: 26_995 }],
    pruefen: expect.stringContaining('fordere sie nicht auch als Rückstand'),
  })
})

it('takes an ended contract off the list, but neither its open rent nor the tax year', async () => {
  const tenant = { mieter: 'Paula Ende', mieterIban: 'DE02600501010002034304' }
  const { id } = await rentOut({ ...tenant, einheit: 'Ende' })
  const year = thisMonth.slice(0, 4)
  // Other tests book income in the same year, so only the difference before and after is compared.
  const income = async () => (await landlord.get(`/vermieter/steuer/anlage-v?jahr=${year}`)).einnahmenCents
  const before = await income()
  await send('POST', `/vertraege/${id}/zahlung`, { month: thisMonth, amount: 12.34 })
  const flat = (await landlord.get('/hv/units')).items.find(({ einheit }: HvUnit) => einheit === 'Ende')
  const takeOut = async () => (await landlord.call('DELETE', `/hv/units/${flat.id}`)).status
  // A flat with a running contract cannot be removed: 409 until that contract is ended.
  expect(await takeOut()).toBe(409)
  await send('DELETE', `/vertraege/${id}`)
  const { items }: { items: RentalContract[] } = await landlord.get('/vermieter/vertraege')
  expect(items.map((contract) => contract.id)).not.toContain(id)
  // The 12.34 booked before the contract ended must still count for the year.
  expect(await income()).toBe(before + 1234)

  const late = [monthsAgo(2), monthsAgo(1)].map((day) => ({ month: day.slice(0, 7) }))
  // Only the first two months are compared, as this month joins them once it is overdue.
  expect((await openRent(id)).monate.slice(0, 2)).toEqual(late)
  await receive(`Paula Ende;Miete;800,10;${tenant.mieterIban}`)
  const { items: found }: { items: RentSuggestion[] } = await landlord.get('/vermieter/miete/vorschlaege')
  expect(found.map(({ mieter }) => mieter)).toContain(tenant.mieter)
  // Pays a full rent for each month in the account, after which the contract must be gone from the
  // open rents.
  for (const { month } of (await accountOf(id)).stand)
    await send('POST', `/vertraege/${id}/zahlung`, { month, amount: 800.1 })
  expect(await openRent(id)).toBeUndefined()
})

// Both changes end the tenancy with the month two months ago: once by a last day entered for it,
// once by a new tenant who moves in on the first of last month.
it.each([
  ['whose last day is entered', { auszug: addDays(monthsAgo(1), -1) }],
  ['whom another one follows', { mieter: 'Neu Hier', einzug: monthsAgo(1) }],
])('asks a tenant %s in the list of flats for no further rent', async (how, change) => {
  // The case's own text names the flat, so the two cases do not meet in one.
  const { id, unitId } = await rentOut({ einheit: how })
  const { items } = await landlord.get('/hv/units')
  const unit = items.find((one: { id: string }) => one.id === unitId)
  const owed = async () => (await accountOf(id)).stand.map(({ sollCents }) => sollCents)
  await landlord.call('PUT', `/hv/units/${unitId}`, { ...unit, ...change })
  expect(await owed()).toEqual([80_010])
  // Now the new name comes without a last day. The end known from the first change must hold, so
  // still one month is owed.
  await landlord.call('PUT', `/hv/units/${unitId}`, { ...unit, mieter: 'Neu Hier', auszug: null })
  expect(await owed()).toEqual([80_010])
})

it('goes on asking a tenant who moved in late and has another name now', async () => {
  const { id, unitId } = await rentOut({ einheit: 'Hochzeit' })
  const { items } = await landlord.get('/hv/units')
  // Moves in on the 10th although the contract starts on the 1st; a later move-in alone must not
  // look like a new tenant.
  const unit = { ...items.find((one: { id: string }) => one.id === unitId), einzug: addDays(monthsAgo(2), 9) }
  const { offen } = await openRent(id)
  // The first round changes the date only, the second the name as well, so the server sees the
  // rename as a change of its own.
  for (const mieter of [unit.mieter, 'Olga Berg'])
    await landlord.call('PUT', `/hv/units/${unitId}`, { ...unit, mieter })
  expect((await openRent(id)).offen).toBe(offen)
})

it('is closed to members', async () => {
  const member = await archiveOf(server, 'staff')
  // Uses call, because the refusal is in the status and send would drop it.
  expect((await member.call('GET', '/vermieter/vertraege')).status).toBe(403)
})

/**
 * The base of the cases below: the year of rest is long over and the wish of 1000 exceeds the cap
 * of 960. as const keeps 20 a literal, as the type of the percentage asks for.
 */
const increase = {
  ...{ aktuelle: 800, wunsch: 1000, vergleichsmiete: null, kappungProzent: 20 as const },
  ...{ seit: '2024-01-01', zugang: '2026-01-31' },
}
// Each case changes one field. 700.50 three years ago caps at 840.60; 850.40 as the usual rent
// lies below the cap of 960 and wins. A start on 2025-02-01 makes arrival on 2026-01-31 one day
// too early, and a usual rent of 800 equals the present one.
it.each([
  ['the limit of three years', {}, { zulaessig: true, vorschlagCents: 96_000, wirksamAb: '2026-04-01' }],
  ['a lower rent three years ago', { vor3Jahren: 700.5 }, { zulaessig: true, vorschlagCents: 84_060 }],
  ['what is usual in the place', { vergleichsmiete: 850.4 }, { zulaessig: true, vorschlagCents: 85_040 }],
  ['a year of rest', { seit: addDays('2025-01-31', 1) }, { zulaessig: false }],
  ['no room left', { vergleichsmiete: 800 }, { zulaessig: false }],
])('keeps a rent increase within %s', (_rule, change, expected) => {
  expect(checkRentIncrease({ ...increase, ...change })).toMatchObject(expected)
})

it('follows the index to the cent, and allows three rents as a deposit', () => {
  const question = {
    aktuelle: 700,
    altIndex: 117.4,
    neuIndex: 121.2,
    seit: '2025-11-15',
    zugang: '2026-01-10',
  }
  // 700 * 121.2 / 117.4 is 722.66 rounded. The year since 2025-11-15 ends in mid-November, so the
  // next first of a month counts, and it is later than the 2026-03-01 that follows from the
  // letter.
  expect(checkIndexRent(question)).toMatchObject({ neueMieteCents: 72_266, wirksamAb: '2026-12-01' })
  // With an unchanged index the rent stays at 700, and a sum that is not higher is no increase.
  expect(checkIndexRent({ ...question, neuIndex: 117.4 }).zulaessig).toBe(false)
  // 3 * 612.55 is 1837.65: the limit itself is allowed, and one cent more is not.
  expect(checkDeposit(612.55, 1837.65)).toMatchObject({ ok: true, maxCents: 183_765, rateCents: 61_255 })
  expect(checkDeposit(612.55, 1837.66).ok).toBe(false)
})
