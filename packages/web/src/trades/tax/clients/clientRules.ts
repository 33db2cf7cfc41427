import type { FilingRhythm, TaxClient, TaxClientDetails } from '@vandrel/shared/wire/taxClients'
import { isSameValue } from '@/platform/changedFields'

const DAY_MS = 86_400_000
/** Until then, a month's papers are still being handed in. */
const DATEV_DAYS = 20

export const NO_ADVICE_NOTE = 'Hinweis, keine Rechtsberatung – bitte fachlich prüfen lassen'

export const TAX_CLIENT_KINDS = Object.freeze({ firma: 'Firma', person: 'Privatperson' })

export const FILING_RHYTHMS: Readonly<Record<FilingRhythm, string>> = Object.freeze({
  monat: 'monatlich',
  quartal: 'vierteljährlich',
  jahr: 'jährlich',
  keine: 'keine',
})

const OPTIONAL_TEXTS = ['email', 'steuernummer', 'beraterNr', 'mandantNr'] as const

type OptionalText = (typeof OPTIONAL_TEXTS)[number]

/** A client in a form, where a missing text is an empty one. */
export type ClientForm = Omit<TaxClientDetails, OptionalText> & Record<OptionalText, string>

/** What a client of each kind usually files. */
const USUAL: Readonly<Record<TaxClient['kind'], Pick<ClientForm, 'ustRhythmus' | 'erklaerungen'>>> = {
  firma: { ustRhythmus: 'monat', erklaerungen: ['ust'] },
  person: { ustRhythmus: 'keine', erklaerungen: ['est'] },
}

/** A new client's filings follow its kind, unless somebody has chosen them. */
export function ofKind(form: ClientForm, kind: TaxClient['kind']): ClientForm {
  const { ustRhythmus, erklaerungen } = form
  return { ...form, kind, ...(isSameValue({ ustRhythmus, erklaerungen }, USUAL[form.kind]) && USUAL[kind]) }
}

export const newClient = (): ClientForm => ({
  name: '',
  kind: 'firma',
  email: '',
  steuernummer: '',
  beraterNr: '',
  mandantNr: '',
  dauerfrist: false,
  lohnRhythmus: 'keine',
  ...USUAL.firma,
})

const mapTexts = <To>(from: Record<OptionalText, unknown>, map: (text: unknown) => To) =>
  Object.fromEntries(OPTIONAL_TEXTS.map((key) => [key, map(from[key])])) as Record<OptionalText, To>

/** With all that the server keeps of the client, so that saving takes nothing away. */
export const formOfClient = (client: TaxClient): ClientForm => ({
  ...client,
  ...mapTexts(client, (text) => String(text ?? '')),
  erklaerungen: [...client.erklaerungen],
})

export const clientOfForm = (form: ClientForm): TaxClientDetails => ({
  ...form,
  ...mapTexts(form, (text) => String(text) || null),
})

/** The month that is handed to DATEV now, written YYYY-MM: the last one until this one is well under way. */
export const datevMonth = (now = new Date()) =>
  new Date(now.getTime() - DATEV_DAYS * DAY_MS).toISOString().slice(0, 7)

const rhythmText = (rhythm: FilingRhythm) => FILING_RHYTHMS[rhythm] ?? rhythm

export function clientText({
  ustRhythmus,
  dauerfrist,
  lohnRhythmus,
  beraterNr,
  mandantNr,
}: TaxClient): string {
  const vat = `USt-VA ${rhythmText(ustRhythmus)}${dauerfrist ? ' mit Dauerfristverlängerung' : ''}`
  const datev = mandantNr ? ` · DATEV ${beraterNr || '–'}/${mandantNr}` : ''
  return `${vat} · Lohnsteuer ${rhythmText(lohnRhythmus)}${datev}`
}

export function adoptedText({ created, skipped }: { created: number; skipped: number }): string {
  if (created === 0) return 'Alle Fristen stehen schon in der Liste.'
  return `${created} Fristen übernommen${skipped > 0 ? `, ${skipped} gab es schon` : ''}.`
}

export const fileNameFor = (client: string, month: string) => `DATEV_${client}_${month}.zip`
