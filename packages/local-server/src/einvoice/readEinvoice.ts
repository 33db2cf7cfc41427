import { XMLParser, XMLValidator } from 'fast-xml-parser'
import { isRecord, parseIsoDay, periodDayIso, shiftPeriodDay } from '@vandrel/shared'

/** Where each syntax states a value, below its root; the first path that leads to one counts. */
const UBL = {
  typeCode: ['InvoiceTypeCode', 'CreditNoteTypeCode'],
  number: ['ID'],
  date: ['IssueDate'],
  dueDate: ['DueDate', 'PaymentMeans/PaymentDueDate'],
  currency: ['DocumentCurrencyCode'],
  seller: ['AccountingSupplierParty/Party/PartyLegalEntity/RegistrationName'],
  buyer: ['AccountingCustomerParty/Party/PartyLegalEntity/RegistrationName'],
  taxIds: ['AccountingSupplierParty/Party/PartyTaxScheme/CompanyID'],
  iban: ['PaymentMeans/PayeeFinancialAccount/ID'],
  orderNumber: ['OrderReference/ID'],
  net: ['LegalMonetaryTotal/TaxExclusiveAmount'],
  vat: ['TaxTotal/TaxAmount'],
  gross: ['LegalMonetaryTotal/TaxInclusiveAmount'],
  prepaid: ['LegalMonetaryTotal/PrepaidAmount'],
  due: ['LegalMonetaryTotal/PayableAmount'],
  standard: ['CustomizationID'],
  buyerReference: ['BuyerReference'],
  sellerCountry: ['AccountingSupplierParty/Party/PostalAddress/Country/IdentificationCode'],
  buyerCountry: ['AccountingCustomerParty/Party/PostalAddress/Country/IdentificationCode'],
  sellerEmail: ['AccountingSupplierParty/Party/Contact/ElectronicMail'],
  paymentMeans: ['PaymentMeans/PaymentMeansCode'],
  paymentTerms: ['PaymentTerms/Note'],
  lines: ['InvoiceLine', 'CreditNoteLine'],
  // These three below a line.
  lineName: ['Item/Name'],
  lineQuantity: ['InvoicedQuantity', 'CreditedQuantity'],
  lineAmount: ['LineExtensionAmount'],
  lineTotal: ['LegalMonetaryTotal/LineExtensionAmount'],
  allowances: ['LegalMonetaryTotal/AllowanceTotalAmount'],
  charges: ['LegalMonetaryTotal/ChargeTotalAmount'],
  rounding: ['LegalMonetaryTotal/PayableRoundingAmount'],
  forThirdParties: ['PrepaidPayment/PaidAmount'],
}

type Key = keyof typeof UBL

/** ZUGFeRD 1 is the same tree under older names. */
function crossIndustryPaths(
  names: Record<
    'context' | 'head' | 'agreement' | 'settlement' | 'sums' | 'lines' | 'lineDelivery' | 'lineSums',
    string
  >,
): typeof UBL {
  const { context, head, agreement, settlement, sums, lines, lineDelivery, lineSums } = names
  const sum = (name: string) => [`${settlement}/${sums}/${name}`]
  return {
    typeCode: [`${head}/TypeCode`],
    number: [`${head}/ID`],
    date: [`${head}/IssueDateTime/DateTimeString`],
    dueDate: [`${settlement}/SpecifiedTradePaymentTerms/DueDateDateTime/DateTimeString`],
    currency: [`${settlement}/InvoiceCurrencyCode`],
    seller: [`${agreement}/SellerTradeParty/Name`],
    buyer: [`${agreement}/BuyerTradeParty/Name`],
    taxIds: [`${agreement}/SellerTradeParty/SpecifiedTaxRegistration/ID`],
    iban: [`${settlement}/SpecifiedTradeSettlementPaymentMeans/PayeePartyCreditorFinancialAccount/IBANID`],
    orderNumber: ['IssuerAssignedID', 'ID'].map((id) => `${agreement}/BuyerOrderReferencedDocument/${id}`),
    net: sum('TaxBasisTotalAmount'),
    vat: sum('TaxTotalAmount'),
    gross: sum('GrandTotalAmount'),
    prepaid: sum('TotalPrepaidAmount'),
    due: sum('DuePayableAmount'),
    standard: [`${context}/GuidelineSpecifiedDocumentContextParameter/ID`],
    buyerReference: [`${agreement}/BuyerReference`],
    sellerCountry: [`${agreement}/SellerTradeParty/PostalTradeAddress/CountryID`],
    buyerCountry: [`${agreement}/BuyerTradeParty/PostalTradeAddress/CountryID`],
    sellerEmail: [`${agreement}/SellerTradeParty/DefinedTradeContact/EmailURIUniversalCommunication/URIID`],
    paymentMeans: [`${settlement}/SpecifiedTradeSettlementPaymentMeans/TypeCode`],
    paymentTerms: [`${settlement}/SpecifiedTradePaymentTerms/Description`],
    lines: [lines],
    lineName: ['SpecifiedTradeProduct/Name'],
    lineQuantity: [`${lineDelivery}/BilledQuantity`],
    lineAmount: [`${lineSums}/LineTotalAmount`],
    lineTotal: sum('LineTotalAmount'),
    allowances: sum('AllowanceTotalAmount'),
    charges: sum('ChargeTotalAmount'),
    rounding: sum('RoundingAmount'),
    forThirdParties: [],
  }
}

const CII = crossIndustryPaths({
  context: 'ExchangedDocumentContext',
  head: 'ExchangedDocument',
  agreement: 'SupplyChainTradeTransaction/ApplicableHeaderTradeAgreement',
  settlement: 'SupplyChainTradeTransaction/ApplicableHeaderTradeSettlement',
  sums: 'SpecifiedTradeSettlementHeaderMonetarySummation',
  lines: 'SupplyChainTradeTransaction/IncludedSupplyChainTradeLineItem',
  lineDelivery: 'SpecifiedLineTradeDelivery',
  lineSums: 'SpecifiedLineTradeSettlement/SpecifiedTradeSettlementLineMonetarySummation',
})

const ZUGFERD_1 = crossIndustryPaths({
  context: 'SpecifiedExchangedDocumentContext',
  head: 'HeaderExchangedDocument',
  agreement: 'SpecifiedSupplyChainTradeTransaction/ApplicableSupplyChainTradeAgreement',
  settlement: 'SpecifiedSupplyChainTradeTransaction/ApplicableSupplyChainTradeSettlement',
  sums: 'SpecifiedTradeSettlementMonetarySummation',
  lines: 'SpecifiedSupplyChainTradeTransaction/IncludedSupplyChainTradeLineItem',
  lineDelivery: 'SpecifiedSupplyChainTradeDelivery',
  lineSums: 'SpecifiedSupplyChainTradeSettlement/SpecifiedTradeSettlementMonetarySummation',
})

const ROOTS = [
  ['Invoice', 'UBL', UBL],
  ['CreditNote', 'UBL', UBL],
  ['CrossIndustryInvoice', 'CII', CII],
  ['CrossIndustryDocument', 'CII', ZUGFERD_1],
] as const

/** An invoice of a thousand positions stays below both; parsing more would hold up the server. */
const MAX_TAGS = 200_000
const MAX_LENGTH = 3_000_000

/** Without `jPath: false` the parser spells out the whole path for every element: long names then cost minutes. */
const parser = new XMLParser({ removeNSPrefix: true, parseTagValue: false, htmlEntities: true, jPath: false })

export type Einvoice = NonNullable<ReturnType<typeof readEinvoice>>

/** What an electronic invoice states (UBL, CII, ZUGFeRD); null for any other text. */
export function readEinvoice(xml: string) {
  const { tree, isWellFormed = false } = parseXml(xml) ?? {}
  const [rootName, syntax, paths] = ROOTS.find(([name]) => isRecord(tree?.[name])) ?? []
  if (!tree || !rootName) return null

  const root = tree[rootName]
  const all = (key: Key, below = root) => paths[key].flatMap((path) => textsAt(below, path))
  const text = (key: Key, below = root) => all(key, below)[0] ?? null
  const amounts = (key: Key, below = root) => all(key, below).map(Number).filter(Number.isFinite)
  const amount = (key: Key, below = root) => amounts(key, below)[0] ?? null
  const day = (key: Key) =>
    all(key)
      .map((written) => written.replace(/^(\d{4})-?(\d\d)-?(\d\d).*/s, '$1-$2-$3'))
      .find(parseIsoDay) ?? null

  // Drafts from before the standards have a root of the same name, with another tree below it.
  if (!text('number') && !day('date') && amount('gross') === null) return null

  const paymentTerms = all('paymentTerms').join('\n')
  const positions = paths.lines
    .flatMap((path) => elementsAt(root, path))
    .map((line) => ({
      name: text('lineName', line),
      quantity: amount('lineQuantity', line),
      amount: amount('lineAmount', line),
    }))

  return {
    syntax,
    isWellFormed,
    typeCode: text('typeCode'),
    number: text('number'),
    date: day('date'),
    dueDate: day('dueDate'),
    currency: text('currency'),
    seller: text('seller'),
    buyer: text('buyer'),
    vatId: all('taxIds').find((id) => /^[A-Z]{2}/.test(id)) ?? null,
    iban: text('iban'),
    orderNumber: text('orderNumber'),
    net: amount('net'),
    vat: amount('vat'),
    gross: amount('gross'),
    prepaid: amount('prepaid'),
    due: amount('due'),
    standard: text('standard'),
    buyerReference: text('buyerReference'),
    sellerCountry: text('sellerCountry'),
    buyerCountry: text('buyerCountry'),
    sellerEmail: text('sellerEmail'),
    paymentMeans: text('paymentMeans'),
    paymentTerms,
    skonto: skontoIn(paymentTerms, day('date')),
    positions,
    lineAmounts: positions.flatMap((position) => position.amount ?? []),
    lineTotal: amount('lineTotal'),
    allowances: amount('allowances'),
    charges: amount('charges'),
    vatTotals: amounts('vat'),
    rounding: amount('rounding'),
    /** Claims of others that an extended XRechnung collects along with its own. */
    forThirdParties: amounts('forThirdParties'),
  }
}

/** Only in the form that XRechnung prescribes: out of a sentence it would be a guess. */
function skontoIn(terms: string, invoiceDate: string | null) {
  const [, days, percent] = /#SKONTO#TAGE=(\d{1,3})#PROZENT=(\d{1,2}\.\d\d)#/.exec(terms) ?? []
  const from = parseIsoDay(invoiceDate ?? '')
  if (!from || !Number(percent)) return null
  return { percent: Number(percent), until: periodDayIso(shiftPeriodDay(from, Number(days))) }
}

function parseXml(xml: string): { tree: Record<string, unknown>; isWellFormed: boolean } | null {
  // No invoice declares entities of its own; a file that does wants to be blown up by them.
  if (xml.includes('<!DOCTYPE')) return null
  if (!/<(\w+:)?(Invoice|CreditNote|CrossIndustry\w+)[\s>]/.test(xml.slice(0, 20_000))) return null
  const tags = xml.split('<', MAX_TAGS)
  const lean = tags.map(withoutAttachment).join('<')
  if (tags.length === MAX_TAGS || lean.length > MAX_LENGTH) return null
  try {
    // The parser passes over a missing end or a bare "&"; the software of the recipient will not.
    return { tree: parser.parse(lean), isWellFormed: XMLValidator.validate(lean) === true }
  } catch {
    return null // the parser has no error class of its own: whatever it throws means "no XML"
  }
}

/** An invoice may carry whole files as Base64. They are most of its length, and state nothing. */
const withoutAttachment = (tagAndText: string) =>
  /^[\w:]*BinaryObject[\s>]/.test(tagAndText) ? tagAndText.slice(0, tagAndText.indexOf('>') + 1) : tagAndText

/** Every element at a path; each step may occur many times. */
function elementsAt(node: unknown, path: string): unknown[] {
  const step = (nodes: unknown[], name: string) =>
    nodes.flatMap((one) => (isRecord(one) ? (one[name] ?? []) : []))
  return path.split('/').reduce(step, [node])
}

const textsAt = (node: unknown, path: string) =>
  elementsAt(node, path).filter((value): value is string => typeof value === 'string' && value !== '')
