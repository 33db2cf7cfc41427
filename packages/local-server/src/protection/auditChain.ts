import { createHash } from 'node:crypto'
import type { AuditChainCheck } from '@vandrel/shared/wire/audit'
import { everybody, firmTable, isSession, together, type Firm } from '../core/session'

/** One line of the firm's log. Its hash covers the line before, so that none can be changed or left out unnoticed. */
interface AuditLine {
  /** Its number, from 1. */
  id: string
  at: string
  actor: string
  label: string
  documentId: string | null
  hash: string
}

const lines = firmTable<AuditLine>('auditLines', { visibleTo: everybody })
/** How long the log is, and how it ends: without it, nobody would miss the last lines. */
const ends = firmTable<{ id: 'end'; count: number; hash: string }>('auditEnd', { visibleTo: everybody })

const hashOf = (before: string, { id, at, actor, label, documentId }: Omit<AuditLine, 'hash'>) =>
  createHash('sha256')
    .update(JSON.stringify([before, id, at, actor, label, documentId]))
    .digest('hex')

/** Writes what was done into the firm's log: by the person of a session, else by the server. */
export function log(firm: Firm, label: string, documentId: string | null = null) {
  const { count = 0, hash = '' } = ends(firm).get('end') ?? {}
  const actor = isSession(firm) ? firm.account.name : 'Vandrel'
  const line = { id: String(count + 1), at: new Date().toISOString(), actor, label, documentId }
  const added = lines(firm).put({ ...line, hash: hashOf(hash, line) })
  ends(firm).put({ id: 'end', count: count + 1, hash: added.hash })
}

/** Does something and logs it; neither holds without the other. */
export const logged = <Result>(firm: Firm, label: string, work: () => Result): Result =>
  together(firm, () => {
    const result = work()
    log(firm, label)
    return result
  })

export function checkChain(firm: Firm): AuditChainCheck {
  const { count, hash: last } = ends(firm).get('end') ?? { count: 0, hash: '' }
  let before = ''
  for (let number = 1; number <= count; number += 1) {
    const line = lines(firm).get(String(number))
    if (!line || line.hash !== hashOf(before, line)) return { ok: false, checked: number, brokenAt: number }
    before = line.hash
  }
  const isWhole = before === last && lines(firm).list().length === count
  return { ok: isWhole, checked: count, brokenAt: isWhole ? null : count + 1 }
}
