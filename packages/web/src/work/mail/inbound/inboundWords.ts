/*
 * Turns an inbound mail and a mailbox's state into German display text. The functions work on the
 * fields they are given alone and load nothing.
 */
import type { ImapMailbox, InboundMail } from '@vandrel/shared/wire/inboundMail'
import { formatShortDateTime } from '@/platform/time'

/**
 * Partial: a status without an entry here gives undefined, which the caller must handle.
 */
export const inboundStatusLabels: Readonly<Partial<Record<InboundMail['status'], string>>> = {
  filed: 'abgelegt',
  rejected: 'nicht abgelegt',
}

/** Who wrote where, and when. */
export const arrivalText = ({ sender, zoneName, receivedAt }: InboundMail) =>
  [
    sender || 'unbekannter Absender',
    zoneName ? `Zone „${zoneName}“` : 'Firmenadresse',
    formatShortDateTime(receivedAt),
  ].join(' · ')

export function imapStateText({ enabled, status }: Pick<ImapMailbox, 'enabled' | 'status'>): string {
  // Being paused outranks the stored status, so a disabled mailbox whose status is 'auth' reads
  // just 'pausiert'.
  if (!enabled) return 'pausiert'
  if (status === 'auth') return 'Anmeldung klappt nicht mehr'
  return status === 'error' ? 'zuletzt ein Fehler' : 'wird alle 10 Minuten abgerufen'
}
