/*
 * Turns the state of a filing zone into short German text for the screen. Both functions list
 * their fragments with a falsy value wherever a condition doesn't hold, filter those out and join
 * the rest with a middle dot, so a missing piece leaves no stray separator behind.
 */
import type { Tone } from '@vandrel/shared'
import type { DocumentStatus } from '@vandrel/shared/wire/documents'
import type { FilingZone, ZoneHealth } from '@vandrel/shared/wire/folders'
import { documentCountText } from '../rows/docLines'

export const RECENT_MARKS: Readonly<Record<DocumentStatus, { icon: string; label: string; tone: Tone }>> = {
  processing: { icon: 'hourglass-half', label: 'wird gelesen', tone: 'gray' },
  needs_review: { icon: 'circle-question', label: 'Rückfrage', tone: 'rose' },
  filed: { icon: 'check', label: 'abgelegt', tone: 'teal' },
  error: { icon: 'circle-exclamation', label: 'Problem', tone: 'rose' },
  voided: { icon: 'ban', label: 'ungültig', tone: 'gray' },
}

/** What happened in the zone today; on a quiet day, how much it holds. */
export function zoneMeta({ today, needsYou, documentCount }: FilingZone): string {
  const news = [
    today > 0 && `heute ${today}`,
    needsYou > 0 && (needsYou === 1 ? '1 Rückfrage' : `${needsYou} Rückfragen`),
  ]
  // The empty string left by an empty list is falsy, so `||` moves on to the count. With `today` 3
  // and `needsYou` 1 it reads "heute 3 · 1 Rückfrage"; with both at 0 the document count decides.
  return (
    news.filter(Boolean).join(' · ') || (documentCount > 0 ? documentCountText(documentCount) : 'Noch leer')
  )
}

export function zoneLimitsLine({ limits, channels }: ZoneHealth): string {
  const parts = [
    `${limits.rules} von ${limits.maxRules} Regeln`,
    `bis ${limits.maxUploadMb} MB je Datei`,
    channels.mailAddress && 'eigene Mail-Adresse',
    channels.outlook && 'Outlook-Ordner',
  ]
  return parts.filter(Boolean).join(' · ')
}
