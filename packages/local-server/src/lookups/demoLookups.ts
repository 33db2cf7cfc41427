/*
 * Fills the lists of a firm with suppliers and cost centres for a demo. Suppliers go straight into
 * the table without a look at what is there, so a second call would add them again, while
 * addCostCenter returns an equal entry that exists.
 */
import type { Firm } from '../core/session'
import { FIRMS } from '../demo/letterheads'
import { addCostCenter, lookupEntries } from './lookups'

const SUPPLIERS = [
  [FIRMS.brandner, '70001', 'DE281000000', 'DE61600000000004711000', 'rechnung@brandner-holz.example'],
  [FIRMS.vogt, '70002', 'DE281731217', 'DE64600000110004711377', 'buchhaltung@beschlag-vogt.example'],
  [FIRMS.lackwerk, '70003', 'DE282462429', 'DE67600000220004711754', 'service@lackwerk-sued.example'],
  [FIRMS.lang, '70004', 'DE283193630', 'DE70600000330004712131', 'kontakt@saegen-lang.example'],
  [FIRMS.glas, '70005', 'DE284656056', 'DE76600000550004712885', 'info@glas-mayr.example'],
  [FIRMS.huber, '70006', 'DE285387266', 'DE79600000660004713262', 'verkauf@werkzeug-huber.example'],
] as const

/**
 * Object.entries gives these keys as strings in ascending order, so '100' comes first.
 */
const COST_CENTERS = { 100: 'Werkstatt', 200: 'Montage', 300: 'Fuhrpark', 400: 'Büro' }

export function addDemoLookups(firm: Firm) {
  for (const [{ name }, code, vatId, iban, email] of SUPPLIERS) {
    // The account of 70005 stays a proposal, so confirmedAccountOf has none to give for this
    // supplier.
    const isConfirmed = code !== '70005'
    lookupEntries(firm).add({
      list: 'lieferanten',
      label: name,
      code,
      keys: [
        { kind: 'vat_id', value: vatId, status: 'confirmed' },
        { kind: 'iban', value: iban, status: isConfirmed ? 'confirmed' : 'proposed' },
        { kind: 'email', value: email, status: 'confirmed' },
      ],
    })
  }
  for (const [code, name] of Object.entries(COST_CENTERS)) addCostCenter(firm, code, name)
}
