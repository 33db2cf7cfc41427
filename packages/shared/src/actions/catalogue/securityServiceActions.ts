/*
 * Supplies the ready-made requests of a security service, from the guard's log on patrol to the
 * reports and contracts handled in the office. The entries build on one another through the
 * records they name: patrol remarks go into the Wachbuch, and the incident report is told to rely
 * on that log for times, events and measures. Roles come from shared groups, which separate those
 * who record on site from those who evaluate and write to the client. Inputs are all required
 * here, so the prompts have no [[ … ]] sections, and each placeholder sits in wording that stays
 * whatever is typed.
 */
import { defineActions, makeInput } from '../actionKit'
import { OWNER_ROLES, OWNER_AND_OFFICE_ROLES, FIELD_ROLES } from './roleGroups'

/**
 * Field staff are listed for three entries: the log, the key handover and the site instructions.
 * These are also the ones marked offline. The instructions spread two role groups into one array,
 * because office and field both look them up. An input made optional here would need a section
 * around its wording: with objekt blank, "Objekt: {objekt}. Meine Meldung" fills to "Objekt:.
 * Meine Meldung". The incident and monthly reports end with "nichts senden" and produce a draft,
 * so keep both when rewording. 'sd-monatsbericht' is schedulable although objekt has no default;
 * just its period is preset, to 'letzter-monat'.
 */
export const SECURITY_SERVICE_ACTIONS = defineActions(
  ['sicherheitsdienst'],
  [
    {
      id: 'sd-wachbuch',
      title: 'Wachbuch-Eintrag',
      icon: 'book',
      category: 'notizen',
      description: 'Auf dem Rundgang einsprechen – sachlich notiert, mit Uhrzeit.',
      roles: FIELD_ROLES,
      jobs: ['protokolle'],
      keywords: ['rundgang', 'eintragen', 'schichtbericht'],
      inputs: [
        makeInput.text('objekt', 'Objekt', { placeholder: 'z. B. Möbelhaus Berger' }),
        makeInput.voice('eintrag', 'Was war?', {
          placeholder: 'z. B. Tor 3 stand um 22 Uhr offen, ich habe es geschlossen',
        }),
      ],
      prompt:
        'Schreib einen Eintrag mit Uhrzeit ins Wachbuch, nüchtern und ohne Personen zu bewerten. Objekt: {objekt}. Meine Meldung: {eintrag}',
      produces: ['notice'],
      offline: true,
    },
    {
      id: 'sd-vorfallbericht',
      title: 'Vorfallbericht schreiben',
      icon: 'file-pen',
      category: 'schreiben',
      description: 'Aus den Wachbuch-Einträgen wird der Bericht für den Auftraggeber.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['briefe'],
      keywords: ['vorfall melden', 'einbruch', 'diebstahl', 'bericht schreiben'],
      inputs: [
        makeInput.text('objekt', 'Objekt', { placeholder: 'z. B. Möbelhaus Berger' }),
        makeInput.text('vorfall', 'Vorfall', {
          placeholder: 'z. B. eingeschlagene Scheibe am 3. März gegen 23 Uhr',
        }),
      ],
      prompt:
        'Schreib den Bericht zu einem Vorfall. Objekt: {objekt}. Vorfall: {vorfall}. Stütz Dich auf das Wachbuch – Zeit, Ablauf, Maßnahmen – und nenn Beteiligte nur mit ihrer Funktion. Mit Quelle, nichts senden.',
      produces: ['draft'],
    },
    {
      id: 'sd-34a-nachweise',
      title: '§-34a-Nachweise im Blick',
      icon: 'user-shield',
      category: 'team',
      description: 'Sachkunde, Unterrichtung, Bewacherregister je Person.',
      roles: OWNER_ROLES,
      jobs: ['personal'],
      keywords: ['sachkunde', 'bewacherregister', '34a schein'],
      prompt:
        'Zeig je Mitarbeiter, ob Sachkunde- oder Unterrichtungsnachweis nach § 34a GewO, Führungszeugnis und Meldung im Bewacherregister abgelegt sind, und was fehlt oder abläuft. Mit Quelle.',
      produces: ['table'],
      schedulable: true,
    },
    {
      id: 'sd-dienstausweis',
      title: 'Dienstausweise prüfen',
      icon: 'id-badge',
      category: 'team',
      description: 'Wer hat keinen gültigen – oder bald keinen mehr?',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['personal'],
      keywords: ['ausweis', 'ausweise'],
      prompt:
        'Wessen Dienstausweis fehlt oder läuft in den nächsten zwei Monaten ab? Sieh in den Personalakten nach.',
      produces: ['table', 'deadlines'],
    },
    {
      id: 'sd-dienstanweisung',
      title: 'Dienstanweisung zum Objekt',
      icon: 'book-open',
      category: 'suchen',
      description: 'Rundgänge, Schlüssel, Notrufnummern – das Wichtigste vor Schichtbeginn.',
      roles: [...OWNER_AND_OFFICE_ROLES, ...FIELD_ROLES],
      jobs: ['ablage'],
      keywords: ['objektanweisung', 'anweisung', 'rundgang'],
      inputs: [makeInput.text('objekt', 'Objekt', { placeholder: 'z. B. Möbelhaus Berger' })],
      prompt:
        'Such die gültige Dienstanweisung für das Objekt {objekt} und fass das Wichtigste zusammen: Rundgänge, Schlüssel, Notfallnummern. Mit Quelle.',
      produces: ['document'],
      offline: true,
    },
    {
      id: 'sd-schichtplan',
      title: 'Schichten der Woche',
      icon: 'calendar-week',
      category: 'termine',
      description: 'Unbesetzte Schichten und Abwesenheiten.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['termine', 'personal'],
      keywords: ['dienstplan', 'schichtplan', 'wer arbeitet'],
      inputs: [makeInput.period('zeitraum', 'Zeitraum', { default: 'naechste-woche' })],
      prompt:
        'Welche Schichten haben wir {zeitraum} je Objekt, wer ist abwesend, und welche Schichten sind noch frei?',
      produces: ['table'],
    },
    {
      id: 'sd-schluesselbuch',
      title: 'Schlüsselübergabe festhalten',
      icon: 'key',
      category: 'notizen',
      description: 'Lückenlos belegen, wer welchen Schlüssel seit wann hat.',
      roles: FIELD_ROLES,
      jobs: ['protokolle'],
      keywords: ['schlüssel ausgeben', 'schlüssel zurück'],
      inputs: [
        makeInput.text('objekt', 'Objekt', { placeholder: 'z. B. Möbelhaus Berger' }),
        makeInput.text('uebergabe', 'Schlüssel und an wen', {
          placeholder: 'z. B. Generalschlüssel 2 an Frau Berger',
        }),
      ],
      prompt:
        'Trag diese Übergabe mit Datum und Uhrzeit ins Schlüsselbuch des Objekts {objekt} ein: {uebergabe}.',
      produces: ['notice'],
      offline: true,
    },
    {
      id: 'sd-monatsbericht',
      title: 'Monatsbericht an den Auftraggeber',
      icon: 'chart-simple',
      category: 'auswerten',
      description: 'Stunden, Rundgänge, Vorfälle je Objekt.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['kunden'],
      keywords: ['bericht schreiben', 'kundenbericht'],
      inputs: [
        makeInput.text('objekt', 'Objekt', { placeholder: 'z. B. Möbelhaus Berger' }),
        makeInput.period('zeitraum', 'Zeitraum', { default: 'letzter-monat' }),
      ],
      prompt:
        'Entwirf für das Objekt {objekt} den Monatsbericht darüber, was {zeitraum} angefallen ist: Einsatzstunden, Rundgänge, Vorfälle, mit Quelle – nichts senden.',
      produces: ['draft'],
      schedulable: true,
    },
    {
      id: 'sd-objektvertrag',
      title: 'Bewachungsvertrag im Blick',
      icon: 'file-contract',
      category: 'vertraege',
      description: 'Stundensätze und Laufzeiten aller bewachten Objekte.',
      roles: OWNER_ROLES,
      jobs: ['vertraege'],
      keywords: ['vertrag', 'kündigungsfrist', 'stundensatz'],
      prompt:
        'Zeig unsere Bewachungsverträge mit Objekt, Stundensatz, Laufzeit und Kündigungsfrist. Heb hervor, welche binnen drei Monaten enden.',
      produces: ['table'],
      schedulable: true,
    },
  ],
)
