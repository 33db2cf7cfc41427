/*
 * Supplies the `elektro` pack with its actions, as plain data that defineActions receives together
 * with the pack id. Each entry joins what a person sees and searches for (title, description,
 * keywords) with a prompt, whose `{key}` placeholders are filled from the inputs declared beside
 * it. Roles narrow every entry: owner and office plan, offer and sort contracts, while field staff
 * record on site. The finished list goes into ACTIONS_BY_PACK, where it becomes part of the common
 * lookup by id, so an id has to stay unique across all packs and not just here.
 */
import { defineActions, makeInput, optionalInput } from '../actionKit'
import { FIELD_ROLES, OWNER_AND_OFFICE_ROLES, OWNER_ROLES } from './roleGroups'

/**
 * An input key and its placeholder must agree letter for letter; makeInput.project() gets no key
 * here, so `{projekt}` relies on the one the helper sets. Double brackets enclose text that
 * belongs to an optional input, with its leading space inside: without a customer, "Nimm eine
 * Störung[[ bei {kunde}]] auf" closes up to "Nimm eine Störung auf". Free text mostly follows a
 * colon, so that it needs no inflection. `offline` is set on exactly the entries open to
 * FIELD_ROLES, and the schedulable entries have no inputs, so nothing has to be asked when they
 * run.
 */
export const ELECTRICAL_ACTIONS = defineActions(
  ['elektro'],
  [
    {
      id: 'elektro-pruefprotokoll',
      title: 'Prüfprotokoll ablegen',
      icon: 'clipboard-check',
      category: 'ablegen',
      description: 'E-Check oder DGUV-V3-Protokoll zur Anlage – nächste Prüfung als Frist.',
      roles: FIELD_ROLES,
      jobs: ['ablage', 'fotos_unterwegs'],
      keywords: ['e-check', 'dguv v3', 'messprotokoll', 'messung', 'vde', 'prüfbericht'],
      inputs: [
        makeInput.photo('protokoll', 'Foto oder Datei'),
        makeInput.text('anlage', 'Anlage oder Kunde', {
          placeholder: 'z. B. Verteilung der Bäckerei Sommer',
        }),
      ],
      prompt:
        'Leg {protokoll} als Prüfprotokoll zur Anlage {anlage} ab. Lies Prüfdatum, Prüfer, Ergebnis und Mängel aus und schlag die nächste Prüfung als Frist vor.',
      produces: ['capture', 'deadlines'],
      offline: true,
    },
    {
      id: 'elektro-wartung-faellig',
      title: 'Wartungen der nächsten Wochen',
      icon: 'screwdriver-wrench',
      category: 'fristen',
      description: 'Welche Kundenanlagen in den nächsten sechs Wochen dran sind.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['termine', 'kunden'],
      keywords: ['wartungstermine', 'prüfung fällig'],
      prompt:
        'Welche Anlagen bei Kunden müssen in den nächsten sechs Wochen gewartet oder geprüft werden? Je Anlage Kunde, Ort, letzte Prüfung und die Grundlage im Wartungsvertrag, mit Quelle.',
      produces: ['table', 'deadlines'],
      schedulable: true,
    },
    {
      id: 'elektro-wartung-termin',
      title: 'Wartungstermin anbieten',
      icon: 'calendar-plus',
      category: 'termine',
      description: 'Kurze Mail an den Kunden mit zwei freien Zeiten zur Wahl.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['mails', 'termine'],
      keywords: ['termin vereinbaren', 'wartung vereinbaren'],
      inputs: [
        makeInput.party('kunde', 'Kunde', { placeholder: 'z. B. Familie Hofer' }),
        makeInput.text('anlage', 'Anlage', { placeholder: 'z. B. Wärmepumpe im Keller' }),
      ],
      prompt:
        'Schreib {kunde} kurz, dass die Wartung dieser Anlage ansteht: {anlage}. Biete zwei freie Termine aus meinem Kalender an – nichts senden.',
      produces: ['mail_draft'],
    },
    {
      id: 'elektro-stoerung-aufnehmen',
      title: 'Störung aufnehmen',
      icon: 'bolt',
      category: 'kunden',
      description: 'Anruf oder Mail zu einer Störung – Dringlichkeit, Anlage, Auftrag.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['kunden'],
      keywords: ['notdienst', 'defekt', 'kein strom', 'ausfall', 'reparatur'],
      inputs: [
        makeInput.text('stoerung', 'Was ist kaputt?', {
          placeholder: 'z. B. Die Sicherung der Küche fällt ständig heraus',
        }),
        optionalInput(makeInput.party('kunde', 'Kunde')),
      ],
      prompt:
        'Nimm eine Störung[[ bei {kunde}]] auf: {stoerung}. Schätz die Dringlichkeit (Notfall, dringend, normal), such die Anlage und einen Wartungsvertrag und schlag einen Auftrag vor.',
      produces: ['tasks'],
    },
    {
      id: 'elektro-anlage-historie',
      title: 'Alles zur Anlage',
      icon: 'plug-circle-bolt',
      category: 'suchen',
      description: 'Vor dem Schaltschrank wissen, was dort zuletzt gemacht wurde.',
      roles: [...OWNER_AND_OFFICE_ROLES, ...FIELD_ROLES],
      jobs: ['ablage'],
      keywords: ['anlagenakte', 'reparaturen', 'vorgeschichte'],
      inputs: [
        makeInput.text('anlage', 'Anlage oder Kunde', { placeholder: 'z. B. Wallbox der Familie Hofer' }),
      ],
      prompt:
        'Zeig mir, was hier bisher gemacht wurde: {anlage}. Letzte Prüfungen, Reparaturen, Rechnungen und offene Mängel – das Neueste zuerst, mit Quelle.',
      produces: ['documents'],
      offline: true,
    },
    {
      id: 'elektro-inbetriebnahme',
      title: 'Inbetriebnahme dokumentieren',
      icon: 'faucet',
      category: 'notizen',
      description: 'Messwerte und Einstellungen ansagen, das Übergabeprotokoll steht.',
      roles: FIELD_ROLES,
      jobs: ['protokolle'],
      keywords: ['übergabeprotokoll', 'messwerte', 'abnahme'],
      inputs: [
        makeInput.text('anlage', 'Anlage', { placeholder: 'z. B. Wallbox 11 kW' }),
        makeInput.voice('befund', 'Was wurde geprüft und eingestellt?', {
          placeholder: 'z. B. Isolationswiderstand 500 Megaohm, Schutzschalter löst bei 22 Milliampere aus',
        }),
      ],
      prompt:
        'Schreib das Inbetriebnahme- und Übergabeprotokoll, mit Feldern für beide Unterschriften. Anlage: {anlage}. Übernimm nur Messwerte, die ich nenne, und erfinde keine. Geprüft und eingestellt: {befund}',
      produces: ['draft'],
      offline: true,
    },
    {
      id: 'elektro-netzbetreiber-antrag',
      title: 'Anmeldung beim Netzbetreiber',
      icon: 'file-arrow-up',
      category: 'formulare',
      description: 'Unterlagen für Anmeldung oder Fertigmeldung zusammenstellen.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['ablage', 'briefe'],
      keywords: ['wallbox', 'photovoltaik', 'pv', 'zähler', 'fertigmeldung'],
      inputs: [
        makeInput.text('anlage', 'Anlage, z. B. Wallbox 11 kW', { placeholder: 'z. B. PV-Anlage 9,8 kWp' }),
        makeInput.project(),
      ],
      prompt:
        'Stell zusammen, was der Netzbetreiber für Anmeldung oder Fertigmeldung braucht, und zeig, was in der Ablage noch fehlt. Projekt: {projekt}. Anlage: {anlage}. Das Formular des Netzbetreibers gilt.',
      produces: ['table', 'tasks'],
    },
    {
      id: 'elektro-wartungsvertraege',
      title: 'Wartungsverträge im Blick',
      icon: 'file-contract',
      category: 'vertraege',
      description: 'Kunde, Anlage, Pauschale – und welche Verträge bald auslaufen.',
      roles: OWNER_ROLES,
      jobs: ['vertraege'],
      keywords: ['wartungsvertrag', 'servicevertrag'],
      prompt:
        'Liste alle Wartungsverträge mit Kunde, Anlage, Preis, Laufzeit und Kündigungsfrist auf. Markier die, die in den nächsten drei Monaten enden.',
      produces: ['table'],
      schedulable: true,
    },
  ],
)
