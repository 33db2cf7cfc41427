import {
  cutText,
  firstNameOf,
  formatIsoDate,
  inGermanLetters,
  literalPattern,
  titledNamesOf,
  todayIso,
} from '@vandrel/shared'
import type { Session } from '../core/session'
import { currentMembership } from '../core/tenants'
import { colleaguesOf } from '../people/colleagues'
import type { Rule } from './answer'
import { TITLE_LENGTH, type Proposal } from './proposals'
import { takeDay } from './takeDay'

/** A confirmation shows no more items than these. */
const MOST_TASKS = 10

const COUNT = String.raw`(?:zwei|drei|vier|fünf|sechs|sieben|acht|neun|zehn|\d{1,2})`

/** How a request for a task or a deadline begins; the group says which it is. */
const OPENING = new RegExp(
  String.raw`(?:^|(?<=[.!\n])\s*| und )(?:bitte )?(?:` +
    [
      String.raw`(?:lege?|erstelle?|trage?|mache?)(?: (?:mir|bitte|eine|die|diese|neue|folgende|${COUNT}))* (aufgaben?|frist)\b(?: an\b| ein\b)?:?`,
      String.raw`(?:${COUNT} )?(?:neue )?(aufgaben?|frist)(?: anlegen| eintragen)?(?::|(?= für (?:[^:.\n]|(?:Dr|Prof)\.){2,40}:))`,
      String.raw`(erinnere?) mich(?: bitte)?(?: daran[:,]?)?`,
    ].join('|') +
    ')',
  'giu',
)

/** "Am 10. jeden Monats", "erinnere mich monatlich": a proposal has one day, and after it nobody would be reminded. */
const REPEATED = new RegExp(
  String.raw`(?<!\p{L})jede[mnrs]? (?:\p{L}+te[nrs]? |\d+\. )?(?:\p{L}*tag|mittwoch|woche|monat|quartal|jahr)s?(?!\p{L})|` +
    String.raw`\b(?:mich|bitte|daran:|wann:) (?:immer|alle \S+ (?:tage|wochen|monate|jahre)|(?:täg|wöchent|monat|jähr)lich)(?!\p{L})`,
  'iu',
)

/** Tasks and deadlines are only proposed here; they are made when the person says yes. */
export const planWork: Rule = ({ session, today, text, scope, namedCaseId = null }) => {
  const openings = [...text.matchAll(OPENING)]
  if (openings[0]?.index !== 0) return null
  if (session.role === 'guest')
    return { sources: [], text: 'Als Gast kannst Du hier nur lesen, deshalb lege ich nichts an.' }
  if (REPEATED.test(text))
    return {
      sources: [],
      text: 'Hier kann ich nur einen einzelnen Tag eintragen. Was sich wiederholt, legst Du unter „Meine Aufgaben“ oder im Kalender an: Wähl dort „Wiederholen“.',
    }

  const proposals = openings.map((opening, at) => {
    const kind = (opening[1] ?? opening[2] ?? 'frist').toLowerCase()
    const said = text.slice(opening.index + opening[0].length, openings[at + 1]?.index)
    const isReminder = !!opening[3]
    const caseId = namedCaseId ?? ((!isReminder && scope?.caseId) || null)
    return { ...readProposal(session, today, kind, isReminder ? withHours(said) : said, caseId), isReminder }
  })
  if (proposals.some(({ titles }) => titles.length === 0))
    return {
      sources: [],
      text: 'Sag mir bitte dazu, worum es geht, etwa: „Leg eine Aufgabe an: Holz bestellen, bis Freitag“.',
    }
  if (proposals.some(({ titles }) => titles.length > MOST_TASKS))
    return {
      sources: [],
      text: `Auf einmal lege ich höchstens ${MOST_TASKS} Aufgaben an. Teil die Liste bitte auf.`,
    }

  const lacksDay = proposals.some(({ tool, dueDate }) => tool === 'create_deadline' && !dueDate)
  const next = lacksDay ? 'Wähl bitte noch den Tag, dann' : 'Sieh es Dir an: Erst nach Deinem OK'
  return { sources: [], text: `Das habe ich vorbereitet. ${next} trage ich es ein.`, proposals }
}

/** "Morgen um 8", "in 2 Stunden": a reminder rings at the hour that its title tells as a clock does. */
const withHours = (said: string) =>
  said
    .replace(/\bum (\d{1,2}(?:\.\d\d)?)(?=$|,|\.(?!\d)| an )/i, 'um $1 Uhr')
    .replace(/\bin (\d{1,3}|einer(?: halben)?) (stunden?|minuten?)\b/i, (_, count: string, unit: string) => {
      const amount = /halb/i.test(count) ? 0.5 : Number(count) || 1
      const then = new Date(Date.now() + amount * (/^s/i.test(unit) ? 60 : 1) * 60_000)
      return `am ${formatIsoDate(todayIso(then))} um ${then.toTimeString().slice(0, 5)} Uhr`
    })

function readProposal(
  session: Session,
  today: string,
  kind: string,
  request: string,
  caseId: string | null,
): Proposal {
  // The action for reminders names its day in a sentence of its own, and goes on after it.
  const [what = '', when] = request.replace(/\.\s+Zeig mir [^.]*\.?/, '').split(/\.\s+Wann: /)
  const { day, rest } = takeDay(when ?? what, today)
  // A deadline has no hour: the title tells it.
  const said = when === undefined ? rest : [what, rest.replace(/^[\s,]+/, '')].filter(Boolean).join(', ')
  const { assignee, left } = kind === 'frist' ? { left: said } : takeAssignee(session, said)
  const subject = left.trim().replace(/^an[: ]|(?: an| ein)?(?<!\d)[.!]*$/g, '')
  const parts =
    kind === 'aufgaben'
      ? subject.split(/[;\n]/.test(subject) ? /[;\n]/ : /(?<!\d),|,(?!\d)| und /)
      : [subject]
  return {
    tool: kind === 'frist' ? 'create_deadline' : 'create_task',
    titles: parts.map(asTitle).filter(Boolean),
    dueDate: day,
    caseId,
    ...(assignee && { assignee }),
  }
}

/** "für Jonas" gives the task to the one colleague of that name. Anybody else's name belongs to the title. */
function takeAssignee(session: Session, said: string): { left: string; assignee?: Proposal['assignee'] } {
  const colleagues = colleaguesOf(session).filter(
    ({ account, membership }) =>
      membership.role !== 'guest' && currentMembership(session.server, session.tenant.id, account.id),
  )
  for (const namesOf of [(name: string) => [name], (name: string) => [firstNameOf(name)], titledNamesOf]) {
    const named = colleagues.flatMap(({ account: { id, name } }) => {
      const names = namesOf(name).map((one) =>
        literalPattern(inGermanLetters(one))
          .replaceAll('\\.', '\\.?')
          .replace(/\p{Lu}/gu, (letter) => `[${letter}${letter.toLowerCase()}]`),
      )
      const found = new RegExp(
        `(^|[\\s,]+)für @?(?:Frau |Herrn )?(?:${names.join('|')})(?![\\p{L}-]| \\p{Lu}|\\. ?\\d)`,
        'u', // „für max. 50 €“ names no Max
      ).exec(inGermanLetters(said)) // few keyboards have the letters of "Yıldız"
      if (!found) return []
      const left = said.slice(0, found.index) + said.slice(found.index + found[0].length)
      return { assignee: { id, name }, left }
    })
    if (named.length === 1) return named[0]!
  }
  return { left: said }
}

function asTitle(said: string): string {
  const title = said.replace(/^[\s:,„"-]+|[\s,“"]+$/g, '').replace(/\s+/g, ' ')
  return cutText(title.charAt(0).toUpperCase() + title.slice(1), TITLE_LENGTH)
}
