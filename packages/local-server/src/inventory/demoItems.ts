/*
 * Fills the demo owner's inventory with a workshop's things, each with its purchase, its checks
 * and the moves that led to its present holder. All dates are counted from today, so some checks
 * are due soon and one is overdue whenever the demo is set up. People, the group, the case and an
 * invoice are looked up, so they have to be seeded before.
 */
import { addDays, todayIso, type InventoryHolder } from '@vandrel/shared'
import { demoPeople } from '../accounts/demoPeople'
import { findByLogin } from '../accounts/tokens'
import { caseNamed } from '../cases/cases'
import type { Demo } from '../core/subject'
import { documents } from '../documents/documents'
import { groups } from '../groups/groups'
import { addItem, newMove, type StoredItem } from './items'

/** What a joiner's workshop owns: some of it handed out, some due for a check, one thing out of use. */
export function addDemoItems({ owner }: Demo) {
  const today = todayIso()
  const daysAgo = (days: number) => addDays(today, -days)

  const person = (who: keyof typeof demoPeople): InventoryHolder => {
    // The login must belong to a seeded person, otherwise this throws.
    const { id, name } = findByLogin(owner.server, demoPeople[who].login)!
    return { kind: 'user', id, label: name }
  }
  const workshop = groups(owner).where('name', 'Werkstatt')[0]!
  const kitchen = caseNamed(owner, 'Küche Hofer')!

  /** Bought so many days ago, and with the holder since so many days. */
  function own(
    name: string,
    kind: StoredItem['kind'],
    [boughtDaysAgo, purchasePrice]: [number, number | null],
    details: Partial<StoredItem>,
    held?: [holder: InventoryHolder, days: number, note?: string],
  ) {
    const purchaseDate = daysAgo(boughtDaysAgo)
    // Every item starts with its creation on the day of purchase, and the hand-out follows if
    // there is a holder.
    const moves = [newMove('created', purchaseDate)]
    // Without a holder these defaults apply, and no hand-out is added.
    const [holder = null, days = 0, note = null] = held ?? []
    const holderSince = holder && daysAgo(days)
    // The holder's name serves as the typed signature.
    if (holderSince) moves.push(newMove('out', holderSince, { holder, note, signature: holder.label }))
    // The details come last and so replace what was worked out above, even the moves.
    return addItem(owner, { name, kind, purchaseDate, purchasePrice, moves, holder, holderSince, ...details })
  }

  /** Last done so many days ago, due in so many. */
  const check = (checkKind: string, done: number, due: number) => ({
    id: crypto.randomUUID(),
    checkKind,
    lastChecked: daysAgo(done),
    nextDue: addDays(today, due),
  })

  // May be missing, and the drill then simply has no document; the group and the case above are
  // required.
  const invoice = documents(owner).where('title', 'Werkzeug Huber 5512')[0]
  // Checked 353 days ago and due in 12, which makes a yearly round of 365 days.
  own('Bohrhammer Ott BH 26', 'tool', [412, 389], {
    serial: 'BH26-70418',
    location: 'Werkzeugschrank 2',
    warrantyUntil: addDays(today, 318),
    checks: [check('Elektroprüfung (DGUV V3)', 353, 12)],
    documents: invoice ? [{ documentId: invoice.id, role: 'invoice' }] : [],
  })
  own(
    'Akkuschrauber-Set Lang 18 V',
    'tool',
    [230, 449.9],
    { serial: 'L18-22901', location: 'Werkzeugschrank 1', warrantyUntil: addDays(today, 500) },
    [person('member'), 9, 'mit Koffer und 2 Akkus'],
  )
  // The check was 371 days ago and due after 365, so it is 6 days late. The holder is a case, not
  // a person.
  own(
    'Handkreissäge mit Führungsschiene',
    'tool',
    [760, 612],
    {
      serial: 'HK-55-1190',
      location: 'Werkzeugschrank 2',
      condition: 'worn',
      checks: [check('Elektroprüfung (DGUV V3)', 371, -6)],
    },
    [{ kind: 'case', id: kitchen.id, label: kitchen.name }, 4],
  )
  // Two checks with their own rhythm: 300 + 65 is a year, 160 + 21 about half of one.
  own('Formatkreissäge', 'machine', [2400, 11_900], {
    serial: 'FK-3200-088',
    location: 'Halle 1',
    checks: [check('UVV', 300, 65), check('Wartung', 160, 21)],
    notes: 'Sägeblattwechsel nur mit Einweisung.\nSchlüssel für den Hauptschalter hat Henrik.',
  })
  // Checked 364 days ago, so it is due tomorrow.
  own('Abrichthobel', 'machine', [3100, 6450], {
    location: 'Halle 1',
    condition: 'worn',
    checks: [check('UVV', 364, 1)],
  })
  // Leased, hence no purchase price. The main inspection runs for 500 + 230 = 730 days, two years.
  own(
    'Transporter LB-TK 214',
    'vehicle',
    [880, null],
    {
      location: 'Hof',
      leasingUntil: addDays(today, 215),
      checks: [check('TÜV / HU', 500, 230), check('UVV', 340, 25)],
    },
    [{ kind: 'group', id: workshop.id, label: workshop.name }, 40],
  )
  // Handed out 538 days ago, two days after the purchase, so the moves stay in order.
  own(
    'Laptop Leyla',
    'it',
    [540, 1189],
    { serial: 'NB14-66F2', location: 'Büro', warrantyUntil: addDays(today, 190) },
    [person('admin'), 538],
  )
  // A site is only a label and has no id, unlike a person, group or case.
  own('Tablet Baustelle', 'phone', [150, 329], { serial: 'T10-0931', location: 'Büro', condition: 'new' }, [
    { kind: 'site', label: 'Baustelle Lindenstraße' },
    2,
  ])
  own('Schlüssel Halle 2', 'key', [1200, null], { location: 'Schlüsselkasten' }, [
    person('secondFactor'),
    120,
  ])
  own('Schlüssel Büro, Nr. 3', 'key', [1200, null], { location: 'Schlüsselkasten' })
  own('Baustrahler, 2 Stück', 'other', [90, 118], { location: 'Regal 4', condition: 'new' })
  own('Leiter, 12 Sprossen', 'other', [1500, 149], {
    location: 'Halle 2',
    checks: [check('Sichtprüfung', 200, 165)],
  })
  // Passes its own moves, since the creation alone would not show that it was retired 33 days ago.
  // It has no checks, so nothing falls due.
  own('Oberfräse, alt', 'tool', [3900, 280], {
    location: 'Halle 2',
    condition: 'defect',
    status: 'retired',
    notes: 'Lager ausgeschlagen, Reparatur lohnt nicht.',
    moves: [newMove('created', daysAgo(3900)), newMove('retired', daysAgo(33))],
  })
}
