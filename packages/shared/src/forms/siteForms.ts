/* What is written down on the building site. */

import { makeFormField, type FormTemplate } from './formTemplates'

/**
 * Project and date come filled in: prefillForm knows the key `project` and gives `entry_date`
 * today's date. Renaming either key would quietly end that. The form files under a document type
 * of its own, so matchFormTemplate finds it by `bautagebuch` whatever the office has renamed it
 * to.
 */
export const SITE_DIARY_FORM: FormTemplate = {
  title: 'Bautagebuch-Eintrag',
  description: 'Halte fest, was heute auf der Baustelle passiert ist.',
  fields: [
    makeFormField('project', 'Projekt / Baustelle', 'text', { required: true }),
    makeFormField('entry_date', 'Datum', 'date', { required: true }),
    makeFormField('weather', 'Wetter', 'select', {
      options: ['Sonnig', 'Bewölkt', 'Regen', 'Schnee / Frost', 'Sturm'],
    }),
    makeFormField('workers', 'Anzahl Personal', 'number'),
    makeFormField('work_done', 'Ausgeführte Leistungen', 'textarea', { required: true }),
    makeFormField('hindrances', 'Behinderungen / Besonderheiten', 'textarea'),
    makeFormField('fotos', 'Fotos', 'photo'),
    makeFormField('unterschrift', 'Unterschrift Bauleitung', 'signature'),
  ],
  submitLabel: 'Eintrag speichern',
  approval: null,
  fileTo: { docType: 'bautagebuch' },
}

/**
 * `reported_date` starts out as today, while `fix_by` stays empty because a deadline is another
 * day. The responsible party is a text field, so it is never taken for the person filling in the
 * form and doesn't receive that name.
 */
export const DEFECT_NOTICE_FORM: FormTemplate = {
  title: 'Mängelanzeige',
  description: 'Melde einen Mangel auf der Baustelle mit Foto und Frist.',
  fields: [
    makeFormField('project', 'Projekt / Baustelle', 'text', { required: true }),
    makeFormField('location', 'Ort / Bauteil', 'text'),
    makeFormField('defect', 'Mangel', 'textarea', { required: true }),
    makeFormField('reported_date', 'Gemeldet am', 'date', { required: true }),
    makeFormField('fix_by', 'Beseitigen bis', 'date'),
    makeFormField('responsible', 'Verantwortlich (Firma / Person)', 'text'),
    makeFormField('fotos', 'Fotos vom Mangel', 'photo'),
  ],
  submitLabel: 'Mangel melden',
  approval: null,
  fileTo: { docType: 'maengelanzeige' },
}

/**
 * The positions are one block of text and not rows. Validation only asks that something is there,
 * and "42,5 m² Bodenplatte" is submitted as it was typed, without its figure or unit being read.
 * One position to a line is therefore a request in the label that no check enforces.
 */
export const MEASUREMENT_FORM: FormTemplate = {
  title: 'Aufmaß',
  description: 'Erfasse Mengen direkt vor Ort – je Zeile eine Position. Daraus wird später die Rechnung.',
  fields: [
    makeFormField('project', 'Projekt / Baustelle', 'text', { required: true }),
    makeFormField('measure_date', 'Datum', 'date', { required: true }),
    makeFormField('reference', 'Aufmaß-Nr. / LV-Position', 'text'),
    makeFormField('positions', 'Positionen (Menge, Einheit, Beschreibung – je Zeile)', 'textarea', {
      required: true,
      help: 'z. B. „42,5 m² Bodenplatte C25/30“',
    }),
    makeFormField('fotos', 'Fotos / Skizze', 'photo'),
    makeFormField('unterschrift', 'Unterschrift Auftraggeber', 'signature'),
  ],
  submitLabel: 'Aufmaß speichern',
  approval: null,
  fileTo: { docType: 'aufmass' },
}

/**
 * "Besteller/in" is one of the labels by which prefillForm recognizes the author, and the field is
 * of type `person`; both are needed for the user's name to appear in it. The delivery date stays
 * empty, as its key stands for a wish. Approval goes to the superior of whoever submits, and its
 * label is the first station in formFlowLine.
 */
export const MATERIAL_ORDER_FORM: FormTemplate = {
  title: 'Materialbestellung',
  description: 'Fordere Material für eine Baustelle an.',
  fields: [
    makeFormField('project', 'Projekt / Baustelle', 'text', { required: true }),
    makeFormField('besteller', 'Besteller/in', 'person', { required: true }),
    makeFormField('lieferant', 'Lieferant (falls bekannt)', 'text'),
    makeFormField('wunschtermin', 'Gewünschter Liefertermin', 'date'),
    makeFormField('positionen', 'Material und Menge (je Zeile eine Position)', 'textarea', {
      required: true,
    }),
    makeFormField('lieferort', 'Lieferadresse', 'text'),
    makeFormField('bemerkung', 'Bemerkung', 'textarea'),
  ],
  submitLabel: 'Anfordern',
  approval: { role: 'manager', label: 'Freigabe Bauleitung' },
  fileTo: { docType: 'formular' },
}

/**
 * Quantity and unit share one text field here, so "12 m²" is submitted whole and never read as a
 * number. The estimated costs are money and are refused when they are in another currency. For a
 * form that hasn't been submitted yet, formSummary gives "8 Felder · mit Freigabe".
 */
export const EXTRA_WORK_FORM: FormTemplate = {
  title: 'Nachtrag / Mehrleistung',
  description:
    'Halte zusätzliche Leistungen auf der Baustelle sofort fest – mit Foto und Unterschrift, damit Du sie abrechnen kannst.',
  fields: [
    makeFormField('project', 'Projekt / Baustelle', 'text', { required: true }),
    makeFormField('datum', 'Datum', 'date', { required: true }),
    makeFormField('leistung', 'Was wurde zusätzlich gemacht?', 'textarea', { required: true }),
    makeFormField('grund', 'Grund / Anordnung durch', 'text'),
    makeFormField('menge', 'Menge und Einheit', 'text'),
    makeFormField('kosten', 'Geschätzte Kosten', 'money'),
    makeFormField('fotos', 'Fotos', 'photo'),
    makeFormField('unterschrift', 'Unterschrift Auftraggeber', 'signature'),
  ],
  submitLabel: 'Nachtrag speichern',
  approval: { role: 'manager', label: 'Prüfung Bauleitung' },
  fileTo: { docType: 'formular' },
}

/**
 * `sum(stunden.stunden)` names the rows field first and its column second, so renaming either
 * means changing the formula too. The material rows show only while `mit_material` is ticked; if
 * it is unticked again, rows already entered are left out of the submission. In those rows a
 * quantity of "3 Stück" with no unit chosen sets the unit to "Stk". The names of the workers are
 * columns, so prefillForm, given the form's own fields, finds no author among them.
 */
export const DAYWORK_REPORT_FORM: FormTemplate = {
  title: 'Regiebericht',
  description:
    'Stundenlohnarbeiten auf der Baustelle festhalten – mit Unterschrift des Auftraggebers (VOB/B § 15).',
  fields: [
    makeFormField('project', 'Bauvorhaben', 'text', { required: true }),
    makeFormField('date', 'Datum', 'date', { required: true }),
    makeFormField('leistung', 'Ausgeführte Arbeiten', 'textarea', { required: true }),
    makeFormField('stunden', 'Stunden', 'rows', {
      required: true,
      columns: [
        makeFormField('name', 'Name', 'person', { required: true }),
        makeFormField('stunden', 'Stunden', 'number', { required: true }),
        makeFormField('art', 'Art', 'select', { options: ['Facharbeiter', 'Helfer', 'Meister', 'Azubi'] }),
      ],
      maxRows: 20,
    }),
    makeFormField('stunden_summe', 'Stunden gesamt', 'number', { computed: 'sum(stunden.stunden)' }),
    makeFormField('mit_material', 'Material verbraucht', 'checkbox'),
    makeFormField('material', 'Material', 'rows', {
      showIf: { field: 'mit_material', equals: true },
      columns: [
        makeFormField('bezeichnung', 'Material', 'text', { required: true }),
        makeFormField('menge', 'Menge', 'number'),
        makeFormField('einheit', 'Einheit', 'select', {
          options: ['Stk', 'm', 'm²', 'm³', 'kg', 't', 'l', 'Sack', 'Psch'],
        }),
      ],
      maxRows: 20,
    }),
    makeFormField('fotos', 'Fotos', 'photo'),
    makeFormField('unterschrift_ag', 'Unterschrift Auftraggeber', 'signature', {
      help: 'Bestätigt Art und Umfang der Stundenlohnarbeiten.',
    }),
    makeFormField('unterschrift_an', 'Unterschrift Bauleitung', 'signature'),
  ],
  submitLabel: 'Regiebericht speichern',
  approval: null,
  fileTo: { docType: 'formular' },
}

/**
 * The label makes `subject` count as a project field for isProjectField, but its key isn't
 * `project`, so neither prefill function writes the project's name into it. `meeting_date` gets
 * today's date and `next_date` doesn't. The document type `protokoll` is shared with the
 * acceptance protocol: asked for that type, matchFormTemplate returns whichever active form was
 * created last.
 */
export const HANDOVER_PROTOCOL_FORM: FormTemplate = {
  title: 'Übergabeprotokoll',
  description: 'Halte die Übergabe eines Objekts oder einer Leistung fest – mit beiden Unterschriften.',
  fields: [
    makeFormField('subject', 'Objekt / Bauvorhaben', 'text', { required: true }),
    makeFormField('meeting_date', 'Übergabedatum', 'date', { required: true }),
    makeFormField('participants', 'Beteiligte', 'text'),
    makeFormField('decisions', 'Mängel und Vereinbarungen', 'textarea'),
    makeFormField('zaehlerstaende', 'Zählerstände', 'textarea'),
    makeFormField('schluessel', 'Anzahl Schlüssel', 'number'),
    makeFormField('next_date', 'Nachbesserung bis', 'date'),
    makeFormField('fotos', 'Fotos', 'photo'),
    makeFormField('unterschrift_uebergeber', 'Unterschrift Übergeber', 'signature'),
    makeFormField('unterschrift_uebernehmer', 'Unterschrift Übernehmer', 'signature'),
  ],
  submitLabel: 'Protokoll speichern',
  approval: null,
  fileTo: { docType: 'protokoll' },
}

/**
 * `ergebnis` decides what else is asked. The conditions compare the whole option, ignoring case
 * and outer spaces, so plain "abgenommen" shows neither the defects nor the reason, and rewording
 * an option means rewording its condition. `grund` is required only when acceptance is refused,
 * because hidden fields aren't validated. If the result changes from "abgenommen mit Vorbehalt" to
 * "verweigert", defects already entered are not submitted. The contractual penalty is submitted as
 * false when it isn't ticked, so the record shows that it wasn't reserved.
 */
export const ACCEPTANCE_PROTOCOL_FORM: FormTemplate = {
  title: 'Abnahmeprotokoll',
  description:
    'Abnahme der Leistung festhalten – ab hier läuft die Gewährleistung. Mängel und Vorbehalte gehören ins Protokoll.',
  fields: [
    makeFormField('subject', 'Bauvorhaben / Leistung', 'text', { required: true }),
    makeFormField('acceptance_date', 'Abnahme am', 'date', { required: true }),
    makeFormField('participants', 'Anwesend', 'text'),
    makeFormField('ergebnis', 'Ergebnis', 'select', {
      required: true,
      options: ['abgenommen', 'abgenommen mit Vorbehalt', 'verweigert'],
    }),
    makeFormField('maengel', 'Mängel', 'rows', {
      showIf: { field: 'ergebnis', equals: 'abgenommen mit Vorbehalt' },
      columns: [
        makeFormField('mangel', 'Mangel', 'text', { required: true }),
        makeFormField('ort', 'Ort', 'text'),
        makeFormField('frist', 'Beseitigen bis', 'date'),
      ],
      maxRows: 30,
    }),
    makeFormField('grund', 'Grund der Verweigerung', 'textarea', {
      required: true,
      showIf: { field: 'ergebnis', equals: 'verweigert' },
    }),
    makeFormField('vertragsstrafe', 'Vertragsstrafe vorbehalten', 'checkbox', {
      help: 'Muss bei der Abnahme vorbehalten werden, sonst entfällt sie (§ 341 Abs. 3 BGB).',
    }),
    makeFormField('fotos', 'Fotos', 'photo'),
    makeFormField('unterschrift_ag', 'Unterschrift Auftraggeber', 'signature', { required: true }),
    makeFormField('unterschrift_an', 'Unterschrift Auftragnehmer', 'signature', { required: true }),
  ],
  submitLabel: 'Abnahme speichern',
  approval: null,
  fileTo: { docType: 'protokoll' },
}
