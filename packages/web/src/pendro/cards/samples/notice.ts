/*
 * Shows a short notice in each of four tones.
 */
import type { NoticeCardData } from '@vandrel/shared/wire/cards'
import type { CardSamples } from '../sampleKit'

/**
 * The tone doubles as the id, so two notices of the same tone would share one.
 */
const notice = (tone: NoticeCardData['tone'], text: string): NoticeCardData => ({
  id: tone,
  kind: 'notice',
  tone,
  text,
})

export const samples = {
  info: { card: notice('info', 'Ich habe nur die Belege aus diesem Jahr durchgesehen.') },
  success: { card: notice('success', 'Die Frist steht im Kalender.') },
  warning: { card: notice('warning', 'Bei zwei Rechnungen fehlt die Steuernummer.') },
  error: { card: notice('error', 'Das Postfach war gerade nicht erreichbar.') },
} satisfies CardSamples
