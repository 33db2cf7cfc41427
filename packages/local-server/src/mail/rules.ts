/*
 * Decides which mails the rules file, and has them filed. `readRule` lets only rules through that
 * name a sender or a folder. `objection` then checks a mail against one rule and gives the first
 * reason against it, which the trial shows and `applyRules` uses as a plain yes or no. Rules are
 * tried by position and at most one takes a mail.
 */
import type { MailRuleBody } from '@vandrel/shared/wire/mail'
import type { Session } from '../core/session'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'
import { fileMail } from './fileMail'
import { INBOX_ID, mailboxes, mailRules, mails, requireMailbox, type StoredMail } from './mailbox'

const SCOPES = ['attachments', 'all', 'mail'] as const

export function readRule(input: Input): MailRuleBody {
  const rule = {
    name: input.text('name', { label: 'Der Name', max: 120 }),
    enabled: input.flag('enabled'),
    outlookFolderId: input.optionalText('outlookFolderId'),
    outlookFolderName: input.optionalText('outlookFolderName'),
    senderPattern: input.optionalText('senderPattern'),
    subjectContains: input.optionalText('subjectContains', { max: 200 }),
    scope: input.oneOf('scope', SCOPES),
    targetFolderId: input.optionalText('targetFolderId'),
    targetCaseId: input.optionalText('targetCaseId'),
    tags: input.texts('tags', 10),
  }
  if (!rule.outlookFolderId && !rule.senderPattern)
    // it would file the whole inbox
    throw invalid('senderPattern', 'Gib einen Absender an – oder wähle einen Outlook-Ordner.')
  return rule
}

/** Whether a text fits a pattern in which `*` stands for any signs. Without a regular expression none can be slow. */
export function fitsPattern(text: string, pattern: string): boolean {
  // The text before the first star must open the text, the one after the last must close it.
  // 'ab*b' gives the start 'ab', the end 'b' and nothing between.
  const [start = '', ...rest] = pattern.split('*')
  const end = rest.pop()
  // Without a star there is no end part, and the text must equal the pattern.
  if (end === undefined) return text === pattern
  let at = start.length
  const last = text.length - end.length
  // Start and end may not overlap. For 'ab' against 'ab*b', `at` is 2 and `last` is 2 - 1 = 1, so
  // it doesn't fit although both ends match.
  if (at > last || !text.startsWith(start) || !text.endsWith(end)) return false
  // Taking the earliest place for each middle part leaves the most room for those after it, so
  // there is no need to go back and try again.
  for (const part of rest) {
    const found = text.indexOf(part, at)
    if (found < 0) return false
    at = found + part.length
  }
  return at <= last
}

/**
 * Patterns are separated by commas and one that fits is enough. Both sides are lowered first,
 * because `fitsPattern` minds case.
 */
function isFrom({ from }: StoredMail, patterns: string): boolean {
  const address = from.address.toLowerCase()
  return patterns
    .toLowerCase()
    .split(',')
    .map((pattern) => pattern.trim())
    .filter(Boolean)
    .some((pattern) => {
      // A leading @ means exactly that domain: the @ has to be in the address right before it, so
      // subdomains don't fit.
      if (pattern.startsWith('@')) return fitsPattern(address, `*${pattern}`)
      if (pattern.includes('@')) return fitsPattern(address, pattern)
      // Without an @ it is a search for a part of the name or the address.
      return fitsPattern(`${from.name.toLowerCase()} ${address}`, `*${pattern}*`)
    })
}

/** Why a rule leaves a mail alone; null when it files it. */
export function objection(rule: MailRuleBody, mail: StoredMail): string | null {
  // A rule without a folder applies to the inbox only.
  if (mail.folderId !== (rule.outlookFolderId ?? INBOX_ID)) return 'liegt in einem anderen Ordner'
  if (rule.senderPattern && !isFrom(mail, rule.senderPattern)) return 'der Absender passt nicht'
  if (rule.subjectContains && !mail.subject.toLowerCase().includes(rule.subjectContains.toLowerCase()))
    return 'der Betreff passt nicht'
  if (rule.scope === 'attachments' && !mail.attachments.some(({ letter }) => letter))
    return 'kein Anhang, der sich ablegen lässt'
  return null
}

export const rulesOf = (session: Session) =>
  mailRules(session)
    .list()
    .toSorted((one, other) => one.position - other.position)

/** Lets the enabled rules file what has come since they last ran. */
export function applyRules(session: Session) {
  const { lastSyncAt } = requireMailbox(session)
  const rules = rulesOf(session).filter(({ enabled }) => enabled)
  // Mails of all folders are counted here; the folder is checked by `objection`.
  const fresh = mails(session).list(({ receivedAt }) => receivedAt > lastSyncAt)
  let filedMails = 0
  for (const mail of fresh) {
    const rule = rules.find((one) => objection(one, mail) === null)
    if (!rule) continue
    // The scope `attachments` leaves out the mail's text, `mail` leaves out the attachments, and
    // `all` takes both.
    fileMail(session, mail, {
      includeBody: rule.scope !== 'attachments',
      attachments: rule.scope === 'mail' ? 'none' : 'all',
      folderId: rule.targetFolderId ?? undefined,
      caseId: rule.targetCaseId ?? undefined,
      tags: rule.tags,
    })
    // Read anew for each mail, as one rule may take several in the same run.
    const { matchCount } = mailRules(session).require(rule.id)
    mailRules(session).patch(rule.id, { matchCount: matchCount + 1 })
    filedMails += 1
  }
  // Moved forward only after the loop. If filing throws, the old time stands and the next run
  // looks at these mails again.
  mailboxes(session).patch('mailbox', { lastSyncAt: new Date().toISOString() })
  return { checked: fresh.length, filedMails, errors: [] }
}
