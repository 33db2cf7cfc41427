/*
 * Answers the developers' calls about running this server: its state, the operator's details, the
 * release of legal texts and the errors that were ticked off. Details and releases share one
 * stored record, which operatorOf reads and the handlers write back whole. Saving details clears
 * the releases, so the public imprint counts as a draft until somebody releases it again.
 * publishedImprint and describeOperation both read that same record, so page and overview agree.
 */
import type { HealthCheck, LegalText, OperatorDetails, OperatorStatus } from '@vandrel/shared/wire/operator'
import { serverErrors } from '../core/serverErrors'
import { serverTable, type Server } from '../core/server'
import type { Api } from '../core/subject'
import { tenants } from '../core/tenants'
import { readInput, type Input } from '../http/input'
import { notFound, notHere, Refusal } from '../http/refusal'
import { developersOnly } from './developersOnly'
import { imprintHtml, LEGAL_TEXTS, NEEDED } from './legalPages'
import { diskSpace } from './storageRoutes'

/**
 * The single record of its table, stored under the id RECORD.
 */
interface StoredOperator {
  id: string
  details: Partial<OperatorDetails>
  /** When each legal text was released, by its id. */
  released: Record<string, string>
}

const RECORD = 'operator'
const DEMO_SLUG = 'oeffentliche-demo'
/**
 * 2 ** 30 bytes; with less than that free, the disk check turns to "warn".
 */
const LITTLE_SPACE = 2 ** 30
const operators = serverTable<StoredOperator>('operator')

/**
 * Gives an empty record until something is saved, so callers needn't handle a missing one.
 */
const operatorOf = (server: Server): StoredOperator =>
  operators(server).get(RECORD) ?? { id: RECORD, details: {}, released: {} }

/**
 * Other keys in the input are ignored. The last four are stored but don't appear in the imprint.
 */
const FIELDS: (keyof OperatorDetails)[] = [
  'company',
  'legalForm',
  'street',
  'zip',
  'city',
  'representative',
  'email',
  'phone',
  'register',
  'vatId',
  'dpo',
  'hosting',
  'mailProvider',
  'court',
]

/** How this server does, who runs it, and the legal page that follows from that. */
export function operatorRoutes(api: Api, server: Server) {
  api.get('/dev/betrieb', developersOnly, (c) => c.json(describeOperation(server)))

  api.post('/dev/betrieb/sicherung', developersOnly, () => {
    throw notHere('Dieser Server sichert nicht selbst. Kopiere seinen Datenordner.')
  })

  api.put('/dev/betrieb/angaben', developersOnly, async (c) => {
    // The new details replace the old ones entirely: a field left out of the request is gone
    // afterwards.
    const details = readDetails(await readInput(c))
    // Whoever released the page has read the former details.
    operators(server).put({ ...operatorOf(server), details, released: {} })
    return c.body(null, 204)
  })

  api.post('/dev/betrieb/rechtstexte/:id/freigeben', developersOnly, async (c) => {
    const text = LEGAL_TEXTS.find(({ id }) => id === c.req.param('id'))
    if (!text) throw notFound('Diesen Rechtstext gibt es nicht.')
    const input = await readInput(c)
    // The release has to name the version that was read. The comparison is strict, so the text "1"
    // is refused just like the number 0 while the version is 1.
    if (!input.flag('confirm') || input.values.version !== text.version) {
      throw new Refusal(409, 'other_version', 'Der Text hat sich geändert. Bitte lies ihn noch einmal.')
    }
    const { details, released } = operatorOf(server)
    // Adds this text's time to the releases and leaves those of other texts and the details as
    // they are.
    operators(server).put({
      id: RECORD,
      details,
      released: { ...released, [text.id]: new Date().toISOString() },
    })
    return c.body(null, 204)
  })

  api.post('/dev/betrieb/fehler/:id/erledigt', developersOnly, (c) => {
    const group = serverErrors(server).get(c.req.param('id'))
    if (!group) throw notFound('Diesen Fehler gibt es nicht mehr.')
    // The group stays in the table, so the overview still lists it, but checksOf no longer counts
    // it as open.
    serverErrors(server).set(group.fingerprint, { ...group, resolved: true })
    return c.body(null, 204)
  })
}

/**
 * The imprint can be shown at any time; without a release it carries the draft mark.
 */
export function publishedImprint(server: Server): string {
  const { details, released } = operatorOf(server)
  return imprintHtml(details, !released.impressum)
}

/**
 * Keeps only fields with text in them. An emptied field therefore has no key at all, and
 * describeOperation reports it as missing if it is one of NEEDED.
 */
function readDetails(input: Input): Partial<OperatorDetails> {
  const given = FIELDS.map((key) => [key, input.optionalText(key, { max: 300 })])
  return Object.fromEntries(given.filter(([, text]) => text))
}

function describeOperation(server: Server): OperatorStatus {
  const { details, released } = operatorOf(server)
  // Without a firm under this slug the demo is reported as enabled but not ready, with no reset
  // time.
  const demo = tenants(server).find(({ slug }) => slug === DEMO_SLUG)
  return {
    backup: {
      ok: false,
      text: 'Dieser Server sichert nicht selbst. Kopiere seinen Datenordner, während er steht.',
      target: 'keines',
      lastOk: null,
      kept: 0,
      retention: 'keine Regel',
      lastFailed: null,
      keyConfigured: false,
    },
    health: { at: new Date().toISOString(), checks: checksOf(server) },
    demo: { enabled: true, ready: !!demo, resetAt: demo?.createdAt ?? null },
    errors: [...serverErrors(server).values()],
    legal: LEGAL_TEXTS.map((text): LegalText => {
      // A text counts as confirmed exactly when a release time is stored under its id.
      const confirmedAt = released[text.id] ?? null
      return { ...text, confirmed: confirmedAt !== null, confirmedAt }
    }),
    operator: details,
    missing: NEEDED.filter(([key]) => !details[key]).map(([, label]) => label),
  }
}

/**
 * Only disk space and open errors can turn to "warn"; the other two entries are always "ok".
 */
function checksOf(server: Server): HealthCheck[] {
  const { freeBytes } = diskSpace(server)
  // German number format with one decimal at most: 1.5 * 2 ** 30 bytes read as "1,5".
  const gigabytes = (freeBytes / 2 ** 30).toLocaleString('de-DE', { maximumFractionDigits: 1 })
  const open = [...serverErrors(server).values()].filter(({ resolved }) => !resolved).length
  // Whole minutes, rounded down: after 119 seconds it says 1.
  const minutes = Math.floor(process.uptime() / 60)
  return [
    { id: 'process', label: 'Server', text: `Läuft seit ${minutes} Min.`, state: 'ok' },
    {
      id: 'disk',
      label: 'Speicherplatz',
      text: `${gigabytes} GB frei im Datenordner`,
      state: freeBytes < LITTLE_SPACE ? 'warn' : 'ok',
    },
    {
      id: 'errors',
      label: 'Fehler seit dem Start',
      text: open === 0 ? 'Keine offenen' : `${open} offen`,
      state: open === 0 ? 'ok' : 'warn',
    },
    { id: 'ai', label: 'KI', text: 'Nicht eingerichtet: Pendro antwortet nach festen Regeln.', state: 'ok' },
  ]
}
