import { capitalized, localIsoDate } from '@vandrel/shared'
import { MONTHS, parseDueText, saysMoreThanDay, wholeWords } from './parseDueText'

/** A dictated defect, sorted into the fields of its form. */
export interface SpokenDefect {
  title: string
  location: string
  trade: string
  contractor: string
  /** An ISO date. */
  dueDate: string
}

const TITLE_MAX = 300

/** Stands for a full stop that ends no sentence. */
const SHIELD = '\uE000'
const DATE = /(\d{1,2})\.(\s?\d{1,2})\.(?=\d{2,4}|\D|$)/g
/** "1. OG", "20. Juni" */
const ORDINAL = new RegExp(
  `(\\d)\\.(?=\\s?(?:og|ug|dg|etage|stock|obergeschoss|untergeschoss|${MONTHS})(?![\\p{L}\\p{N}]))`,
  'giu',
)
/** The comma of "2,5 cm" ends nothing. */
const SEGMENT_END =
  /;|(?<!\d),|,(?!\d)|\.(?=\s|$)|\s+und\s+(?=(?:gewerk|firma|frist|bis|ort)(?![\p{L}\p{N}]))/iu
const EDGES = /^[\s,.;:–-]+|[\s,.;:–-]+$/g

const startsWith = (words: string) => new RegExp(`^(?:${words})(?![\\p{L}\\p{N}])\\s*:?\\s*(.+)$`, 'iu')

const TRADE = startsWith('gewerk')
const CONTRACTOR = startsWith('firma|nachunternehmer|(?:zuständig|verantwortlich)(?:\\s+ist)?')
const LOCATION = startsWith('ort|raum|bauteil|wo')
const DUE = startsWith('frist|bis|beseitigen\\s+bis|erledigen\\s+bis')
const SPAN = /^in\s+\S+\s+(?:tag|tagen|woche|wochen)$/i
const LEAD = /^(?:neuer\s+)?mangel(?![\p{L}\p{N}])\s*:?/iu

const ROOMS = [
  'gäste-wc|wc|bad|badezimmer|küche|flur|diele|wohnzimmer|schlafzimmer|kinderzimmer|arbeitszimmer|büro|keller',
  'dachboden|treppenhaus|treppe|balkon|terrasse|garage|fassade|eingang|hauseingang|dach|technikraum|abstellraum',
].join('|')
const FLOORS = 'eg|og|dg|kg|ug|erdgeschoss|obergeschoss|dachgeschoss|keller|kellergeschoss'
const ROOM = new RegExp(
  [
    '(?:^|\\s)(?:im|in\\s+der|in\\s+dem|am|an\\s+der|auf\\s+dem|auf\\s+der)\\s+',
    `((?:${ROOMS})(?:\\s+(?:im\\s+)?(?:\\d\\.\\s?)?(?:${FLOORS}))?(?:\\s+(?:links|rechts|mitte|vorne|hinten))?)`,
    '(?=[\\s,.;]|$)',
  ].join(''),
  'iu',
)
const SHORT_FLOORS = new RegExp(wholeWords('eg|og|dg|kg|ug'), 'giu')

/** The first row that occurs in a title names its trade: what leaks is the plumber's, also on a roof. */
const TRADES: readonly [stems: string, trade: string][] = [
  ['fliese|fuge|fliesen', 'Fliesen'],
  ['steckdose|schalter|kabel|leuchte|lampe|sicherung|elektr', 'Elektro'],
  ['wasserhahn|armatur|abfluss|rohr|dusche|wc|toilette|waschbecken|undicht|leck|sanitär', 'Sanitär'],
  ['heizung|heizkörper|thermostat', 'Heizung'],
  ['estrich', 'Estrich'],
  ['putz|riss in der wand', 'Putz'],
  ['anstrich|farbe|gestrichen|maler|tapete', 'Maler'],
  ['fenster|rollladen|rolladen', 'Fenster'],
  ['rigips|gipskarton|trockenbau', 'Trockenbau'],
  ['dachziegel|ziegel|dachrinne|dach', 'Dach'],
  ['parkett|laminat|bodenbelag', 'Bodenbelag'],
  ['tür|zarge|tischler|schreiner', 'Tischler'],
]

const tidy = (text: string) => text.replace(/\s+/g, ' ').replace(EDGES, '')

/** Sorts a sentence like "Fliese im Bad EG gesprungen, Firma Lindenbau, bis Freitag" into the fields. */
export function parseDefectText(text: string, today = localIsoDate()): SpokenDefect {
  const found = { location: '', trade: '', contractor: '', dueDate: '' }
  const titleParts: string[] = []
  for (const segment of segmentsOf(text)) {
    const rest = (pattern: RegExp) => tidy(pattern.exec(segment)?.[1] ?? '')
    if (TRADE.test(segment)) found.trade ||= capitalized(rest(TRADE))
    else if (CONTRACTOR.test(segment)) found.contractor ||= rest(CONTRACTOR)
    else if (LOCATION.test(segment)) found.location ||= rest(LOCATION)
    else {
      const dueDate = DUE.test(segment) || SPAN.test(segment) ? parseDueText(segment, today) : ''
      found.dueDate ||= dueDate
      // Also "bis zur Traufe", and what is to be done until then: it would be gone unseen.
      if (!dueDate || saysMoreThanDay(segment)) titleParts.push(segment)
    }
  }

  const title = tidy(titleParts.join(', ').replace(LEAD, ''))
  return {
    ...found,
    title: capitalized(title).slice(0, TITLE_MAX),
    location: found.location || roomIn(title),
    trade: found.trade || tradeOf(title),
  }
}

const segmentsOf = (text: string) =>
  text
    .replace(DATE, `$1${SHIELD}$2${SHIELD}`)
    .replace(ORDINAL, `$1${SHIELD}`)
    .split(SEGMENT_END)
    .map((segment) => tidy(segment.replaceAll(SHIELD, '.')))
    .filter(Boolean)

function roomIn(title: string): string {
  const room = ROOM.exec(title)?.[1] ?? ''
  return capitalized(room.replace(SHORT_FLOORS, (floor) => floor.toUpperCase()))
}

const tradeOf = (title: string) => TRADES.find(([stems]) => new RegExp(stems, 'i').test(title))?.[1] ?? ''
