/*
 * Fills the demo firm's action library: two actions written by its people, and use counts for some
 * of the actions offered to everyone. The actions go in through `addOwnAction`, which doesn't
 * validate them, so the placeholders in each prompt have to be kept in step with the input keys by
 * hand.
 */
import { makeInput, optionalInput } from '@vandrel/shared'
import type { CustomActionPayload } from '@vandrel/shared/wire/actions'
import type { Demo } from '../core/subject'
import { mark } from './actionMarks'
import { addOwnAction } from './ownActions'

const handover: CustomActionPayload = {
  title: 'Übergabe einer Küche',
  description: 'Schreibt das Protokoll der Übergabe mit Restarbeiten und Pflegehinweisen.',
  icon: 'handshake',
  category: 'kunden',
  prompt:
    'Schreib das Übergabeprotokoll für {projekt}. Offene Restarbeiten: {restarbeiten}. ' +
    'Häng unsere Pflegehinweise für geölte Oberflächen an.[[ Beim Termin war {kunde} dabei.]]',
  inputs: [
    makeInput.project(),
    makeInput.voice('restarbeiten', 'Restarbeiten'),
    optionalInput(makeInput.party('kunde', 'Wer war dabei?')),
    { ...makeInput.photo('fotos', 'Fotos der Küche'), multiple: true, required: false },
  ],
  offline: true,
  schedulable: false,
  shared: true,
  basedOn: null,
}

/**
 * Not shared, so only the owner finds it in her library.
 */
const woodPrices: CustomActionPayload = {
  title: 'Holzpreise vergleichen',
  description: 'Stellt die Preise der Plattenlieferanten aus den Rechnungen nebeneinander.',
  icon: 'chart-column',
  category: 'eigene',
  prompt: 'Vergleich die Quadratmeterpreise für Plattenware aus allen Rechnungen {zeitraum}.',
  inputs: [makeInput.period()],
  offline: false,
  schedulable: true,
  shared: false,
  basedOn: null,
}

/**
 * The order counts: the first entry of each person becomes the favourite, so the most used action
 * has to stand first.
 */
const USED = {
  owner: { 'was-braucht-mich': 23, 'aufgabe-anlegen': 18, 'dokument-finden': 11, 'fristen-woche': 6 },
  admin: { 'mail-ablegen': 31, 'mail-antwort': 12 },
}

/** The firm has written one action for all and the owner one for herself; what each uses most is a favourite. */
export function addDemoActions({ owner, admin }: Demo) {
  // The session passed in decides who the author is. Each call makes a new id, so running this
  // twice would add both actions twice.
  addOwnAction(admin, handover)
  addOwnAction(owner, woodPrices)
  const people = { owner, admin }
  for (const person of ['owner', 'admin'] as const) {
    // Sets the counts outright instead of counting up, which leaves `lastUsedAt` empty.
    Object.entries(USED[person]).forEach(([id, uses], place) =>
      mark(people[person], id, { uses, favorite: place === 0 }),
    )
  }
}
