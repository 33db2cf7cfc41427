/*
 * Fixed wording for a law firm's mandates, plus the form that takes a new one in. The lists are
 * constants from which types and select options are drawn, so a change here reaches both.
 */
import { makeFormField, SIGNATURE_FIELD, type FormTemplate } from '../forms/formTemplates'

export const PARTY_ROLES = ['mandant', 'gegner', 'gegnervertreter', 'beteiligter'] as const

/**
 * Typed by the role list: a role added there without a label here doesn't compile.
 */
export const PARTY_ROLE_LABELS: Readonly<Record<(typeof PARTY_ROLES)[number], string>> = {
  mandant: 'Mandant',
  gegner: 'Gegner',
  gegnervertreter: 'Gegnervertreter',
  beteiligter: 'Beteiligter',
}

/** Why a name came up in a conflict check. */
export const CONFLICT_HIT_LABELS = {
  widerstreit: 'Widerstreitende Interessen',
  bestand: 'Schon bekannt',
  aehnlich: 'Ähnlicher Name',
} as const

export const CONFLICT_RESULT_LABELS = {
  clear: 'Keine Kollision gefunden',
  review: 'Bitte prüfen',
  conflict: 'Mögliche Kollision',
} as const

/**
 * These entries have no separate ids; the text itself is the option in the intake form, so
 * rewording one changes the answer.
 */
export const LEGAL_AREAS = [
  'Zivilrecht',
  'Arbeitsrecht',
  'Familienrecht',
  'Mietrecht',
  'Verkehrsrecht',
  'Erbrecht',
  'Verwaltungsrecht',
  'Strafrecht',
  'Gesellschaftsrecht',
  'Sonstiges',
] as const

/**
 * Three party fields carry the same names as roles in PARTY_ROLES. The opponent is optional, so a
 * conflict check may have only the client's name to go on. Known deadlines arrive as free text.
 */
export const MANDATE_INTAKE_FORM: FormTemplate = {
  title: 'Mandatsaufnahme',
  description: 'Neues Mandat aufnehmen. Vor dem Anlegen der Akte läuft die Kollisionsprüfung.',
  fields: [
    makeFormField('mandant', 'Mandant (Name oder Firma)', 'text', { required: true }),
    makeFormField('anschrift', 'Anschrift', 'textarea'),
    makeFormField('telefon', 'Telefon', 'text'),
    makeFormField('email', 'E-Mail', 'text'),
    makeFormField('gegner', 'Gegner', 'text'),
    makeFormField('gegnervertreter', 'Gegnervertreter', 'text'),
    makeFormField('gegenstand', 'Worum geht es?', 'textarea', { required: true }),
    makeFormField('rechtsgebiet', 'Rechtsgebiet', 'select', { options: LEGAL_AREAS }),
    makeFormField('streitwert', 'Streitwert (geschätzt)', 'money'),
    makeFormField('rechtsschutz', 'Rechtsschutzversicherung', 'select', {
      options: ['Ja', 'Nein', 'Unklar'],
    }),
    makeFormField('fristen', 'Bekannte Fristen', 'textarea', {
      help: 'z. B. „Urteil zugestellt am …“ – bitte mit Datum.',
    }),
    SIGNATURE_FIELD,
  ],
  submitLabel: 'Mandat aufnehmen',
  approval: null,
  fileTo: { docType: 'formular' },
}
