/*
 * Serves the inventory over HTTP: listing, scanning and exporting items on the reading side, and
 * adding, handing out, taking back, checking and retiring them on the other. Changes to an
 * existing item run through change(), which logs them, patches the item and then brings the firm's
 * deadlines in step. Handlers read and check their input first and hand change() a function that
 * works out the new fields from the item as it is at that moment. Answers with an item are built
 * by describeItem or describeRow, so they show only what the caller may see.
 */
import {
  addDays,
  formatIsoDate,
  INVENTORY_ATTACHMENT_KINDS,
  INVENTORY_CATEGORIES,
  INVENTORY_CONDITIONS,
  inventoryLocationLabel,
  parseInventoryCode,
  todayIso,
  type InventoryHolder,
} from '@vandrel/shared'
import type { InventoryHolderChoices, InventoryListPage } from '@vandrel/shared/wire/inventory'
import { caseLabel, cases } from '../cases/cases'
import type { Session } from '../core/session'
import type { Api, Subject } from '../core/subject'
import { accounts } from '../core/tenants'
import { documents, findDocument } from '../documents/documents'
import { groups } from '../groups/groups'
import { readInput, type Input } from '../http/input'
import { forbidden, invalid, notFound, Refusal } from '../http/refusal'
import { PNG_URL_START, readSignature } from '../pdf/requests'
import { colleagueId, colleaguesOf } from '../people/colleagues'
import { logged } from '../protection/auditChain'
import { addDemoItems } from './demoItems'
import { keepDeadlines, USUAL_INTERVAL_DAYS } from './itemDeadlines'
import { addItem, describeItem, describeRow, handed, items, mayEdit, newMove, type StoredItem } from './items'
import { stockList } from './stockList'

/**
 * The const type parameter keeps the ids as literal types, so a value picked from the list fits
 * the item's field without a cast.
 */
const idsOf = <const Id extends string>(entries: readonly { readonly id: Id }[]) =>
  entries.map(({ id }) => id)
const NAME = { label: 'Der Name', max: 200 }
const NOTE = { label: 'Die Notiz', max: 2000 }
const PRICE_MAX = 1e9

export default {
  routes(api) {
    /** Telling equipment from material in an invoice takes a language model. */
    api.get('/inventory/suggestions', (c) => c.json({ items: [] }))

    readingRoutes(api)
    changingRoutes(api)
  },

  demoAfter: ['cases', 'documents', 'groups'],
  addDemo: addDemoItems,
} satisfies Subject

function readingRoutes(api: Api) {
  api.get('/inventory', (c) => {
    const { session } = c.var
    const { q = '', mine, status = 'active', limit, offset } = c.req.query()
    const wanted = q.trim().toLowerCase()
    // Rows are described before they are searched, so a project hidden from the caller is matched
    // by its placeholder label and its real name can't be found out by searching. An empty search
    // matches every row, since every text includes ''.
    const all = items(session)
      .list((item) => status === 'all' || item.status === status)
      .map((item) => describeRow(session, item))
      .filter(({ holder }) => mine !== '1' || (holder?.kind === 'user' && holder.id === session.account.id))
      .filter(({ name, number, serial, location, holder }) =>
        [name, number, serial, location, holder?.label ?? ''].some((text) =>
          text.toLowerCase().includes(wanted),
        ),
      )
    // A missing or unreadable offset counts as 0, a missing or zero limit as the whole list. With
    // 120 rows, offset 50 and limit 50 give rows 50 to 99 and nextOffset 100; from there end is
    // 150, past the total, and nextOffset is null.
    const start = Number(offset) || 0
    const end = start + (Number(limit) || all.length)
    return c.json({
      items: all.slice(start, end),
      canEdit: mayEdit(session),
      nextOffset: end < all.length ? end : null,
      total: all.length,
    } satisfies InventoryListPage)
  })

  api.get('/inventory/holders', (c) => {
    const { session } = c.var
    if (!mayEdit(session)) throw forbidden()
    // Passes on the id and the name alone, so that nothing else of an account or a group reaches
    // the client.
    const named = ({ id, name }: { id: string; name: string }) => ({ id, name })
    return c.json({
      people: colleaguesOf(session)
        .filter(({ membership }) => membership.role !== 'guest')
        .map(({ account }) => named(account)),
      groups: groups(session).list().map(named),
      cases: cases(session)
        .where('status', 'active')
        .map((one) => ({ id: one.id, name: caseLabel(session, one) })),
    } satisfies InventoryHolderChoices)
  })

  api.get('/inventory/export', async (c) => {
    const date = c.req.query('date') ?? ''
    // holderOn compares days as text, which gives the order of the calendar only in the form
    // YYYY-MM-DD. A missing date has become '' and is refused here too.
    if (!/^\d{4}-\d{2}-\d{2}$/.test(date)) throw invalid('date', 'Bitte wähle einen Tag.')
    return c.body(new Uint8Array(await stockList(c.var.session, date)), 200, {
      'Content-Type': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
      'Cache-Control': 'no-store',
    })
  })

  api.get('/inventory/scan/:code', (c) => {
    const { session } = c.var
    const given = c.req.param('code')
    // What parseInventoryCode doesn't recognise is looked up unchanged as a qrToken, so one route
    // answers for printed numbers and for scanned labels.
    const code = parseInventoryCode(given) ?? { kind: 'token', value: given }
    const [item] = items(session).where(code.kind === 'number' ? 'number' : 'qrToken', code.value)
    if (!item) throw notFound('Dieses Etikett kenne ich nicht.')
    return c.json(describeItem(session, item))
  })

  // Has to stay below the routes for holders and export: ":id" would fit those words as well, and
  // the route registered first answers.
  api.get('/inventory/:id', (c) =>
    c.json(describeItem(c.var.session, items(c.var.session).require(c.req.param('id')))),
  )

  api.get('/inventory/:id/moves/:moveId/signature', async (c) => {
    const item = items(c.var.session).require(c.req.param('id'))
    const move = item.moves.find(({ id }) => id === c.req.param('moveId'))
    // Covers an unknown move as well as one that was entered without a signature.
    if (!move?.signature) throw notFound('Dazu gibt es keine Unterschrift.')
    const headers = (type: string) => ({ 'Content-Type': type, 'Cache-Control': 'no-store' })
    // A signature is either a drawn one, stored as a PNG data URL, or a typed name. The start of
    // the text is all that tells them apart, so the prefix is cut off before the rest is decoded.
    if (move.signature.startsWith(PNG_URL_START)) {
      const bytes = Buffer.from(move.signature.slice(PNG_URL_START.length), 'base64')
      return c.body(new Uint8Array(bytes), 200, headers('image/png'))
    }
    // Loaded only when a typed signature is opened; the other inventory routes do without the PDF
    // writer. The typed name becomes the title of a page, so there is a file to show in either
    // case.
    const { writeReport } = await import('../pdf/writeReport')
    const bytes = await writeReport({
      title: move.signature,
      subtitle: `Getippte Unterschrift vom ${formatIsoDate(move.onDate)} · ${item.name} (${item.number})`,
      sections: [],
    })
    return c.body(new Uint8Array(bytes), 200, headers('application/pdf'))
  })
}

function changingRoutes(api: Api) {
  api.post('/inventory', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    // The name is read again outside readDetails, which skips fields that the request leaves out;
    // a new item can't do without one.
    const details = { ...readDetails(session, input), name: input.text('name', NAME) }
    const invoiceId = input.optionalText('fromDocumentId')
    const links = invoiceId
      ? [{ documentId: findDocument(session, invoiceId).id, role: 'invoice' as const }]
      : []
    // A warranty or leasing end given at once gets its deadline here, and the item returned by
    // keepDeadlines already carries the ids of those deadlines.
    const item = logged(session, `„${details.name}“ ins Inventar aufgenommen`, () =>
      keepDeadlines(session, addItem(session, { ...details, documents: links })),
    )
    return c.json(describeItem(session, item), 201)
  })

  /** Lays the changes over the item as it is now, and logs what happened to it. */
  function change(session: Session, id: string, label: string, changesOf: (item: StoredItem) => object) {
    // Taken before the change, so a renamed item is logged under the name it had until then.
    const { name, number } = items(session).require(id)
    // The item is read again inside the logged step and patched before keepDeadlines sees it,
    // because the deadlines are worked out from the new checks and dates. An error thrown by
    // changesOf comes before the patch and leaves the item as it was.
    const item = logged(session, `${label}: ${name} (${number})`, () =>
      keepDeadlines(session, items(session).patch(id, changesOf(items(session).require(id)))),
    )
    return describeItem(session, item)
  }

  api.patch('/inventory/:id', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const id = c.req.param('id')
    // An unknown item has to be refused before readDetails runs, since that may already write to
    // the document of a photo.
    items(session).require(id)
    // A request that names a status is about retiring and nothing else: other fields sent along
    // with it aren't read.
    if (!input.has('status')) {
      const changes = readDetails(session, input)
      return c.json(change(session, id, 'Inventar geändert', () => changes))
    }
    input.oneOf('status', ['retired'])
    return c.json(change(session, id, 'Ausgemustert', retire))
  })

  api.post('/inventory/:id/hand', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const id = c.req.param('id')
    items(session).require(id)
    const holder = readReceiver(session, input.part('holder'))
    const onDate = requiredDay(input, 'onDate')
    const details = { holder, ...readReceipt(input) }
    return c.json(
      change(session, id, `An ${inventoryLocationLabel(holder)} ausgegeben`, (item) => {
        // Checked inside the change, against the item as it is at that moment. handed() then
        // records a handover if somebody still holds the item, and otherwise that it went out of
        // stock.
        refuseRetired(item)
        return handed(item, onDate, details)
      }),
    )
  })

  api.post('/inventory/:id/return', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const id = c.req.param('id')
    items(session).require(id)
    const onDate = requiredDay(input, 'onDate')
    const condition = input.oneOf('condition', idsOf(INVENTORY_CONDITIONS), 'good')
    const details = readReceipt(input)
    return c.json(
      change(session, id, 'Zurückgenommen', (item) => {
        // Retired items have no holder either, so they are stopped here as well.
        if (!item.holder) throw new Refusal(409, 'in_stock', 'Der Gegenstand ist schon im Lager.')
        // The move keeps the holder who gave the item back, for the history, while the item itself
        // is left without one. holderOn knows by the kind 'back' that it was in stock from then
        // on.
        const move = newMove('back', onDate, { holder: item.holder, ...details })
        return { condition, holder: null, holderSince: null, moves: [...item.moves, move] }
      }),
    )
  })

  api.post('/inventory/:id/checks', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const id = c.req.param('id')
    items(session).require(id)
    const checkKind = input.text('checkKind', { label: 'Die Prüfung', max: 80 })
    const lastChecked = requiredDay(input, 'checkedOn')
    // Without a date the next check falls 365 days later, which is not always the same day of the
    // year: 2025-03-10 leads to 2026-03-10, but 2023-03-10 to 2024-03-09 because of the leap day.
    const nextDue = input.date('nextDue') ?? addDays(lastChecked, USUAL_INTERVAL_DAYS)
    const result = input.optionalText('result', { label: 'Das Ergebnis', max: 500 })
    // A check has no place for what it found, and the next to take the tool must know.
    const finding = result ? `${checkKind} ${formatIsoDate(lastChecked)}: ${result}` : ''
    const what = [`${checkKind} eingetragen`, result].filter(Boolean).join(', ')
    return c.json(
      change(session, id, what, ({ checks, notes }) => {
        // The name of the check is its key, here as in keepDeadlines. Entering the same kind again
        // replaces the earlier entry in its place and keeps its id; a new name adds a second
        // check.
        const known = checks.find((check) => check.checkKind === checkKind)
        const check = { id: known?.id ?? crypto.randomUUID(), checkKind, lastChecked, nextDue }
        // An empty finding is included in any text, so the notes then stay untouched. The same
        // finding sent twice is written down once.
        return {
          checks: known ? checks.map((one) => (one === known ? check : one)) : [...checks, check],
          notes: notes.includes(finding) ? notes : [notes, finding].filter(Boolean).join('\n'),
        }
      }),
    )
  })

  api.post('/inventory/:id/documents', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const id = c.req.param('id')
    items(session).require(id)
    const role = input.oneOf('role', idsOf(INVENTORY_ATTACHMENT_KINDS), 'other')
    const documentId = findDocument(session, input.text('documentId')).id
    // An earlier link to the same document is dropped first, so each paper is linked once at most;
    // linking it again gives it the new role and moves it to the end.
    return c.json(
      change(session, id, 'Dokument verknüpft', ({ documents: links }) => ({
        documents: [...links.filter((link) => link.documentId !== documentId), { documentId, role }],
      })),
    )
  })

  // The document itself isn't looked up, so a link can be removed even if its paper is gone. An id
  // that isn't linked leaves the list as it was.
  api.delete('/inventory/:id/documents/:documentId', (c) => {
    const documentId = c.req.param('documentId')
    return c.json(
      change(c.var.session, c.req.param('id'), 'Verknüpfung gelöst', ({ documents: links }) => ({
        documents: links.filter((link) => link.documentId !== documentId),
      })),
    )
  })
}

/** Nobody has to check it any more. */
function retire(item: StoredItem): Partial<StoredItem> {
  refuseRetired(item)
  // With no nextDue left and the status retired, dueDays finds nothing for the item, and
  // keepDeadlines removes all its deadlines, those for warranty and leasing included. The days of
  // past checks are kept. The last move makes holderOn leave the item out from today on.
  return {
    status: 'retired',
    holder: null,
    holderSince: null,
    checks: item.checks.map((check) => ({ ...check, nextDue: null })),
    moves: [...item.moves, newMove('retired', todayIso())],
  }
}

function refuseRetired({ status }: StoredItem) {
  if (status === 'retired') throw new Refusal(409, 'retired', 'Der Gegenstand ist schon ausgemustert.')
}

/** The entered details that the request names. */
function readDetails(session: Session, input: Input): Partial<StoredItem> {
  // A field that the request leaves out must stay out of the changes, because change() lays them
  // over the stored item. Hence the question with has() before each read, which tells "not
  // mentioned" from "emptied".
  const changes: Partial<StoredItem> = {}
  if (input.has('name')) changes.name = input.text('name', NAME)
  if (input.has('kind')) changes.kind = input.oneOf('kind', idsOf(INVENTORY_CATEGORIES))
  if (input.has('condition')) changes.condition = input.oneOf('condition', idsOf(INVENTORY_CONDITIONS))
  if (input.has('notes')) changes.notes = input.optionalText('notes', NOTE) ?? ''
  for (const name of ['serial', 'location'] as const) {
    if (input.has(name)) changes[name] = input.optionalText(name, { max: 200 }) ?? ''
  }
  // Emptying one of the two end dates also takes its deadline away, once keepDeadlines runs on the
  // patched item.
  for (const name of ['purchaseDate', 'warrantyUntil', 'leasingUntil'] as const) {
    if (input.has(name)) changes[name] = input.date(name)
  }
  if (input.has('purchasePrice')) changes.purchasePrice = readPrice(input.values.purchasePrice)
  if (input.has('photoDocumentId'))
    changes.photoDocumentId = takePhoto(session, input.text('photoDocumentId'))
  return changes
}

function readPrice(price: unknown) {
  if (price === null) return null
  // Written as a negated comparison so that NaN is refused too: every comparison with NaN is
  // false, and "greater than the maximum" would let it through. Numbers sent as text are refused,
  // not converted.
  if (typeof price !== 'number' || !(Math.abs(price) <= PRICE_MAX))
    throw invalid('purchasePrice', 'Der Kaufpreis ist ungültig.')
  return price
}

/** A photo has no text, so nobody needs to be asked what kind of paper it is. */
function takePhoto(session: Session, documentId: string) {
  const { id, mime } = findDocument(session, documentId)
  // Comes before the patch, so a document that isn't an image stays unchanged.
  if (!mime.startsWith('image/')) throw invalid('photoDocumentId', 'Das ist kein Foto.')
  documents(session).patch(id, { typeConfidence: 1 })
  return id
}

function requiredDay(input: Input, name: string) {
  const day = input.date(name)
  if (!day) throw invalid(name, 'Das Datum fehlt.')
  return day
}

/**
 * Shared by handing out and taking back. Its three fields are spread over the new move and leave
 * the holder set there alone.
 */
const readReceipt = (input: Input) => ({
  note: input.optionalText('note', NOTE),
  signature: readSignature(input, 'signature'),
  signerName: input.optionalText('signerName', { label: 'Der Name', max: 80 }),
})

/**
 * The label is the name at the time of the handover and is stored with the move, so the history
 * still reads the same after a renaming. A site is free text without an id; the other kinds have
 * to be found first.
 */
function readReceiver(session: Session, input: Input): InventoryHolder {
  const kind = input.oneOf('kind', ['user', 'group', 'case', 'site'])
  if (kind === 'site') return { kind, label: input.text('label', { label: 'Der Ort', max: 200 }) }
  const id = input.text('id')
  if (kind === 'user') {
    return { kind, id, label: accounts(session.server).require(colleagueId(session, id, 'holder')).name }
  }
  // Groups and projects differ only in the table that is asked. The table is opened with the
  // caller's session, not with the firm alone.
  return { kind, id, label: (kind === 'group' ? groups : cases)(session).require(id).name }
}
