/*
 * Supplies the `privat` pack with everyday household actions: letters from authorities, contracts,
 * purchases and warranties, insurance, tax, moving and travel. Each prompt speaks in the first
 * person for the user, while titles and descriptions address that user as "Du". Many entries ask
 * for a date to be entered as a deadline and then list 'deadlines' under `produces`. Where a
 * prompt comes close to legal, tax or insurance advice, it often says that it gives none. The list
 * is plain data, handed to defineActions and merged with the other trades in ACTIONS_BY_PACK.
 */
import { defineActions, makeInput, optionalInput } from '../actionKit'

/**
 * Periods stand bare, as in "Was habe ich {jahr} gespendet?"; with "für" before it the catalogue
 * test would report "privat-spenden: jahr". Photos and files follow a verb for the same reason:
 * "Nimm {foto} als Nachweis" passes, "mit {foto}" would not. A `default` has to be among the
 * `options` when both are given. "Einreichen bei: {bei}" uses a colon so that the choices fit
 * without an article. `when` occurs only on schedulable entries, which either have no inputs or a
 * period with a default. `offline` marks exactly the entries with a required photo.
 */
export const PRIVATE_HOUSEHOLD_ACTIONS = defineActions(
  ['privat'],
  [
    {
      id: 'privat-brief-erklaeren',
      title: 'Behördenbrief erklären',
      icon: 'circle-question',
      category: 'haushalt',
      description: 'Post vom Amt in Alltagssprache – und was Du jetzt tun solltest.',
      jobs: ['vertraege'],
      keywords: ['amt', 'bescheid', 'behörde', 'finanzamt', 'brief verstehen'],
      inputs: [makeInput.photo('brief', 'Foto vom Brief', { multiple: true })],
      prompt:
        'Lies {brief} und erklär mir in einfachen Worten: Wer schreibt, was wollen die, muss ich etwas tun und bis wann? Trag die Frist ein und schlag mir den nächsten Schritt vor.',
      produces: ['document', 'deadlines'],
      offline: true,
    },
    {
      id: 'privat-antwort-amt',
      title: 'Antwort an ein Amt schreiben',
      icon: 'pen-nib',
      category: 'haushalt',
      description: 'Deine Worte, in Form gebracht – mit Aktenzeichen, fertig zum Drucken.',
      jobs: ['briefe'],
      keywords: ['brief schreiben', 'behörde', 'finanzamt'],
      inputs: [
        makeInput.file('schreiben', 'Schreiben vom Amt'),
        makeInput.text('antwort', 'Was willst Du antworten?', {
          placeholder: 'z. B. Die Unterlagen schicke ich bis Ende März nach',
        }),
      ],
      prompt:
        'Lies {schreiben} und schreib meine Antwort an das Amt, mit Aktenzeichen und Datum des Schreibens. Das will ich sagen: {antwort}. Sachlich und vollständig, als Brief zum Ausdrucken.',
      produces: ['draft'],
    },
    {
      id: 'privat-formular-ausfuellen',
      title: 'Formular für Schule, Kita oder Amt',
      icon: 'pen-to-square',
      category: 'haushalt',
      description: 'Formular fotografieren – Vandrel füllt aus, was in Deinen Unterlagen steht.',
      keywords: ['antrag', 'vordruck', 'anmeldung'],
      inputs: [makeInput.photo('formular', 'Foto vom Formular', { multiple: true })],
      prompt:
        'Sieh Dir {formular} an: Was wird in dem Formular gefragt, was kannst Du aus meinen Unterlagen ausfüllen, und was muss ich selbst ergänzen?',
      produces: ['form', 'table'],
      offline: true,
    },
    {
      id: 'privat-kuendigungsfristen',
      title: 'Was kann ich bald kündigen?',
      icon: 'calendar-check',
      category: 'vertraege',
      description: 'Handy, Strom, Fitnessstudio – bevor sich etwas von selbst verlängert.',
      jobs: ['vertraege'],
      when: ['month_start'],
      keywords: ['kündigen', 'vertrag läuft aus', 'handyvertrag'],
      prompt:
        'Welche Verträge kann ich in den nächsten drei Monaten kündigen, bevor sie sich verlängern? Nenn je Vertrag die Kosten pro Monat, den letzten Kündigungstag und die Quelle, und trag die Fristen ein.',
      produces: ['table', 'deadlines'],
      schedulable: true,
    },
    {
      id: 'privat-vertrag-kuendigen',
      title: 'Vertrag kündigen',
      icon: 'ban',
      category: 'vertraege',
      description: 'Kündigung mit Kunden- bzw. Vertragsnummer, nächstmöglicher Termin, Bitte um Bestätigung.',
      jobs: ['vertraege', 'briefe'],
      keywords: ['kündigung schreiben', 'handyvertrag', 'fitnessstudio', 'abo', 'internet'],
      inputs: [
        makeInput.party('anbieter', 'Bei wem?', { placeholder: 'z. B. Stadtwerke Nord' }),
        optionalInput(makeInput.text('grund', 'Sonderkündigung, z. B. Umzug oder Preiserhöhung')),
      ],
      prompt:
        'Schreib eine Kündigung an {anbieter} zum nächstmöglichen Termin.[[ Grund für eine Sonderkündigung: {grund}.]] Such Vertrags- und Kundennummer in meinen Unterlagen, berechne das Vertragsende und bitte um schriftliche Bestätigung. Erinnere mich, falls keine kommt.',
      produces: ['documents', 'draft', 'deadlines'],
    },
    {
      id: 'privat-abos-finden',
      title: 'Abos und Daueraufträge finden',
      icon: 'repeat',
      category: 'haushalt',
      description: 'Die kleinen Abbuchungen, die übers Jahr groß werden.',
      jobs: ['vertraege', 'zahlen'],
      keywords: ['abbuchungen', 'streaming', 'daueraufträge', 'mitgliedschaft'],
      prompt:
        'Such in meinen Kontoauszügen, Rechnungen und Verträgen alle Abos, Mitgliedschaften und regelmäßigen Abbuchungen. Was kosten sie pro Monat und Jahr, und wie kann ich sie jeweils kündigen?',
      produces: ['table'],
    },
    {
      id: 'privat-widerruf',
      title: 'Online-Kauf widerrufen',
      icon: 'arrow-rotate-left',
      category: 'haushalt',
      description: 'Doch nicht das Richtige? Prüfen, ob die 14 Tage noch laufen.',
      keywords: ['retoure', 'zurückgeben', 'rückgabe', 'umtausch', 'zurückschicken', 'bestellung'],
      inputs: [
        makeInput.party('haendler', 'Bei welchem Händler?'),
        makeInput.text('bestellung', 'Was bzw. Bestellnummer', {
          placeholder: 'z. B. Kaffeemaschine, Bestellung 48213',
        }),
      ],
      prompt:
        'Ich will diesen Kauf bei {haendler} widerrufen: {bestellung}. Sieh in der Bestellbestätigung nach, ob die Widerrufsfrist von 14 Tagen noch läuft, schreib den Widerruf und trag die Frist für die Rückzahlung ein.',
      produces: ['documents', 'draft', 'deadlines'],
    },
    {
      id: 'privat-reklamation',
      title: 'Reklamation oder Gewährleistung',
      icon: 'screwdriver-wrench',
      category: 'haushalt',
      description: 'Kaputtgegangen? Kaufbeleg suchen und Reparatur verlangen.',
      keywords: ['reklamieren', 'garantie', 'defekt', 'umtausch'],
      inputs: [
        makeInput.party('haendler', 'Wo gekauft?'),
        makeInput.text('problem', 'Was ist kaputt?', { placeholder: 'z. B. Das Display bleibt schwarz' }),
        optionalInput(makeInput.photo('foto', 'Foto')),
      ],
      prompt:
        'Ich will bei {haendler} einen Kauf reklamieren. Der Mangel: {problem}.[[ Nimm {foto} als Nachweis.]] Such den Kaufbeleg und prüf, ob die zwei Jahre Gewährleistung oder eine Garantie noch gelten. Schreib die Mängelanzeige mit einer Frist zur Nachbesserung und trag die Frist ein.',
      produces: ['documents', 'draft', 'deadlines'],
    },
    {
      id: 'privat-garantie-ablegen',
      title: 'Kassenbon oder Garantie ablegen',
      icon: 'receipt',
      category: 'haushalt',
      description: 'Der Bon verblasst, das Foto nicht.',
      jobs: ['ablage'],
      keywords: ['quittung', 'kassenzettel', 'beleg', 'rechnung ablegen'],
      inputs: [
        makeInput.photo('beleg', 'Foto vom Bon oder Garantieschein'),
        makeInput.text('produkt', 'Was hast Du gekauft?', { placeholder: 'z. B. die Waschmaschine' }),
      ],
      prompt:
        'Leg {beleg} als Kaufnachweis für {produkt} ab. Lies Händler, Datum und Preis aus und trag das Ende von Gewährleistung oder Garantie als Frist ein.',
      produces: ['capture', 'deadlines'],
      offline: true,
    },
    {
      id: 'privat-garantien-ablauf',
      title: 'Garantien, die bald ablaufen',
      icon: 'hourglass-end',
      category: 'haushalt',
      description: 'Noch einmal nachsehen, ob alles funktioniert, solange die Reparatur nichts kostet.',
      when: ['month_start'],
      keywords: ['gewährleistung', 'garantie'],
      prompt:
        'Bei welchen meiner Anschaffungen enden Gewährleistung oder Garantie in den nächsten drei Monaten? Nenn Kaufdatum, Händler und Beleg und trag die Fristen ein.',
      produces: ['deadlines', 'table'],
      schedulable: true,
    },
    {
      id: 'privat-versicherungscheck',
      title: 'Versicherungs-Check',
      icon: 'umbrella',
      category: 'vertraege',
      description: 'Was ist versichert, was kostet es, gibt es Doppelungen?',
      jobs: ['vertraege'],
      keywords: ['versicherungen', 'haftpflicht', 'hausrat', 'überversichert'],
      prompt:
        'Welche Versicherungen habe ich? Je Versicherung Art, Gesellschaft, Beitrag pro Jahr, Fälligkeit und Kündigungsfrist. Gibt es Doppelungen oder auffällige Lücken? Keine Versicherungsberatung.',
      produces: ['table'],
    },
    {
      id: 'privat-arztrechnung-einreichen',
      title: 'Arztrechnung einreichen',
      icon: 'notes-medical',
      category: 'haushalt',
      description:
        'Bei privater Krankenversicherung, Beihilfe oder Zusatzversicherung – mit Liste der Offenen.',
      keywords: ['krankenversicherung', 'krankenkasse', 'erstattung', 'pkv'],
      inputs: [
        makeInput.photo('rechnung', 'Foto der Rechnung', { multiple: true }),
        optionalInput(
          makeInput.select('bei', 'Einreichen bei', [
            'Private Krankenversicherung',
            'Beihilfe',
            'Zusatzversicherung',
            'Krankenkasse',
          ]),
        ),
      ],
      prompt:
        'Leg {rechnung} als Arztrechnung ab und merk sie zum Einreichen vor.[[ Einreichen bei: {bei}.]] Trag die Zahlungsfrist ein und zeig mir, welche Rechnungen noch nicht eingereicht oder erstattet sind.',
      produces: ['capture', 'deadlines', 'table'],
      offline: true,
    },
    {
      id: 'privat-erstattungen',
      title: 'Offene Erstattungen',
      icon: 'hand-holding-dollar',
      category: 'haushalt',
      description: 'Eingereicht, zurückgeschickt – aber ist das Geld auch gekommen?',
      keywords: ['rückzahlung', 'geld zurück', 'krankenkasse'],
      prompt:
        'Auf welche Erstattungen warte ich noch? Sieh bei Krankenversicherung, Beihilfe, Versicherungsschäden und Retouren nach und nenn jeweils Betrag und Tag der Einreichung.',
      produces: ['table'],
    },
    {
      id: 'privat-nebenkosten-pruefen',
      title: 'Nebenkostenabrechnung prüfen',
      icon: 'house',
      category: 'haushalt',
      description: 'Pünktlich gekommen, richtig verteilt, nur erlaubte Posten?',
      keywords: ['betriebskosten', 'nachzahlung', 'nebenkosten', 'vermieter', 'heizkosten'],
      inputs: [makeInput.file('abrechnung', 'Abrechnung')],
      prompt:
        'Prüf {abrechnung}: Kam die Abrechnung binnen 12 Monaten nach Ende des Zeitraums, darf jede Kostenart umgelegt werden, stimmen Umlageschlüssel und Vorauszahlungen, und was ist anders als im Vorjahr? Fällt etwas auf, entwirf einen Widerspruch oder die Bitte um Belegeinsicht. Keine Rechtsberatung.',
      produces: ['document', 'table', 'draft'],
    },
    {
      id: 'privat-energieabrechnung',
      title: 'Strom- oder Gasabrechnung prüfen',
      icon: 'bolt',
      category: 'haushalt',
      description: 'Verbrauch, Preis und neuer Abschlag – lohnt sich ein Wechsel?',
      keywords: ['strom', 'gas', 'stromrechnung', 'abschlag', 'anbieter wechseln'],
      inputs: [makeInput.file('abrechnung', 'Abrechnung')],
      prompt:
        'Prüf {abrechnung}: Wie ist mein Verbrauch im Vergleich zum Vorjahr, wie hoch sind Arbeits- und Grundpreis, und passt der neue Abschlag zum Verbrauch? Trag ein, wann ich kündigen oder wechseln kann.',
      produces: ['document', 'table', 'deadlines'],
    },
    {
      id: 'privat-mieterhoehung',
      title: 'Mieterhöhung prüfen',
      icon: 'arrow-trend-up',
      category: 'haushalt',
      description: 'Musst Du zustimmen? Begründung, Grenze und Frist nachgerechnet.',
      keywords: ['vermieter', 'miete', 'mietspiegel'],
      inputs: [makeInput.file('schreiben', 'Schreiben des Vermieters')],
      prompt:
        'Mein Vermieter will mehr Miete. Prüf {schreiben}: Begründung, Kappungsgrenze, letzte Erhöhung und bis wann ich zustimmen soll – trag diese Frist ein. Keine Rechtsberatung – sag mir, wann der Mieterverein helfen kann.',
      produces: ['document', 'deadlines', 'table'],
    },
    {
      id: 'privat-umzug',
      title: 'Umzug organisieren',
      icon: 'truck-moving',
      category: 'haushalt',
      description: 'Was bis zum Umzugstag und danach zu tun ist, der Reihe nach.',
      keywords: ['umziehen', 'ummelden', 'neue wohnung'],
      inputs: [
        makeInput.text('datum', 'Umzugstag', { placeholder: 'z. B. 1. April' }),
        optionalInput(makeInput.text('neue_adresse', 'Neue Adresse')),
      ],
      prompt:
        'Ich ziehe um. Umzugstag: {datum}.[[ Neue Adresse: {neue_adresse}.]] Mach mir eine Checkliste mit Fristen und leg alles als Aufgaben an: Wohnung kündigen, ummelden (zwei Wochen), Nachsendeauftrag, Strom, Gas und Internet, Zählerstände, Versicherungen.',
      produces: ['tasks', 'table'],
    },
    {
      id: 'privat-adressaenderung',
      title: 'Neue Adresse überall melden',
      icon: 'location-dot',
      category: 'haushalt',
      description: 'Bank, Versicherung, Abo: für jeden die passende Mitteilung.',
      keywords: ['anschrift', 'umzug', 'ummelden', 'adressänderung'],
      inputs: [
        makeInput.text('neue_adresse', 'Neue Adresse', { placeholder: 'z. B. Lindenstraße 4, 50674 Köln' }),
        makeInput.text('ab', 'Ab wann?', { placeholder: 'z. B. 1. April' }),
      ],
      prompt:
        'Meine neue Adresse ist {neue_adresse}. Sie gilt ab: {ab}. Such in meinen Unterlagen alle Verträge, Banken, Versicherungen und Abos, entwirf jeweils eine kurze Mitteilung und halte in einer Liste fest, wer schon Bescheid weiß.',
      produces: ['table', 'draft'],
    },
    {
      id: 'privat-haushaltsbuch',
      title: 'Ausgaben im Monat',
      icon: 'wallet',
      category: 'haushalt',
      description: 'Wohin ging das Geld? Nach Bereichen als Diagramm.',
      jobs: ['zahlen'],
      when: ['month_end'],
      keywords: ['haushaltsbuch', 'geld', 'kosten'],
      inputs: [makeInput.period('monat', 'Monat', { default: 'letzter-monat' })],
      prompt:
        'Wofür habe ich {monat} Geld ausgegeben? Nach Bereichen (Wohnen, Energie, Versicherungen, Auto, Lebensmittel, Freizeit …) als Diagramm mit Vergleich zum Vormonat.',
      produces: ['chart', 'table'],
      schedulable: true,
    },
    {
      id: 'privat-steuer-belege',
      title: 'Belege für die Steuererklärung',
      icon: 'landmark',
      category: 'steuer',
      description: 'Handwerkerleistungen, Spenden, Fahrtkosten, Versicherungen – gesammelt und geprüft.',
      jobs: ['steuer'],
      keywords: ['steuererklärung', 'elster', '35a', 'einkommensteuer', 'finanzamt', 'werbungskosten'],
      inputs: [
        makeInput.period('jahr', 'Steuerjahr', {
          options: ['dieses-jahr', 'letztes-jahr'],
          default: 'letztes-jahr',
        }),
      ],
      prompt:
        'Sammle die Belege für meine Steuererklärung, die {jahr} angefallen sind: Lohnsteuerbescheinigung, Handwerker- und haushaltsnahe Leistungen (§ 35a, nur Lohnanteil), Spenden, Versicherungen, Fahrtkosten, Arbeitsmittel, Krankheitskosten. Tabelle mit Summen und was typischerweise fehlt. Keine Steuerberatung.',
      produces: ['table', 'documents'],
    },
    {
      id: 'privat-steuerbescheid',
      title: 'Steuerbescheid prüfen',
      icon: 'file-invoice-dollar',
      category: 'steuer',
      description: 'Abweichungen zur Erklärung, Erstattung oder Nachzahlung, Einspruchsfrist.',
      jobs: ['steuer'],
      keywords: ['finanzamt', 'einspruch', 'steuererstattung'],
      inputs: [makeInput.photo('bescheid', 'Foto oder Datei des Bescheids', { multiple: true })],
      prompt:
        'Prüf {bescheid}: Erstattung oder Nachzahlung, Abweichungen zu meiner Erklärung laut Erläuterungen, und berechne die Einspruchsfrist (Bekanntgabe + 1 Monat). Trag sie ein. Keine Steuerberatung.',
      produces: ['document', 'deadlines'],
      offline: true,
    },
    {
      id: 'privat-spenden',
      title: 'Spendenquittungen sammeln',
      icon: 'hand-holding-heart',
      category: 'steuer',
      description: 'Alle Spenden eines Jahres mit Nachweis und Summe.',
      jobs: ['steuer'],
      keywords: ['spende', 'spendenbescheinigung', 'steuer'],
      inputs: [
        makeInput.period('jahr', 'Jahr', {
          options: ['dieses-jahr', 'letztes-jahr'],
          default: 'letztes-jahr',
        }),
      ],
      prompt:
        'Was habe ich {jahr} gespendet? Such Spendenquittungen und Kontoauszüge – bis 300 € genügt der Kontoauszug als Nachweis – und mach eine Liste mit Summe.',
      produces: ['table', 'documents'],
    },
    {
      id: 'privat-familienleistungen',
      title: 'Kindergeld, Elterngeld & Co. vorbereiten',
      icon: 'baby',
      category: 'haushalt',
      description: 'Welche Nachweise der Antrag braucht und welche Du schon hast.',
      keywords: ['wohngeld', 'bafög', 'kinderzuschlag', 'antrag'],
      inputs: [
        makeInput.select('leistung', 'Welche Leistung?', [
          'Kindergeld',
          'Elterngeld',
          'Kinderzuschlag',
          'Wohngeld',
          'BAföG',
          'Unterhaltsvorschuss',
        ]),
      ],
      prompt:
        'Ich möchte {leistung} beantragen. Welche Unterlagen brauche ich, welche liegen schon in der Ablage, und welche Fristen gelten? Rückwirkend wird nur begrenzt gezahlt. Mach eine Checkliste mit Aufgaben. Verbindlich ist die zuständige Stelle.',
      produces: ['table', 'tasks'],
    },
    {
      id: 'privat-auto-fristen',
      title: 'Auto: TÜV, Inspektion, Versicherung',
      icon: 'car',
      category: 'haushalt',
      description: 'Von der Plakette bis zum Reifenwechsel nichts verpassen.',
      when: ['month_start'],
      keywords: ['hauptuntersuchung', 'werkstatt', 'reifenwechsel', 'kfz'],
      prompt:
        'Was steht beim Auto an? Hauptuntersuchung, Inspektion, Reifenwechsel, Kfz-Versicherung (Kündigung bis 30. November) und Kfz-Steuer – jeweils mit Datum und Quelle. Trag Erinnerungen ein.',
      produces: ['deadlines', 'table'],
      schedulable: true,
    },
    {
      id: 'privat-ausweise',
      title: 'Ausweis, Pass, Führerschein: Ablauf',
      icon: 'passport',
      category: 'haushalt',
      description: 'Damit es nicht erst am Flughafen auffällt.',
      keywords: ['personalausweis', 'reisepass', 'kinderausweis', 'verlängern'],
      prompt:
        'Wann laufen nach meinen Unterlagen die Personalausweise, Reisepässe und Führerscheine der Familie ab, auch die Ausweise der Kinder? Trag jeweils drei Monate vorher eine Erinnerung ein.',
      produces: ['deadlines'],
    },
    {
      id: 'privat-notfallordner',
      title: 'Notfallordner zusammenstellen',
      icon: 'kit-medical',
      category: 'haushalt',
      description: 'Was Deine Familie finden muss, wenn Du es nicht selbst zeigen kannst.',
      keywords: ['vorsorge', 'vorsorgevollmacht', 'patientenverfügung', 'testament'],
      prompt:
        'Stell meinen Notfallordner zusammen: Vorsorgevollmacht, Patientenverfügung, Konten, Versicherungen, wichtige Verträge und Ansprechpersonen. Zeig, was schon in der Ablage liegt und was fehlt.',
      produces: ['documents', 'table'],
    },
    {
      id: 'privat-reise',
      title: 'Reiseunterlagen bündeln',
      icon: 'suitcase-rolling',
      category: 'haushalt',
      description: 'Tickets, Buchungen und Stornofristen griffbereit.',
      keywords: ['urlaub', 'ferien', 'flug', 'hotel', 'reisepass'],
      inputs: [
        makeInput.text('reise', 'Wohin?', { placeholder: 'z. B. Lissabon' }),
        makeInput.period('zeitraum', 'Wann?'),
      ],
      prompt:
        'Ich verreise {zeitraum}. Ziel: {reise}. Such Buchungen, Tickets und Reiseversicherung heraus, prüf, ob die Ausweise gültig sind, und nenn die Stornofristen. Mach daraus eine Checkliste mit Fristen.',
      produces: ['documents', 'tasks'],
    },
    {
      id: 'privat-flugverspaetung',
      title: 'Entschädigung für Flugverspätung',
      icon: 'plane-arrival',
      category: 'haushalt',
      description:
        'Ab 3 Stunden Verspätung oder Ausfall: Anspruch nach EU-Fluggastrechten prüfen und fordern.',
      keywords: ['flug verspätet', 'flug ausgefallen', 'fluggastrechte'],
      inputs: [
        makeInput.text('flug', 'Flugnummer und Datum', { placeholder: 'z. B. LX 482 am 3. März' }),
        makeInput.text('was', 'Was ist passiert?', {
          placeholder: 'z. B. Wir sind fünf Stunden zu spät angekommen',
        }),
      ],
      prompt:
        'Es geht um den Flug {flug}. Das ist passiert: {was}. Prüf nach Entfernung und Verspätung am Ziel, was mir nach der EU-Fluggastrechteverordnung zusteht. Schreib die Forderung an die Fluggesellschaft mit einer Frist von 14 Tagen und trag die Frist ein.',
      produces: ['documents', 'draft', 'deadlines'],
    },
  ],
)
