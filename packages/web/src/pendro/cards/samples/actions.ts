/*
 * Samples of the actions card, once free to use and once with a title while the host is busy.
 */
import type { ActionsCardData } from '@vandrel/shared/wire/cards'
import type { LibraryAction } from '@vandrel/shared/wire/actions'
import type { CardSamples } from '../sampleKit'

/**
 * The title doubles as the id, so two actions in one card need different titles.
 */
const action = (
  title: string,
  icon: string,
  category: string,
  description: string,
  offline = false,
): LibraryAction => ({
  id: title,
  title,
  icon,
  category,
  description,
  offline,
  inputs: [],
  produces: [],
  schedulable: false,
  branches: 'all',
  favorite: false,
  hidden: false,
  custom: false,
  editable: false,
  shared: false,
  uses: 0,
})

/**
 * The items differ where the layout may suffer: one works offline, one has a long description and
 * one has none.
 */
const card: ActionsCardData = {
  id: 'actions',
  kind: 'actions',
  items: [
    action('Beleg erfassen', 'camera', 'ablegen', 'Fotografieren, den Rest mache ich.', true),
    action(
      'Angebot schreiben',
      'file-signature',
      'schreiben',
      'Aus ein paar Stichworten wird ein Angebot mit Positionen, Preisen, Zahlungsbedingungen und Deinem Briefkopf.',
    ),
    action('Meine Woche', 'calendar', 'eigene', ''),
  ],
}

export const samples = {
  offered: { card },
  whileAnswering: { card: { ...card, title: 'Passt gerade' }, host: { isBusy: true } },
} satisfies CardSamples
