import type { CraftsmanOrderStatus } from '../property/craftsmanOrders'
import type { CostAllocationKey } from '../property/operatingCosts'

/** A rental unit. */
export interface HvUnit {
  id: string
  /** Name of the property. */
  objekt: string
  /** Name of the unit within its property. */
  einheit: string
  /** `null` while it is vacant. */
  mieter: string | null
  email: string | null
  /** Square metres. */
  flaeche: number | null
  personen: number | null
  /** Co-ownership share. */
  mea: number | null
  einzug: string | null
  auszug: string | null
}

export type HvUnitDetails = Omit<HvUnit, 'id'>

export interface AllocationRequest {
  objekt: string
  totalCents: number
  key: CostAllocationKey
  from: string
  to: string
  /** Metered consumption by unit id; only with the key `verbrauch`. */
  values?: Record<string, number>
}

/** A tenancy in the period, or the time in which a unit was vacant. */
export interface AllocationRow {
  id: string
  einheit: string
  mieter: string | null
  days: number
}

export interface Allocation {
  units: AllocationRow[]
  shares: { id: string; cents: number }[]
  totalCents: number
}

export type CraftsmanOrderRole = 'foto' | 'schaden' | 'rechnung'

export interface CraftsmanOrder {
  id: string
  /** Passed on to the craftsman, who writes it on the invoice. */
  nummer: string
  objekt: string
  einheit: string | null
  handwerker: string
  beschreibung: string
  status: CraftsmanOrderStatus
  createdAt: string
  /** Euros, as are the next two. */
  schaetzung: number | null
  rechnungSumme: number | null
  /** The invoice without the estimate. */
  abweichung: number | null
  dokumente: { documentId: string; rolle: CraftsmanOrderRole; title: string }[]
}

export type CraftsmanOrderDetails = Pick<
  CraftsmanOrder,
  'objekt' | 'einheit' | 'handwerker' | 'beschreibung' | 'schaetzung'
>

/** An invoice that may belong to an order. */
export interface InvoiceSuggestion {
  documentId: string
  title: string
  /** Euros. */
  amount: number | null
  /** Where the order's number was found. */
  by: 'bestellnummer' | 'text'
  quote: string
}

/*
 * What follows belongs to a private landlord. A field whose name ends in `Cents` holds whole cents, every other
 * amount euros. Days are ISO dates, months are written YYYY-MM.
 */

export type RentKind = 'fest' | 'index' | 'staffel'

/** A remark on the law, with the source that it rests on. */
export interface LegalNote {
  text: string
  basis: string
}

/** A letter that the server has written and nobody has sent. */
export interface LetterDraft {
  betreff: string
  text: string
  /** For the landlord, not for the recipient. */
  hinweis: string
}

export interface RentalContract {
  id: string
  unitId: string
  /** The house, written as its address; contracts are grouped by it. */
  objekt: string
  /** The flat within the house. */
  einheit: string
  mieter: string
  /** Without blanks; tells whose rent has come in. */
  mieterIban: string | null
  beginn: string
  ende: string | null
  kaltmiete: number
  /** Advance payment on the operating costs, 0 for none. */
  vorauszahlung: number
  kaution: number | null
  /** The deposit lies on an account of its own. */
  kautionGetrennt: boolean
  mietart: RentKind
  letzteErhoehung: string | null
  /** All that the tenant pays each month. */
  monatsmiete: number
  /** Only with a single contract, like `indexTermin`. */
  kautionCheck?: { hinweise: LegalNote[] }
  indexTermin?: { hinweise: LegalNote[] }
}

/** What a contract is made of. For a known one, null in the last three leaves them as they are. */
export interface RentalContractBody extends Omit<
  RentalContract,
  'id' | 'unitId' | 'monatsmiete' | 'kautionCheck' | 'indexTermin'
> {
  email: string | null
  /** Square metres. */
  flaeche: number | null
  personen: number | null
}

/** A booking that looks like a rent. */
export interface RentSuggestion {
  id: string
  mieter: string
  einheit: string
  objekt: string
  month: string
  /** Where the booking stands. */
  quelle: string
  zahler?: string
  zweck?: string
  reasons: string[]
  /** From 0 to 1. */
  confidence: number
  amount: number
}

export interface OpenRent {
  contractId: string
  mieter: string
  einheit: string
  monate: { month: string }[]
  offen: number
}

/** The landlord's appendix to the tax return, for one year. */
export interface RentalIncomeSummary {
  einnahmenCents: number
  werbungskostenCents: number
  zeilen: { bereich: string; kategorie: string; objekt: string; belege: number; cents: number }[]
  /** So many documents have no category, and are missing here. */
  ohneKategorie: number
  hinweise: string[]
  pruefen: string
}

export interface RentAccountMonth {
  month: string
  faellig: string
  sollCents: number
  istCents: number
  /** Below zero when more has come than was due. */
  offenCents: number
  ueberfaellig: boolean
}

export interface RentAccount {
  vertrag: RentalContract
  /** The oldest month first. */
  stand: RentAccountMonth[]
  /** `erreicht`: so much is owed that the landlord may give notice. */
  rueckstand: { erreicht: boolean; hinweise: LegalNote[] }
}

export interface ContractDeadline {
  key: string
  title: string
  dueDate: string
  note: string
}

interface Checked {
  hinweise: LegalNote[]
  /** What an expert should look at. */
  pruefen: string
}

export interface DepositCheck extends Checked {
  ok: boolean
  maxCents: number
  /** Each of three instalments. */
  rateCents: number
}

export interface RentIncreaseCheck extends Checked {
  zulaessig: boolean
  /** The rent that may be asked. */
  vorschlagCents: number
  erhoehungProzent: number
  wirksamAb: string
}

export interface IndexRentCheck extends Checked {
  zulaessig: boolean
  neueMieteCents: number
  aenderungProzent: number
  wirksamAb: string
}

export interface RentIncreaseWish {
  wunsch: number
  /** The rent of three years ago; missing for one that has not changed since. */
  vor3Jahren?: number
  /** What is usual in the place, by the rent index. */
  vergleichsmiete: number | null
  kappungProzent: 15 | 20
  begruendung?: string
}

/** What a calculator needs to know that a contract would tell. */
export interface RentIncreaseQuestion extends Omit<RentIncreaseWish, 'begruendung'> {
  aktuelle: number
  /** The day of the last increase, or of the start. */
  seit: string
  /** The day on which the letter reaches the tenant. */
  zugang?: string
}

export interface IndexRentQuestion {
  aktuelle: number
  altIndex: number
  neuIndex: number
  seit: string
  zugang?: string
}

/** The answer to a wish for more rent; there is a letter only when the law allows it. */
export interface CheckedLetter<Check> {
  ergebnis: Check
  entwurf?: LetterDraft
}

/** What a house's documents say of one kind of cost in a year. */
export interface CollectedCost {
  kostenart: string
  cents: number
  belege: string[]
}

export interface OperatingCostBody {
  objekt: string
  from: string
  to: string
  kosten: { kostenart: string; totalCents: number; key: CostAllocationKey }[]
}

/** The operating costs of one tenancy. */
export interface TenantStatement {
  unitId: string
  mieter: string
  einheit: string
  /** So many days of the year it covers. */
  tage: number
  kostenCents: number
  vorausCents: number
  /** `gezahlt` when the rent account tells them; else the contract does. */
  vorausQuelle: string
  /** Above zero the tenant pays it, below zero the tenant gets it back. */
  saldoCents: number
  entwurf: LetterDraft
}

export interface OperatingCostResult extends Checked {
  /** The last day on which the statements must reach the tenants. */
  frist: { dueDate: string }
  abrechnungen: TenantStatement[]
}
