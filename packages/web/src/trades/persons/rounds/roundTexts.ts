import { formatIsoDate, RETURN_KINDS, type ReturnAnswer, type ReturnKind } from '@vandrel/shared'
import type {
  ReturnRound,
  ReturnRoundItem,
  RoundMailPreview,
  SchoolYearPreview,
} from '@vandrel/shared/wire/persons'

/** What staff note when a child's return has come on paper or in cash. */
export const RETURNED: Readonly<Record<ReturnKind, ReturnAnswer>> = {
  einverstaendnis: 'zugestimmt',
  lesebestaetigung: 'gelesen',
  geld: 'bezahlt',
}

const ICONS: Partial<Record<ReturnAnswer, string>> = { offen: 'circle', abgelehnt: 'circle-xmark' }
export const answerIcon = (status: ReturnAnswer) => ICONS[status] ?? 'circle-check'

export const answeredByText = ({ answeredBy, via }: ReturnRoundItem) =>
  answeredBy ? `${answeredBy}${via === 'link' ? ' (Link)' : ''}` : 'offen'

export const returnKindText = ({ kind, dueDate }: { kind: ReturnKind; dueDate: string | null }) =>
  `${RETURN_KINDS[kind]}${dueDate ? ` · bis ${formatIsoDate(dueDate)}` : ''}`

export const roundText = (round: ReturnRound) =>
  `${returnKindText(round)} · ${round.counts.done}/${round.counts.total}`

const onPaperText = ({ withoutEmail }: RoundMailPreview) =>
  withoutEmail.length ? ` Ohne Mail: ${withoutEmail.join(', ')} – bitte auf Papier.` : ''

export const recipientsText = (preview: RoundMailPreview) =>
  `${preview.recipients} Mails an Eltern von ${preview.children} Kindern.${onPaperText(preview)}`

/** It is the mail of one family: copied for another one, its link would lead them to that family's child. */
export const sampleText = ({ sample }: RoundMailPreview) =>
  sample.replace(/\S*\/eltern\/\S+/g, '[Link zur Seite des Kindes – jede Familie bekommt ihren eigenen]')

export const sentText = (sent: number, preview: RoundMailPreview) =>
  `${sent} ${sent === 1 ? 'Mail' : 'Mails'} verschickt.${onPaperText(preview)}`

export function takenOverText({ created, skipped }: SchoolYearPreview): string {
  if (created === 0) return 'Alle Termine stehen schon in den Fristen.'
  return `${created} Termine übernommen${skipped > 0 ? `, ${skipped} gab es schon` : ''}.`
}

/** From 1 August to 31 July; in July it is already the coming one. */
export function schoolYearOf(day: string) {
  const startYear = Number(day.slice(0, 4)) - (day.slice(5, 7) >= '07' ? 0 : 1)
  return { from: `${startYear}-08-01`, to: `${startYear + 1}-07-31` }
}
