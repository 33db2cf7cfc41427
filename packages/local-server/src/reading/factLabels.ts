const anyOf = (...patterns: string[]) => new RegExp(patterns.join('|'), 'i')

/** As far as the sentence goes: „14. “ and „Dr. “ don't end it. */
const REST_OF_SENTENCE = String.raw`(?:(?!(?<=\w{3})[.!?] ).)*`
/** The same, but „Schicken Sie es uns zu. “ ends there, too. */
const REST_OF_REQUEST = String.raw`(?:(?!(?<=\w{3}|\b(?:ab|an|zu))[.!?] ).)*`
const ASKED = String.raw`(?<!unsere )(?:\b(?:antwort|rückmeldung|um (?:vorlage|(?:über|zu|rück)sendung|mitteilung)|stellungnahme|frist|(?:(?:be)?antworten|bestätigen|senden|schicken|reichen|teilen|legen|geben|be(?:seitigen|heben)|bitte lassen) sie)|übermitteln sie)\b`
const UNTIL = String.raw`\bbis (?:spätestens )?(?:zum )?(?:\w+(?:tag|woch),? (?:de[mn] )?)?`
/** „Wir bemühen uns, den Schaden bis 15.01. zu beheben“ asks for nothing. */
const TO_MEND = String.raw`\b(?:(?:(?:bitten?|forder[en]|werden) (?:wir |ich )?sie|sie werden)\b${REST_OF_REQUEST}|(?:ist|sind) (?:[^,.]|, spätestens)*)`
const MENDED = String.raw`(?:\b(?:nach)?frist|fordern|beseitig|beh[eo]b|erledig|nach(?:zu)?bess|abhilfe)`
/** „Garantielaufzeit bis 31.05.2028“ says nothing of the contract. */
const TERM = '(?:mindest|vertrags|miet|leasing|erst)*laufzeit'
const PAY_UNTIL =
  String.raw`(?<!\w)(?:fällig|zahlbar bis|` +
  String.raw`(?:zahlen|überweisen|begleichen) (?:sie ${REST_OF_SENTENCE})?(?:bis|spätestens)\b)`

/** The words before a value; of several lines that carry them the first with a readable value counts. */
export const LABELS: Record<string, RegExp> = {
  invoice_number:
    /\b(rechnungs?[- ]?(nummer|nr\.?)|\w*(rechnung|rechnungskorrektur|gutschrift)( \([^)]*\))?\s+(nr\.?|nummer|#)|beleg-?nr\.?|bezug rechnung)/i,
  // „Bestell-Datum“ is another one, and so is the date in „Rechnung gemäß Bestellung vom“ or „ersetzt unsere Rechnung vom“.
  invoice_date:
    /\b((?:rechnungs|beleg)-?datum|(?<!-)datum)\b|(?<!(?:ersetzt|zur?) (?:\w+ )?)\b\w*(rechnung|rechnungskorrektur|gutschrift)\b((?!bestell|auftrag|liefer|angebot|ersetzt|\bzur? (?:\w+ )?rechnung).)*?\bv[ao][mn]\b/i,
  // The plain words only where the line doesn't say that it means the net sum or a part.
  total_gross:
    /\bbrutto(betrag|summe)?\b|^(?!.*(netto|\bohne\b|\bexkl|zuschl|abschl|rabatt|nachlass)).*?\b(rechnungsbetrag|gesamtbetrag|endbetrag|zu zahlen|gesamtsumme|gesamt|summe)\b/i,
  total_net: /\b(summe netto|nettobetrag|gesamt netto|netto)\b/i,
  total_tax: /^(?!.*\bohne\b).*?\b(umsatzsteuer|mehrwertsteuer|ust\.?|mwst\.?)(?![-\w])/i,
  amount_due: /\b(offene[rn]? betrag|offen|zu zahlen(?:der betrag)?|zahlbetrag|nachzahlung)\b/i,
  due_date: anyOf(PAY_UNTIL, String.raw`(?<!\w)zahlungsziel`),
  // „Vom 01.01. bis 31.12.2027 sind 486 € zu zahlen“ names no day for it.
  payment_due: anyOf(
    PAY_UNTIL,
    String.raw`${UNTIL}(?=\d\S* (?:(?:auf (?:das|eines)|unter Angabe)\b${REST_OF_SENTENCE} )?zu (?:zahlen|überweisen)\b)`,
  ),
  skonto_date: /\bskonto\b.*\bbis\b|\bbis\b.*\bskonto\b/i,
  skonto_percent: /\bskonto\b/i,
  order_number: /\b(bestell|auftrags)-?(nummer|nr\.?)/i,
  order_date: /\b(bestelldatum|datum)\b/i,
  delivery_note_number: /\blieferschein(-?(nummer|nr\.?))?(?=[\s:]*[\w/-]*\d)/i,
  delivery_date: /\b(lieferdatum|liefertermin|datum)\b/i,
  offer_number: /\bangebots?-?(nummer|nr\.?)/i,
  offer_date: /\b(angebotsdatum|datum)\b/i,
  valid_until: /\bgültig bis\b/i,
  confirmation_date: /\bdatum\b/i,
  file_number: /\b(aktenzeichen|steuernummer)\b/i,
  fee: /\bmahngebühr/i,
  level: /\bmahnstufe\b/i,
  notice_date: /(?<!-)\bdatum\b/i,
  letter_date: /(?<!-)\bdatum\b/i,
  // „Bitte zahlen Sie bis zum 18.01.2027. Ein Einspruch schiebt das nicht auf“ names another day.
  objection_deadline:
    /\b(ein|wider)spruch bis\b|\bbis (zum )?(?=\d((?!(?<=\w{3})[.!?;,] ).)*\b(ein|wider)spruch\b)/i,
  // „Mit sechs Monaten zum Ende der Laufzeit kündbar“ names no day.
  end_date: anyOf(
    String.raw`\b(?:${TERM}:? (?:\d+ monate,? )?bis|läuft (?:\S+ ){0,3}?bis|(?<!\b(?:zum|am|vor|bis) )ende(?! de[rs]\b))\b`,
    String.raw`\b(?:(?:versicherungs|vertrags)?ablauf|vertragsende|ende der ${TERM})(?=:? \d)`,
    String.raw`(?:dauer|laufzeit):? [\d.]{6,} (?:bis|[–-])(?= \d)`,
  ),
  start_date: /\b(beginn|ab dem)\b/i,
  notice_period: /\bkündigungsfrist\b/i,
  cancellation_deadline: /\b(kündigen bis|kündbar bis)\b/i,
  contract_type: /\b(art|vertragsart)\b(?=\s*:)/i,
  subject: /\b(betreff|betrifft|thema)\b/i,
  project: /\b(projekt|baustelle|bauvorhaben|bv|objekt|kommission(?=\s*:))\b/i,
  balance: /\b(kontostand|saldo|endsaldo)\b/i,
  employee: /\bmitarbeiter(in)?\b/i,
  period: /\b(monat|abrechnungsmonat)\b/i,
  // In „Danke für Ihre Antwort. Wir haben bis 06.01. Urlaub“ the day is in another sentence: nobody waits for one.
  reply_by: anyOf(
    String.raw`(?<!unsere )\bantwort bis\b`,
    String.raw`${ASKED}${REST_OF_REQUEST}${UNTIL}(?=\d+\.)`,
    String.raw`${UNTIL}(?=\d${REST_OF_REQUEST}(?:zurückzusenden|einzureichen|nachzureichen|vorzulegen|abzugeben|anzumelden|äußern)\b)`,
    String.raw`${TO_MEND}${UNTIL}(?=\d${REST_OF_REQUEST}(?:zu be(?:seitigen|heben)|abzustellen)\b)`,
  ),
  // „Gewährleistung bis 13.05.2028, Mängel sind zu beheben“, „war bis 27.12. kalt“ are other days.
  fix_by: anyOf(
    String.raw`${MENDED}${REST_OF_REQUEST}${UNTIL}(?=\d+\.)`,
    String.raw`${UNTIL}(?=\d+\.\S*(?<!,|\d{4}\.) ${REST_OF_REQUEST}${MENDED})`,
  ),
}
