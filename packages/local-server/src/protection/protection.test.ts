/*
 * Checks the rules for holds, trash, purging, changed bank accounts, risk decisions and the access
 * log over HTTP, as an owner and as a member. All tests share one server and its data, so what one
 * writes is still there for the next. Each therefore works with papers or suppliers of its own,
 * and a new test should do the same.
 */
import type { DatevPreview } from '@vandrel/shared/wire/datev'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { LookupKey } from '@vandrel/shared/wire/lookups'
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
let member: Archive
beforeAll(async () => {
  server = await startTestServer()
  ;[owner, member] = await Promise.all([archiveOf(server, 'owner'), archiveOf(server, 'member')])
})
// One test moves the clock; resetting it here also covers the case that it fails halfway.
afterEach(() => vi.useRealTimers())
afterAll(() => server.stop())

it('lets nobody trash a document under a hold, and only those who manage release it or restore', async () => {
  const at = `/documents/${(await owner.paper('Brandner 40871')).id}`
  expect((await member.call('POST', `${at}/legal-hold`, { reason: 'Streit' })).status).toBe(403)
  const hold = (await owner.call('POST', `${at}/legal-hold`, { reason: 'Betriebsprüfung' })).body

  expect((await owner.call('POST', `${at}/trash`, {})).status).toBe(409)
  // Trashing many doesn't fail because of a held document, it leaves it out of the result.
  const many = await owner.call('POST', '/documents/trash-many', { ids: [hold.documentId], confirm: true })
  expect(many.body.trashed).toEqual([])
  expect((await member.call('POST', `/legal-holds/${hold.id}/release`, { note: 'weg' })).status).toBe(403)

  await owner.call('POST', `/legal-holds/${hold.id}/release`, { note: 'Prüfung vorbei' })
  // With the hold gone a member may trash the document, but getting it back still takes somebody
  // who manages.
  await member.call('POST', `${at}/trash`, { reason: 'doppelt' })
  expect((await member.call('POST', `${at}/restore`, {})).status).toBe(403)
  await owner.call('POST', `${at}/restore`, {})
  expect(await owner.get(`${at}/protection`)).toMatchObject({ trash: null, holds: [], deleteBlocked: null })
})

it('deletes for good only after 30 days in the trash, and never while the period of keeping runs', async () => {
  const papers = [await owner.paper('Brandner, Angebot'), await owner.paper('Beschlagzentrum Vogt 4410')]
  const [offer = '', invoice = ''] = papers.map(({ id }) => id)
  // The route accepts exactly one decision, and its documentId has to match the id in the path.
  const purge = async ({ call }: Archive, id: string) =>
    (
      await call('POST', `/retention/purge-review/${id}/decide`, {
        decisions: [{ documentId: id, decision: 'delete' }],
      })
    ).body.results[0]
  for (const id of [offer, invoice]) await owner.call('POST', `/documents/${id}/trash`, {})
  // The review falls due 31 days after trashing, so on the same day there is none to decide.
  expect((await purge(owner, offer)).ok).toBe(false)
  const { trash } = await owner.get(`/documents/${invoice}/protection`)
  // Eight years from the end of the document's year, plus one day: an invoice of 2026 is kept
  // until 2034-12-31 and comes up on 2035-01-01.
  expect(trash.purgeReviewFrom).toBe(`${Number(papers[1]!.documentDate!.slice(0, 4)) + 9}-01-01`)

  // Only Date is faked, so real timers go on running and requests can finish. 32 days are just
  // past the 31 that are needed.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 32 * 24 * 3_600_000 })
  const later = await archiveOf(server, 'owner')
  // Its time in the trash is over as well, but the period of keeping still runs.
  expect((await purge(later, invoice)).ok).toBe(false)
  expect(await purge(later, offer)).toEqual({ ok: true, result: 'purged' })

  // Originals lie under the document's id: the purged one is gone from the disk, the refused one
  // is still there.
  expect([offer, invoice].map((id) => existsSync(join(server.data, 'files', id)))).toEqual([false, true])
  // The record outlives its content, with the purge as the last entry of its history.
  const proof = await later.get(`/documents/${offer}`)
  expect([proof.facts, proof.textPreview, proof.history.at(-1).label]).toEqual([[], '', 'Endgültig gelöscht'])
  expect((await later.call('POST', `/documents/${offer}/restore`, {})).status).toBe(409)
  // toMatchObject also compares an array's length, so the purged offer must not turn up here.
  expect((await later.get('/search?q=Papierkorb')).items).toMatchObject([{ document: { id: invoice } }])
})

it('holds back an invoice with another account until somebody who manages has noted the check', async () => {
  // The invoices differ only in number and account, so they all belong to the same supplier.
  const invoice = (number: number, iban: string) =>
    owner.upload(
      `Glaserei Winter GmbH\nRechnung\nRechnungsnummer: ${number}\nRechnungsdatum: 03.03.2026\nGesamtbetrag: 119,00 €\nZahlbar bis 17.03.2026\nIBAN: ${iban}`,
    )
  const bankOf = async ({ id }: { id: string }) => (await owner.get(`/documents/${id}/protection`)).bank

  // The first invoice has nothing to be compared with. It raises no alert and becomes the
  // reference for the next.
  expect(await bankOf(await invoice(1001, 'DE89 3704 0044 0532 0130 00'))).toBeNull()
  const changed = await invoice(1002, 'DE02 1203 0000 0000 2020 51')
  const [alert] = (await bankOf(changed)).alerts
  expect(alert).toMatchObject({ oldIban: 'DE89370400440532013000', newIban: 'DE02120300000000202051' })
  // An account that nobody has confirmed doesn't become the known one by coming twice.
  const again = await invoice(1003, 'DE02 1203 0000 0000 2020 51')
  // 1002 has an open alert and is passed over, so 1003 is compared with 1001 and gets an alert of
  // its own, which is rejected here.
  await owner.call('POST', `/tasks/${(await bankOf(again)).alerts[0].taskId}/action`, { actionId: 'dismiss' })
  expect(await bankOf(again)).toEqual({ alerts: [], hold: 'bank_rejected' })
  expect((await owner.get(`/documents/${again.id}`)).chips[0].label).toBe('Zahlung gesperrt')

  const confirm = ({ call }: Archive, note: string) =>
    call('POST', `/tasks/${alert.taskId}/action`, { actionId: 'done', payload: { note } })
  // The alert is the one of 1002. A member is refused despite a proper note, and a blank note
  // counts as none.
  expect((await confirm(member, 'angerufen')).status).toBe(403)
  expect((await confirm(owner, ' ')).status).toBe(422)
  await confirm(owner, 'angerufen')
  expect(await bankOf(changed)).toBeNull()
})

it('shows the account that was confirmed last among the suppliers, until it turns out to be wrong', async () => {
  const { id } = await owner.upload(
    'Sägen-Lang e. K.\nRechnung\nRechnungsnummer: 7001\nRechnungsdatum: 03.03.2026\nGesamtbetrag: 119,00 €\nIBAN: DE02 1203 0000 0000 2020 51',
  )
  // Maps each account of the supplier to its status, leaving out keys of other kinds.
  const accounts = async () => {
    const [{ keys }] = (await owner.get('/lookups/lieferanten/entries?q=lang')).items
    const ibans = keys.filter(({ kind }: LookupKey) => kind === 'iban')
    return Object.fromEntries(ibans.map(({ value, status }: LookupKey) => [value, status]))
  }
  const [before, now] = ['DE70600000330004712131', 'DE02120300000000202051']
  await owner.call('POST', `/risk/${id}/resolve`, { note: 'angerufen' })
  expect(await accounts()).toEqual({ [before]: 'retired', [now]: 'confirmed' })
  // The task is done by now, and reporting it still works: only tasks that are already dismissed
  // would be skipped. Because it was done, the two accounts swap back.
  await owner.call('POST', `/risk/${id}/report`, {})
  expect(await accounts()).toEqual({ [before]: 'confirmed', [now]: 'suspicious' })
})

it('knows suppliers and their accounts from the master data, and frees a reported invoice with a note', async () => {
  const invoice = (iban: string) =>
    owner.upload(
      `Huber Werkzeuge\nRechnung\nRechnungsdatum: 03.03.2026\nGesamtbetrag: 119,00 €\nUSt-IdNr.: DE285387266\nIBAN: ${iban}`,
    )
  // The name on the paper isn't the stored one, yet both invoices must be matched to the same
  // supplier.
  const forged = await invoice('DE89 3704 0044 0532 0130 00')
  const usual = await invoice('DE79 6000 0066 0004 7132 62')
  expect([forged, usual].map(({ sender }) => sender?.name)).toEqual(Array(2).fill('Werkzeug Huber KG'))
  expect(await owner.get(`/risk/${usual.id}`)).toMatchObject({ level: 'none', signals: [] })
  // Without an alert there is nothing to report, hence the conflict.
  expect((await owner.call('POST', `/risk/${usual.id}/report`, {})).status).toBe(409)

  const at = `/risk/${forged.id}`
  expect(await owner.get(at)).toMatchObject({ level: 'high', status: 'open', signals: [{}] })
  expect((await owner.call('POST', `${at}/report`, {})).body.status).toBe('reported')
  expect((await owner.get(`/documents/${forged.id}/protection`)).bank.hold).toBe('bank_rejected')
  // Confirming the document doesn't lift the hold: the DATEV preview of its month still names the
  // bank account as a reason.
  await owner.call('POST', `/documents/${forged.id}/confirm`, {})
  const { notes }: DatevPreview = await owner.get('/datev/preview?month=2026-03')
  expect(notes.find(({ documentId }) => documentId === forged.id)?.reason).toContain('Bankverbindung')
  expect((await owner.call('POST', `${at}/resolve`, { note: ' ' })).status).toBe(422)
  // A reported invoice can still be resolved. Its task goes from dismissed to done, which lowers
  // the level without removing the signal.
  expect((await owner.call('POST', `${at}/resolve`, { note: 'angerufen' })).body).toMatchObject({
    level: 'low',
    status: 'resolved',
  })
})

it('tells only those who manage who has looked at a document', async () => {
  const at = `/documents/${(await member.paper('Vogt 61204')).id}/access`
  await member.call('POST', at, { purpose: 'downloaded' })
  // The route doesn't accept "viewed" as a purpose, so that entry must have been noted by the
  // server itself.
  expect((await owner.get(at)).people).toMatchObject([{ purposes: ['viewed', 'downloaded'] }])
  expect((await member.call('GET', at)).status).toBe(403)
})
