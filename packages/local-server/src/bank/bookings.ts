import { normalizeSearchText } from '@vandrel/shared'
import type { BankSettings } from '@vandrel/shared/wire/bank'
import { everybody, firmTable, staff, together, type Session } from '../core/session'
import type { Statement, StatementLine } from './statements/booking'

export interface Booking extends StatementLine {
  id: string
  /** Of the firm's own account. */
  account: string | null
  /** Somebody took it off the list. */
  hidden: boolean
  statementId: string
  importedBy: string
}

interface StatementRecord {
  id: string
  fileName: string
  count: number
}

export const bookings = firmTable<Booking>('bankBookings', {
  missing: 'Diese Buchung gibt es nicht mehr.',
  visibleTo: staff,
})
export const statements = firmTable<StatementRecord>('bankStatements', { visibleTo: staff })

const allSettings = firmTable<BankSettings & { id: 'bank' }>('bankSettings', { visibleTo: everybody })

export function bankSettings(session: Session): BankSettings {
  const { fourEyesAbove = null, datevAccount = null } = allSettings(session).get('bank') ?? {}
  return { fourEyesAbove, datevAccount }
}

export const saveBankSettings = (session: Session, settings: BankSettings) =>
  allSettings(session).put({ id: 'bank', ...settings })

/** In MT940 the purpose stands among the references of the transfer, each under a code. */
const PURPOSE = /SVWZ\+(.*?)(?:(?:EREF|KREF|MREF|CRED|DEBT|ABWA|ABWE|IBAN|BIC)\+|$)/

/** "KÜCHE" or "KUECHE" in one format of a statement is "Küche" in another. */
const folded = (text: string) => normalizeSearchText(text).replaceAll(' ', '')

/**
 * Two equal ones are told apart only by coming in one statement. Blanks don't count: banks break a purpose into parts,
 * which another file, or an earlier version of ours, joins in another way. Nor does the IBAN, which stands in a column
 * that each reading of a table may take for another one.
 */
function keyOf({ day, cents, name, purpose, currency }: StatementLine) {
  const text = purpose.replace(/\s/g, '')
  return JSON.stringify([day, cents, folded(name ?? ''), folded(PURPOSE.exec(text)?.[1] ?? text), currency])
}

/** MT940 names an account by bank and number, "12030000/202051"; in an IBAN both stand behind its first four signs. */
function accountNumber(account: string): string {
  const [, bank, number] = /^(\d{8})\/(\d{1,10})/.exec(account) ?? []
  return bank ? bank + number!.padStart(10, '0') : account.replace(/^DE\d\d/, '')
}

/** A table doesn't say whose account it is of, but other formats of the same statement do. */
const isSameAccount = (one: string | null, other: string | null) =>
  !one || !other || accountNumber(one) === accountNumber(other)

/**
 * Keeps what is new. Statements overlap, so a booking that is known already is skipped; but two equal ones in one
 * statement are two bookings.
 */
export function importStatements(
  session: Session,
  fileName: string,
  read: readonly Omit<Statement, 'unread'>[],
) {
  return together(session, () => {
    const lines = read.flatMap(({ account, lines }) => lines.map((line) => ({ ...line, account })))
    const statement = statements(session).add({ fileName, count: lines.length })
    const unmatched = new Map<string, Booking[]>()
    for (const booking of bookings(session).list()) {
      const key = keyOf(booking)
      if (!unmatched.get(key)?.push(booking)) unmatched.set(key, [booking])
    }

    const added: Booking[] = []
    for (const line of lines) {
      const known = unmatched.get(keyOf(line)) ?? []
      const at = known.findIndex(({ account }) => isSameAccount(account, line.account))
      if (at >= 0) known.splice(at, 1)
      else
        added.push(
          bookings(session).add({
            ...line,
            hidden: false,
            statementId: statement.id,
            importedBy: session.account.id,
          }),
        )
    }
    if (added.length === 0) statements(session).remove(statement.id)
    return { added, duplicates: lines.length - added.length }
  })
}
