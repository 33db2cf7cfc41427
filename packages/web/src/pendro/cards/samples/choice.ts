/*
 * Sets up choice cards in three states: a single pick, a multiple pick, and the single pick again
 * while the host is busy. The first and last share one card object, so an edit to its options
 * changes both.
 */
import type { ChoiceCardData } from '@vandrel/shared/wire/cards'
import type { CardSamples } from '../sampleKit'

const project: ChoiceCardData = {
  id: 'project',
  kind: 'choice',
  question: 'Zu welchem Projekt gehört der Lieferschein?',
  options: [
    { value: 'kueche', label: 'Küche Hofer', icon: 'helmet-safety' },
    { value: 'praxis', label: 'Praxis Lindner', icon: 'helmet-safety' },
    { value: 'lager', label: 'Lager', icon: 'warehouse' },
  ],
  allowText: true,
}

/**
 * Values are the labels in lower case, so 'Kassenbelege' becomes 'kassenbelege'. Entries in
 * `selected` must be spelled that way to match an option.
 */
const papers: ChoiceCardData = {
  id: 'papers',
  kind: 'choice',
  question: 'Was soll mit an das Steuerbüro?',
  options: ['Eingangsrechnungen', 'Ausgangsrechnungen', 'Kontoauszüge', 'Kassenbelege'].map((label) => ({
    value: label.toLowerCase(),
    label,
  })),
  multi: true,
  selected: ['eingangsrechnungen', 'ausgangsrechnungen'],
}

export const samples = {
  single: { card: project },
  multiple: { card: papers },
  whileAnswering: { card: project, host: { isBusy: true } },
} satisfies CardSamples
