import { defineActions, makeInput, optionalInput } from '../actionKit'
import { FIELD_ROLES, OWNER_AND_OFFICE_ROLES, OWNER_ROLES } from './roleGroups'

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
      keywords: ['e-check', 'dguv v3', 'messprotokoll'],
      inputs: [
        makeInput.photo('protokoll', 'Foto oder Datei'),
        makeInput.text('anlage', 'Anlage oder Kunde'),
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
      inputs: [makeInput.party('kunde', 'Kunde'), makeInput.text('anlage', 'Anlage')],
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
      inputs: [
        makeInput.text('stoerung', 'Was ist kaputt?'),
        optionalInput(makeInput.party('kunde', 'Kunde')),
      ],
      prompt:
        'Nimm diese Störung auf: {stoerung}[[ bei {kunde}]]. Schätz die Dringlichkeit (Notfall, dringend, normal), such die Anlage und einen Wartungsvertrag und schlag einen Auftrag vor.',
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
      inputs: [makeInput.text('anlage', 'Anlage oder Kunde')],
      prompt:
        'Zeig mir die Vorgeschichte zu {anlage}: letzte Prüfungen, Reparaturen, Rechnungen und offene Mängel – das Neueste zuerst, mit Quelle.',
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
      inputs: [
        makeInput.text('anlage', 'Anlage'),
        makeInput.voice('befund', 'Was wurde geprüft und eingestellt?'),
      ],
      prompt:
        'Schreib das Inbetriebnahme- und Übergabeprotokoll für {anlage}, mit Feldern für beide Unterschriften. Übernimm nur Messwerte, die ich nenne, und erfinde keine. Geprüft und eingestellt: {befund}',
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
      inputs: [makeInput.text('anlage', 'Anlage, z. B. Wallbox 11 kW'), makeInput.project()],
      prompt:
        'Stell für {anlage} im Projekt {projekt} zusammen, was der Netzbetreiber für Anmeldung oder Fertigmeldung braucht, und zeig, was in der Ablage noch fehlt. Das Formular des Netzbetreibers gilt.',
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
      prompt:
        'Liste alle Wartungsverträge mit Kunde, Anlage, Preis, Laufzeit und Kündigungsfrist auf. Markier die, die in den nächsten drei Monaten enden.',
      produces: ['table'],
      schedulable: true,
    },
  ],
)
