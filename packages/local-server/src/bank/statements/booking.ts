/** A line of a bank statement, whatever its format. */
export interface StatementLine {
  /** ISO date on which it was booked. */
  day: string
  /** Below zero for money paid out. */
  cents: number
  /** The other side. */
  name: string | null
  iban: string | null
  purpose: string
  /** Only for other money than euros, which pays no invoice in euros. */
  currency?: string
}

export interface Statement {
  /** IBAN or number of the firm's own account. */
  account: string | null
  lines: StatementLine[]
  /** So many further lines say no day or no amount that can be read. */
  unread: number
}

export const foreignCurrency = (code: string | null | undefined) =>
  code && !/^(eur|€)/i.test(code) ? { currency: code.toUpperCase() } : {}

export const oneLine = (text: string) => text.replace(/\s+/g, ' ').trim()

/** Only a part that fills its width may end within a word: of shorter ones each stands for itself. */
export const joinParts = (parts: readonly string[], width: number) =>
  oneLine(parts.map((part) => (part.length < width ? `${part} ` : part)).join(''))
