/*
 * Defines the ready-made requests offered to the trade "gebaeudereinigung": proof of work,
 * complaints, quality checks, supplies, staffing, contracts and monthly invoices. An entry's
 * inputs are collected first and fill the places in braces in its prompt, and its produces list
 * names the kinds of cards to expect. Most inputs are required, as makeInput sets them;
 * optionalInput turns that off for the few that may stay empty. Entries without inputs get an
 * empty list from defineActions, which also fills in offline and schedulable as false where they
 * are not set.
 */
import { defineActions, makeInput, optionalInput } from '../actionKit'
import { OWNER_ROLES, OWNER_AND_OFFICE_ROLES, FIELD_ROLES } from './roleGroups'

/**
 * The place of an optional input stands in double square brackets together with the words, spaces
 * and punctuation around it, so that the sentence still reads right without that part: "Entwirf
 * eine Bestell-Mail für Reinigungsmittel. Gebraucht wird: …". {zeitraum} stands without a
 * preposition because its value brings one, as in the preview's "Wer ist im Oktober 2026 in
 * welchem Objekt eingeteilt". Keywords add words that users may type but the title lacks:
 * "rechnung schreiben" scores 2 + 1 = 3 for the monthly invoice, 2 inside "Monatsrechnung" and 1
 * from its category.
 */
export const BUILDING_CLEANING_ACTIONS = defineActions(
  ['gebaeudereinigung'],
  [
    {
      id: 'gr-leistungsnachweis',
      title: 'Leistungsnachweis ablegen',
      icon: 'file-signature',
      category: 'ablegen',
      description: 'Den abgezeichneten Zettel gleich im Objekt fotografieren.',
      roles: FIELD_ROLES,
      jobs: ['ablage', 'fotos_unterwegs'],
      keywords: ['stundenzettel', 'stunden eintragen', 'arbeitsnachweis'],
      inputs: [
        makeInput.photo('nachweis', 'Foto'),
        makeInput.text('objekt', 'Objekt', { placeholder: 'z. B. Schule am Park' }),
      ],
      prompt:
        'Leg {nachweis} als Leistungsnachweis für das Objekt {objekt} ab. Lies Datum, Leistungen und Unterschrift aus und sag mir, wenn etwas fehlt.',
      produces: ['capture'],
      offline: true,
    },
    {
      id: 'gr-reklamation',
      title: 'Reklamation aufnehmen',
      icon: 'thumbs-down',
      category: 'kunden',
      description: 'Nachreinigung einplanen und dem Kunden zügig antworten.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['kunden'],
      keywords: ['beschwerde', 'kunde unzufrieden', 'nachreinigung', 'schlecht gereinigt'],
      inputs: [
        makeInput.text('objekt', 'Objekt', { placeholder: 'z. B. Schule am Park' }),
        makeInput.text('reklamation', 'Was passt nicht?', {
          placeholder: 'z. B. Im zweiten Stock wurde nicht gewischt',
        }),
      ],
      prompt:
        'Nimm für das Objekt {objekt} diese Reklamation auf: {reklamation}. Leg eine Aufgabe zur Nachreinigung an und bereite eine kurze Antwort an den Kunden vor – nichts senden.',
      produces: ['tasks', 'mail_draft'],
    },
    {
      id: 'gr-qualitaetskontrolle',
      title: 'Qualitätskontrolle festhalten',
      icon: 'list-check',
      category: 'pruefen',
      description: 'Kontrolle je Raum mit Fotos.',
      roles: FIELD_ROLES,
      jobs: ['protokolle', 'fotos_unterwegs'],
      keywords: ['kontrolle', 'objektbegehung', 'prüfen'],
      inputs: [
        makeInput.text('objekt', 'Objekt', { placeholder: 'z. B. Schule am Park' }),
        makeInput.voice('befund', 'Was ist gut, was nicht?', {
          placeholder: 'z. B. Die Flure sind sauber, in den Waschräumen fehlt Seife',
        }),
        optionalInput(makeInput.photo('fotos', 'Fotos')),
      ],
      prompt:
        'Halte die Qualitätskontrolle für das Objekt {objekt} fest und schlag Mängel als Aufgaben vor.[[ Fotos: {fotos}.]] Mein Befund: {befund}',
      produces: ['notice', 'tasks'],
      offline: true,
    },
    {
      id: 'gr-reinigungsplan',
      title: 'Reinigungsplan zum Objekt',
      icon: 'broom',
      category: 'suchen',
      description: 'Welcher Raum, was, wie oft – laut Leistungsverzeichnis.',
      roles: [...OWNER_AND_OFFICE_ROLES, ...FIELD_ROLES],
      jobs: ['ablage'],
      keywords: ['leistungsverzeichnis', 'turnus', 'putzplan'],
      inputs: [makeInput.text('objekt', 'Objekt', { placeholder: 'z. B. Schule am Park' })],
      prompt:
        'Zeig mir aus dem Leistungsverzeichnis den Reinigungsplan für das Objekt {objekt}: Räume, Leistungen und Turnus, mit Quelle.',
      produces: ['table'],
      offline: true,
    },
    {
      id: 'gr-sicherheitsdatenblatt',
      title: 'Sicherheitsdatenblätter da?',
      icon: 'flask',
      category: 'pruefen',
      description: 'Für jedes Mittel im Regal das Datenblatt und die Betriebsanweisung.',
      roles: OWNER_ROLES,
      jobs: ['ablage'],
      keywords: ['gefahrstoffe', 'betriebsanweisung', 'putzmittel'],
      prompt:
        'Liegen für jedes Reinigungsmittel, das wir gekauft haben, ein Sicherheitsdatenblatt und eine Betriebsanweisung in der Ablage? Liste auf, was fehlt.',
      produces: ['table', 'tasks'],
    },
    {
      id: 'gr-material-bestellen',
      title: 'Reinigungsmittel bestellen',
      icon: 'cart-shopping',
      category: 'kunden',
      description: 'Bestellung beim Großhändler als Entwurf.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['einkauf'],
      keywords: ['putzmittel', 'bestellung', 'nachbestellen', 'einkaufen'],
      inputs: [
        makeInput.text('liste', 'Was wird gebraucht?', {
          placeholder: 'z. B. 10 Liter Bodenreiniger und 200 Müllbeutel',
        }),
        optionalInput(makeInput.text('objekt', 'Für Objekt')),
      ],
      prompt:
        'Entwirf eine Bestell-Mail für Reinigungsmittel[[ für das Objekt {objekt}]]. Gebraucht wird: {liste}. Nimm Lieferant und Artikelnummern aus den letzten Rechnungen.',
      produces: ['mail_draft'],
    },
    {
      id: 'gr-einsatzplan',
      title: 'Einsätze der Woche',
      icon: 'calendar-week',
      category: 'termine',
      description: 'Wer reinigt wo – und welches Objekt ist noch unbesetzt?',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['termine', 'personal'],
      keywords: ['dienstplan', 'mitarbeiter einteilen', 'vertretung'],
      inputs: [makeInput.period('zeitraum', 'Zeitraum', { default: 'naechste-woche' })],
      prompt: 'Wer ist {zeitraum} in welchem Objekt eingeteilt, wer ist abwesend, und wo fehlt jemand?',
      produces: ['table'],
    },
    {
      id: 'gr-objektvertraege',
      title: 'Reinigungsverträge im Blick',
      icon: 'file-contract',
      category: 'vertraege',
      description: 'Preise und Fristen je Objekt, bald endende Verträge markiert.',
      roles: OWNER_ROLES,
      jobs: ['vertraege'],
      keywords: ['vertrag', 'kündigungsfrist', 'preise'],
      prompt:
        'Stell unsere Reinigungsverträge in einer Tabelle zusammen: Objekt, Preis, Laufzeit, Kündigungsfrist. Kennzeichne, was innerhalb von drei Monaten ausläuft.',
      produces: ['table'],
      schedulable: true,
    },
    {
      id: 'gr-monatsrechnung',
      title: 'Monatsrechnung je Objekt',
      icon: 'file-invoice-dollar',
      category: 'schreiben',
      description: 'Pauschale laut Vertrag plus belegte Sonderreinigungen.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['zahlen'],
      keywords: ['rechnung schreiben', 'rechnung stellen', 'abrechnen'],
      inputs: [
        makeInput.text('objekt', 'Objekt', { placeholder: 'z. B. Schule am Park' }),
        makeInput.period('zeitraum', 'Zeitraum', { default: 'letzter-monat' }),
      ],
      prompt:
        'Entwirf für das Objekt {objekt} die Rechnung über das, was wir {zeitraum} geleistet haben: Preis aus dem Vertrag, Sonderleistungen nur mit Nachweis. Mit Quelle – nichts senden.',
      produces: ['draft'],
    },
  ],
)
