/* What has to follow a filled-in form stands on “Heute” until somebody has done it: a notice is read once, and gone. */

import {
  asRows,
  CANCELLATION_LOG_FORM,
  CHILD_SICK_NOTE_FORM,
  clipText,
  DAMAGE_REPORT_FORM,
  MANDATE_INTAKE_FORM,
  MATERIAL_ORDER_FORM,
  PROCUREMENT_REQUEST_FORM,
  SICK_NOTE_FORM,
  TRAVEL_EXPENSES_FORM,
  VACATION_REQUEST_FORM,
  type FormTemplate,
  type FormValues,
} from '@vandrel/shared'
import { deviates } from '../pharmacy/coldChain'
import { readingIn, TEMPERATURE_LOG } from '../pharmacy/logs'
import type { StoredTask } from '../tasks/tasks'
import { answerText } from './submissionPaper'

const FOR_NEXT_SHIFT = 'Für die nächste Schicht'
const INTO_CALENDAR = 'In den Team-Kalender eintragen'

/** By the form's title: what is to be done, and the answer that calls for it; a box does so until it is ticked. */
const NEXT_STEPS = new Map<string, [step: string, key: string]>([
  [MATERIAL_ORDER_FORM.title, ['Bestellen', 'positionen']],
  [PROCUREMENT_REQUEST_FORM.title, ['Bestellen', 'gegenstand']],
  [TRAVEL_EXPENSES_FORM.title, ['Auszahlen', 'gesamt']],
  [VACATION_REQUEST_FORM.title, [INTO_CALENDAR, 'zeitraum']],
  [SICK_NOTE_FORM.title, [INTO_CALENDAR, 'zeitraum']],
  [CHILD_SICK_NOTE_FORM.title, ['Fehltage in die Akte eintragen', 'zeitraum']],
  ['Aufnahme Kind', ['Akte anlegen', 'geburtsdatum']],
  [MANDATE_INTAKE_FORM.title, ['Fristen eintragen', 'fristen']],
  [DAMAGE_REPORT_FORM.title, ['Schaden beheben', 'defect']],
  ['Mängelmeldung', ['Schaden beheben', 'defect']],
  ['Schadenmeldung (Kunde)', ['Dem Versicherer melden', 'hergang']],
  [CANCELLATION_LOG_FORM.title, ['Bestätigung nachhalten', 'bestaetigung']],
  ['Schadenanzeige Fracht', ['Schaden schriftlich anzeigen', 'beschreibung']],
  ['Schichtübergabe Pflege', [FOR_NEXT_SHIFT, 'offen']],
  ['Schichtbericht', [FOR_NEXT_SHIFT, 'uebergabe']],
  ['Leistungsphase abschließen', ['Honorar abrechnen', 'leistungsphase']],
  ['Leistungsnachweis Reinigung', ['Extra abrechnen', 'sonderleistung']],
  ['Reklamation', ['Gutschrift prüfen', 'gutschrift']],
  ['Netzanmeldung vorbereiten', ['Beim Netzbetreiber anmelden', 'angemeldet']],
  ['Chargenrückruf bearbeiten', ['Charge aussondern', 'erledigt']],
])

/** “Keine”, “nichts Besonderes”, “alles ruhig” or a dash; “Kein Strom im Keller” is something. */
const NOTHING =
  /^(?:(?:keine?|nichts|nix|nein)(?: (?:bekannt|offen|weiter|besonder|frist|aufgabe|vorkomm|auffällig)\S*)*|alles (?:ruhig|gut|ok|okay|erledigt|in ordnung)|[ko]\. ?[ab]|liegt vor)?[\s.!/–—-]*$/i

/** What a check found or a customer has refused, and somebody has to see to. */
const FAILED =
  /^(?:mängel – offen|(?:mangel – )?gesperrt|anlage außer betrieb|nachbessern|mangelhaft|verlust|vorfall|abgelehnt|verweigert)$/i

export function failureIn(formTitle: string, values: FormValues) {
  if (formTitle === TEMPERATURE_LOG)
    return deviates(readingIn(values)) ? 'Außerhalb des Sollbereichs' : undefined
  // “Tor 3” is a remark, too, on a delivery that was signed for as it came.
  if (values.ohne_beanstandung === false && !NOTHING.test(String(values.bemerkung ?? ''))) return 'Vorbehalt'
  return [values, ...Object.values(values).flatMap(asRows)]
    .flatMap((answers) => Object.values(answers))
    .find((answer): answer is string => typeof answer === 'string' && FAILED.test(answer))
}

function openWork({ title, fields }: FormTemplate, values: FormValues): [step: string, why: string] | null {
  const [step, wanted] = NEXT_STEPS.get(title) ?? []
  const failure = failureIn(title, values)
  // The next shift ticks off what is left to do, and a break-in along with it.
  if (!step || (failure && step === FOR_NEXT_SHIFT)) {
    const said = (key = '') => [String(values[key] ?? '')].filter((text) => !NOTHING.test(text))
    const remark = fields.findLast(
      ({ key, type }) => type === 'textarea' && key !== wanted && said(key).length > 0,
    )
    return failure ? ['Klären', [failure, ...said(remark?.key), ...said(wanted)].join(' · ')] : null
  }

  const field = fields.find(({ key }) => key === wanted)
  if (field?.type === 'checkbox') return values[field.key] ? null : [step, '']
  const answer = field ? answerText(field, values[field.key]) : ''
  return NOTHING.test(answer) ? null : [step, answer]
}

export function nextStepOf(schema: FormTemplate, values: FormValues): StoredTask['nextStep'] {
  const [step, why] = openWork(schema, values) ?? []
  if (!step) return undefined
  const person = String(values.mitarbeiter ?? values.besteller ?? '')
  const subject = schema.fields.find(({ key, type }) => type === 'text' && values[key])
  const about = String(subject ? values[subject.key] : (values.bereich ?? (person || schema.title)))
  return {
    title: `${step}: ${about}`.slice(0, 200),
    detail: [clipText(why ?? '', 300), about !== person && person].filter(Boolean).join(' · '),
  }
}
