/*
 * Words and looks for the overview of automations. `automationTriggerLine` sends schedules through
 * `cadenceLine` and tries other texts against `SENTENCES` in order, where `withArticle` puts the
 * article before the noun; a text that matches nothing is only capitalized.
 */
import { capitalized, type Tone } from '@vandrel/shared'
import type { AutomationItem } from '@vandrel/shared/wire/automations'
import { relativeTime } from '@/platform/time'

export const AUTOMATION_FILTERS = [
  { id: 'alle', label: 'Alle' },
  { id: 'braucht', label: 'Braucht Dich' },
  { id: 'ablaeufe', label: 'Abläufe' },
  { id: 'zeitplan', label: 'Zeitplan' },
] as const

export type AutomationFilter = (typeof AUTOMATION_FILTERS)[number]['id']

/**
 * Typed by the trigger kind, so a new kind doesn't compile until it has a look here.
 */
export const TRIGGER_LOOKS: Record<AutomationItem['triggerKind'], { icon: string; tone: Tone }> = {
  event: { icon: 'bolt', tone: 'yellow' },
  form: { icon: 'clipboard-check', tone: 'violet' },
  date: { icon: 'calendar-days', tone: 'teal' },
  watchdog: { icon: 'eye', tone: 'rose' },
  schedule: { icon: 'clock', tone: 'gray' },
}

/** The endings by which a German noun is feminine often enough. */
const FEMININE = /(?:ung|e|schrift|heit|keit|schaft|ion|tät)$/i

/** "Rechnung" becomes "eine Rechnung"; what is no plain noun stays as it is. */
function withArticle(thing: string): string {
  // Only a capital letter followed by letters, spaces, dots, hyphens or slashes passes as a noun:
  // "2 Belege" or a quoted name stays without an article.
  if (!/^[A-ZÄÖÜ][\p{L}. \-/]*$/u.test(thing)) return thing
  // The first word decides, up to a space or slash: "Kundenrechnung" ends in "ung" and gets
  // "eine", "Lieferschein" gets "ein".
  return `${FEMININE.test(thing.split(/[ /]/, 1)[0]!) ? 'eine' : 'ein'} ${thing}`
}

/** What the server writes in telegram style, as a sentence. The first that matches the whole text decides. */
const SENTENCES: readonly (readonly [RegExp, (thing: string, rest: string) => string])[] = [
  [/^„(.+)“ ändert sich(.*)$/s, (name, rest) => `Wenn sich „${name}“ ändert${rest}`],
  [/^(.+) wird (\S+)$/s, (thing, done) => `Wenn ${withArticle(thing)} ${done} wird`],
  [/^(.+) kommt an$/s, (thing) => `Wenn ${withArticle(thing)} ankommt`],
  [/^(.+) unbezahlt (.+)$/s, (thing, when) => `Wenn ${withArticle(thing)} ${when} unbezahlt ist`],
  [
    /^(.+) ohne Rechnung nach (.+)$/s,
    (thing, time) => `Wenn ${withArticle(thing)} nach ${time} noch ohne Rechnung ist`,
  ],
]

/**
 * The prefix goes first because the next two patterns are anchored to the start: "Zeitplan:
 * täglich um 08:00 Uhr" becomes "täglich um 08:00 Uhr", then "jeden Tag um 08:00 Uhr", then "Jeden
 * Tag, 8 Uhr". The lookaheads keep longer words such as "monatliche" whole.
 */
function cadenceLine(text: string): string {
  return capitalized(
    text
      .replace(/^Zeitplan:\s*/, '')
      .replace(/^monatlich(?![\p{L}\d])/u, 'jeden Monat')
      .replace(/^täglich(?![\p{L}\d])/u, 'jeden Tag')
      .replace(/\s+um (\d{1,2}):(\d{2}) Uhr/g, (_all, hour: string, minutes: string) =>
        minutes === '00' ? `, ${Number(hour)} Uhr` : `, ${Number(hour)}:${minutes} Uhr`,
      ),
  )
}

/** "Rechnung kommt an" reads "Wenn eine Rechnung ankommt". */
export function automationTriggerLine({
  triggerKind,
  triggerText,
}: Pick<AutomationItem, 'triggerKind' | 'triggerText'>): string {
  const text = triggerText.trim()
  if (triggerKind === 'schedule') return cadenceLine(text)
  for (const [pattern, sentence] of SENTENCES) {
    const match = pattern.exec(text)
    // The pattern for "kommt an" has one group only, hence the empty rest.
    if (match) return sentence(match[1]!, match[2] ?? '')
  }
  return capitalized(text)
}

export function lastRunLabel(lastRunAt: string | null): string {
  // A missing or unreadable time ends as an empty label and never reaches `relativeTime`.
  const text = lastRunAt && !Number.isNaN(Date.parse(lastRunAt)) ? relativeTime(lastRunAt) : ''
  if (!text) return ''
  // A text that starts with a digit is taken for a date, which needs "am" in German.
  return /^\d/.test(text) ? `Zuletzt am ${text}` : `Zuletzt ${text}`
}
