/*
 * Gives mails and their folders the words shown in the mailbox. Folder sorting builds on the
 * displayed names, so changing a label can also move its folder in the list. The date label
 * measures a mail against a current time that can be passed in.
 */
import { GERMAN_WEEKDAYS } from '@vandrel/shared'
import type { MailFolder, MailMessage } from '@vandrel/shared/wire/mail'
import { formatClock, formatDate, formatDayMonth } from '@/platform/time'

/**
 * The full Record makes the type check demand a label for each well-known folder that the wire
 * type names.
 */
export const WELL_KNOWN_MAIL_FOLDERS: Readonly<Record<NonNullable<MailFolder['wellKnown']>, string>> = {
  inbox: 'Posteingang',
  sentitems: 'Gesendet',
  drafts: 'Entwürfe',
  archive: 'Archiv',
  deleteditems: 'Gelöschte Elemente',
  junkemail: 'Junk-E-Mail',
  outbox: 'Postausgang',
}

export const mailFolderName = ({ wellKnown, name }: MailFolder): string =>
  (wellKnown && WELL_KNOWN_MAIL_FOLDERS[wellKnown]) ?? name

const LAST = ['deleteditems', 'junkemail']

/**
 * Lower ranks come first: inbox 0, other well-known folders 1, own folders 2, LAST 3. Equal ranks
 * are sorted by their German label.
 */
function rankOf({ wellKnown }: MailFolder) {
  if (!wellKnown) return 2
  if (wellKnown === 'inbox') return 0
  return LAST.includes(wellKnown) ? 3 : 1
}

/** The inbox first, what was thrown away last, own folders in between. */
export const sortMailFolders = (folders: readonly MailFolder[]): MailFolder[] =>
  folders.toSorted(
    (one, other) =>
      rankOf(one) - rankOf(other) || mailFolderName(one).localeCompare(mailFolderName(other), 'de'),
  )

/**
 * An empty name must fall through to the address, hence || and not ??.
 */
export const senderName = ({ from }: Pick<MailMessage, 'from'>): string =>
  from?.name || from?.address || 'Unbekannt'

export const subjectOf = ({ subject }: Pick<MailMessage, 'subject'>): string => subject || '(ohne Betreff)'

/** More would push the mail itself off a phone's screen. */
export const MOST_RECIPIENTS = 5

/** "a@nord.example, b@nord.example und 58 weitere" */
export function recipientsLine(names: readonly string[]): string {
  // Seven names give five and "und 2 weitere"; with five or fewer this is 0 or negative and
  // nothing is added.
  const more = names.length - MOST_RECIPIENTS
  return names.slice(0, MOST_RECIPIENTS).join(', ') + (more > 0 ? ` und ${more} weitere` : '')
}

/** "14:05" today, "Mo., 03.03." this year, else the whole date. */
export function mailDateLabel(timestamp: string | null | undefined, now = new Date()): string {
  // new Date(null) would be the start of 1970, so a missing or empty timestamp is turned into an
  // invalid date instead.
  const moment = new Date(timestamp || Number.NaN)
  if (Number.isNaN(moment.getTime())) return ''
  if (formatDate(moment) === formatDate(now)) return formatClock(moment)
  if (moment.getFullYear() !== now.getFullYear()) return formatDate(moment)
  // getDay() counts from Sunday as 0, so the weekday list has to begin with Sunday.
  return `${GERMAN_WEEKDAYS[moment.getDay()]!.slice(0, 2)}., ${formatDayMonth(moment)}`
}
