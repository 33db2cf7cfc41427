/*
 * Turns loaded state into the short status texts of the settings overview, with a placeholder as
 * long as a value isn't there.
 */
import type { MicrosoftIntegration } from '@vandrel/shared/wire/microsoft'
import { INTEGRATION_STATUS } from '@/platform/format'

/** A status line whose value is still on its way. */
export const UNKNOWN = '…'

export function microsoftLine(account: MicrosoftIntegration | null, error: string | null): string {
  // The account is looked at before the error, so a failed reload doesn't hide one that is already
  // held.
  if (!account) return error ? 'Status unbekannt' : UNKNOWN
  const { status, account: mailbox } = account
  if (status === 'connected' && mailbox) return `${mailbox.email} · verbunden`
  return INTEGRATION_STATUS[status]?.label ?? 'Status unbekannt'
}

export function knowHowLine(isLoaded: boolean, count: number): string {
  if (!isLoaded) return UNKNOWN
  if (count === 0) return 'allgemeines Wissen'
  return count === 1 ? '1 Fachgebiet an' : `${count} Fachgebiete an`
}

export function schedulesLine(isLoaded: boolean, count: number): string {
  if (!isLoaded) return UNKNOWN
  return count > 0 ? `${count} aktiv` : 'nichts geplant'
}
