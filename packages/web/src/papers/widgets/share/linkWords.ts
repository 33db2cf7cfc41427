/*
 * Puts share links into German words for the screen. Two label tables translate a link's mode and
 * state, and a single test for the active state serves both the sentence of recipients and the
 * line for each link, so both agree on which links still work.
 */
import type { ShareLink, ShareLinkMode, ShareLinkState } from '@vandrel/shared/wire/shareLinks'
import { formatDate } from '@/platform/time'

export const SHARE_MODE_LABELS: Readonly<Record<ShareLinkMode, string>> = {
  view: 'Nur ansehen',
  view_download: 'Ansehen + herunterladen',
  upload: 'Nur hochladen',
}

const SHARE_STATE_LABELS: Readonly<Record<ShareLinkState, string>> = {
  active: 'aktiv',
  expired: 'abgelaufen',
  revoked: 'widerrufen',
  used_up: 'aufgebraucht',
  locked: 'gesperrt (zu viele falsche Passwörter)',
}

export const isActiveLink = ({ state }: ShareLink) => state === 'active'

/** Who would stand before a closed door without it; empty when no link works. */
export const activeRecipients = (links: readonly ShareLink[]) =>
  new Intl.ListFormat('de').format(links.filter(isActiveLink).map(({ recipientLabel }) => recipientLabel))

/** "Nur ansehen · bis 05.03.2026 · mit Passwort · 3× geöffnet" */
export function linkLine(link: ShareLink): string {
  // The expiry date appears just for an active link; any other names its state instead. Without a
  // password that entry is false and is filtered out, so no empty separator remains.
  return [
    SHARE_MODE_LABELS[link.mode],
    isActiveLink(link) ? `bis ${formatDate(link.expiresAt)}` : SHARE_STATE_LABELS[link.state],
    link.hasPassword && 'mit Passwort',
    `${link.uses}× geöffnet`,
  ]
    .filter(Boolean)
    .join(' · ')
}
