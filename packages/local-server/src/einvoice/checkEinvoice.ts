/*
 * Checks an invoice that has already been read against a fixed list of rules and reports what is
 * wrong, with counts and a summary. The rules are data: small builders make those for required
 * fields and for sums, and checkEinvoice picks the ones that apply and runs them in order. They
 * share no state and don't depend on one another's results. Where a value is missing, one rule
 * reports it and the others that need it keep silent.
 */
import { formatAmount } from '@vandrel/shared'
import type { EInvoiceCheck, EInvoiceFinding, EInvoiceRules } from '@vandrel/shared/wire/einvoice'
import type { Einvoice } from './readEinvoice'

interface Rule {
  code: string
  title: string
  xrechnungOnly?: boolean
  /**
   * A rule without a level counts as an error.
   */
  level?: EInvoiceFinding['level']
  /** What is wrong with the invoice; null when it keeps the rule. */
  fault(invoice: Einvoice): string | null
}

/**
 * Only null counts as missing, so an amount of 0 is accepted as stated.
 */
const required = (code: string, title: string, key: keyof Einvoice): Rule => ({
  code,
  title: `${title} ist angegeben`,
  fault: (invoice) => (invoice[key] === null ? `${title} fehlt oder ist nicht lesbar.` : null),
})

const inXrechnung = (rule: Rule): Rule => ({ ...rule, xrechnungOnly: true })

/**
 * A null amount adds nothing, which suits optional ones such as prepayments. Rules have to test
 * the amounts they can't do without before calling this.
 */
const total = (...amounts: (number | null)[]) =>
  amounts.reduce<number>((sum, amount) => sum + (amount ?? 0), 0)
/**
 * Half a cent of tolerance takes in the rounding of floating-point sums, while a real difference
 * of one cent is still found.
 */
const isSameAmount = (one: number, other: number) => Math.abs(one - other) < 0.005

type SumKey = 'lineTotal' | 'net' | 'gross' | 'due'

/** An amount that is missing is told by the rule that requires it, and not again by every sum it enters. */
const sumRule = (
  code: string,
  title: string,
  key: SumKey,
  reckon: (invoice: Einvoice) => number | null,
): Rule => ({
  code,
  title,
  fault(invoice) {
    // Either side may be null: the stated amount is absent, or reckon lacked something it needs.
    const [stated, reckoned] = [invoice[key], reckon(invoice)]
    if (stated === null || reckoned === null || isSameAmount(stated, reckoned)) return null
    const money = (amount: number) => formatAmount(amount, invoice.currency)
    return `${title}: Angegeben sind ${money(stated)}, gerechnet ergeben sich ${money(reckoned)}.`
  },
})

/** The tax may be stated a second time, in the currency of the seller's books. */
function grossOf({ net, gross, vat, vatTotals }: Einvoice) {
  // With net 100, gross 119 and tax totals of 21 and 19, the 19 is chosen, as 100 + 19 fits. If no
  // total fits, vat is used and the finding shows the sum reckoned with it.
  if (net === null || gross === null) return null
  return total(net, vatTotals.find((stated) => isSameAmount(net + stated, gross)) ?? vat)
}

/**
 * Findings, the published list and the rule set named in a result all keep this order.
 */
const RULES: Rule[] = [
  {
    code: 'XML',
    title: 'Die Datei ist vollständiges, wohlgeformtes XML',
    fault: ({ isWellFormed }) =>
      isWellFormed ? null : 'Das XML ist beschädigt oder unvollständig. Andere Programme werden es ablehnen.',
  },
  {
    code: 'Profil',
    title: 'Das Profil beruft sich auf EN 16931',
    level: 'warning',
    // A missing profile is left to BR-01, so it isn't reported twice.
    fault: ({ standard }) =>
      standard === null || /en16931/i.test(standard)
        ? null
        : 'Das Profil dieser Rechnung beruft sich nicht auf EN 16931 (so etwa ZUGFeRD 1, MINIMUM und BASIC WL). Geprüft ist sie trotzdem nach dieser Norm.',
  },
  required('BR-01', 'Die Kennung des Standards', 'standard'),
  required('BR-02', 'Die Rechnungsnummer', 'number'),
  required('BR-03', 'Das Rechnungsdatum', 'date'),
  required('BR-04', 'Die Rechnungsart', 'typeCode'),
  required('BR-05', 'Die Währung', 'currency'),
  required('BR-06', 'Der Name des Verkäufers', 'seller'),
  required('BR-07', 'Der Name des Käufers', 'buyer'),
  required('BR-09', 'Das Land des Verkäufers', 'sellerCountry'),
  required('BR-11', 'Das Land des Käufers', 'buyerCountry'),
  required('BR-12', 'Die Summe der Positionen', 'lineTotal'),
  required('BR-13', 'Der Nettobetrag', 'net'),
  required('BR-14', 'Der Bruttobetrag', 'gross'),
  required('BR-15', 'Der Zahlbetrag', 'due'),
  {
    code: 'BR-16',
    title: 'Es gibt mindestens eine Position',
    // BR-CO-10 reckons nothing without lines, so an invoice that has none is told so here and not
    // also by a wrong sum.
    fault: ({ lineAmounts }) =>
      lineAmounts.length > 0 ? null : 'Die Rechnung hat keine Position mit Betrag.',
  },
  sumRule('BR-CO-10', 'Die Positionen ergeben ihre Summe', 'lineTotal', ({ lineAmounts }) =>
    lineAmounts.length > 0 ? total(...lineAmounts) : null,
  ),
  sumRule(
    'BR-CO-13',
    'Netto = Positionen – Nachlässe + Zuschläge',
    'net',
    ({ lineTotal, allowances, charges }) =>
      lineTotal === null ? null : total(lineTotal, charges) - total(allowances),
  ),
  sumRule('BR-CO-15', 'Brutto = Netto + Umsatzsteuer', 'gross', grossOf),
  sumRule(
    'BR-CO-16',
    'Zahlbetrag = Brutto – Anzahlungen + Rundung',
    'due',
    ({ gross, prepaid, rounding, forThirdParties }) =>
      gross === null ? null : total(gross, rounding, ...forThirdParties) - total(prepaid),
  ),
  inXrechnung(required('BR-DE-1', 'Die Zahlungsart', 'paymentMeans')),
  inXrechnung(required('BR-DE-7', 'Die E-Mail-Adresse des Ansprechpartners', 'sellerEmail')),
  inXrechnung(required('BR-DE-15', 'Die Käuferreferenz (Leitweg-ID)', 'buyerReference')),
  inXrechnung({
    code: 'BR-DE-17',
    title: 'Die Rechnungsart ist eine der vorgesehenen',
    level: 'warning',
    // A missing type code is already an error under BR-04 and brings no second finding.
    fault: ({ typeCode }) =>
      typeCode === null || ['326', '380', '381', '384', '389', '875', '876', '877'].includes(typeCode)
        ? null
        : 'Diese Rechnungsart ist für eine XRechnung nicht vorgesehen.',
  }),
]

/**
 * Derived from RULES, so that a new rule appears here by itself; a flag that isn't set is given as
 * false.
 */
export const RULE_LIST: EInvoiceRules = {
  note: 'Eine Auswahl aus EN 16931 und XRechnung: Pflichtangaben und Summen. Was hier nicht steht, wird nicht geprüft – es ist nicht das amtliche KoSIT-Schematron.',
  rules: RULES.map(({ code, title, xrechnungOnly = false }) => ({ code, title, xrechnungOnly })),
}

/** Says only what these rules can tell: never that an invoice is valid. */
export function checkEinvoice(invoice: Einvoice): EInvoiceCheck {
  // An invoice without a profile is not held to the XRechnung rules.
  const isXrechnung = /xrechnung/i.test(invoice.standard ?? '')
  const rules = RULES.filter(({ xrechnungOnly }) => isXrechnung || !xrechnungOnly)
  // fault is taken out of its rule and called on its own, so a rule must not use "this" in it.
  const findings = rules.flatMap(({ code, level = 'error', fault }) => {
    const text = fault(invoice)
    return text ? [{ level, rule: code, text }] : []
  })
  const errors = findings.filter(({ level }) => level === 'error').length
  // Whatever isn't an error counts as a warning; a third level would be counted here, too.
  const warnings = findings.length - errors
  // No errors and one warning read "Kein Fehler und 1 Hinweis"; without warnings the second part
  // is false and is filtered out below.
  const found = [
    errors > 0 ? `${errors} Fehler` : 'Kein Fehler',
    warnings > 0 && `${warnings} Hinweis${warnings > 1 ? 'e' : ''}`,
  ]
  // The rule set names every rule that was applied, also those the invoice keeps, so a reader can
  // tell what was not looked at.
  return {
    errors,
    warnings,
    findings,
    summary: `${found.filter(Boolean).join(' und ')} bei ${rules.length} geprüften Regeln.`,
    ruleset: `Eigene Auswahl nach EN 16931, nicht das amtliche KoSIT-Schematron: ${rules.map(({ code }) => code).join(', ')}`,
  }
}
