/*
 * Checks, through calls to a running test server, where papers are filed and which deadlines,
 * links and tags follow from it. The tests share one server and one archive and run in order, so
 * what one leaves behind is what the next one finds. Several of them therefore put a paper back at
 * their end, or compare with a count taken at their start. Most steps change something through a
 * call and then read the paper again, since the effect often shows at another paper or folder.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { DocumentDetail, DocumentSummary } from '@vandrel/shared/wire/documents'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
beforeAll(async () => {
  server = await startTestServer()
  owner = await archiveOf(server, 'owner')
})
afterAll(() => server.stop())

/**
 * Hands back the whole response without checking it, so a test can also expect a refusal such as
 * 422 or 409.
 */
const saveFields = (id: string, values: object) => owner.call('PATCH', `/documents/${id}/fields`, values)

it('settles the deadlines of a paid invoice, and opens them again', async () => {
  const title = 'Beschlagzentrum Vogt 4410'
  const { id } = await owner.paper(title)
  // Taken before the change, so that the test holds however many unpaid bills the archive starts
  // with.
  const unpaid = (await owner.folder('Unbezahlt')).count
  const states = async () => [
    (await owner.paper(title)).deadlines.map(({ status }) => status),
    (await owner.folder('Unbezahlt')).count,
  ]

  expect((await saveFields(id, { paid: true })).body.values.paid).toMatchObject({ value: true, text: 'Ja' })
  expect(await states()).toEqual([['done', 'done'], unpaid - 1])
  // Besides testing the way back, this leaves the invoice unpaid for the later tests that look it
  // up by the same title.
  await saveFields(id, { paid: false })
  expect(await states()).toEqual([['open', 'open'], unpaid])
})

it('counts a bill as paid from its stamp “Bezahlt” until the last one is taken off', async () => {
  const { id } = await owner.paper('Beschlagzentrum Vogt 4410')
  const states = async () => {
    const { tags, deadlines } = await owner.get(`/documents/${id}`)
    return [tags.includes('bezahlt'), deadlines[0].status]
  }
  const stamp = async () => (await owner.call('POST', `/documents/${id}/stamps`, { kind: 'paid' })).body.id
  const remove = (stampId: string) => owner.call('DELETE', `/documents/${id}/stamps/${stampId}`)
  // The two calls run one after the other and give two separate stamps. Taking off the first must
  // change nothing as long as the second is there.
  const [first, second] = [await stamp(), await stamp()]
  await remove(first)
  expect(await states()).toEqual([true, 'done'])
  await remove(second)
  expect(await states()).toEqual([false, 'open'])

  // Here the payment is typed before the stamp is set, so removing the stamp must not take the
  // typed answer along.
  await saveFields(id, { paid: true })
  await remove(await stamp())
  expect(await states()).toEqual([true, 'done']) // somebody had said so before
  // Puts the invoice back to unpaid, because the typed value would otherwise outlive this test.
  await saveFields(id, { paid: false })
})

it('takes a paper out of the inbox that somebody calls a payslip', async () => {
  const member = await archiveOf(server, 'member')
  // The text doesn't call itself a payslip, so the upload stays in the inbox until somebody sets
  // the type.
  const { id, folder } = await owner.upload('Mitteilung Dezember 2026\nBezüge 3.500,00\nAuszahlung 2.350,10')
  expect(folder?.name).toBe('Eingang')
  const { body } = await owner.call('PATCH', `/documents/${id}`, { docType: 'lohnabrechnung' })
  expect(body).toMatchObject({ folder: { name: 'Personal' }, dataClass: 'personnel' })
  // A member gets 404, as if the paper didn't exist, once it lies among the personnel papers.
  expect((await member.call('GET', `/documents/${id}`)).status).toBe(404)
})

it('asks nobody to pay a credit note, or an invoice over less than nothing', async () => {
  const { id } = await owner.paper('Lackwerk Süd 77120')
  // Takes a request that is already under way and waits for it before reading, so the deadlines
  // belong to the state after the change.
  const isOwed = async (change: Promise<unknown>) => {
    await change
    return (await owner.get(`/documents/${id}`)).deadlines.length > 0
  }
  const setType = (docType: string) => owner.call('PATCH', `/documents/${id}`, { docType })
  expect(await isOwed(setType('gutschrift'))).toBe(false)
  expect(await isOwed(setType('rechnung'))).toBe(true)
  // The type is an invoice again by now, so the missing deadline can only come from the negative
  // amount.
  expect(await isOwed(saveFields(id, { amount: -120.45 }))).toBe(false)
})

it('corrects the fact behind an edited cell, with the amount and deadline that follow from it', async () => {
  const { id } = await owner.paper('Lackwerk Süd 77120')
  // This is the paper that the test before left with an amount of -120.45. Typing both values
  // again gives it a deadline once more.
  const { values } = (await saveFields(id, { amount: 1234.5, due_date: '2031-02-03' })).body
  expect(values.amount).toMatchObject({ value: 1234.5, source: 'user' })
  expect(await owner.paper('Lackwerk Süd 77120')).toMatchObject({
    amountGross: 1234.5,
    deadlines: [{ dueDate: '2031-02-03', amount: 1234.5 }],
  })

  // One unreadable value refuses the whole request: the amount of 1 beside it is valid, but the
  // 1234.5 from before stays.
  expect((await saveFields(id, { amount: 1, due_date: 'bald' })).status).toBe(422)
  expect((await owner.paper('Lackwerk Süd 77120')).amountGross).toBe(1234.5)

  // Clearing the date takes the deadline away altogether, and typing a new one afterwards has to
  // bring it back.
  expect((await saveFields(id, { due_date: null })).body.values.due_date.value).toBeNull()
  expect((await owner.paper('Lackwerk Süd 77120')).deadlines).toEqual([])
  await saveFields(id, { due_date: '2031-02-04' })
  expect((await owner.paper('Lackwerk Süd 77120')).deadlines).toMatchObject([{ dueDate: '2031-02-04' }])
})

it('lets a sender, an amount and a deadline follow from what is typed off a photo, until it is cleared', async () => {
  // The upload yields no facts, so the sender, amount and deadline below can come from nothing but
  // the typed values.
  const { id, facts } = await owner.upload('Foto')
  expect(facts).toEqual([])
  await owner.move([id], 'Rechnungen')
  await saveFields(id, { sender: 'Holz Meier', amount: 1234.5, due_date: '2031-02-03' })
  const typed = { sender: { name: 'Holz Meier' }, amountGross: 1234.5 }
  const deadlines = [{ kind: 'payment', dueDate: '2031-02-03', amount: 1234.5 }]
  expect(await owner.get(`/documents/${id}`)).toMatchObject({ ...typed, deadlines })

  // Clearing one cell takes back only what followed from it: the deadline goes, while the sender
  // and the amount stay.
  await saveFields(id, { due_date: null })
  expect(await owner.get(`/documents/${id}`)).toMatchObject({ ...typed, deadlines: [] })
})

it('reminds of the next day to cancel a contract by, once the last has been ticked off', async () => {
  const { id } = await owner.upload('Wartungsvertrag Absaugung')
  await owner.move([id], 'Verträge')
  const cancelBy = async (cancellation_deadline: string) => {
    await saveFields(id, { cancellation_deadline })
    return (await owner.get(`/documents/${id}`)).deadlines
  }
  // The tick set on 15 January 2031 survives a correction to the day before, since that is still
  // the same deadline. The date a year later is a new one and starts open.
  const [first] = await cancelBy('2031-01-15')
  await owner.call('PATCH', `/deadlines/${first.id}`, { status: 'done' })
  expect(await cancelBy('2031-01-14')).toMatchObject([{ dueDate: '2031-01-14', status: 'done' }])
  expect(await cancelBy('2032-01-15')).toMatchObject([{ dueDate: '2032-01-15', status: 'open' }])
})

it('marks a bill as paid whose payment is ticked off among the deadlines', async () => {
  const { id, deadlines } = await owner.paper('Beschlagzentrum Vogt 4410')
  // The `!` rests on the invoice having a payment deadline, so the tests before must have left it
  // unpaid and not voided.
  const payment = deadlines.find(({ kind }) => kind === 'payment')!
  const isPaidAfter = async (status: string) => {
    await owner.call('PATCH', `/deadlines/${payment.id}`, { status })
    const after: DocumentDetail = await owner.get(`/documents/${id}`)
    return [after.tags.includes('bezahlt'), ...after.deadlines.map((one) => one.status)]
  }
  // The invoice has two deadlines. Ticking off the payment settles the other as well and sets the
  // tag, and opening it again undoes both.
  expect(await isPaidAfter('done')).toEqual([true, 'done', 'done'])
  expect(await isPaidAfter('open')).toEqual([false, 'open', 'open'])
})

it('takes back the deadline of a day that was only typed, and keeps one that the paper names', async () => {
  // Moves the paper on each call, also when it already lies there, so the second call for the same
  // paper relies on a repeated move doing no harm.
  const deadlinesWith = async (id: string, objection_deadline: string | null) => {
    await owner.move([id], 'Finanzamt')
    await saveFields(id, { objection_deadline })
    return (await owner.get(`/documents/${id}`)).deadlines
  }
  const { id } = await owner.upload('Schreiben ohne Frist')
  expect(await deadlinesWith(id, '2031-01-25')).toMatchObject([{ kind: 'objection', dueDate: '2031-01-25' }])
  expect(await deadlinesWith(id, null)).toEqual([])

  // This notice names its own last day, 5 February 2031. Clearing the cell therefore leaves that
  // deadline standing, whereas the letter above had nothing but the typed day to lose.
  const notice = await owner.upload('Finanzamt\nBescheid vom 05.01.2031\nEinspruch bis 05.02.2031')
  expect(await deadlinesWith(notice.id, null)).toMatchObject([{ dueDate: '2031-02-05' }])
})

it('asks nobody to pay early for a discount on a bill that is debited', async () => {
  // Both bills have the same text except for the last line, so a difference in the deadlines comes
  // from that line. Sorting the kinds keeps the order of the deadlines out of the comparison.
  const kindsWith = async (line: string) => {
    const bill = 'Telefon Süd GmbH\nRechnung\nDatum: 21.12.2030\nGesamtbetrag 59,44 €'
    const terms = 'Zahlbar innerhalb von 10 Tagen mit 2 % Skonto oder 30 Tagen netto.'
    return (await owner.upload(`${bill}\n${terms}\n${line}`)).deadlines.map(({ kind }) => kind).sort()
  }
  expect(await kindsWith('Bitte überweisen Sie.')).toEqual(['payment', 'skonto'])
  expect(await kindsWith('Den Betrag ziehen wir per SEPA-Lastschrift ein.')).toEqual(['payment'])
})

/**
 * Numbers the bills across the rows of the table. With one shared number they would count as
 * repeats of the same bill, which changes the title or drops the deadline.
 */
let billsOfPhone = 0
// Each row pairs the expected wording with the line that decides it. A debit counts when the bill
// states it as a fact for this very amount. It stays a bill to pay where the debit hangs on a
// condition such as an existing mandate, is one of two ways to pay, or concerns instalments or
// future bills.
it.each([
  ['Wird abgebucht', 'Der Betrag wird am 05.01.2031 von Ihrem Konto\nper SEPA-Lastschrift eingezogen.'],
  ['Wird abgebucht', 'Wir buchen ab. Die Beiträge werden am 05.01.2031 abgebucht.'],
  ['Wird abgebucht', 'Da Sie uns ein Mandat erteilt haben, wird der Betrag abgebucht.'],
  ['Wird abgebucht', 'Der Betrag wird nicht vor dem 05.01.2031 von Ihrem Konto abgebucht.'],
  ['Wird abgebucht', 'Bitte überweisen Sie nicht, der Betrag wird abgebucht.'],
  [
    'Wird abgebucht',
    'Haben Sie Fragen? Telefon 0800 330 1000\nDen Betrag ziehen wir per SEPA-Lastschrift ein.',
  ],
  ['Wird abgebucht', 'Zahlungsart: SEPA-Lastschrift'],
  ['Bezahlen', 'Zahlungsart: Lastschrift oder Überweisung'],
  ['Bezahlen', 'Liegt uns ein Mandat vor, wird der Betrag abgebucht.'],
  ['Bezahlen', 'Wurde uns ein SEPA-Mandat erteilt, wird der Betrag abgebucht.'],
  ['Bezahlen', 'Der Abschlag wird ab Februar abgebucht. Die Rechnung überweisen Sie bitte.'],
  ['Bezahlen', 'Der Betrag wird von Ihrem Konto abgebucht, sofern uns ein Mandat vorliegt.'],
  ['Bezahlen', 'Diese Rechnung wird elektronisch erstellt.\nBei erteiltem Mandat wird der Betrag abgebucht.'],
  ['Bezahlen', 'Bitte überweisen Sie. Künftige Rechnungen werden von Ihrem Konto abgebucht.'],
  ['Bezahlen', 'Kunden mit Lastschriftmandat: Der Betrag wird von Ihrem Konto eingezogen.'],
  ['Bezahlen', 'Bei Vorliegen eines gültigen SEPA-Lastschriftmandats wird der Betrag abgebucht.'],
  ['Bezahlen', 'Sollten Sie uns ein Mandat erteilt haben, wird der Betrag abgebucht.'],
  ['Bezahlen', 'Besteht ein SEPA-Mandat, wird der Betrag von Ihrem Konto eingezogen.'],
  ['Bezahlen', 'Wird die Rechnung nicht bezahlt, schalten wir den Anschluss ab.'],
])('says „%s“ on a bill with: %s', async (what, line) => {
  const number = `TS-${++billsOfPhone}`
  const bill = `Telefon Süd GmbH\nRechnung Nr. ${number}\nDatum: 21.12.2030\nGesamtbetrag 59,44 €\nFällig am 05.01.2031.`
  const { deadlines } = await owner.upload(`${bill}\n${line}`)
  // Matching against an array also fixes its length, so a second deadline on the bill would fail
  // the row. The first row expects `Wird abgebucht: Telefon Süd GmbH TS-1`.
  expect(deadlines).toMatchObject([{ title: `${what}: Telefon Süd GmbH ${number}` }])
})

it('counts no cancellation among the unpaid', async () => {
  const unpaid = async () => (await owner.folder('Unbezahlt')).count
  // The bills of the tests before may still be unpaid, so only the rise is compared: the invoice
  // adds one and the cancellation none.
  const before = await unpaid()
  const head = 'Telefon Süd GmbH\nDatum: 21.12.2030'
  await owner.upload(`${head}\nRechnung Nr. SN-1\nGesamtbetrag 59,44 €`)
  await owner.upload(`${head}\nStornorechnung Nr. SN-2\nGesamtbetrag -59,44 €`)
  expect(await unpaid()).toBe(before + 1)
})

it('says at a bill that its sender has sent a credit note or a cancellation which names it', async () => {
  const head = 'Telefon Süd GmbH\nDatum: 21.12.2030\nGesamtbetrag 59,44 €'
  const bill = async (number: string) =>
    (await owner.upload(`${head}\nRechnung Nr. ${number}\nFällig am 05.01.2031.`)).id
  // Two bills exist before the credit note arrives and two come after it. They have the same
  // sender, date and amount, so only the number named in the note can tell which bill it belongs
  // to.
  const ids = [await bill('CR-1001'), await bill('CR-1002')]
  await owner.upload(`Gutschrift Nr. GS-7\n${head}\nzu unserer Rechnung CR-1001`)
  ids.push(await bill('CR-1003'), await bill('CR-1004'))
  // `replace` with a string changes the first match only, and in `head` that is the amount: 59,44
  // becomes -59,44.
  await owner.upload(`Stornorechnung Nr. ST-8\n${head.replace('59', '-59')}\nzu unserer Rechnung CR-1004`)
  // The requests only read, so they may run side by side, and `Promise.all` keeps the results in
  // the order of `ids`.
  const titles = ids.map(async (id) => (await owner.get(`/documents/${id}`)).deadlines[0].title)
  expect(await Promise.all(titles)).toEqual([
    'Bezahlen (Gutschrift liegt vor): Telefon Süd GmbH CR-1001',
    'Bezahlen: Telefon Süd GmbH CR-1002',
    'Bezahlen: Telefon Süd GmbH CR-1003',
    'Bezahlen (Storno liegt vor): Telefon Süd GmbH CR-1004',
  ])
})

it('asks no more for a paid bill, nor hides its credit note, where the reminder names it in passing', async () => {
  const head = 'Baumschule Lorenz GmbH\nDatum: 18.12.2030'
  const bill = await owner.upload(
    `${head}\nRechnung Nr. 30-4471\nGesamtbetrag 1.668,13 €\nFällig am 17.01.2031.`,
  )
  // The reminder names the bill's number inside a sentence and has no number line of its own, and
  // it must still be tied to that bill.
  const { id } = await owner.upload(
    `${head}\nZahlungserinnerung\nUnsere Rechnung 30-4471 ist noch offen.\nZu zahlen 1.668,13 €\nZahlbar bis 12.01.2031`,
  )
  // The credit note names the bill, not the reminder, yet the reminder's deadline has to mention
  // it.
  await owner.upload(`Gutschrift Nr. GS-9\n${head}\nzu Rechnung 30-4471\nGesamtbetrag 192,39 €`)
  const asked = async () => (await owner.get(`/documents/${id}`)).deadlines
  expect(await asked()).toMatchObject([
    { title: expect.stringMatching(/^Bezahlen \(Gutschrift liegt vor\)/), status: 'open' },
  ])
  // The payment is entered at the bill, and the reminder's own deadline must be done as a result.
  await saveFields(bill.id, { paid: true })
  expect(await asked()).toMatchObject([{ status: 'done' }])
})

it('still asks for what a reminder of two bills names once one of them is paid', async () => {
  const head = 'Gartenbau Ulmer GmbH\nDatum: 18.12.2030'
  const bill = await owner.upload(`${head}\nRechnung Nr. 30-7471\nGesamtbetrag 400,00 €`)
  await owner.upload(`${head}\nRechnung Nr. 30-7472\nGesamtbetrag 600,00 €`)
  const { id } = await owner.upload(
    `${head}\nZahlungserinnerung\nUnsere Rechnungen 30-7471 und 30-7472 sind noch offen.\nZahlbar bis 12.01.2031`,
  )
  // Paying the bill of 400,00 leaves the one of 600,00 owed, so the reminder may not be settled by
  // the first payment among the bills it names.
  await saveFields(bill.id, { paid: true })
  expect((await owner.get(`/documents/${id}`)).deadlines).toMatchObject([{ status: 'open' }])
})

it('asks once for a bill that came by mail and by post, also where the sender isn’t read, or was only typed at one', async () => {
  const text =
    'Schlosserbedarf Onkel Heiner\nRechnung Nr. 2030-118\nDatum: 10.12.2030\nRechnungsbetrag 499,80 €\nZahlbar bis 05.01.2031.'
  const first = await owner.upload(text)
  // The added line makes the two files differ, so they can't be matched by identical content. The
  // uploads run one after the other, which makes the first the one that asks for payment.
  const second = await owner.upload(`${text}\nVielen Dank!`)
  const asked = () =>
    Promise.all([first, second].map(async ({ id }) => (await owner.get(`/documents/${id}`)).deadlines.length))
  expect(await asked()).toEqual([1, 0])
  expect(second.links[0]).toMatchObject({ other: { id: first.id } })
  expect(second.links[0]!.reason).toContain('Zu bezahlen ist sie nur einmal')
  // The two now differ in their sender, because it was typed at one of them only. They must still
  // count as one bill.
  await saveFields(first.id, { sender: 'Onkel Heiner' })
  expect(await asked()).toEqual([1, 0])
})

it('asks for each bill of two sole proprietors who number alike and have the same fee', async () => {
  // Number, date, amount and due day are the same on both bills. What keeps them apart is the name
  // and the IBAN, so the second must neither lose its deadline nor be linked to the first.
  const bill = (name: string, iban: string) =>
    owner.upload(
      `${name}\nRechnung Nr. 12/2030\nDatum: 31.12.2030\nRechnungsbetrag 450,00 €\nZahlbar bis 14.01.2031\nIBAN ${iban}`,
    )
  await bill('Marek Wolny', 'DE02 1203 0000 0000 2020 51')
  const { deadlines, links } = await bill('Sven Aurich', 'DE02 5001 0517 0137 0750 30')
  expect([deadlines.length, links]).toEqual([1, []])
})

it('says at a bill that a later one bears its number, or that the one before is paid, for as long as that counts', async () => {
  const bill = (number: string, day: string, sum: string) =>
    owner.upload(
      `Telefon Süd GmbH\nDatum: ${day}\nGesamtbetrag ${sum} €\nRechnung Nr. ${number}\nFällig am 05.01.2031.`,
    )
  // The bill of the following year is uploaded first, so the order of arrival and the order of the
  // dates differ.
  const nextYears = await bill('CO-1001', '21.12.2031', '59,44')
  const first = await bill('CO-1001', '10.12.2030', '59,44')
  // Uses `corrected` before its declaration further down. That works because the function is first
  // called after that line; an earlier call would throw.
  const titles = () =>
    Promise.all(
      [first, corrected, nextYears].map(
        async ({ id }) => (await owner.get(`/documents/${id}`)).deadlines[0].title,
      ),
    )
  const corrected = await bill('CO-1001', '20.12.2030', '49,44')
  const [asks, warns, isPaidBefore] = [
    'Bezahlen',
    'Bezahlen (Nummer kam noch einmal)',
    'Bezahlen (Nummer schon bezahlt)',
  ].map((what) => `${what}: Telefon Süd GmbH CO-1001`)
  // The bill of 10 December warns because the one of 20 December bears the same number. The
  // corrected one simply asks, and the bill dated a year later neither warns nor causes a warning.
  expect(await titles()).toEqual([warns, asks, asks])
  await saveFields(first.id, { paid: true })
  // Only the corrected bill is looked at here: it now has to say that its number was already paid.
  expect((await titles())[1]).toBe(isPaidBefore)
  await saveFields(first.id, { paid: false })
  expect(await titles()).toEqual([warns, asks, asks])
  // Voiding the corrected bill takes away the reason for the warning, so the first one asks
  // plainly again.
  await owner.call('POST', `/documents/${corrected.id}/void`, { reason: 'Doch nicht' })
  expect((await owner.get(`/documents/${first.id}`)).deadlines).toMatchObject([{ title: asks }])
})

it('says at a reminder, too, that its bill was refused, and at the bill when that was said at its copy', async () => {
  const [head, number] = ['Glaserei Winter GmbH\nDatum: 03.12.2030', 'Rechnungsnummer: GW-7001']
  const text = `${head}\nRechnung\n${number}\nGesamtbetrag: 119,00 €\nZahlbar bis 20.12.2030`
  const bill = await owner.upload(text)
  // The extra line makes this a second file of the same bill, and the approval below is decided
  // here and not at the first one.
  const copy = await owner.upload(`${text}\nPer Post`)
  const member = await server.callerFor('member')
  // The owner asks and the member answers. Each call requests a new approval, so a later decision
  // can replace the refusal.
  const decide = async (actionId: string) => {
    const { body: task } = await owner.call('POST', `/documents/${copy.id}/request-approval`, {})
    await member('POST', `/tasks/${task.id}/action`, { actionId })
  }
  await decide('reject')
  // Arrives after the refusal and demands 124,00 instead of 119,00, so it has to take over a
  // decision that was made before it existed.
  const reminder = await owner.upload(
    `${head}\nMahnung\n${number}\nZu zahlen 124,00 €\nZahlbar bis 10.01.2031`,
  )
  const toDo = () =>
    Promise.all(
      [bill, reminder].map(async ({ id }) => (await owner.get(`/documents/${id}`)).deadlines[0].title),
    )
  const [refused, approved] = ['Bezahlen (Freigabe abgelehnt)', 'Bezahlen'].map(
    (what) => `${what}: Glaserei Winter GmbH GW-7001`,
  )
  expect(await toDo()).toEqual([refused, refused])
  await decide('approve')
  expect(await toDo()).toEqual([approved, approved])
})

it('corrects the document’s own date through the column that shows it', async () => {
  const { id } = await owner.paper('Sägen-Lang 2093')
  // The typed value must reach the property `documentDate` itself and not stay a mere cell of the
  // table.
  await saveFields(id, { doc_date: '2026-01-02' })
  expect((await owner.get(`/documents/${id}`)).documentDate).toBe('2026-01-02')
})

it('keeps what is typed into a new column, whatever its name', async () => {
  const { id } = await owner.paper('Mietvertrag')
  const fields = `/folders/${(await owner.folder('Verträge')).id}/fields`
  // Both labels are chosen to collide: plain objects inherit a property called `constructor`, and
  // `paid` is a field with a meaning of its own. A new column must start out as null in spite of
  // that.
  for (const label of ['Constructor', 'Paid']) {
    const { key } = (await owner.call('POST', fields, { label, type: 'number' })).body
    expect((await owner.get(`/documents/${id}/ablage`)).values[key].value).toBeNull()
    // The number comes back as 1.234, neither rounded to cents nor read as a thousand.
    expect((await saveFields(id, { [key]: 1.234 })).body.values[key].value).toBe(1.234)
  }
})

it('reads a column of the office’s own as another folder reads the one of that name, and moves the deadline', async () => {
  const { body: folder } = await owner.call('POST', '/folders', { name: 'Verträge 2027' })
  const { id } = await owner.paper('Wartungsvertrag Absauganlage')
  // Read before the paper moves, under the key of the folder it lies in, to compare with the new
  // column afterwards.
  const before = (await owner.get(`/documents/${id}/ablage`)).values.cancellation_deadline.value
  await owner.call('POST', `/folders/${folder.id}/documents`, { documentIds: [id] })
  // The new column gets a key of its own, taken from the response. It must find the value by its
  // label, and a date typed under that key must move the deadline too.
  const { body: field } = await owner.call('POST', `/folders/${folder.id}/fields`, {
    label: 'Kündigen bis',
    type: 'date',
  })
  expect((await owner.get(`/documents/${id}/ablage`)).values[field.key].value).toBe(before)

  await saveFields(id, { [field.key]: '2031-02-03' })
  expect((await owner.get(`/documents/${id}`)).deadlines).toMatchObject([{ dueDate: '2031-02-03' }])
})

it('gives a paper to the chosen one of two projects with the same name, and to none by a name that fits both', async () => {
  const { id } = await owner.paper('Lackwerk Süd 77120')
  const name = 'Weidner ./. Autohaus'
  for (const number of ['204/26', '310/26'])
    await owner.call('POST', '/cases', { name, number, kind: 'case' })

  await saveFields(id, { project: `${name} · 310/26` })
  // The bare name fits two projects, so it is refused with 422, and the check after it shows that
  // the project chosen by number stays.
  expect((await saveFields(id, { project: name })).status).toBe(422)
  expect((await owner.get(`/documents/${id}`)).case).toMatchObject({ name, number: '310/26' })

  // A third project of that name without a number makes the bare name exact, so it is accepted now
  // and means this one.
  const { body: unnumbered } = await owner.call('POST', '/cases', { name, kind: 'project' })
  await saveFields(id, { project: name }) // as it is offered beside the others
  expect((await owner.get(`/documents/${id}`)).case.id).toBe(unnumbered.id)
})

it('takes a folder’s project back when a paper leaves it, moved or uploaded there', async () => {
  const { id } = await owner.paper('Brandner 40412')
  await owner.move([id], 'Küche Hofer')
  expect((await owner.paper('Brandner 40412')).case?.name).toBe('Küche Hofer')
  // Leaving the folder restores the project that the paper had before, instead of leaving it with
  // none.
  await owner.move([id], 'Lieferscheine')
  expect((await owner.paper('Brandner 40412')).case?.name).toBe('Praxis Lindner')

  const form = new FormData()
  form.append('folderId', (await owner.folder('Küche Hofer')).id)
  form.append('file', new File(['Für die Werkstatt'], 'notiz.txt', { type: 'text/plain' }))
  const { document } = (await owner.call('POST', '/documents', form)).body
  // The note was uploaded straight into the project's folder and had no project before, so leaving
  // has to end in null. Reading goes on after the upload has answered, hence the wait.
  expect((await owner.whenRead(document.id)).case?.name).toBe('Küche Hofer')
  await owner.move([document.id], 'Lieferscheine')
  expect((await owner.get(`/documents/${document.id}`)).case).toBeNull()
})

it('keeps a project’s bills among all bills, where whoever books them looks, and other papers with the project', async () => {
  const caseId = (await owner.folder('Küche Hofer')).caseId!
  // Names the project but no folder, so the place is left to the filing. The paper is looked at
  // only after it has been read, because its type decides where it goes.
  const placeOf = async (text: string) => {
    const form = new FormData()
    form.append('caseId', caseId)
    form.append('file', new File([text], 'scan.txt', { type: 'text/plain' }))
    const { document } = (await owner.call('POST', '/documents', form)).body
    const { folder, case: project } = await owner.whenRead(document.id)
    return [folder?.name, project?.name]
  }
  const bill = 'Steinwerk Ost GmbH\nRechnung\nRechnungsnummer: S-41\nGesamtbetrag: 1.190,00 €'
  // The bill lies with the other bills and keeps its link to the project, whereas the delivery
  // note goes into the project's folder.
  expect(await placeOf(bill)).toEqual(['Rechnungen', 'Küche Hofer'])
  expect(await placeOf('Steinwerk Ost GmbH\nLieferschein Nr. 88')).toEqual(['Küche Hofer', 'Küche Hofer'])
})

it('counts what a zone files below a project’s folder as the project’s', async () => {
  const { id: parentId } = await owner.folder('Küche Hofer')
  // The new folder is given a parent and no project, so the project of the photo can only come
  // from the folder above.
  const { body: folder } = await owner.call('POST', '/folders', { name: 'Fotos Hofer', parentId })
  const { body: zone } = await owner.call('POST', '/dropzones', { name: 'Hofer', folderId: folder.id })
  const photo = await owner.upload('Arbeitsplatte', `/dropzones/${zone.id}/upload`)
  expect([photo.folder?.name, photo.case?.name]).toEqual(['Fotos Hofer', 'Küche Hofer'])
})

it('moves and tags the rest of a selection when a colleague has trashed one of it', async () => {
  const gone = await owner.paper('Sägen-Lang 2093')
  const stays = await owner.paper('Brandner 40412')
  const trashed = { ids: [gone.id], confirm: true }
  await owner.call('POST', '/documents/trash-many', trashed)
  const skipped = [{ id: gone.id, reason: 'Dieses Dokument liegt im Papierkorb.' }]
  const documentIds = [gone.id, stays.id]

  // A trashed paper in a selection is reported under `skipped` with its reason while the others go
  // ahead. When it is the only one, as further down, the request fails with 409.
  expect((await owner.move(documentIds, 'Angebote')).body).toMatchObject({ moved: 1, skipped })
  const tagged = await owner.call('POST', '/documents/tags', { documentIds, add: ['eilt'] })
  expect(tagged.body).toEqual({ items: [{ id: stays.id, tags: expect.arrayContaining(['eilt']) }], skipped })
  expect((await owner.move([gone.id], 'Angebote')).status).toBe(409)

  // Puts both papers back for what follows: one out of the trash, the other into the folder where
  // an earlier test had left it.
  await owner.call('POST', `/documents/${gone.id}/restore`, {})
  await owner.move([stays.id], 'Lieferscheine')
})

it('takes open payments away from a voided invoice, for nobody has paid it', async () => {
  const { id, deadlines } = await owner.paper('Beschlagzentrum Vogt 4410')
  expect(deadlines.map(({ kind }) => kind)).toContain('payment')
  // Placed after the tests that pay this invoice and open it again, because voiding takes away the
  // deadlines they need.
  await owner.call('POST', `/documents/${id}/void`, { reason: 'doppelt' })
  expect((await owner.get(`/documents/${id}`)).deadlines).toEqual([])
})

it('changes nothing in a dry run, and undoes only what nobody has changed since', async () => {
  const inbox = async () => (await owner.table('Eingang')).items.map(({ document }) => document.title)
  const before = await inbox()
  // The preview answers with a card that holds the planned rows and the ids needed to confirm it.
  // The inbox has to be the same afterwards.
  const { card } = (await owner.call('POST', '/ablage/backfill/preview', { scope: 'inbox' })).body
  expect(card.rows).toContainEqual({ label: 'Lackwerk Süd 90311', before: 'Eingang', after: 'Lieferscheine' })
  expect(await inbox()).toEqual(before)

  const confirm = () =>
    owner.call('POST', `/ask/${card.runId}/confirm`, { stepId: card.stepId, approve: true })
  const { body: done } = await confirm()
  expect(await inbox()).toEqual([])
  // Confirming twice gives the same answer and files nothing a second time, as with a double
  // click.
  expect((await confirm()).body).toEqual(done)

  // Moved by hand after the run, so the undo must leave this paper where it is and bring back the
  // others.
  await owner.move([(await owner.paper('Lackwerk Süd 90311')).id], 'Angebote')
  await owner.call('POST', `/ablage/journal/${done.ref.id}/undo`, {})
  // After the undo the old plan can't be confirmed again.
  expect((await confirm()).status).toBe(409)
  expect(await inbox()).toEqual(before.filter((title) => title !== 'Lackwerk Süd 90311'))
  expect(await owner.get('/ablage/journal')).toMatchObject([
    { count: before.length, undoneAt: expect.any(String) },
  ])
  // One paper fewer than at the start, since the one moved by hand no longer lies in the inbox.
  expect((await owner.call('POST', '/ablage/refile', {})).body).toEqual({ moved: before.length - 1 })
})

it('files an upload by its zone’s first matching rule, and applies a new rule to what is there', async () => {
  const [, goodsIn] = await owner.get('/dropzones')
  // The first rule names a folder and an approval, the second only a tag, so a paper that matches
  // the second one stays in the zone's folder.
  const rules = [
    {
      if: { text: 'Leim' },
      then: { folderId: (await owner.folder('Angebote')).id, approval: { role: 'owner' } },
    },
    { if: { sender: 'Vogt' }, then: { tags: ['Beschläge'] } },
  ]
  await owner.call('PATCH', `/dropzones/${goodsIn.id}`, { rules })
  const glue = await owner.upload('Zehn Eimer Leim', `/dropzones/${goodsIn.id}/upload`)
  expect(glue.organizedSummary?.folder).toMatchObject({ name: 'Angebote', by: 'rule' })
  expect(glue.tasks.map(({ kind }) => kind)).toContain('approve')
  // Matches neither rule, so the folder of the zone itself takes it.
  expect((await owner.upload('Nägel', `/dropzones/${goodsIn.id}/upload`)).folder?.name).toBe('Lieferscheine')

  const { card } = (
    await owner.call('POST', '/ablage/backfill/preview', { scope: 'folder', folderId: goodsIn.folderId })
  ).body
  // The paper already lies in the right folder, so its row shows the added tag and no change of
  // place.
  expect(card.rows).toContainEqual({ label: 'Vogt 61204', before: '', after: '#Beschläge' })
})

it('takes trashed papers out of every list, and pages on behind them', async () => {
  // This cursor points behind the second paper, which is trashed next. Paging on must still begin
  // with the third, neither skipping it nor starting over.
  const first = await owner.get('/documents?limit=2')
  const [, second, third] = (await owner.get('/documents?limit=3')).items as DocumentSummary[]
  const reminder = await owner.paper('Sägen-Lang, 1. Mahnung')
  const ids = [second!.id, reminder.id]
  // An unknown id is skipped and doesn't keep the two real ones from being trashed.
  const { body } = await owner.call('POST', '/documents/trash-many', { ids: [...ids, 'weg'], confirm: true })
  expect(body).toMatchObject({ trashed: ids, skipped: [{ id: 'weg' }] })

  expect(await owner.get(`/documents?limit=1&cursor=${first.nextCursor}`)).toMatchObject({
    items: [{ id: third!.id }],
    total: first.total - 2,
  })
  const everywhere = [
    '/search?q=Mahnung',
    '/deadlines',
    '/today',
    `/documents/${reminder.links[0]!.other.id}`,
  ]
  // Searches the whole answer as text, so an id left in a nested link or list is found too, also
  // at the paper that the reminder was linked to.
  for (const path of everywhere) expect(JSON.stringify(await owner.get(path))).not.toContain(reminder.id)
  expect((await saveFields(reminder.id, { paid: true })).status).toBe(409)
})

it('decides a proposed link for both of its papers', async () => {
  const offer = await owner.paper('Brandner, Angebot 8841')
  const { id, other } = offer.links.find(({ status }) => status === 'proposed')!
  // The label names the paper at the other end: seen from the offer it is the invoice, and seen
  // from the invoice, below, it is the offer.
  const { body } = await owner.call('POST', `/links/${id}/confirm?documentId=${offer.id}`, {})
  expect(body).toMatchObject({ status: 'confirmed', label: 'Rechnung', other })
  expect((await owner.get(`/documents/${other.id}`)).links).toContainEqual(
    expect.objectContaining({ id, status: 'confirmed', label: 'Angebot' }),
  )
  // Whoever still has the question on the screen doesn't undo the colleague's answer.
  expect((await owner.call('POST', `/links/${id}/confirm`, {})).status).toBe(200)
  expect((await owner.call('POST', `/links/${id}/reject`, {})).status).toBe(409)
})

it('files what a sender sends next where somebody has put the last, until that is taken back', async () => {
  const member = await archiveOf(server, 'member')
  // Raised before each upload, so the first bill is number 551 over 551,90. Distinct bills keep
  // the repeat check out of this test.
  let number = 550
  const nextPlace = async (who = owner) => {
    const bill = await who.upload(
      `Telenord GmbH\nRechnung Nr. ${++number}\nDatum: 12.01.2027\nBrutto ${number},90`,
    )
    return { ...bill, place: bill.folder!.name }
  }
  const first = await nextPlace()
  expect(first.place).toBe('Rechnungen')
  await owner.move([first.id], 'Verträge')
  // Uploaded by the member although the owner made the move: what was taught counts for colleagues
  // as well.
  expect((await nextPlace(member)).place).toBe('Verträge')
  expect((await owner.get('/profile')).learned.items[0]).toMatchObject({ target: 'Verträge', byYou: true })
  // Moving the same paper back withdraws the lesson, and the next bill goes to the folder of its
  // type again.
  await owner.move([first.id], 'Rechnungen')
  expect((await nextPlace()).place).toBe('Rechnungen')
})

it('puts no colleague’s papers out of sight because a member did so with one, nor into another person’s file', async () => {
  const member = await archiveOf(server, 'member')
  const { body: own } = await member.call('POST', '/folders', { name: 'Jonas' })
  const people = [(await member.get('/auth/me')).user.id]
  // From here on the folder is open to the member alone, so moving a bill there may teach
  // something for the member's papers but not for the owner's.
  await member.call('PUT', `/folders/${own.id}/rights`, { mode: 'people', people })
  const bill = (number: number) => `Funkhaus GmbH\nRechnung Nr. ${number}\nDatum: 12.01.2027\nBrutto 9,90`
  await member.move([(await member.upload(bill(1))).id], 'Jonas')
  expect((await owner.upload(bill(2))).folder?.name).toBe('Rechnungen')
  expect((await member.upload(bill(3))).folder?.name).toBe('Jonas')

  const letter = (text: string) =>
    `Gesundkasse GmbH\nDatum: 12.01.2027\nSehr geehrte Damen und Herren,\n${text}`
  const first = await owner.upload(letter('zu Tom Wiegand teilen wir mit'))
  await owner.move([first.id], 'Tom Wiegand')
  // `first` was read before the move, so its folder is the place chosen at upload. A letter from
  // the same sender about somebody else must go there and not into the first person's file.
  expect((await owner.upload(letter('zu Jonas Brand teilen wir mit'))).folder?.name).toBe(first.folder!.name)
})

it('hides no letter about a client because the last one told of another client’s illness', async () => {
  const letter = (text: string) =>
    `Lebenswerk Versicherung AG\nDatum: 12.01.2027\nSehr geehrte Damen und Herren,\n${text}`
  const placeOf = async (text: string) => (await owner.upload(letter(text))).folder?.name
  // `folder` keeps the place from before the move and serves as the expected one further down.
  const { id, folder } = await owner.upload(letter('wegen der Erkrankung Ihrer Kundin schließen wir aus:'))
  await owner.move([id], 'Personal')
  expect(await placeOf('wir bitten um Antwort.')).toBe('Personal')
  const client = (await owner.call('POST', '/cases', { name: 'Yasemin Öztürk', kind: 'person' })).body
  // Until now the lesson held for any letter of this sender. Once the paper belongs to a client,
  // it may only guide letters about that client.
  await owner.call('PATCH', `/documents/${id}`, { caseId: client.id })
  expect(await placeOf('Herr Wessels möchte uns bitte schreiben.')).toBe(folder!.name)
  // Here the surname comes first, and the letter must still be recognised as the client's and
  // follow the lesson.
  expect(await placeOf('Versicherte Person: Öztürk, Yasemin. Bitte senden Sie den Befund.')).toBe('Personal')
})
