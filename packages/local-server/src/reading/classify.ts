import { DOC_TYPES, type DocTypeId } from '@vandrel/shared'

export interface TypeGuess {
  docType: DocTypeId
  confidence: number
}

/** What the headline says counts more than a word anywhere in the text. */
const HEADLINE_SCORE = 4

/** No invoice has such a headline; in "auch ohne / Mahnung (§ 286 BGB) in Verzug" only a line ends there. */
const REMINDER =
  /^(?:\d\. |letzte )?(?:mahnung|zahlungserinnerung)(?! \(§| zu (?:vermeiden|erhalten))(?:$| (?:zu|zur|für|nr|rechnung)(?!\p{L})| \d| ?[:/(–-])/u

/** Only a decision says how to object to it; its greetings are those of a letter. */
const DECISION = /^rechts(?:behelfs|mittel)belehrung|gegen diese[nrs] \p{L}*bescheid\s(?:kann|können)\s/mu

/**
 * The type whose cue words occur most. A line or a file name that begins with a type's own name outweighs single
 * words. Every reminder also names its invoice, often in a line of its own, or is a letter, so its headline decides.
 */
export function classifyText(lines: readonly string[], fileName = ''): TypeGuess {
  const read = lines.join('\n').toLowerCase()
  const asksMore = MORE_THAN_LETTER.test(read) || read.split('sehr geehrter')[0]!.includes('rechnung')
  const text = asksMore ? read : read.replaceAll('sehr geehrter', 'sehr geehrte')
  const headlines = [fileName, ...lines.slice(0, 25)].map((line) =>
    line.trim().toLowerCase().replace(COUNT_OF_PART, ''),
  )
  const isNamed = (names: readonly string[]) =>
    headlines.some((line) => names.some((name) => isHeadline(line, name)))
  let best: TypeGuess & { score: number } = { docType: 'sonstiges', confidence: 0.2, score: 0 }
  for (const { id, label, keywords } of Object.values(DOC_TYPES)) {
    if (id === 'sonstiges') continue
    const names = label.toLowerCase().split(' / ')
    const score =
      keywords.filter((word) => hasWord(text, word)).length + (isNamed(names) ? HEADLINE_SCORE : 0)
    if (score > best.score) {
      best = { docType: id, score, confidence: Math.min(0.8, Number((0.45 + score * 0.08).toFixed(2))) }
    }
  }
  if (['rechnung', 'brief'].includes(best.docType) && headlines.some((line) => REMINDER.test(line)))
    return { docType: 'mahnung', confidence: 0.8 }
  // An estimate names the tax as a bill does, and a bill may name its estimate.
  if (best.docType === 'rechnung' && !OF_BILL.test(text) && !isNamed(['rechnung']) && isNamed(ESTIMATE))
    return { docType: 'angebot', confidence: 0.8 }
  if (best.docType === 'brief' && DECISION.test(text)) return { docType: 'bescheid', confidence: 0.8 }
  return { docType: best.docType, confidence: best.confidence }
}

/** A short bill may greet its customer like a letter, with “EUR 59,95”, “120,- €” or “450 Euro”, and so may a notice. */
const MORE_THAN_LETTER = /\d(?:,\d\d|,-| ?(?:€|eur))|gegen diesen\sbescheid/

const ESTIMATE = ['kostenvoranschlag', 'kostenanschlag']
const OF_BILL = /rechnungs-?(?:nummer|nr|datum)/

/** „Rechnung Nr. 17“, „Schlussrechnung“. In „Bestellung: 4711“ or „Lieferschein-Nr.“ a paper names another one. */
function isHeadline(line: string, name: string): boolean {
  const firstWord = /^\p{L}*/u.exec(line)![0]
  const isKind = firstWord.endsWith(name) && !OTHER_MEANING.test(firstWord.slice(0, -name.length))
  const rest = line.slice(isKind ? firstWord.length : name.length)
  return (isKind || line.startsWith(name)) && !/^(?:\p{L}|-(?:nr|nummer|datum)|\s*:\s*\S)/u.test(rest)
}

/** „2. Abschlagsrechnung“; in „1. Rechnung“ a letter may count what it encloses. */
const COUNT_OF_PART = /^\d{1,2}\. ?(?=(?:abschlags|teil|zwischen)rechnung)/

/** „Abrechnung“ and „Berechnung“ are no kinds of invoices. */
const OTHER_MEANING = /(?:ab|an|auf|be)$/

function hasWord(text: string, word: string): boolean {
  for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + 1)) {
    const free = !/\p{L}$/u.test(text.slice(Math.max(0, at - 1), at))
    if (free && !/^\p{L}/u.test(text.slice(at + word.length))) return true
  }
  return false
}
