/*
 * Gives the German words, and for a status also the icon and tone, for the mail codes.
 */
import type { Tone } from '@vandrel/shared'

/**
 * The keys are plain strings, so a code that isn't listed yields undefined at run time. Without a
 * `tone` the status has no colour of its own here.
 */
export const mailStatusLabels: Readonly<Record<string, { label: string; icon: string; tone?: Tone }>> = {
  sent: { label: 'verschickt', icon: 'circle-check', tone: 'teal' },
  queued: { label: 'wartet', icon: 'clock' },
  failed: { label: 'fehlgeschlagen', icon: 'triangle-exclamation', tone: 'rose' },
  kept: { label: 'nur gespeichert – kein Mailserver eingerichtet', icon: 'box-archive' },
}

export const mailKindLabels: Readonly<Record<string, string>> = {
  invite: 'Einladung',
  digest: 'Tagesmail',
  access_ending: 'Zugang endet',
  parent_letter: 'Elternbrief',
}
