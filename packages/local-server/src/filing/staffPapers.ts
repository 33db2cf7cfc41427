import type { Firm } from '../core/session'
import { textOf, type StoredDocument } from '../documents/documents'
import { appliedPacks } from '../packs/packs'
import { worksForClients } from '../tax/clients'

/** Begins a line with one of these. */
const headline = (...words: string[]) => new RegExp(String.raw`^\s*(?:${words.join('|')})(?!\p{L})`, 'imu')

/** Employment contracts and applications name a salary, as payslips do, but are read as contracts and letters. */
const STAFF_HEADLINE = headline(
  '(?:(?:nachtrag|ergänzung|änderung(?:svertrag)?) (?:zum|des) )?(?:arbeits|anstellungs|ausbildungs)vertrag(?:e?s)?',
  'bewerbung (?:als|um .*(?:ausbildungsplatz|stelle))',
)

/**
 * Payslips that aren't read as such, and what the tax adviser sends of everybody's wages. The "Lohnsteuer-Anmeldung" is
 * the firm's own tax.
 */
const WAGE_LIST = headline(
  '(?:ausdruck der elektronischen |besondere )?lohnsteuerbescheinigung',
  '(?:jahres)?lohn(?:- und gehalts)?(?:journal|kont(?:o|en)|liste)',
  'gehaltsliste',
  '(?:entgelt|verdienst)(?:abrechnung|bescheinigung|nachweis)',
  '(?:überweisungs|zahlungs)liste (?:der )?(?:löhne|gehälter)',
)

const SICK_NOTE = 'arbeitsunfähigkeitsbescheinigung'

/** What else of an employee isn't for the colleagues. */
const STAFF_MATTER = headline(
  '(?:betreff: )?ihre? arbeitnehmer(?:in)?',
  SICK_NOTE,
  '(?:arbeits|zwischen)zeugnis',
  'gehalts(?:erhöhung|anpassung)',
  '(?:erhöhung|anpassung) (?:ihres|deines) (?:gehalts|(?:stunden)?lohne?s)',
  'lebenslauf',
  'antrag auf elternzeit',
  '(?:abmahnung|aufhebungsvertrag|kündigung|pfändungs- und überweisungsbeschluss)(?=[^]*arbeits(?:verhältnis|vertrag|einkommen))',
)

const headOf = (firm: Firm, document: StoredDocument) =>
  `${document.fileName}\n${textOf(firm, document).slice(0, 1000)}`

/** In an office that keeps such papers for its clients, those that name it are its own. */
const isOwnStaffs = (firm: Firm, text: string) => !worksForClients(firm) || text.includes(firm.tenant.name)

/** Tells what the firm pays its people. */
export function isWagePaper(firm: Firm, document: StoredDocument): boolean {
  const text = headOf(firm, document)
  return (document.docType === 'lohnabrechnung' || WAGE_LIST.test(text)) && isOwnStaffs(firm, text)
}

/** Whoever works with such papers of clients or patients all day must find them. */
export function isStaffPaper(firm: Firm, document: StoredDocument): boolean {
  if (!['vertrag', 'brief', 'bescheid', 'sonstiges'].includes(document.docType)) return false
  const text = headOf(firm, document)
  const isSentAsSickNote = document.dataClass === 'health' // nobody reads a photo here
  const isSickNote = isSentAsSickNote || text.toLowerCase().includes(SICK_NOTE)
  if (appliedPacks(firm).get('praxis') && isSickNote) return false
  if (STAFF_HEADLINE.test(text) || WAGE_LIST.test(text)) return isOwnStaffs(firm, text)
  return !worksForClients(firm) && (isSentAsSickNote || STAFF_MATTER.test(text))
}
