/*
 * Defines the ready-made requests offered to the trade "architektur", from plan versions and site
 * meetings to fees, building applications and costs. Each entry couples the inputs a user fills in
 * with a German prompt that has a place in braces for each of them. defineActions adds what an
 * entry leaves out and sets the trade, so entries state only what differs from the defaults. The
 * prompts send the assistant to the stored documents and often ask for the source of figures,
 * while the produces list names the kinds of cards to expect.
 */
import { defineActions, makeInput } from '../actionKit'
import { OWNER_ROLES, OWNER_AND_OFFICE_ROLES, FIELD_ROLES } from './roleGroups'

/**
 * Each input's key must appear in braces in the prompt, and the compiler does not check this
 * because a prompt is a plain string. Calling makeInput.project() without arguments gives the key
 * "projekt", hence {projekt} in all prompts but the one about the authority's letter. Places are
 * matched by key, not by order: the plan dispatch asks for the plans first but names the recipient
 * first. A placeholder that begins with "z. B. " also serves the preview, which cuts that mark off
 * and shows "Grundriss EG, Index C". Only the site meeting sets offline; none is schedulable.
 */
export const ARCHITECTURE_ACTIONS = defineActions(
  ['architektur'],
  [
    {
      id: 'arch-planstand',
      title: 'Aktueller Planstand',
      icon: 'compass-drafting',
      category: 'suchen',
      description: 'Welcher Index gilt, und wer hat ihn bekommen?',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['ablage'],
      keywords: ['pläne', 'planliste', 'index'],
      inputs: [makeInput.project()],
      prompt:
        'Zeig für jeden Plan im Projekt {projekt} den neuesten Index mit Datum und wer ihn erhalten hat. Markier Pläne, die längst als überholt abgelegt sein müssten.',
      produces: ['table'],
    },
    {
      id: 'arch-planversand',
      title: 'Planversand protokollieren',
      icon: 'paper-plane',
      category: 'notizen',
      description: 'Später belegen können, wer wann welchen Stand hatte.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['protokolle'],
      keywords: ['pläne verschicken', 'pläne senden', 'planliste'],
      inputs: [
        makeInput.project(),
        makeInput.text('plaene', 'Pläne und Index', { placeholder: 'z. B. Grundriss EG, Index C' }),
        makeInput.text('empfaenger', 'Empfänger', { placeholder: 'z. B. Elektro Winkler' }),
      ],
      prompt:
        'Vermerk in der Planliste des Projekts {projekt} mit dem heutigen Datum, dass diese Pläne an {empfaenger} gegangen sind: {plaene}.',
      produces: ['notice'],
    },
    {
      id: 'arch-baubesprechung',
      title: 'Baubesprechung protokollieren',
      icon: 'comments',
      category: 'notizen',
      description: 'Protokoll mit Beschlüssen, Zuständigen und Fristen.',
      roles: FIELD_ROLES,
      jobs: ['protokolle'],
      keywords: ['jour fixe', 'besprechungsprotokoll'],
      inputs: [
        makeInput.project(),
        makeInput.voice('notizen', 'Was wurde besprochen?', {
          placeholder: 'z. B. Die Fenster kommen im März, der Rohbauer räumt bis Freitag auf',
        }),
      ],
      prompt:
        'Schreib das Protokoll der Baubesprechung für das Projekt {projekt}: Teilnehmer, Punkte, wer macht was bis wann. Fristen schlägst Du als Aufgaben vor. Besprochen wurde: {notizen}',
      produces: ['draft', 'tasks'],
      offline: true,
    },
    {
      id: 'arch-honorar-hoai',
      title: 'Honorar nach Leistungsphasen',
      icon: 'table-list',
      category: 'projekte',
      description: 'Vereinbart, abgerechnet, offen – Phase für Phase.',
      roles: OWNER_ROLES,
      jobs: ['zahlen'],
      keywords: ['hoai', 'leistungsphasen', 'honorarstand'],
      inputs: [makeInput.project()],
      prompt:
        'Wie steht unser Honorar im Projekt {projekt}? Zeig je Leistungsphase, was vereinbart, was abgerechnet und was noch offen ist. Nur Zahlen aus Vertrag und Rechnungen, mit Quelle.',
      produces: ['table'],
    },
    {
      id: 'arch-abschlag-honorar',
      title: 'Abschlagsrechnung Honorar',
      icon: 'file-invoice-dollar',
      category: 'projekte',
      description: 'Den erreichten Stand abrechnen, frühere Abschläge schon abgezogen.',
      roles: OWNER_ROLES,
      jobs: ['angebote', 'zahlen'],
      keywords: ['honorarrechnung', 'rechnung schreiben', 'rechnung stellen'],
      inputs: [
        makeInput.project(),
        makeInput.text('stand', 'Leistungsstand, z. B. LP 5 zu 60 %', {
          placeholder: 'z. B. LP 3 abgeschlossen, LP 4 zur Hälfte',
        }),
      ],
      prompt:
        'Entwirf die Abschlagsrechnung über unser Honorar im Projekt {projekt}. Leistungsstand: {stand}. Nimm Honorar und bisherige Abschläge aus der Ablage, mit Quelle – nichts senden.',
      produces: ['draft'],
    },
    {
      id: 'arch-bauantrag-unterlagen',
      title: 'Bauantrag vollständig?',
      icon: 'list-check',
      category: 'formulare',
      description: 'Vor dem Einreichen sehen, welche Bauvorlagen noch fehlen.',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['ablage'],
      keywords: ['baugenehmigung', 'bauvorlagen', 'bauamt', 'genehmigung'],
      inputs: [makeInput.project()],
      prompt:
        'Welche Unterlagen für den Bauantrag zum Projekt {projekt} liegen schon in der Ablage, welche fehlen? Es gelten die Liste der Bauaufsicht und die Landesbauordnung; sag es mir, wenn Du sie nicht findest.',
      produces: ['table', 'tasks'],
    },
    {
      id: 'arch-behoerde-nachforderung',
      title: 'Nachforderung der Behörde',
      icon: 'landmark',
      category: 'fristen',
      description: 'Schreiben der Bauaufsicht lesen – was fehlt, bis wann?',
      roles: OWNER_AND_OFFICE_ROLES,
      jobs: ['briefe', 'termine'],
      keywords: ['bauamt', 'unterlagen nachreichen'],
      inputs: [makeInput.file('schreiben', 'Schreiben der Behörde')],
      prompt:
        'Lies {schreiben}: Was fordert die Behörde nach und bis wann? Leg die Frist an und schlag Aufgaben je Unterlage vor, mit der Stelle im Brief.',
      produces: ['document', 'deadlines', 'tasks'],
    },
    {
      id: 'arch-kostenverfolgung',
      title: 'Kostenverfolgung',
      icon: 'chart-line',
      category: 'auswerten',
      description: 'Schätzung, Vergabe und Abrechnung je Kostengruppe nebeneinander.',
      roles: OWNER_ROLES,
      jobs: ['zahlen'],
      keywords: ['kostenkontrolle', 'baukosten', 'din 276'],
      inputs: [makeInput.project()],
      prompt:
        'Stell für das Projekt {projekt} je Kostengruppe Kostenschätzung, Vergabesumme und abgerechnete Beträge nebeneinander. Markier Überschreitungen und nenn zu jeder Zahl die Quelle.',
      produces: ['table', 'chart'],
    },
  ],
)
