/*
 * Defines the ready-made requests offered to the trade "kfz", from the workshop order and the
 * estimate to parts, accident claims and the message that a car is ready. All of them are meant
 * for the same group of roles. Most ask for a number plate under the key "kennzeichen", which the
 * prompt uses to tie the request to a vehicle, whatever label the input shows. Where a message to
 * a customer or an insurer is prepared, the prompt itself says that nothing is to be sent, so this
 * wording must survive any rewriting.
 */
import { defineActions, makeInput, optionalInput } from '../actionKit'
import { OWNER_AND_OFFICE_ROLES } from './roleGroups'

/**
 * The two entries without inputs, the HU reminders and the insurance follow-up, are also the two
 * that are schedulable: they can start with nobody there to answer a question. Three kinds of
 * brackets occur in the prompts: {kunde} is filled from an input, [[, Kunde {kunde}]] marks a part
 * that depends on an optional one, and [Preis] is plain text the assistant shall write where a
 * price is missing. Ids must stay unique among all built-in actions, since the index by id keeps
 * one action for each. For "unfall" the report scores 3 by its title, the follow-up 1 by its
 * keyword.
 */
export const CAR_WORKSHOP_ACTIONS = defineActions(
  ['kfz'],
  [
    {
      id: 'kfz-auftrag-anlegen',
      title: 'Werkstattauftrag anlegen',
      icon: 'car',
      category: 'kunden',
      description: 'Fahrzeug, Kennzeichen, Kundenwunsch – als Auftrag.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['kunden'],
      keywords: ['reparaturauftrag', 'neuer auftrag', 'annahme', 'inspektion', 'reparatur'],
      inputs: [
        makeInput.text('kennzeichen', 'Kennzeichen', { placeholder: 'z. B. K-MH 482' }),
        makeInput.text('wunsch', 'Was soll gemacht werden?', {
          placeholder: 'z. B. Inspektion machen und die Bremsen vorn prüfen',
        }),
        optionalInput(makeInput.party('kunde', 'Kunde')),
      ],
      prompt:
        'Leg einen Werkstattauftrag für das Fahrzeug {kennzeichen} an[[, Kunde {kunde}]]. Das soll gemacht werden: {wunsch}. Such das Fahrzeug und die letzten Aufträge in der Ablage.',
      produces: ['tasks'],
    },
    {
      id: 'kfz-fahrzeugschein',
      title: 'Fahrzeugschein ablegen',
      icon: 'id-card',
      category: 'ablegen',
      description: 'Ein Foto statt 17 Stellen FIN abtippen.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['ablage'],
      keywords: ['zulassung', 'fahrzeugpapiere', 'zulassungsbescheinigung'],
      inputs: [makeInput.photo('schein', 'Foto')],
      prompt:
        'Leg {schein} als Zulassungsbescheinigung Teil I ab. Lies Kennzeichen, Hersteller, Typ, FIN und Erstzulassung aus – was Du nicht sicher lesen kannst, lässt Du offen.',
      produces: ['capture'],
      offline: true,
    },
    {
      id: 'kfz-hu-erinnerung',
      title: 'HU-Erinnerungen',
      icon: 'bell',
      category: 'fristen',
      description: 'Kunden anschreiben, bevor die Plakette abläuft.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['kunden', 'termine'],
      keywords: ['tüv', 'hauptuntersuchung', 'plakette', 'kunden erinnern', 'au'],
      prompt:
        'Bei welchen Kundenfahrzeugen ist in den nächsten zwei Monaten die HU fällig? Liste Kunde, Kennzeichen und Monat auf und bereite kurze Erinnerungen vor – nichts senden.',
      produces: ['table', 'draft'],
      schedulable: true,
    },
    {
      id: 'kfz-kostenvoranschlag',
      title: 'Kostenvoranschlag schreiben',
      icon: 'file-invoice',
      category: 'schreiben',
      description: 'Teile und Arbeitszeit als Entwurf für den Kunden.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['angebote'],
      keywords: ['kva', 'angebot erstellen', 'angebot schreiben', 'erstellen', 'reparaturkosten'],
      inputs: [
        makeInput.text('kennzeichen', 'Kennzeichen', { placeholder: 'z. B. K-MH 482' }),
        makeInput.text('arbeiten', 'Arbeiten und Teile', {
          placeholder: 'z. B. Zahnriemen und Wasserpumpe wechseln',
        }),
      ],
      prompt:
        'Entwirf einen Kostenvoranschlag für {kennzeichen}: {arbeiten}. Preise nur aus unseren letzten Rechnungen und Preislisten, mit Quelle; fehlt ein Preis, setz [Preis].',
      produces: ['draft'],
    },
    {
      id: 'kfz-schaden-gutachten',
      title: 'Unfallschaden: Gutachten ablegen',
      icon: 'car-side',
      category: 'ablegen',
      description: 'Schadennummer, Reparaturkosten und Wertminderung gleich herausgelesen.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['ablage'],
      keywords: ['unfall', 'gutachter', 'sachverständiger'],
      inputs: [
        makeInput.file('gutachten', 'Gutachten'),
        makeInput.text('kennzeichen', 'Kennzeichen', { placeholder: 'z. B. K-MH 482' }),
      ],
      prompt:
        'Leg {gutachten} zum Schadenfall des Fahrzeugs {kennzeichen} ab. Lies Gutachter, Versicherung, Schadennummer, Reparaturkosten und Wertminderung aus, jeweils mit Seite.',
      produces: ['capture', 'document'],
    },
    {
      id: 'kfz-versicherung-nachfassen',
      title: 'Versicherung nachfassen',
      icon: 'hand-holding-dollar',
      category: 'mail',
      description: 'Repariert, aber nicht reguliert – wo steht noch Geld aus?',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['mails', 'zahlen'],
      keywords: ['unfall', 'regulierung', 'zahlung'],
      prompt:
        'Welche Unfallschäden sind repariert, aber von der Versicherung noch nicht bezahlt? Zeig Betrag und Tage seit der Rechnung und bereite freundliche Nachfragen vor – nichts senden.',
      produces: ['table', 'mail_draft'],
      schedulable: true,
    },
    {
      id: 'kfz-teile-bestellen',
      title: 'Teile bestellen',
      icon: 'gear',
      category: 'kunden',
      description: 'Die Bestellung zum Fahrzeug, beim gewohnten Händler.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['einkauf'],
      keywords: ['ersatzteile', 'bestellung', 'reifen', 'nachbestellen'],
      inputs: [
        makeInput.text('teile', 'Teile', { placeholder: 'z. B. Bremsscheiben und Beläge vorn' }),
        makeInput.text('kennzeichen', 'Für Fahrzeug', { placeholder: 'z. B. K-MH 482' }),
      ],
      prompt:
        'Entwirf eine Bestell-Mail an den Händler, bei dem wir zuletzt gekauft haben. Für das Fahrzeug {kennzeichen} brauchen wir: {teile}.',
      produces: ['mail_draft'],
    },
    {
      id: 'kfz-fahrzeughistorie',
      title: 'Alles zum Fahrzeug',
      icon: 'clock-rotate-left',
      category: 'suchen',
      description: 'Kennzeichen eingeben und sehen, was schon alles gemacht wurde.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['ablage'],
      keywords: ['fahrzeugakte', 'frühere reparaturen', 'serviceheft'],
      inputs: [makeInput.text('kennzeichen', 'Kennzeichen oder FIN', { placeholder: 'z. B. K-MH 482' })],
      prompt:
        'Was haben wir zum Fahrzeug {kennzeichen}? Zeig Aufträge, Rechnungen, Gutachten und Fristen, das Neueste zuerst, mit Quelle.',
      produces: ['documents'],
      offline: true,
    },
    {
      id: 'kfz-abholung-melden',
      title: 'Fahrzeug ist fertig',
      icon: 'key',
      category: 'kunden',
      description: 'Dem Kunden Bescheid geben – mit Betrag und Abholzeiten.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['kunden', 'mails'],
      keywords: ['abholbereit', 'abholen', 'auto fertig', 'kunde informieren'],
      inputs: [makeInput.text('kennzeichen', 'Kennzeichen', { placeholder: 'z. B. K-MH 482' })],
      prompt:
        'Schreib dem Kunden kurz, dass sein Fahrzeug {kennzeichen} fertig ist. Nenn den Betrag aus dem Auftrag und wann er es abholen kann – nichts senden.',
      produces: ['mail_draft'],
    },
  ],
)
